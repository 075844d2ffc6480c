// What an organisation consists of, in the order in which its screens list it.
import type { IconName } from '../icons.ts'
import { NOUNS, type Noun } from '../wording/nouns.rules.ts'
import type { Pair } from '../wording/pair.rules.ts'
import type { LinkState, Permissions, RoleId, SecretaryPair, ShareKind, UnitType } from './records.rules.ts'

/**
 * `countsTxt` walks these keys, so their order is the order in which mixed units are counted:
 * pharmacies, then clinics, then labs. It also passes each key on as a noun name, so a new type
 * needs an entry of the same name in `COUNTED`.
 */
export const TYPES: Record<UnitType, { ic: IconName; n: Pair; pl: Pair }> = {
  pharmacy: { ic: 'store', n: ['صيدلية', 'Pharmacy'], pl: ['صيدليات', 'Pharmacies'] },
  clinic: { ic: 'stethoscope', n: ['عيادة', 'Clinic'], pl: ['عيادات', 'Clinics'] },
  lab: { ic: 'flask-conical', n: ['مختبر', 'Lab'], pl: ['مختبرات', 'Labs'] },
}

/** Where a person holds several roles, the highest rank counts. */
export const ROLES: Record<RoleId, { n: Pair; rank: number }> = {
  owner: { n: ['المالك', 'Owner'], rank: 5 },
  gmgr: { n: ['مدير مجموعة', 'Group manager'], rank: 4 },
  umgr: { n: ['مدير وحدة', 'Unit manager'], rank: 3 },
  pharm: { n: ['صيدلي', 'Pharmacist'], rank: 2 },
  cash: { n: ['كاشير', 'Cashier'], rank: 1 },
}

/**
 * The ids are plain strings to the compiler, so a misspelt one in a role's list or a check is not
 * reported; it simply matches nothing here. The ids are also the keys of the permission matrix,
 * which makes renaming one a change to stored permissions.
 */
export const CAPS: readonly (readonly [id: string, name: Pair])[] = [
  ['sales', ['البيع ونقطة البيع', 'Sales and the counter']],
  ['discount', ['خصم فوق الحد', 'Discounts above the limit']],
  ['returns', ['المرتجعات واسترداد النقد', 'Returns and cash refunds']],
  ['cost', ['رؤية الكلفة والهامش والربح', 'See cost, margin and profit']],
  ['stock', ['تعديل المخزون والجرد', 'Stock adjustment and stock-take']],
  ['catalog', ['إنشاء الأصناف واستيرادها', 'Create and import items']],
  ['purchasing', ['المشتريات', 'Purchasing']],
  ['reports', ['التقارير', 'Reports']],
  ['finance', ['المالية والخزينة', 'Finances and cash']],
  ['staff', ['الموظفون والأدوار', 'Staff and roles']],
  ['payroll', ['الرواتب والسحوبات', 'Payroll and withdrawals']],
  ['payapprove', ['اعتماد الرواتب وبنودها', 'Approve payroll and its lines']],
  ['links', ['إدارة الروابط', 'Links management']],
  ['custom', ['تخصيص الواجهة', 'Customisation']],
]

/**
 * Builds a new matrix on each call, so a caller may change its copy without touching another's. Of
 * the 14 capabilities the owner gets 14, a group manager 13, a unit manager 10, a pharmacist 5 and
 * a cashier 1.
 */
export function defaultPermissions(): Permissions {
  const all = CAPS.map(([id]) => id)
  // Turns `['sales']` into `{ sales: 1 }`. What a role may not do is left out rather than set to
  // 0, since the matrix knows only 1 or absent. `as const` keeps the literal type 1, which would
  // otherwise widen to number and not fit `Permissions`.
  const allowed = (ids: string[]) => Object.fromEntries(ids.map((id) => [id, 1 as const]))
  // The managers' rows are made by exclusion, those of the pharmacist and the cashier by listing.
  // A capability added to `CAPS` therefore reaches the first three roles at once, and the other
  // two only when it is named here.
  return {
    owner: allowed(all),
    gmgr: allowed(all.filter((id) => id !== 'custom')),
    umgr: allowed(all.filter((id) => !['finance', 'payapprove', 'links', 'custom'].includes(id))),
    pharm: allowed(['sales', 'returns', 'stock', 'catalog', 'purchasing']),
    cash: allowed(['sales']),
  }
}

export interface Share {
  /**
   * The key under which a link's `share` holds its flag.
   */
  k: ShareKind
  ic: string
  n: Pair
  /** In a summary. */
  sh: Pair
  /** On a chip. */
  c: Pair
  /**
   * One line on what the other side gets, with its limits.
   */
  s: Pair
  /** The types of unit, sorted and joined, between which it may be shared; all when empty. */
  pairs: readonly string[]
}

/**
 * `shareKeys` filters this list and so keeps its order. Each entry of `pairs` must have its two
 * types in alphabetical order, because the lookup sorts them before joining: `clinic-pharmacy`
 * matches, `pharmacy-clinic` never would. Two labs find no pair of their own and are left with the
 * kinds whose list is empty, `msg` and `file`.
 */
