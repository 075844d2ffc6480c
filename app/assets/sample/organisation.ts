// The organisation of the sample workplaces on 9 November 2026: three pharmacies, three clinics and two laboratories
// with one owner, and the units of others that they are linked with.
import { defaultPermissions } from '../org/constants.rules.ts'
import type {
  Assignment,
  Doctor,
  Group,
  Link,
  LogEntry,
  OrganisationAccount,
  OrganisationRecord,
  Person,
  Secretary,
  SecretaryPair,
  Unit,
} from '../org/records.rules.ts'
import { devices } from './devices.ts'
import { assignment, entry, link, person, unit } from './organisation-records.ts'
import { orman, sivar } from './other-organisations.ts'
import { people, pharmacyNames, workplaces } from './people.ts'

/** Fresh records at each call: the organisation model changes them. The first organisation is the current one. */
export function sampleOrganisations(): OrganisationRecord[] {
  // The order matters, as narvin has to stay first to be the current one. Ids are unique within an
  // organisation, not across them: g1 and g2 exist in both narvin and orman, and the unit main and
  // the link L18 appear in both narvin and sivar, seen from either side.
  return [narvin(), sivar(), orman()]
}

/**
 * The pid ties the account to the organisations: fenra is listed among the people of all three, as
 * owner of narvin and sivar and as manager of group g1 in orman. Renaming the id here means
 * renaming it in each of those lists.
 */
export const sampleAccount = (): OrganisationAccount => ({
  pid: 'fenra',
  mail: 'salma@narvin.example',
  phone: '0770 555 0142',
  since: '14/02/2025',
})

/**
 * The lists it calls are constants declared further down, so it can run only once the whole module
 * has been evaluated. A call at the top level above them would throw.
 */
function narvin(): OrganisationRecord {
  // Units of its own and linked units of others share one list and are told apart by ext, while
  // dir holds units that no link here names. The scope is written as in the assignments: 'org' for
  // everything, 'g:' with a group id, or 'u:' with a unit id, so 'u:main' is the main branch.
  return {
    id: 'narvin',
    name: pharmacyNames.org,
    short: pharmacyNames.orgShort,
    city: ['بغداد', 'Baghdad'],
    since: '14/02/2025',
    data: {
      units: [...ownUnits(), ...outsideUnits()],
      groups: groups(),
      links: links(),
      people: members(),
      assign: assignments(),
      log: log(),
      dir: directory(),
      docs: doctors(),
      secs: secretaries(),
      sa: secretaryPairs(),
      devs: devices(),
      perm: defaultPermissions(),
      scope: 'u:main',
    },
  }
}

/**
 * Each mgr is the id of a person in members() and has a matching 'umgr' assignment, except at
 * main, where fenra is already the owner. A clinic's doc is an id from doctors(), not a person id:
 * c-olvek has mgr 'drolvek' but doc 'olvek'. The figures in fig go by type here: rx for clinics,
 * res for labs, none for the pharmacies.
 */
