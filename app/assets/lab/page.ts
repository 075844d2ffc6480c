// What the laboratory tells the page shell.
import type {} from '../cloud/boot.ts'
import type { WorkplacePage } from '../shell/shell.ts'
import { frameOf, samplePeople, samplePerson } from '../shell/whose.ts'

export function labPage(): WorkplacePage {
  const person = () => samplePerson('lab')
  return {
    frame: frameOf('lab'),
    closed: [],
    lockKey: 'tavrel.lock.lab',
    person,
    asksUnnamed: true,
    members: {
      // Screens that the clinic has, too, treat whoever works here like its doctor.
      ROLE: 'doc',
      HERE: 'lab-k',
      PEOPLE: samplePeople('lab'),
      wsKey: `tavrel.lab.ws.${globalThis.TAVACCOUNT?.uid ?? person()}`,
      wsPin: 'desk',
      wsPinMsg: ['الاستقبال تبقى مفتوحة', 'Reception stays open'],
      miniKey: 'tavrel.lab.mini',
      uiKey: 'tavrel.lab.ui',
      uiRoles: [
        ['manager', 'المدير', 'Manager'],
        ['pharmacist', 'الاستقبال', 'Reception'],
      ],
    },
  }
}