export const SHARE: readonly Share[] = [
  {
    k: 'rx',
    ic: 'file-text',
    n: ['استلام الوصفات فوراً', 'Receive prescriptions instantly'],
    sh: ['الوصفات', 'Rx'],
    c: ['وصفات', 'Rx'],
    s: ['الوصفة تصل الصيدلية لحظة كتابتها', 'A prescription reaches the pharmacy as it is written'],
    pairs: ['clinic-pharmacy'],
  },
  {
    k: 'msg',
    ic: 'message-square',
    n: ['المراسلة', 'Messaging'],
    sh: ['المراسلة', 'Messages'],
    c: ['مراسلة', 'Messages'],
    s: ['توضيح جرعة، اقتراح بديل، إبلاغ عن نقص', 'Clarify a dose, propose a substitute, report a stock-out'],
    pairs: [],
  },
  {
    k: 'lab',
    ic: 'flask-conical',
    n: ['نتائج المختبر ظاهرة', 'Lab results visible'],
    sh: ['نتائج المختبر', 'Lab results'],
    c: ['نتائج', 'Results'],
    s: ['تظهر في ملف المريض لدى الطرف الآخر', 'They show in the patient file on the other side'],
    pairs: ['lab-pharmacy', 'clinic-lab'],
  },
  {
    k: 'stock',
    ic: 'package',
    n: ['توفر المخزون ظاهر للطرف الآخر', 'Stock availability visible to the other side'],
    sh: ['المخزون', 'Stock'],
    c: ['مخزون', 'Stock'],
    s: ['متوفر / غير متوفر فقط، بلا كميات ولا أسعار', 'In stock or not only; no quantities, no prices'],
    pairs: ['clinic-pharmacy', 'pharmacy-pharmacy'],
  },
  {
    k: 'file',
    ic: 'folder-open',
    n: ['مشاركة ملف المريض', 'Patient file sharing'],
    sh: ['ملف المريض', 'Patient file'],
    c: ['ملف', 'File'],
    s: ['بموافقة المريض: الحساسية والأدوية الحالية', 'With the patient’s consent: allergies and current medicines'],
    pairs: [],
  },
]

/**
 * Only an active link shares anything: for the other two states `shares` answers false whatever
 * flags the link carries.
 */
export const STAT: Record<LinkState, Pair> = {
  active: ['فعّال', 'Active'],
  pending: ['بانتظار القبول', 'Pending'],
  paused: ['موقوف مؤقتاً', 'Paused'],
}

/**
 * Taken from the record's own type, so an id below that the record doesn't know fails to compile.
 */
type SecretaryPermission = keyof SecretaryPair['perm']

/** What a secretary may do for a doctor. */
export const SECP: readonly (readonly [id: SecretaryPermission, icon: string, name: Pair, short: Pair])[] = [
  ['appt', 'calendar-days', ['المواعيد', 'Appointments'], ['مواعيد', 'Appointments']],
  ['bill', 'banknote', ['الفواتير والتحصيل', 'Billing & collections'], ['فواتير', 'Billing']],
  ['rx', 'file-text', ['إرسال الوصفات إلى الصيدلية', 'Send prescriptions to the pharmacy'], ['وصفات', 'Rx']],
  ['lab', 'flask-conical', ['الاطلاع على نتائج المختبر', 'See lab results'], ['نتائج', 'Results']],
  ['notes', 'notebook-pen', ['الاطلاع على الملاحظات الطبية', 'See medical notes'], ['ملاحظات', 'Notes']],
]

/**
 * `satisfies` checks the shape of each entry but keeps the exact keys in the type. The keys have
 * to match the values of a device's `type`; as the check accepts any string as a key, a type left
 * out here is not reported.
 */
export const DTYPE = {
  till: { ic: 'scan-barcode', n: ['كاشير', 'Till'] },
  desktop: { ic: 'monitor', n: ['حاسوب', 'Desktop'] },
  tablet: { ic: 'tablet', n: ['لوح', 'Tablet'] },
  phone: { ic: 'smartphone', n: ['هاتف', 'Phone'] },
} satisfies Record<string, { ic: string; n: Pair }>

/**
 * The Arabic forms stand in a fixed order: singular, dual, plural for a few (3), and the form
 * after larger numbers such as 12. `countL` reads the dual by its position. The keys `pharmacy`,
 * `clinic` and `lab` must stay equal to the unit types.
 */
export const COUNTED = {
  unit: { ar: ['وحدة', 'وحدتان', 'وحدات', 'وحدة'], feminine: true, en: ['unit', 'units'] },
  group: { ar: ['مجموعة', 'مجموعتان', 'مجموعات', 'مجموعة'], feminine: true, en: ['group', 'groups'] },
  device: NOUNS.device,
  link: NOUNS.link,
  doctor: NOUNS.doctor,
  clinic: NOUNS.clinic,
  change: { ar: ['تغيير', 'تغييران', 'تغييرات', 'تغييراً'], en: ['change', 'changes'] },
  exception: { ar: ['استثناء', 'استثناءان', 'استثناءات', 'استثناءً'], en: ['exception', 'exceptions'] },
  person: { ar: ['شخص', 'شخصان', 'أشخاص', 'شخصاً'], en: ['person', 'people'] },
  pharmacy: { ar: ['صيدلية', 'صيدليتان', 'صيدليات', 'صيدلية'], feminine: true, en: ['pharmacy', 'pharmacies'] },
  lab: { ar: ['مختبر', 'مختبران', 'مختبرات', 'مختبراً'], en: ['lab', 'labs'] },
  org: NOUNS.org,
} satisfies Record<string, Noun>
