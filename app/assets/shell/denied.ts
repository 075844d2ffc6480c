// Only the doctor has every screen of the clinic.
import { itemOf } from './screens.ts'
import type {} from './shell.ts'

const DOCTOR_ONLY = ['queue', 'visit', 'patients', 'rx', 'lab', 'messages', 'schedule', 'fees', 'reports', 'org']

export const isDenied = (id: string) => PH.ROLE !== 'doc' && DOCTOR_ONLY.includes(id)

/** A page's own markup may hold screens that its viewer doesn't have. */
export function removeDenied() {
  if (PH.ROLE === 'doc') return
  for (const id of [...DOCTOR_ONLY, 'settings']) {
    itemOf(id)?.remove()
    if (id !== 'settings' || PH.ROLE === 'tv') PH.$(`#v-${id}`)?.remove()
  }
}
