// The figures of each branch, and every question that is asked over the branches of a scope.
import { html, type Markup } from '../../markup.ts'
import { half, type Language, type Pair } from '../../wording/pair.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import type { Customers } from '../customers/customers.rules.ts'
import { isPair } from '../signin/who.rules.ts'
import type { DrugRow, Items } from '../stock/items.rules.ts'
import type { Batch } from '../stock/stock-record.rules.ts'
import { HERE, type Invoice, type Tills } from '../tills/tills.rules.ts'
import {
  type BranchRecord,
  type ClosedShift,
  type DrawerMove,
  type Expense,
  emptyBranch,
  type Prescription,
  type PrescriptionDetails,
  type TwoShifts,
} from './branch-record.rules.ts'
import { type BranchStockOptions, createBranchStock } from './branch-stock.rules.ts'
import { earlierInvoices } from './earlier-invoices.rules.ts'
import { MAIN_DAY } from './sample-day.rules.ts'

export * from './branch-record.rules.ts'
export { DAYW } from './sample-day.rules.ts'

export interface BranchOptions {
  clock: Pick<PharmacyClock, 'real'>
  language: () => Language
  tills: Tills
  customers: Pick<Customers, 'PATIENTS' | 'nameOf'>
  items: BranchStockOptions['items'] & Pick<Items, 'packs' | 'isLow'>
  /** This branch's names, and the signed-in person's. */
  identity: { me: Pair; place: { branch: Pair; short: Pair } }
  /** A branch id, or "all". */
  scope: () => string
  /** Absent with an account. */
  sample?: BranchSample
  neighbours?: BranchNeighbours
}

export interface BranchSample {
  main: Pick<BranchRecord, 'ret' | 'hist'> & Partial<Pick<BranchRecord, 'pinv' | 'po' | 'pret'>>
  others: Record<string, BranchRecord>
  two: Record<string, TwoShifts>
  RX: Prescription[]
  rxDetails: Record<string, PrescriptionDetails>
}

/** What other parts of the page tell, asked at every use: a part that is absent has nothing to tell. */
export interface BranchNeighbours {
  BRANCHES?: () => readonly BranchPlace[] | undefined
  /** The branches that a group scope narrows "all" to. */
  scopeSet?: () => readonly string[] | null | undefined
  branchQty?: (branch: string, item: string) => number | undefined
  branchLow?: (branch: string, item: string) => boolean | undefined
  /** The batches that a branch holds, all or those with fewer days left. */
  brBatches?: (branch: string, within?: number) => readonly BatchRow[]
  MOVES?: () => DrawerMove[] | undefined
  EXPENSES?: () => Expense[] | undefined
  employee?: (id: string) => { name: Pair } | null | undefined
  /** Dinars sold on a day before today: -1 is yesterday. */
  salesOf?: (day: number) => number
  /** The closed morning shift of a two-shift day. */
  morningClose?: (branch: string) => ClosedShift | undefined
}

export interface BranchPlace {
  id: string
  on: boolean | 0 | 1
  name: Pair
  short: Pair
  code?: string
}

export interface BatchRow {
  d: DrugRow
  b: Batch
  /** Days left. */
  dl: number
  br: string
}

export type Branches = ReturnType<typeof createBranches>

const SAMPLE_PROFIT = 168_400
const ON_ACCOUNT: Pair = ['على حساب موظف', 'on employee account']

type ListField = {
  [Field in keyof BranchRecord]-?: NonNullable<BranchRecord[Field]> extends readonly unknown[] ? Field : never
}[keyof BranchRecord]
type RowOf<Field extends ListField> = NonNullable<BranchRecord[Field]> extends readonly (infer Row)[] ? Row : never

