// The models behind the pharmacy page, joined: each is given those that it asks.
import type {} from '../../cloud/boot.ts'
import type {} from '../../drugs/drugs.ts'
import type {} from '../../org/org.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { createContributions } from '../book/contributions.rules.ts'
import { createPharmacyBook } from '../book/pharmacy-book.rules.ts'
import { createBranchBatches } from '../branches/branch-batches.rules.ts'
import { createBranches } from '../branches/branches.rules.ts'
import { sampleBranches } from '../branches/sample.ts'
import { createSampleDays } from '../branches/sample-days.rules.ts'
import { sampleBranchStock, samplePlaces } from '../branches/sample-places.ts'
import { createCounter } from '../counter/counter.rules.ts'
import { createInvoiceDays } from '../counter/invoice-days.rules.ts'
import { createJournal } from '../counter/journal.rules.ts'
import { sampleSales } from '../counter/sample.ts'
import { condNorm } from '../customers/conditions.rules.ts'
import { createCustomers } from '../customers/customers.rules.ts'
import { sampleCustomers } from '../customers/sample.ts'
import { createDayRecords } from '../days/day-records.rules.ts'
import { createPeriods } from '../days/periods.rules.ts'
import type {} from '../identity/identity.ts'
import { createWriters } from '../identity/writers.rules.ts'
import type {} from '../live/live.ts'
import { accountTeam, type TeamRow } from '../signin/account-team.rules.ts'
import { sampleTeam } from '../signin/sample.ts'
import { createWho } from '../signin/who.rules.ts'
import { createBatchRecords } from '../stock/batch-records.rules.ts'
import { createCompanies } from '../stock/companies.rules.ts'
import { createDisposals } from '../stock/disposals.rules.ts'
import { createItems } from '../stock/items.rules.ts'
import { createNewItems } from '../stock/new-item.rules.ts'
import { createSalePrices } from '../stock/sale-prices.rules.ts'
import { sampleStock } from '../stock/sample.ts'
import { sampleMaster } from '../stock/sample-master.ts'
import { createCloses } from '../tills/closes.rules.ts'
import { createDayParts } from '../tills/day-parts.rules.ts'
import { createDrawerSetting } from '../tills/drawer-setting.rules.ts'
import { sampleTills } from '../tills/sample.ts'
import { sampleLog, sampleMoves } from '../tills/sample-activity.ts'
import { createSession } from '../tills/session.rules.ts'
import { createShiftViews } from '../tills/shift-views.rules.ts'
import { oneTill, type TillDevices, type TillMove } from '../tills/till-devices.rules.ts'
import type { ShiftMarker } from '../tills/till-state.rules.ts'
import { createTills } from '../tills/tills.rules.ts'
import { enlarge } from './enlarge.ts'
import { pharmacyUnits } from './units.rules.ts'

/**
 * Follows the return value of `createModel`, so a member added or dropped there changes this type
 * without another edit.
 */
export type Model = ReturnType<typeof createModel>

/**
 * Builds each model after those whose values it takes, since a `const` can't be read before its
 * line has run. Where two need each other, the earlier one gets a function that looks the later
 * one up when called: `items` reaches `batches` so, `who` reaches `session`, and `branches`
 * reaches `dayParts`. Such a function throws if it is called before the later line has run, so a
 * creator may keep it but must not call it at once.
 */
