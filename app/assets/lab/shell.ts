// What the laboratory sets differently from the clinic on the page shell that both share.
import { people } from '../sample/people.ts'
import type { PageShell } from '../shell/ph.ts'
import type {} from '../shell/shell.ts'
import { samplePerson, staffOf } from '../shell/whose.ts'

export function install() {
  // The signed-in account goes before the sample person, so each has a workspace key of their own.
  const person = globalThis.TAVACCOUNT?.uid ?? samplePerson('lab')
  const settings: Partial<PageShell> = {
    HERE: 'lab-k',
    PEOPLE: Object.fromEntries(staffOf('lab').map(({ person }) => [person, { ...people[person] }])),
    wsKey: `tavrel.lab.ws.${person}`,
    wsPin: 'desk',
    wsPinMsg: ['الاستقبال تبقى مفتوحة', 'Reception stays open'],
    miniKey: 'tavrel.lab.mini',
    uiKey: 'tavrel.lab.ui',
    uiRoles: [
      ['manager', 'المدير', 'Manager'],
      ['pharmacist', 'الاستقبال', 'Reception'],
    ],
  }
  // Changes PH in place, so whoever already holds it sees the new settings. applyMini has to
  // follow, or it would still run with the former miniKey.
  Object.assign(PH, settings)
  PH.applyMini()
}
