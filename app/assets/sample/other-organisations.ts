// The two other organisations of the sample account: one that its owner owns, one in which she manages a group.
import { defaultPermissions } from '../org/constants.rules.ts'
import type { OrganisationRecord } from '../org/records.rules.ts'
import { assignment, device, entry, link, person, unit } from './organisation-records.ts'
import { people, pharmacyNames } from './people.ts'

/**
 * Builds two complete organisations, each from one nested literal made anew at each call, with the
 * shorthands that the first organisation uses too. Ids tie the lists together: managers and
 * assignments point at people, links and devices at units. Only fenra comes from people, so the
 * others are written out with their names. The clinic c-sivar and link L18 mirror the first
 * organisation's records: main stands here as an outside unit with sister 'narvin' and the same
 * code 0100, and L18 has the same ends, shares and date, though its by is null. Change such shared
 * details on both sides.
 */
export const sivar = (): OrganisationRecord => ({
  id: 'sivar',
  name: ['مركز سيفار الصحي', 'Sivar Health Centre'],
  short: ['سيفار', 'Sivar'],
  city: ['الحلة', 'Hilla'],
  since: '05/01/2026',
  data: {
    units: [
      unit('p-sivar', 'pharmacy', ['صيدلية سيفار', 'Sivar Pharmacy'], '0600', {
        mgr: 'serdan',
        area: ['شارع الأربعين', 'Forty Street'],
        fig: { sales: 486_500, inv: 41, rx: 7 },
      }),
      unit('c-sivar', 'clinic', ['عيادة سيفار', 'Sivar Clinic'], '0610', {
        mgr: 'yalda',
        area: ['شارع الأربعين', 'Forty Street'],
        spec: ['طب الأسرة', 'Family medicine'],
        fig: { rx: 11 },
      }),
      unit('main', 'pharmacy', pharmacyNames.branch, '0100', {
        short: pharmacyNames.short,
        ext: true,
        sister: 'narvin',
        owner: pharmacyNames.org,
        mgrN: people.fenra.n,
        area: ['المنصور', 'Mansour'],
      }),
    ],
    groups: [],
    links: [
      link('L19', 'p-sivar', 'c-sivar', 'rx msg stock file', '05/01/2026'),
      link('L18', 'main', 'c-sivar', 'rx msg', '09/11/2026', { by: null }),
    ],
    people: [
      person('fenra', 'f'),
      { id: 'serdan', name: ['مهند الحلي', 'Muhannad Hilli'], sex: 'm' },
      { id: 'yalda', name: ['د. آية الموسوي', 'Dr. Aya Musawi'], sex: 'f' },
      { id: 'ramsin', name: ['سيف المعموري', 'Saif Mamouri'], sex: 'm' },
    ],
    assign: [
      assignment('fenra', 'owner', 'org', '05/01/2026'),
      assignment('serdan', 'umgr', 'u:p-sivar', '05/01/2026'),
      assignment('yalda', 'umgr', 'u:c-sivar', '05/01/2026'),
      assignment('ramsin', 'cash', 'u:p-sivar', '14/04/2026'),
    ],
    log: [
      entry(
        '09/11/2026',
        '18:20',
        'fenra',
        'link',
        'رابط جديد: نارفين — المنصور ↔ عيادة سيفار',
        'New link: Narvin — Mansour ↔ Sivar Clinic',
      ),
      entry(
        '14/04/2026',
        '16:45',
        'serdan',
        'role',
        'عُيّن سيف المعموري — كاشير · صيدلية سيفار',
        'Saif Mamouri assigned — Cashier · Sivar Pharmacy',
      ),
      entry('05/01/2026', '10:12', 'fenra', 'struct', 'أُضيفت وحدة عيادة سيفار', 'Unit Sivar Clinic added'),
    ],
    dir: [],
    docs: [
      {
        id: 'yalda',
        name: ['د. آية الموسوي', 'Dr. Aya Musawi'],
        unit: 'c-sivar',
        spec: ['طب الأسرة', 'Family medicine'],
      },
    ],
    secs: [{ id: 'lumis', name: ['بنين الجبوري', 'Baneen Jubouri'], phone: '0781 555 0139' }],
    sa: [{ sec: 'lumis', doc: 'yalda', perm: { appt: 1, bill: 1, rx: 1 }, since: '18/01/2026' }],
    devs: [
      device('D20', 'p-sivar', 'till', ['كاشير 1', 'Till 1'], { who: 'ramsin', sync: '20:24' }),
      device('D21', 'p-sivar', 'desktop', ['حاسوب الإدارة', 'Office PC'], { who: 'serdan', sync: '19:47' }),
      device('D22', 'c-sivar', 'desktop', ['حاسوب العيادة', 'Clinic PC'], { who: 'yalda', sync: '20:18' }),
    ],
    perm: defaultPermissions(),
    scope: 'org',
  },
})