const ownUnits = (): Unit[] => [
  unit('main', 'pharmacy', pharmacyNames.branch, '0100', {
    short: pharmacyNames.short,
    mgr: 'fenra',
    area: ['المنصور', 'Mansour'],
  }),
  unit('karvesh', 'pharmacy', ['نارفين — الكرادة', 'Narvin — Karrada'], '0110', {
    short: ['فرع الكرادة', 'Karrada'],
    mgr: 'tovel',
    area: ['الكرادة', 'Karrada'],
  }),
  unit('tolvan', 'pharmacy', ['نارفين — الأعظمية', 'Narvin — Adhamiya'], '0120', {
    short: ['فرع الأعظمية', 'Adhamiya'],
    mgr: 'orven',
    area: ['الأعظمية', 'Adhamiya'],
  }),
  unit('c-olvek', 'clinic', workplaces.clinic, '0210', {
    mgr: 'drolvek',
    area: ['المنصور', 'Mansour'],
    spec: ['باطنية', 'Internal medicine'],
    doc: 'olvek',
    fig: { rx: 18 },
  }),
  unit('c-nevri', 'clinic', ['عيادة زهرين للأطفال', 'Zahrin Children’s Clinic'], '0220', {
    short: ['عيادة زهرين', 'Zahrin Clinic'],
    mgr: 'nevri',
    area: ['الأعظمية', 'Adhamiya'],
    spec: ['أطفال', 'Paediatrics'],
    doc: 'nevri',
    fig: { rx: 14 },
  }),
  unit('c-kasdir', 'clinic', ['عيادة نبضار للقلب', 'Nabdar Heart Clinic'], '0230', {
    short: ['عيادة نبضار', 'Nabdar Clinic'],
    mgr: 'kasdir',
    area: ['المنصور', 'Mansour'],
    spec: ['أمراض القلب', 'Cardiology'],
    doc: 'kasdir',
    fig: { rx: 9 },
  }),
  unit('lab-k', 'lab', workplaces.lab, '0310', { mgr: 'velk', area: ['المنصور', 'Mansour'], fig: { res: 46 } }),
  unit('lab-delvin', 'lab', ['مختبر دلفين', 'Delvin Laboratory'], '0320', {
    mgr: 'belsam',
    area: ['الكاظمية', 'Kadhimiya'],
    fig: { res: 21 },
  }),
]

/**
 * These have ext set and an owner's name in place of a manager, so mgr stays null. Their doc ids,
 * zamira and perin, have no entry in doctors(). The sister of c-sivar is the id of the
 * organisation that holds the same clinic as its own unit; the id, name and code 0610 are written
 * in both places and have to be changed together.
 */
const outsideUnits = (): Unit[] => [
  unit('c-zamira', 'clinic', ['عيادة رومال النسائية', 'Romal Women’s Clinic'], '0417', {
    short: ['عيادة رومال', 'Romal Clinic'],
    ext: true,
    owner: ['د. سناء البكري', 'Dr. Sanaa Bakri'],
    area: ['الحارثية', 'Harithiya'],
    spec: ['نسائية وتوليد', 'Obstetrics & gynaecology'],
    doc: 'zamira',
  }),
  unit('c-perin', 'clinic', ['عيادة بيرال الجلدية', 'Peral Skin Clinic'], '0452', {
    short: ['عيادة بيرال', 'Peral Clinic'],
    ext: true,
    owner: ['د. وسام النعمة', 'Dr. Wisam Nima'],
    area: ['اليرموك', 'Yarmouk'],
    spec: ['جلدية', 'Dermatology'],
    doc: 'perin',
  }),
  unit('c-sivar', 'clinic', ['عيادة سيفار', 'Sivar Clinic'], '0610', {
    ext: true,
    sister: 'sivar',
    owner: ['مركز سيفار الصحي', 'Sivar Health Centre'],
    area: ['شارع الأربعين، الحلة', 'Forty Street, Hilla'],
    spec: ['طب الأسرة', 'Family medicine'],
  }),
]

/**
 * None of these is in units or in a link of this organisation. If one gets linked in the sample,
 * move it to outsideUnits(), so that both ends of the link are found in the one list. The pharmacy
 * p-sivar is also a unit of the sivar organisation, with the same code 0600.
 */
const directory = (): Unit[] => [
  unit('c-melkor', 'clinic', ['عيادة تالين للعيون', 'Talin Eye Clinic'], '0471', {
    ext: true,
    owner: ['د. رافد الصالحي', 'Dr. Rafid Salihi'],
    area: ['الجادرية', 'Jadriya'],
    spec: ['عيون', 'Ophthalmology'],
  }),
  unit('lab-tirsa', 'lab', ['مختبر تيرسا', 'Tirsa Laboratory'], '0533', {
    ext: true,
    owner: ['سهى الأعرجي', 'Suha Araji'],
    area: ['زيونة', 'Zayouna'],
  }),
  unit('p-lorin', 'pharmacy', ['صيدلية لورنار', 'Lornar Pharmacy'], '0548', {
    ext: true,
    owner: ['بشار الكروي', 'Bashar Karwi'],
    area: ['الغزالية', 'Ghazaliya'],
  }),
  unit('p-sivar', 'pharmacy', ['صيدلية سيفار', 'Sivar Pharmacy'], '0600', {
    ext: true,
    sister: 'sivar',
    owner: ['مركز سيفار الصحي', 'Sivar Health Centre'],
    area: ['شارع الأربعين، الحلة', 'Forty Street, Hilla'],
  }),
]

