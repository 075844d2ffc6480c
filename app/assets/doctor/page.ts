// What the clinic tells the page shell, by whom its page serves.
import type {} from '../cloud/boot.ts'
import type { WorkplacePage } from '../shell/shell.ts'
import { frameOf, namedPerson, samplePeople } from '../shell/whose.ts'
import type { ClinicRole } from './role.rules.ts'

/**
 * Every role but the doctor's gets this whole list as `closed`, the waiting room's display
 * included.
 */
const DOCTOR_ONLY = ['queue', 'visit', 'patients', 'rx', 'lab', 'messages', 'schedule', 'fees', 'reports', 'org']

export function clinicPage(role: ClinicRole): WorkplacePage {
  const isDoctor = role === 'doc'
  const account = globalThis.TAVACCOUNT
  // Only a signed-in front desk gets a suffix: a uid of 1234567890 makes the key
  // `tavrel.desk.ws.12345678`, so accounts that differ in their first eight characters don't share
  // one. The display keeps the plain desk key.
  const own = role === 'sec' && account ? `.${account.uid.slice(0, 8)}` : ''
  // Stays a function because the page object hands it on: each call asks for the named person
  // anew. The display falls back to the doctor's id, as only `sec` gets `pexa`.
  const person = () => namedPerson('clinic') ?? (role === 'sec' ? 'pexa' : 'drolvek')
  const { name, person: viewer } = frameOf('clinic', person())
  return {
    // Nobody sits at the display of the waiting room.
    frame: role === 'tv' ? { name } : { name, person: viewer },
    closed: isDoctor ? [] : DOCTOR_ONLY,
    lockKey: 'tavrel.lock.clinic',
    person,
    asksUnnamed: isDoctor,
    members: {
      ROLE: role,
      HERE: 'c-olvek',
      PEOPLE: samplePeople('clinic'),
      wsKey: isDoctor ? 'tavrel.doc.ws' : `tavrel.desk.ws${own}`,
      wsPin: isDoctor ? 'queue' : 'desk',
      wsPinMsg: isDoctor
        ? ['قائمة اليوم تبقى مفتوحة', 'Today’s list stays open']
        : ['الاستقبال يبقى مفتوحاً', 'Reception stays open'],
      miniKey: 'tavrel.doc.mini',
      uiKey: 'tavrel.doc.ui',
      uiRoles: [
        ['manager', 'الطبيب', 'Doctor'],
        ['pharmacist', 'السكرتارية', 'Secretary'],
      ],
    },
  }
}