/**
 * Here fenra is not the owner: ghasvan is, and ownerN repeats his name. She manages g1, so the
 * scope starts at 'g:g1', which means p-ashar and p-briha and has nothing to do with the g1 of
 * narvin. The links spell out by, since the default of link() would credit fenra with those that
 * ghasvan made. L23 is hers, dated two days after her assignment, and the log tells of both. One
 * person can fill several places: torven manages g2 and c-orman and is a doctor there. D24 and D27
 * name nobody, so their who is null.
 */
export const orman = (): OrganisationRecord => ({
  id: 'orman',
  name: ['مجموعة أورمان الطبية', 'Orman Medical Group'],
  short: ['أورمان', 'Orman'],
  city: ['البصرة', 'Basra'],
  since: '20/07/2025',
  ownerN: ['د. غسان الفضلي', 'Dr. Ghassan Fadhli'],
  data: {
    units: [
      unit('p-ashar', 'pharmacy', ['أورمان — العشار', 'Orman — Ashar'], '0700', {
        mgr: 'delmar',
        area: ['العشار', 'Ashar'],
        fig: { sales: 912_750, inv: 73, rx: 16 },
      }),
      unit('p-briha', 'pharmacy', ['أورمان — البريهة', 'Orman — Briha'], '0710', {
        mgr: 'nashwa',
        area: ['البريهة', 'Briha'],
        fig: { sales: 538_000, inv: 44, rx: 9 },
      }),
      unit('c-orman', 'clinic', ['عيادة أورمان', 'Orman Clinic'], '0720', {
        mgr: 'torven',
        area: ['العشار', 'Ashar'],
        spec: ['باطنية', 'Internal medicine'],
        fig: { rx: 22 },
      }),
      unit('lab-orman', 'lab', ['مختبر أورمان', 'Orman Laboratory'], '0730', {
        mgr: 'shanor',
        area: ['العشار', 'Ashar'],
        fig: { res: 38 },
      }),
    ],
    groups: [
      {
        id: 'g1',
        name: ['صيدليات أورمان', 'Orman pharmacies'],
        mgr: 'fenra',
        units: ['p-ashar', 'p-briha'],
        over: {},
      },
      {
        id: 'g2',
        name: ['مجمع العشار', 'Ashar Complex'],
        mgr: 'torven',
        units: ['c-orman', 'lab-orman'],
        over: {},
      },
    ],
    links: [
      link('L20', 'p-ashar', 'c-orman', 'rx msg stock', '20/07/2025', { by: 'ghasvan' }),
      link('L21', 'p-briha', 'c-orman', 'rx msg', '20/07/2025', { by: 'ghasvan' }),
      link('L22', 'c-orman', 'lab-orman', 'lab msg file', '20/07/2025', { by: 'ghasvan' }),
      link('L23', 'p-ashar', 'lab-orman', 'lab msg', '03/02/2026', { by: 'fenra' }),
    ],
    people: [
      { id: 'ghasvan', name: ['د. غسان الفضلي', 'Dr. Ghassan Fadhli'], sex: 'm' },
      person('fenra', 'f'),
      { id: 'delmar', name: ['عباس البزوني', 'Abbas Bazzoni'], sex: 'm' },
      { id: 'nashwa', name: ['نشوى المالكي', 'Nashwa Maliki'], sex: 'f' },
      { id: 'torven', name: ['د. يوسف العيداني', 'Dr. Yousif Idani'], sex: 'm' },
      { id: 'shanor', name: ['رغد التميمي', 'Raghad Tamimi'], sex: 'f' },
      { id: 'bernas', name: ['محمد الحلفي', 'Mohammed Hilfi'], sex: 'm' },
    ],
    assign: [
      assignment('ghasvan', 'owner', 'org', '20/07/2025'),
      assignment('fenra', 'gmgr', 'g:g1', '01/02/2026'),
      assignment('torven', 'gmgr', 'g:g2', '20/07/2025'),
      assignment('delmar', 'umgr', 'u:p-ashar', '20/07/2025'),
      assignment('nashwa', 'umgr', 'u:p-briha', '20/07/2025'),
      assignment('torven', 'umgr', 'u:c-orman', '20/07/2025'),
      assignment('shanor', 'umgr', 'u:lab-orman', '20/07/2025'),
      assignment('bernas', 'cash', 'u:p-ashar', '06/09/2025'),
    ],
    log: [
      entry(
        '03/02/2026',
        '12:26',
        'fenra',
        'link',
        'رابط جديد: أورمان — العشار ↔ مختبر أورمان',
        'New link: Orman — Ashar ↔ Orman Laboratory',
      ),
      entry(
        '01/02/2026',
        '09:50',
        'ghasvan',
        'role',
        'عُيّنت د. سلمى الراوي مديرةً لمجموعة صيدليات أورمان',
        'Dr. Salma Rawi made manager of Orman pharmacies',
      ),
    ],
    dir: [],
    docs: [
      {
        id: 'torven',
        name: ['د. يوسف العيداني', 'Dr. Yousif Idani'],
        unit: 'c-orman',
        spec: ['باطنية', 'Internal medicine'],
      },
      { id: 'zelmi', name: ['د. إسراء الشاوي', 'Dr. Israa Shawi'], unit: 'c-orman', spec: ['أطفال', 'Paediatrics'] },
    ],
    secs: [{ id: 'parnis', name: ['زهراء السالم', 'Zahraa Salim'], phone: '0772 555 0184' }],
    sa: [
      { sec: 'parnis', doc: 'torven', perm: { appt: 1, bill: 1, rx: 1 }, since: '20/07/2025' },
      { sec: 'parnis', doc: 'zelmi', perm: { appt: 1, bill: 1 }, since: '11/10/2025' },
    ],
    devs: [
      device('D23', 'p-ashar', 'till', ['كاشير 1', 'Till 1'], { who: 'bernas', sync: '20:25' }),
      device('D24', 'p-ashar', 'till', ['كاشير 2', 'Till 2'], { sync: '16:02' }),
      device('D25', 'p-ashar', 'desktop', ['حاسوب الإدارة', 'Office PC'], { who: 'delmar', sync: '20:13' }),
      device('D26', 'p-briha', 'till', ['كاشير 1', 'Till 1'], { who: 'nashwa', sync: '20:27' }),
      device('D27', 'p-briha', 'phone', ['هاتف التوصيل', 'Delivery phone'], { sync: '19:36' }),
      device('D28', 'c-orman', 'desktop', ['حاسوب الطبيب', 'Doctor’s PC'], { who: 'torven', sync: '20:20' }),
      device('D29', 'c-orman', 'desktop', ['حاسوب الاستقبال', 'Reception PC'], {
        who: ['زهراء السالم', 'Zahraa Salim'],
        sync: '20:22',
      }),
      device('D30', 'lab-orman', 'desktop', ['حاسوب المختبر', 'Lab PC'], { who: 'shanor', sync: '20:06' }),
    ],
    perm: defaultPermissions(),
    scope: 'g:g1',
  },
})