/**
 * Groups may overlap and need not cover everything: tolvan is in both g2 and g3, and lab-delvin is
 * in none. The overrides in over run from role to permission, so g2 gives pharm the discount
 * permission, which is the change that the newest log entry reports. Each mgr has a 'gmgr'
 * assignment for the same group.
 */
const groups = (): Group[] => [
  {
    id: 'g1',
    name: ['مجمع المنصور الطبي', 'Mansour Medical Complex'],
    mgr: 'mirzan',
    units: ['main', 'c-olvek', 'c-kasdir', 'lab-k'],
    over: { umgr: { links: 1 } },
  },
  {
    id: 'g2',
    name: ['صيدليات الرصافة', 'Rusafa pharmacies'],
    mgr: 'tovel',
    units: ['karvesh', 'tolvan'],
    over: { pharm: { discount: 1 } },
  },
  {
    id: 'g3',
    name: ['مركز الأعظمية الصحي', 'Adhamiya Health Centre'],
    mgr: 'sarnik',
    units: ['tolvan', 'c-nevri'],
    over: {},
  },
]

/**
 * Everybody with an assignment has to be here, because assignments refer to people by a plain
 * string that the compiler doesn't check. The ids in this list are checked against people.
 * Secretaries are kept apart in secretaries() and have no entry here.
 */
const members = (): Person[] => [
  person('fenra', 'f'),
  person('mirzan', 'm'),
  person('tovel', 'f'),
  person('sarnik', 'm'),
  person('drolvek', 'm'),
  person('nevri', 'f'),
  person('kasdir', 'm'),
  person('velk', 'f'),
  person('belsam', 'm'),
  person('orven', 'm'),
  person('liret', 'f'),
  person('dorvik', 'm'),
  person('semra', 'f'),
  person('yusen', 'm'),
  person('havin', 'f'),
]

/**
 * One row gives one role in one scope, so a person can have several: tovel manages group g2 and
 * also the unit karvesh. The scopes are plain strings too; 'g:g2' has to match a group id and
 * 'u:karvesh' a unit id. A change of manager has to be made both here and in the mgr of the unit
 * or group.
 */
const assignments = (): Assignment[] => [
  assignment('fenra', 'owner', 'org', '14/02/2025'),
  assignment('mirzan', 'gmgr', 'g:g1', '01/03/2026'),
  assignment('tovel', 'gmgr', 'g:g2', '18/05/2026'),
  assignment('sarnik', 'gmgr', 'g:g3', '02/06/2026'),
  assignment('tovel', 'umgr', 'u:karvesh', '10/09/2025'),
  assignment('orven', 'umgr', 'u:tolvan', '21/01/2026'),
  assignment('drolvek', 'umgr', 'u:c-olvek', '01/03/2026'),
  assignment('nevri', 'umgr', 'u:c-nevri', '12/04/2026'),
  assignment('kasdir', 'umgr', 'u:c-kasdir', '08/03/2026'),
  assignment('velk', 'umgr', 'u:lab-k', '01/03/2026'),
  assignment('belsam', 'umgr', 'u:lab-delvin', '27/06/2026'),
  assignment('liret', 'pharm', 'u:main', '03/08/2025'),
  assignment('dorvik', 'pharm', 'u:karvesh', '15/10/2025'),
  assignment('semra', 'cash', 'u:main', '11/01/2026'),
  assignment('yusen', 'cash', 'u:main', '14/12/2025'),
  assignment('havin', 'cash', 'u:tolvan', '01/02/2026'),
]