export function createBranches(options: BranchOptions) {
  const { language, items, customers, identity, scope, sample, neighbours = {} } = options
  const MAIN = mainBranch(options)
  const others = sample?.others ?? {}
  const TWO = sample?.two ?? {}
  for (const [id, branch] of Object.entries(others)) if (TWO[id]) computeHistory(branch, id, neighbours)
  const earlier = sample ? earlierOfToday(MAIN, others, customers.PATIENTS) : new Map<string, Invoice[]>()

  const bd = (branch: string): BranchRecord =>
    branch === HERE ? MAIN : Object.hasOwn(others, branch) ? (others[branch] as BranchRecord) : emptyBranch()
  const placeOf = (branch: string) => neighbours.BRANCHES?.()?.find(({ id }) => id === branch)

  /** All that are open, whatever is in view. */
  function openBranches() {
    const places = neighbours.BRANCHES?.()
    return places ? places.filter(({ on }) => on).map(({ id }) => id) : [HERE]
  }

  function scIds(of = scope()) {
    if (of !== 'all') return [of]
    const group = neighbours.scopeSet?.()
    return group ? openBranches().filter((id) => group.includes(id)) : openBranches()
  }

  const tot = (figure: (branch: BranchRecord, id: string) => number, of?: string) =>
    scIds(of).reduce((sum, id) => sum + figure(bd(id), id), 0)

  const scRows = <Field extends ListField>(field: Field, of?: string) =>
    scIds(of).flatMap((br) => ((bd(br)[field] ?? []) as RowOf<Field>[]).map((v) => ({ v, br })))

  const olderInv = (branch: string): Invoice[] => earlier.get(branch) ?? []

  const qtyIn = (branch: string, item: string) =>
    branch === HERE || !neighbours.branchQty ? items.packs(item) : (neighbours.branchQty(branch, item) ?? 0)

  const stock = createBranchStock({ items, qtyIn })
  for (const [id, branch] of [[HERE, MAIN] as const, ...Object.entries(others)]) {
    compute(branch, 'items', () => items.items().length)
    compute(branch, 'units', () => stock.units(id))
  }

  const lowIn = (branch: string, item: string) =>
    branch === HERE || !neighbours.branchLow ? items.isLow(item) : !!neighbours.branchLow(branch, item)

  const lowBrs = (item: string, of?: string) => scIds(of).filter((branch) => lowIn(branch, item))

  return {
    MAIN,
    others,
    TWO,
    /** Prescriptions at the counter, newest first. */
    RX: MAIN.rxl,
    rxDetails: sample?.rxDetails ?? {},

    bd,
    brName: (branch: string) => half(placeOf(branch)?.name ?? identity.place.branch, language()),
    brShort: (branch: string) => half(placeOf(branch)?.short ?? identity.place.short, language()),
    isAll: () => scope() === 'all',

    openBranches,
    scIds,
    tot,
    scRows,
    scInvoices: (of?: string) => scRows('inv', of).sort(latestFirst),
    /** With the invoices that the sample day had before the listed ones. */
    scSales: (of?: string) =>
      scIds(of)
        .flatMap((br) => [...bd(br).inv, ...olderInv(br)].map((v) => ({ v, br })))
        .sort(latestFirst),
    scRx: (of?: string) => scRows('rxl', of),
    rxWait: (of?: string) => scRows('rxl', of).filter(({ v }) => v.st !== 'done').length,
    olderInv,
    /** How the branch's mixed payments divide into cash and card. */
    splitOf: (branch: string) => (sample && branch === HERE ? MAIN_DAY.mixed : undefined),

    qtyIn,
    qtyOf: (item: string, of?: string) => scIds(of).reduce((sum, branch) => sum + qtyIn(branch, item), 0),
    lowIn,
    lowBrs,
    lowItems: (of?: string) => items.items().filter(({ id }) => lowBrs(id, of).length),
    lowLines(of?: string) {
      const all = items.items()
      return scIds(of).flatMap((br) => all.filter(({ id }) => lowIn(br, id)).map((d) => ({ d, br })))
    },
    /** Soonest to expire first; only those with fewer days left, where that is asked. */
    scBatches: (of?: string, within?: number) =>
      scIds(of)
        .flatMap((branch) => neighbours.brBatches?.(branch, within) ?? [])
        .sort((a, b) => a.dl - b.dl),
    /** At cost. */
    stockValue: () => tot((_branch, id) => stock.value(id)),
    /** Of all that can still be sold, at today's prices. */
    stockProfit: () => tot((_branch, id) => stock.profit(id)),

    /** Whom an invoice names. A person id in `who` is its seller. */
    invWho({ who, emp, pid }: Pick<Invoice, 'who' | 'emp' | 'pid'>): Markup {
      if (isPair(who)) return html`${half(who, language())}`
      const employee = emp ? neighbours.employee?.(emp) : undefined
      if (employee) return html`${half(employee.name, language())} · ${half(ON_ACCOUNT, language())}`
      return html`${customers.nameOf(pid ?? '')}`
    },
  }
}

function mainBranch({ clock, tills, identity, sample, neighbours = {} }: BranchOptions): BranchRecord {
  const { day, shift, INVOICES } = tills
  const main: BranchRecord = {
    ...emptyBranch(),
    rate: 1,
    mf: 1,
    ...(sample && { delta: '+12%', safe: 4_250_000, collected: [286_500, 14] }),
    ...(sample && { week: [571.75, 612, 655.5, 232.5, 902.5, 1083.25] }),
    ...sample?.main,
    by: identity.me,
    day,
    shift,
    inv: INVOICES,
    rxl: sample?.RX ?? [],
  }
  compute(main, 'profit', () => tills.profit + (sample ? SAMPLE_PROFIT : 0))
  compute(main, 'moves', () => neighbours.MOVES?.() ?? [])
  compute(main, 'exp', () => neighbours.EXPENSES?.() ?? [])
  computeHistory(main, HERE, neighbours)
  if (!clock.real) return main

  compute(main, 'week', () => [-6, -5, -4, -3, -2, -1].map((past) => (neighbours.salesOf?.(past) ?? 0) / 1000))
  if (tills.MULTI) compute(main, 'shift', () => tills.aggShift(false))
  return main
}

/** A field that is worked out whenever it is read. */
function compute<Field extends keyof BranchRecord>(
  branch: BranchRecord,
  field: Field,
  get: () => NonNullable<BranchRecord[Field]>,
) {
  Object.defineProperty(branch, field, { get, enumerable: true, configurable: true })
}

function computeHistory(branch: BranchRecord, id: string, { morningClose }: BranchNeighbours) {
  const stored = branch.hist
  compute(branch, 'hist', () => {
    const morning = morningClose?.(id)
    return [...(branch.zNew ?? []), ...(morning ? [morning] : []), ...stored]
  })
}

/** Made at once: the page's own sales would change the figures that the sample day is made from. */
function earlierOfToday(main: BranchRecord, others: Record<string, BranchRecord>, patients: Customers['PATIENTS']) {
  const owing = Object.keys(patients).filter((pid) => (patients[pid]?.debt ?? 0) > 0)
  const { day, inv, shift } = main
  const debtors = owing.map((pid) => ({ pid }))
  const earlier = new Map([[HERE, earlierInvoices({ day, inv, shift, debtors, sample: MAIN_DAY })]])
  for (const [id, { day, inv, shift, debts }] of Object.entries(others)) {
    earlier.set(id, earlierInvoices({ day, inv, shift, debtors: debts.map(({ name }) => ({ who: name })) }))
  }
  return earlier
}

/** Sales just made have no time yet and come first. */
function latestFirst(a: { v: Invoice }, b: { v: Invoice }) {
  const [first, second] = [a.v.time || '99:99', b.v.time || '99:99']
  return first < second ? 1 : first > second ? -1 : 0
}
