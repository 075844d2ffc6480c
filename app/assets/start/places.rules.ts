// How an account's workplaces are listed.
import type { Kind, Place } from '../cloud/account.rules.ts'
import type { IconName } from '../icons.ts'
import { TYPES } from '../org/constants.rules.ts'
import type { Pair } from '../wording/pair.rules.ts'

const ICONS: Record<Kind, IconName> = { pharmacy: 'pill', clinic: 'stethoscope', lab: 'flask-conical' }
const DOCTOR: Pair = ['طبيب', 'Doctor']
const DESK: Pair = ['الاستقبال', 'Front desk']
const SOON: Pair = ['قريباً', 'coming soon']

export const iconOf = ({ kind, role }: Place): IconName =>
  kind === 'clinic' && role === 'secretary' ? 'clipboard-list' : ICONS[kind]

/** What the workplace is, who the person is there, and its city. `opens`: this build opens it. */
export function lineOf({ kind, role, city }: Place, opens: boolean): Pair {
  const parts: (Pair | false | undefined)[] = [
    TYPES[kind].n,
    kind === 'clinic' && (role === 'secretary' ? DESK : DOCTOR),
    city ? [city, city] : undefined,
    !opens && SOON,
  ]
  const [ar, en] = [0, 1].map((half) => parts.flatMap((part) => (part ? [part[half]] : [])).join(' · '))
  return [ar ?? '', en ?? '']
}

/** An Iraqi mobile number in groups; any other login as it is. */
export function loginShown(login: string) {
  const [, ...groups] = /^\+?964(7\d\d)(\d{3})(\d{4})$/.exec(login.replace(/[\s-]/g, '')) ?? []
  return groups.length ? `+964 ${groups.join(' ')}` : login
}