/**
 * Links are active and made by fenra unless the last argument says otherwise. L17 is a request
 * that came from c-perin, hence pending with no by, and L16 was paused, as the log tells. The
 * first end need not be a unit of this organisation: in L17 it is the outside clinic. L18 is
 * repeated in the sivar organisation, so its ends, shares and date have to agree there.
 */
const links = (): Link[] => [
  link('L1', 'main', 'c-olvek', 'rx msg stock file', '01/03/2026'),
  link('L2', 'karvesh', 'c-olvek', 'rx msg stock file', '04/03/2026'),
  link('L3', 'tolvan', 'c-olvek', 'rx', '04/03/2026'),
  link('L4', 'main', 'c-kasdir', 'rx msg stock file', '08/03/2026'),
  link('L5', 'main', 'c-nevri', 'rx msg stock', '12/04/2026'),
  link('L6', 'karvesh', 'c-nevri', 'rx msg', '12/04/2026'),
  link('L7', 'tolvan', 'c-nevri', 'rx msg', '12/04/2026', { by: 'orven' }),
  link('L8', 'karvesh', 'c-kasdir', 'rx', '19/05/2026', { by: 'tovel' }),
  link('L9', 'tolvan', 'c-kasdir', 'rx', '19/05/2026', { by: 'tovel' }),
  link('L10', 'main', 'c-zamira', 'rx msg', '07/06/2026'),
  link('L11', 'karvesh', 'c-zamira', 'rx', '07/06/2026', { by: 'tovel' }),
  link('L12', 'tolvan', 'c-zamira', 'rx msg', '30/08/2026'),
  link('L13', 'main', 'lab-k', 'lab msg file', '01/03/2026'),
  link('L14', 'karvesh', 'lab-k', 'lab msg file', '11/07/2026', { by: 'tovel' }),
  link('L15', 'c-olvek', 'lab-k', 'lab msg file', '01/03/2026', { by: 'drolvek' }),
  link('L16', 'tolvan', 'lab-delvin', 'lab', '28/06/2026', { st: 'paused', by: 'orven' }),
  link('L17', 'c-perin', 'main', 'rx msg', '08/11/2026', { st: 'pending', by: null, from: 'c-perin' }),
  link('L18', 'main', 'c-sivar', 'rx msg', '09/11/2026'),
]

/**
 * Newest first, down to the minute: 09:31 on 02/06/2026 stands above 09:30. Most of these entries
 * retell a change that shows in the other lists, for instance 30/08/2026 for L12 and 11/07/2026
 * for L14, so move the dates together. The sentences are fixed text in Arabic and English, and
 * renaming a unit or person leaves them as they are. The link request has null for who, since it
 * came from outside.
 */
