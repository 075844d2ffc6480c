/** Whom the clinic page serves: the doctor, the front desk (its secretary) or the waiting room's display. */
export type ClinicRole = 'doc' | 'sec' | 'tv'

const FRONT_DESK = ['pexa', 'quor', 'sec']

/** The role that the address of the clinic page names. */
export function clinicRole(query: { get(name: string): string | null }): ClinicRole {
  if (query.get('display')) return 'tv'
  return FRONT_DESK.includes(query.get('user')?.toLowerCase() ?? '') ? 'sec' : 'doc'
}
