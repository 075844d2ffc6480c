// The pharmacy page before its subjects: its frame, the models behind it, and what all of its screens build on, as `PH`.
// Each subject offers the rest itself. Members that hold records are the models' own structures, never copies.
import { beforePaint } from '../../before-paint.ts'
import { viewsDrawnBy } from '../../draw.ts'
import { may } from '../../shell/capability.ts'
import { readControls } from '../../shell/dispatch.ts'
import { addFrame } from '../../shell/frame.ts'
import { openMenus } from '../../shell/menus.ts'
import { offer } from '../../shell/offer.ts'
import { screenMembers, showCounts } from '../../shell/screens.ts'
import { applyMini, keepSideBar } from '../../shell/side-bar.ts'
import { followWindows } from '../../shell/theme.ts'
import { nameItems, viewMembers, welcome } from '../../shell/views.ts'
import { frameOf } from '../../shell/whose.ts'
import { shareWording } from '../../wording/shell-wording.ts'
import type { BookGap } from '../book/gaps.rules.ts'
import { CATS, MAXD, PAY, r250, up250 } from './constants.rules.ts'
import { bind, type FigureText } from './figures.ts'
import { addSurroundings } from './frame.ts'
import { createModel, type Model } from './model.ts'
import { groupAmounts } from './money-fields.ts'
import { navigationMembers, routeNavigation, showScopeLabels } from './navigation.ts'
import { wordPeople } from './people.ts'
import { createScheduler } from './scheduler.rules.ts'
import { sharingLists } from './shared-figures.ts'
import { drawWhenReady } from './start.ts'
import { createUnitQueue } from './units.rules.ts'
import { pharmacyWording } from './wording.ts'

type Members = ReturnType<typeof pharmacyWording> & ReturnType<typeof createUnitQueue> & typeof constants

export interface PharmacyShell extends Members {
  CLK: Model['clock']
  /** The sample pharmacy, not an account's. */
  DEMO: boolean
  /** The page's figures by their names. */
  B: Record<string, FigureText>
  /** Fills every shown place of a figure. */
  bind(): void
  /** What the reports' self-check runs, and whose findings it lists. Subjects add theirs. */
  checks: ((branchIds?: string[]) => string[])[]
  /** Answer the sales whose money the cash book lacks. */
  bookGaps: (() => BookGap[])[]
  /** Which render function draws where. */
  readonly jobs: ReturnType<ReturnType<typeof createScheduler>['jobs']>
}

declare module '../../shell/ph.ts' {
  interface PageShell extends PharmacyShell {}
}

const revealItem = beforePaint(() => PH.$('.side-nav .nav-item.active')?.scrollIntoView({ block: 'nearest' }))

const constants = { CATS, MAXD, PAY, r250, up250 }

export function install(): Model {
  addFrame(frameOf('pharmacy'))
  const { extra, renderAll, catchUp, jobs } = createScheduler({
    isShown: (view) => PH.shown(view),
    viewsDrawnBy,
    failed: (reason) => console.error('render failed', reason),
  })
  const model = createModel()
  const { clock, units } = model
  offer(pharmacyWording(() => clock.date))
  offer(constants)
  offer(createUnitQueue(units))
  offer(screenMembers({ addRender: (render) => extra.push(render) }))
  offer(navigationMembers)
  offer(viewMembers)
  offer({
    CLK: clock,
    DEMO: !clock.real,
    // Names come from the address too, where "constructor" must find nothing.
    ROUTES: Object.create(null),
    TAB_ALIAS: Object.create(null),
    TAB_SUB: Object.create(null),
    B: Object.create(null),
    bind,
    checks: [],
    bookGaps: [],
    extra,
    get jobs() {
      return jobs()
    },
    renderAll(full) {
      sharingLists(() => {
        renderAll(full)
        PH.bind()
      })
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
  openMenus()
  followWindows()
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
    revealItem()
  })
  drawWhenReady()
  addSurroundings()
  wordPeople()
  groupAmounts()
  return model
}
