// The page shell that workplaces share: implements `PH`. Each describes its own page to it.
import type {} from '../cloud/boot.ts'
import type {} from '../cloud/release.ts'
import { safeStorage as storage } from '../cloud/safe-storage.ts'
import { viewsDrawnBy } from '../draw.ts'
import type { SamplePerson, SamplePersonId } from '../sample/people.ts'
import { SAMPLE_DAY } from '../wording/dates.rules.ts'
import { shareWording, shellWording } from '../wording/shell-wording.ts'
import { followAddress } from './address.ts'
import { may } from './capability.ts'
import { readControls } from './dispatch.ts'
import { addFrame, type Frame } from './frame.ts'
import { createJobs } from './jobs.rules.ts'
import type { PickOptions } from './neighbours.ts'
import { offer } from './offer.ts'
import type { PageShell } from './ph.ts'
import { screenMembers, showCounts } from './screens.ts'
import { applyMini, keepSideBar } from './side-bar.ts'
import { tabMembers } from './tabs.ts'
import { followWindows } from './theme.ts'
import { nameItems, showRoute, viewMembers, welcome } from './views.ts'

type Wording = ReturnType<typeof shellWording>

declare module './ph.ts' {
  interface PageShell extends Pick<Wording, 'today' | 'toDate' | 'daysFrom' | 'norm' | 'hit' | 'num1'> {
    /** The page runs for an account, not for a sample workplace. */
    REAL: boolean
    /** Whom the page serves, in its workplace's own word. */
    ROLE: string
    /** The staff of the sample workplace. */
    PEOPLE: Record<string, SamplePerson>
    /** Storage that may refuse. */
    store: { get(key: string): string | null; set(key: string, text: string): void }
    /** Answers false when the page has no picker. */
    clinPick(options: PickOptions): boolean
  }
}

/** What a workplace tells the shell about its page. */
export interface WorkplacePage {
  frame: Frame
  /** The screens that whoever uses the page doesn't have. */
  closed: readonly string[]
  /** Storage key, "tavrel.lock." and a name, by which the page locks again after a reload. */
  lockKey: string
  /** Whose page it is now in the sample workplace. */
  person(): SamplePersonId
  /** Whether the sample page asks for that person's PIN also when its address names nobody. */
  asksUnnamed: boolean
  /** What other modules read of `PH`. */
  members: Required<
    Pick<PageShell, 'ROLE' | 'HERE' | 'PEOPLE' | 'wsKey' | 'wsPin' | 'wsPinMsg' | 'miniKey' | 'uiKey' | 'uiRoles'>
  >
}

export function install({ frame, closed, members }: WorkplacePage) {
  const isReal = Boolean(globalThis.TAVACCOUNT)
  const jobs = createJobs({
    isShown: (view) => PH.shown(view),
    isAway,
    viewsDrawnBy,
    failed: (reason) => console.error('render failed', reason),
  })

  offer({
    ...shellWording(() => (isReal ? new Date(TAVTIME.now()) : SAMPLE_DAY)),
    ...screenMembers({ addRender: jobs.add, isDenied: (id) => closed.includes(id) }),
    ...tabMembers,
    ...viewMembers,
    ...members,
    wsCalm: true,
    themeKey: 'tavrel.theme',
    orgScreen: 'org',
    REAL: isReal,
    // Names come from the address too, where "constructor" must find nothing.
    ROUTES: Object.create(null),
    TAB_ALIAS: Object.create(null),
    TAB_SUB: Object.create(null),
    store: {
      get: storage.read,
      set: (key, text) => void storage.write(key, text),
    },
    extra: jobs.extra,
    renderAll(full) {
      jobs.renderAll(full)
      showCounts(isAway())
      nameItems()
      TAV.icons()
      workspace().ws?.sync()
    },
    applyMini,
    can: may,
    clinPick,
  })

  addFrame(frame)
  shareWording()
  keepSideBar()
  routeNavigation()
  readControls()
  followWindows()
  followAddress()

  document.addEventListener('viewchange', ({ detail: view }) => {
    document.body.dataset.view = view
    jobs.catchUp(view)
    welcome(view)
  })
  document.addEventListener('langchange', () => PH.renderAll(true))
}

const isAway = () => globalThis.ORG?.atHome?.() === false

function clinPick({ kind, items, src, title, initialQuery, onChange, onClose }: PickOptions) {
  if (!globalThis.CLINPICK) return false
  CLINPICK?.open({
    kind,
    items: structuredClone(items),
    src,
    title,
    initialQuery,
    onChange: (picked) => onChange?.(structuredClone(picked)),
    onClose: (picked) => onClose?.(structuredClone(picked)),
  })
  return true
}

/** The workspace, where the page has one. */
const workspace = () => PH as { ws?: { sync(): void } }

function routeNavigation() {
  const showView = TAV.go
  TAV.go = (name) => {
    // Below the lock only the first view opens.
    if (document.documentElement.matches('.mlocked') && PH.$('.view.active')) return false
    return showRoute(name, showView)
  }
}
