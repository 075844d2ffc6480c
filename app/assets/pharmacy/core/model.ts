// The models behind the pharmacy page, joined: each is given those that it asks.
import type {} from '../../cloud/boot.ts'
import type {} from '../../drugs/drugs.ts'
import type {} from '../../org/org.ts'
import { createPharmacyBook } from '../book/pharmacy-book.rules.ts'
import { createBranchBatches } from '../branches/branch-batches.rules.ts'
import { type BranchPlace, createBranches } from '../branches/branches.rules.ts'
import { sampleBranches } from '../branches/sample.ts'
import { createSampleDays } from '../branches/sample-days.rules.ts'
import { sampleBranchStock, samplePlaces } from '../branches/sample-places.ts'
import type { CompletionOptions } from '../counter/complete.rules.ts'
import { createCounter } from '../counter/counter.rules.ts'
import { createJournal } from '../counter/journal.rules.ts'
import { sampleSales } from '../counter/sample.ts'
import { condNorm, createConditions, type Picker } from '../customers/conditions.rules.ts'
import { createCustomers } from '../customers/customers.rules.ts'
import { sampleCustomers } from '../customers/sample.ts'
import type {} from '../identity/identity.ts'
import { type PrescriberId, prescribers } from '../prescriptions/sample.ts'
import { sampleSuppliers } from '../purchasing/sample.ts'
import { sampleTeam } from '../signin/sample.ts'
import { createWho } from '../signin/who.rules.ts'
import { createItems } from '../stock/items.rules.ts'
import { sampleStock } from '../stock/sample.ts'
import { createDayParts } from '../tills/day-parts.rules.ts'
import { sampleTills } from '../tills/sample.ts'
import { sampleLog, sampleMoves } from '../tills/sample-activity.ts'
import { createSession } from '../tills/session.rules.ts'
import { bookForCheck, checkShifts } from '../tills/shift-check.rules.ts'
import { createShiftViews } from '../tills/shift-views.rules.ts'
import { oneTill, type TillDevices, type TillMove } from '../tills/till-devices.rules.ts'
import type { ShiftMarker } from '../tills/till-units.rules.ts'
import { createTills } from '../tills/tills.rules.ts'
import { enlarge } from './enlarge.ts'

export type Model = ReturnType<typeof createModel>