export function createModel() {
  const clock = PHNOW
  const { id: holder, on: hasAccount } = PHID
  const language = () => TAV.lang
  // The live layer comes after the models.
  const runTag = () => globalThis.PH?.liveTag
  const tell = ([ar, en]: Pair) => TAV.toast(TAV.t(ar, en), 'info')
  const items = createItems({
    ...{ db: TAVDB, clock, language, sample: sampleStock(), tag: runTag },
    // `batches` is made further down and itself takes `items`, so only a function can join the
    // two.
    batchChanged: (id, batch) => batches.batchChanged(id, batch),
  })
  const master = hasAccount ? [] : sampleMaster()
  const companies = createCompanies({ language, now: clock.ms })
  const customers = createCustomers({ language, runTag, sample: hasAccount ? undefined : sampleCustomers() })
  // Must follow `items` and `customers`, which it is given, and runs only in development and
  // without an account.
  if (DEVELOPMENT && !hasAccount) enlarge(TAVDB, items, customers)
  /** Where each till's shift began in the cash book. */
  const markers: Record<string, ShiftMarker> = {}
  const tills = createTills({
    clock,
    drawers: { multi: !!PHID.multi, own: PHID.till ?? '' },
    sample: hasAccount ? undefined : sampleTills(),
  })
  const devices = organisationTills()
  // Made once: `who`, `session`, `records` and `units` are handed this one list, while `writers`
  // reads `PHID.team` again at each call.
  const team: TeamRow[] = hasAccount ? accountTeam(PHID.team) : sampleTeam()
  const places = hasAccount ? undefined : samplePlaces()
  const branchStock = hasAccount ? {} : sampleBranchStock()
  const drawerMoves = hasAccount ? [] : sampleMoves()
  const writers = createWriters({
    real: hasAccount,
    team: () => PHID.team,
    // `whoIs` gives back nothing: this only sets the question off, and does nothing while no
    // subject has offered it.
    lookUp: (account) => PH.whoIs?.(account),
  })
  const who = createWho({
    real: clock.real,
    team: () => team,
    language,
    holder,
    organisation: () => ORG,
    currentUser: () => session.SES.who,
    isMgr: writers.isMgr,
    // Without `TAVACCOUNT` or its `place` both flags are undefined, so the answer is falsy and the
    // account doesn't count as a manager's.
    accountIsManager() {
      const { owner, manager } = globalThis.TAVACCOUNT?.place ?? {}
      return owner || manager
    },
  })
  const batches = createBatchRecords({
    ...{ clock, items, runTag, isManagerAccount: who.isManagerAccount },
    // Without a live layer the missing answer becomes false, so the item counts as not shared.
    isShared: (item) => !!PH.live.layer?.seen('item', item),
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
      scopeSet: () => PH.scopeSet,
      branchQty: (branch, item) => branchStock[branch]?.[item],
      // Low means strictly below the minimum, with a missing quantity or minimum taken as 0. With
      // a minimum of 5, a quantity of 5 is not low, 4 is, and so is an item that the branch
      // doesn't list; an item without a minimum is not low at 0.
      branchLow: (branch, item) => (branchStock[branch]?.[item] ?? 0) < (items.P[item]?.min ?? 0),
      brBatches: (...asked) => brBatches(...asked),
      MOVES: () => drawerMoves,
      morningClose: (branch) => dayParts.amOf(branch)?.row,
    },
  })
  const brBatches = createBranchBatches({ items, bd: branches.bd, qtyIn: branches.qtyIn, places: () => places })
  // The person at work, else whoever locked the page, else the account's holder. `||` passes over
  // an empty string as well as a missing value.
  const by = () => who.whoName(session.SES.who || session.SES.lockBy || holder)
  const journal = createJournal({ clock, by })
  const disposals = createDisposals({ clock, items, log: journal.log, by, runTag })
  const soldHere = () => journal.SOLD
  const days = createInvoiceDays({ clock, tills, journal, customers })
  // Undefined without an account; the sample days below then stand in as the history.
  const records = hasAccount
    ? createDayRecords({
        ...{ clock, language, branches, days, devices, items, who },
        team: () => team,
        session: () => session.SES,
      })
    : undefined
  // The sample days look `dayParts` up late, because `dayParts` is itself given `history`, which
  // answers with these days.
  const pastDays = records ?? createSampleDays(branches, () => dayParts)
  const history = () => pastDays
  const prices = createSalePrices({ here: tills.HERE, isSample: !hasAccount })
  const newItems = createNewItems({ items, prices, clock, log: journal.log })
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
    pins: {
      // Only the holder's PIN is asked about here, and it counts as absent while `TAVPIN` is
      // missing. Staff have none, and reloading or signing in has nothing more to do.
      reload() {},
      hasStaffPin: () => false,
      holderHasPin: () => globalThis.TAVPIN?.has() ?? false,
      signedIn() {},
    },
  })
  /** What happened on the other tills, by till id. */
  const moves: Record<string, TillMove> = {}
  const floats: Record<string, number> = {}
  // Counts up and is never set back, so a number that differs from an earlier one means that money
  // has moved since. `units` gets the function that raises it, `shifts` the one that reads it.
  let moneyMoves = 0
  const moneyMoved = () => {
    moneyMoves++
  }
  const shifts = createShiftViews({
    ...{ clock, language, tills, branches, devices, dayParts, session, who, history, moves, floats },
    moneyVersion: () => moneyMoves,
  })
  const money = createPharmacyBook({
    ...{ clock, language, tills, branches, devices, dayParts, session, places, markers, drawerMoves, history },
    ...{ tell, runTag },
    failed: (what, reason) => console.error(what, reason),
  })
  const counter = createCounter({
    clock,
    language,
    items,
    customers,
    invoices: tills.INVOICES,
    // Asks for this PC's own till at each call, so a sale meets the shift as it is then and not as
    // it was when the page started.
    isShiftOpen: () => shifts.shv(tills.HERE).open,
    discountCap: who.discountCap,
    // The page's settings are made after its first sales.
    isPayOn: (type) => globalThis.PH?.ui?.on('pos', 'pays', type) ?? true,
    preferredPay: () => globalThis.PH?.ui?.get('pos.defPay'),
    sample: hasAccount ? undefined : sampleSales(),
  })
  const contributions = createContributions({ runTag, ms: clock.ms })
  const drawers = createDrawerSetting()
  const closes = createCloses({
    ...{ clock, branch: branches.MAIN, writers, who, session, tell },
    // `PH.live` must exist by the time this is called; only `fast` may be missing. `void` drops
    // the result, so nobody waits for the publishing.
    publish: () => void PH.live.fast?.(),
  })
  const periods = createPeriods({ clock, book: money.book })
  // Comes last because it takes nearly all of the models. `markers`, `moves` and `floats` are the
  // same objects that `money` and `shifts` were given, so they have to be filled in place: a new
  // object put in their stead would not reach those models.
  const units = pharmacyUnits({
    ...{ clock, real: clock.real, runTag, writers, moneyMoved, normaliseCondition: condNorm },
    ...{ items, companies, prices, batches, disposals },
    ...{ customers, tills, markers, moves, floats, session, branches, drawers, closes, journal, days },
    ...{ numbers: counter.numbers, sales: counter, mayAcknowledge: writers.mayAcknowledge },
    currentUser: () => session.SES.who,
    // False until the live layer is there and says that it has booted.
    isRunning: () => globalThis.PH?.live.booted?.() ?? false,
    ...{ book: money.book, drawerMoves, contributions, team },
  })
  return {
    clock,
    places,
    writers,
    items,
    companies,
    master,
    prices,
    newItems,
    batches,
    disposals,
    customers,
    tills,
    devices,
    markers,
    moves,
    who,
    branches,
    dayParts,
    session,
    shifts,
    money,
    contributions,
    journal,
    counter,
    days,
    records,
    periods,
    team,
    drawers,
    closes,
    units,
  }
}

/** The tills that the organisation lists; this PC's is the one that it marks. */
function organisationTills(): TillDevices {
  // Answers wherever the organisation lists no fitting till, so callers needn't handle that case.
  const own = oneTill()
  // Filters at each call, so a change to `ORG` shows without making the models again. Devices
  // whose `st` is "pair" are left out, and without an organisation the list is empty.
  const tills = () => ORG?.devices.filter(({ type, st }) => type === 'till' && st !== 'pair') ?? []
  return {
    tillsOf(branch) {
      const found = tills().filter(({ unit }) => unit === branch)
      // If a branch lists two tills and one of them is at "pair", the other is the whole answer;
      // if both are, the answer comes from `own`.
      return found.length ? found : own.tillsOf(branch)
    },
    here: () => tills().find(({ here }) => here) ?? own.here(),
  }
}

declare module '../../shell/ph.ts' {
  interface PageShell {
    /** Asks the server who an account is. */
    whoIs?(account: string): void
  }
}
