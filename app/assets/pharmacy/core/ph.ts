// The pharmacy's `PH`: offers the models behind the page to its screens. Members that hold records are the models' own
// structures, never copies.
import { viewsDrawnBy } from '../../draw.ts'
import { may } from '../../shell/capability.ts'
import { readControls } from '../../shell/dispatch.ts'
import { openMenus } from '../../shell/menus.ts'
import { offer } from '../../shell/offer.ts'
import { screenMembers, showCounts } from '../../shell/screens.ts'
import { applyMini, keepSideBar } from '../../shell/side-bar.ts'
import { followWindows } from '../../shell/theme.ts'
import { nameItems, viewMembers, welcome } from '../../shell/views.ts'
import { daysFrom } from '../../wording/dates.rules.ts'
import { shareWording } from '../../wording/shell-wording.ts'
import { RXST } from '../branches/branch-record.rules.ts'
import { DAYW } from '../branches/branches.rules.ts'
import { addFinish } from '../counter/finish.ts'
import type { Invoice } from '../counter/invoice.rules.ts'
import { ALLERGY, condNorm, condPicked } from '../customers/conditions.rules.ts'
import { install as signIn } from '../signin/sign-in.ts'
import { mk } from '../stock/drug-rows.rules.ts'
import { expired, expiringSoon } from '../stock/figures.ts'
import { shortTillName } from '../tills/till-devices.rules.ts'
import { CATS, MAXD, PAY, r250, up250 } from './constants.rules.ts'
import { bind, createFigures, type FigureText } from './figures.ts'
import { readKeys } from './keys.ts'
import { createModel, type Model } from './model.ts'
import { navigationMembers, routeNavigation, showScopeLabels } from './navigation.ts'
import { createScheduler } from './scheduler.rules.ts'
import { createUnitQueue } from './units.rules.ts'
import { pharmacyWording } from './wording.ts'

type Members = ReturnType<typeof pharmacyWording> & typeof constants & ReturnType<typeof modelMembers>

export interface PharmacyShell extends Members {
  /** The sample pharmacy, not an account's. */
  DEMO: boolean
  scopeName(): string
  /** What the organisation's screens call the scope. */
  scopeLabel?(): string
  /** The page's figures by their names. */
  B: Record<string, FigureText>
  /** Fills every shown place of a figure. */
  bind(): void
  /** Which render function draws where. */
  readonly jobs: ReturnType<ReturnType<typeof createScheduler>['jobs']>
}

declare module '../../shell/ph.ts' {
  interface PageShell extends PharmacyShell {}
}

const constants = { ALLERGY, condNorm, condPicked, CATS, MAXD, PAY, RXST, DAYW, r250, up250, mk }

export function install() {
  const { extra, renderAll, catchUp, jobs } = createScheduler({
    isShown: (view) => PH.shown(view),
    viewsDrawnBy,
    failed: (reason) => console.error('render failed', reason),
  })
  const model = createModel()
  offer(pharmacyWording(() => model.clock.date))
  offer(constants)
  offer(modelMembers(model))
  offer(screenMembers({ addRender: (render) => extra.push(render) }))
  offer(navigationMembers)
  offer(viewMembers)
  offer({
    DEMO: !model.clock.real,
    BRANCHES: model.places,
    // Names come from the address too, where "constructor" must find nothing.
    ROUTES: Object.create(null),
    TAB_ALIAS: Object.create(null),
    TAB_SUB: Object.assign(Object.create(null), { 'cash:now': 'cashn:moves', 'cash:hist': 'cashh:z' }),
    B: createFigures(),
    bind,
    extra,
    get jobs() {
      return jobs()
    },
    renderAll(full) {
      renderAll(full)
      PH.bind()
      nameItems()
      TAV.icons()
    },
    applyMini,
    can: may,
    miniKey: 'tavrel.ph.mini',
    themeKey: 'tavrel.ph.theme',
  })

  shareWording()
  keepSideBar()
  routeNavigation()
  readControls()
  readKeys()
  openMenus()
  followWindows()
  signIn({
    ...model,
    holder: PHID.id,
    isShiftOpen: () => PH.shv(PH.HERE).open,
    isHome: () => PH.scope === PH.HERE,
  })
  addFinish(model.completion)
  PH.extra.push(
    showScopeLabels,
    () => PH.syncTabOnly(),
    () => showCounts(false),
  )
  document.addEventListener('viewchange', ({ detail: view }) => {
    document.body.dataset.view = view
    catchUp(view)
    PH.bind()
    welcome(view)
    PH.$('.side-nav .nav-item.active')?.scrollIntoView({ block: 'nearest' })
  })
}