const log = (): LogEntry[] => [
  entry(
    '09/11/2026',
    '19:52',
    'fenra',
    'role',
    'سُمح: خصم فوق الحد — صيدلي — في صيدليات الرصافة',
    'Pharmacist allowed: Discounts above the limit — in Rusafa pharmacies',
  ),
  entry(
    '09/11/2026',
    '18:20',
    'fenra',
    'link',
    'رابط جديد: نارفين — المنصور ↔ عيادة سيفار',
    'New link: Narvin — Mansour ↔ Sivar Clinic',
  ),
  entry(
    '08/11/2026',
    '17:34',
    null,
    'link',
    'وصل طلب ربط: عيادة بيرال الجلدية ↔ نارفين — المنصور',
    'Link request received: Peral Skin Clinic ↔ Narvin — Mansour',
  ),
  entry(
    '22/10/2026',
    '12:08',
    'orven',
    'link',
    'أُوقف مؤقتاً رابط نارفين — الأعظمية ↔ مختبر دلفين',
    'Link Narvin — Adhamiya ↔ Delvin Laboratory paused',
  ),
  entry(
    '30/08/2026',
    '11:15',
    'fenra',
    'link',
    'رابط جديد: نارفين — الأعظمية ↔ عيادة رومال النسائية',
    'New link: Narvin — Adhamiya ↔ Romal Women’s Clinic',
  ),
  entry(
    '11/07/2026',
    '13:40',
    'tovel',
    'link',
    'رابط جديد: نارفين — الكرادة ↔ مختبر زيلان',
    'New link: Narvin — Karrada ↔ Zilan Laboratory',
  ),
  entry('27/06/2026', '10:05', 'fenra', 'struct', 'أُضيفت وحدة مختبر دلفين', 'Unit Delvin Laboratory added'),
  entry(
    '02/06/2026',
    '09:31',
    'fenra',
    'role',
    'عُيّن ليث الدوري مديراً لمجموعة مركز الأعظمية الصحي',
    'Laith Douri made manager of Adhamiya Health Centre',
  ),
  entry(
    '02/06/2026',
    '09:30',
    'fenra',
    'struct',
    'أُنشئت مجموعة مركز الأعظمية الصحي (وحدتان)',
    'Group Adhamiya Health Centre created (2 units)',
  ),
]

/**
 * Doctors have ids of their own, which unit.doc and the secretary pairs use. Those who also appear
 * in people take their name from there and carry a key; dunar and keshti have neither and write
 * the name out. A clinic can have more doctors than the one its doc names, as c-olvek and c-kasdir
 * do.
 */
const doctors = (): Doctor[] => [
  { id: 'olvek', name: people.drolvek.n, unit: 'c-olvek', spec: ['باطنية', 'Internal medicine'], key: 'olvek' },
  { id: 'dunar', name: ['د. رند الشماع', 'Dr. Rand Shamma'], unit: 'c-olvek', spec: ['غدد صماء', 'Endocrinology'] },
  { id: 'nevri', name: people.nevri.n, unit: 'c-nevri', spec: ['أطفال', 'Paediatrics'], key: 'nevri' },
  { id: 'kasdir', name: people.kasdir.n, unit: 'c-kasdir', spec: ['أمراض القلب', 'Cardiology'], key: 'kasdir' },
  {
    id: 'keshti',
    name: ['د. سرمد الآلوسي', 'Dr. Sarmad Alusi'],
    unit: 'c-kasdir',
    spec: ['باطنية', 'Internal medicine'],
  },
]

/**
 * The receptionists of D11 and D14 are the first and last of these, but the devices give them as
 * name pairs rather than ids. Nothing joins the two spellings, so correct a name in both places.
 */
const secretaries = (): Secretary[] => [
  { id: 'pexa', name: people.pexa.n, phone: '0771 555 0118' },
  { id: 'quor', name: people.quor.n, phone: '0780 555 0163' },
  { id: 'tanis', name: ['ورود الشمري', 'Wurood Shammari'], phone: '0750 555 0127' },
]

/**
 * One row for each secretary and doctor who work together, with permissions of its own. Thus pexa
 * has all four areas for olvek, only appt for dunar in the same clinic, and appt and rx for keshti
 * in another. The doc is the doctor's id, so 'olvek' and not 'drolvek'.
 */
const secretaryPairs = (): SecretaryPair[] => [
  { sec: 'pexa', doc: 'olvek', perm: { appt: 1, bill: 1, rx: 1, lab: 1 }, since: '12/03/2026' },
  { sec: 'pexa', doc: 'dunar', perm: { appt: 1 }, since: '05/04/2026' },
  { sec: 'pexa', doc: 'keshti', perm: { appt: 1, rx: 1 }, since: '20/09/2026' },
  { sec: 'quor', doc: 'olvek', perm: { appt: 1, bill: 1 }, since: '17/05/2026' },
  { sec: 'tanis', doc: 'nevri', perm: { appt: 1, bill: 1, rx: 1 }, since: '12/04/2026' },
]