export function createModel() {
  const clock = PHNOW
  const { id: holder, on: hasAccount } = PHID
  const language = () => TAV.lang
  const items = createItems({ db: TAVDB, clock, language, sample: sampleStock() })
  const customers = createCustomers({
    language,
    normaliseCondition: condNorm,
    sample: hasAccount ? undefined : sampleCustomers(),
  })
  if (DEVELOPMENT && !hasAccount) enlarge(TAVDB, items, customers)
  /** Where each till's shift began in the cash book. */
  const markers: Record<string, ShiftMarker> = {}
  const tills = createTills({
    clock,
    markers,
    drawers: { multi: !!PHID.multi, own: PHID.till ?? '' },
    sample: hasAccount ? undefined : sampleTills(),
    currentUser: () => session.SES.who,
  })
  const devices = organisationTills()
  const team = hasAccount ? undefined : sampleTeam()
  const places = hasAccount ? undefined : samplePlaces()
  const branchStock = hasAccount ? {} : sampleBranchStock()
  const drawerMoves = hasAccount ? [] : sampleMoves()
  const isMgr = (person: string) =>
    !hasAccount || !!PHID.team?.some(({ id, owner, mgr }) => id === person && (owner || mgr))
  const who = createWho({
    real: clock.real,
    team: () => team,
    language,
    holder,
    organisation: () => ORG,
    currentUser: () => session.SES.who,
    isMgr,
    accountIsManager() {
      const { owner, manager } = globalThis.TAVACCOUNT?.place ?? {}
      return owner || manager
    },
  })
  const branches = createBranches({
    clock,
    language,
    tills,
    customers,
    items,
    identity: PHID,
    scope: () => PH.scope,
    sample: hasAccount ? undefined : sampleBranches(),
    neighbours: {
      BRANCHES: () => places,
      branchQty: (branch, item) => branchStock[branch]?.[item],
      branchLow: (branch, item) => (branchStock[branch]?.[item] ?? 0) < (items.P[item]?.min ?? 0),
      brBatches: (branch) => brBatches(branch),
      MOVES: () => drawerMoves,
      morningClose: (branch) => dayParts.amOf(branch)?.row,
    },
  })
  const brBatches = createBranchBatches({ items, bd: branches.bd, qtyIn: branches.qtyIn, places: () => places })
  const journal = createJournal({ clock, by: () => who.whoName(session.SES.who || session.SES.lockBy || holder) })
  const soldHere = () => journal.SOLD
  const days = hasAccount ? undefined : createSampleDays(branches, () => dayParts)
  const history = () => days
  const dayParts = createDayParts({ clock, branches, devices, who, history, soldHere })
  const session = createSession({
    clock,
    tills,
    devices,
    dayParts,
    who,
    holder,
    history,
    soldHere,
    organisation: () => ORG,
    team: () => team,
    log: hasAccount ? undefined : sampleLog(),
    account: globalThis.TAVACCOUNT?.uid,
  })
  /** What happened on the other tills, by till id. */
  const moves: Record<string, TillMove> = {}
  const shifts = createShiftViews({ clock, language, tills, branches, devices, dayParts, session, who, history, moves })
  const money = createPharmacyBook({
    ...{ clock, language, tills, branches, devices, dayParts, session, places, markers, drawerMoves, history },
    tell: ([ar, en]) => TAV.toast(TAV.t(ar, en), 'info'),
    failed: (what, reason) => console.error(what, reason),
  })
  const devCheck = (branchIds?: string[]) =>
    checkShifts(
      { clock, branches, devices, views: shifts, sold: soldHere, book: () => bookForCheck(money, clock.yiso) },
      branchIds,
    )
  const conditions = createConditions({
    language,
    picker: () => globalThis.CLINPICK,
    otherMedicines: () => Object.values(customers.PATIENTS).flatMap(({ omeds }) => omeds ?? []),
  })
  const counter = createCounter({
    clock,
    language,
    items,
    customers,
    invoices: tills.INVOICES,
    isShiftOpen: () => shifts.shv(tills.HERE).open,
    discountCap: who.discountCap,
    // The page's settings are made after its first sales.
    isPayOn: (type) => globalThis.PH?.ui?.on('pos', 'pays', type) ?? true,
    preferredPay: () => globalThis.PH?.ui?.get('pos.defPay'),
    sample: hasAccount ? undefined : sampleSales(),
  })
  const completion: CompletionOptions = {
    ...{ clock, items, customers, tills, devices, who, session, money, journal },
    ...{ basket: counter, pricing: counter, sales: counter, numbers: counter.numbers, time: counter.NOWT },
    queue: branches,
    prescriber: (id) => (hasAccount ? undefined : prescribers[id as PrescriberId]?.n),
    account: globalThis.TAVACCOUNT?.uid,
    hasLoyalty: () => !!globalThis.PH?.onRedeem,
  }
  return {
    clock,
    places,
    /** An item's supplier is its place in this list. */
    suppliers: hasAccount ? [] : sampleSuppliers,
    isMgr,
    devCheck,
    items,
    customers,
    conditions,
    tills,
    devices,
    moves,
    who,
    branches,
    dayParts,
    session,
    shifts,
    money,
    journal,
    counter,
    completion,
  }
}

/** The tills that the organisation lists; this PC's is the one that it marks. */
function organisationTills(): TillDevices {
  const own = oneTill()
  const tills = () => ORG?.devices.filter(({ type, st }) => type === 'till' && st !== 'pair') ?? []
  return {
    tillsOf(branch) {
      const found = tills().filter(({ unit }) => unit === branch)
      return found.length ? found : own.tillsOf(branch)
    },
    here: () => tills().find(({ here }) => here) ?? own.here(),
  }
}

declare module '../../shell/neighbours.ts' {
  interface ClinicalPicker extends Picker {}
}

declare module '../../shell/ph.ts' {
  interface PageShell {
    /** Absent in a pharmacy of one branch. */
    BRANCHES?: BranchPlace[]
  }
}