function modelMembers({
  suppliers,
  writers,
  checks,
  bookGaps,
  devCheck,
  clock,
  items,
  customers,
  conditions,
  tills,
  devices,
  who,
  branches,
  dayParts,
  session,
  shifts,
  moves,
  money,
  journal,
  counter,
  days,
  drawers,
  closes,
  units,
}: Model) {
  const { isMgr, isMgrUid, pidOfUid, mayName } = writers
  const { TCFG, TLIST } = drawers
  const { zKey, zOk, zNeeds, zPending, zApprove } = closes
  const { PATIENTS, nextFile, nextCustomer } = customers
  const { HERE, MULTI, MYTILL, day, shift, INVOICES, objOf, tillIds, drw, drawer, shvOf } = tills
  const { MAIN: _main, others: _others, splitOf: _split, isAll: _all, ...overBranches } = branches
  const { opNow, recWho, whoName, whoId, firstName, roleText, discountCap } = who
  const { actLog, meName, sesLog, startLog, session: sessionOfToday, shSegs, lockHolder, usersHere } = session
  const invDate = ({ d, sold }: Invoice) => d ?? sold?.d ?? clock.iso
  const { shv, devShift, devRows, zRows, zDevLines, devOfName } = shifts
  return {
    CLK: clock,
    SUP: suppliers,
    ...{ isMgr, isMgrUid, pidOfUid, mayName },
    ...{ checks, bookGaps, devCheck },
    ...items,
    ...{ PATIENTS, nextFile, nextCustomer },
    ...conditions,
    ...{ soonRows: expiringSoon, goneRows: expired },
    ...{ HERE, MULTI, MYTILL, day, shift, INVOICES, objOf, tillIds, drw, drawer, shvOf },
    ...overBranches,
    ...{ opNow, recWho, whoName, whoId, firstName, roleText, discountCap },
    ...{
      actLog,
      meName,
      sesLog,
      startLog,
      shSegs,
      lockHolder,
      usersHere,
      session: sessionOfToday,
      amOf: dayParts.amOf,
    },
    ...{ shv, devShift, devRows, zRows, zDevLines, devOfName },
    ...money,
    ...journal,
    MV: moves,
    ...counter,
    ...createUnitQueue(units),
    ...{ TCFG, TLIST, zKey, zOk, zNeeds, zPending, zApprove },
    invV: days.invV,
    customerName: customers.nameOf,
    /** Today's approved discounts, and by how much each was above the seller's limit. */
    discOver: () =>
      journal.SOLD.filter(({ discBy }) => discBy).map(({ no, who, discBy: by, disc: amt, discOver: over }) => ({
        ...{ no, who, by, amt, over },
      })),
    /** The short name of this PC's till. */
    tillHere: () => shortTillName(devices.here()),
    /** A till's name without its place. */
    devName(id: string) {
      const till = branches
        .scIds('all')
        .flatMap(devices.tillsOf)
        .find((each) => each.id === id)
      return till ? PH.T(shortTillName(till)) : '—'
    },
    /** An invoice's day. */
    invDate,
    /** Days since then. */
    invAge: (invoice: Invoice | undefined) => (invoice ? Math.max(0, -daysFrom(invDate(invoice), clock.date)) : 0),
    scopeName() {
      const label = PH.scopeLabel?.()
      if (label) return label
      const isUnknown = PH.BRANCHES && !PH.BRANCHES.some(({ id }) => id === PH.scope)
      return PH.scope === 'all' || isUnknown ? TAV.t('كل الفروع', 'All branches') : PH.brName(PH.scope)
    },
  }
}
