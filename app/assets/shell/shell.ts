// The page shell of the clinic and the laboratory: implements `PH`.
import type {} from '../cloud/boot.ts'
import type {} from '../cloud/release.ts'
import { safeStorage as storage } from '../cloud/safe-storage.ts'
import { type ClinicRole, clinicRole } from '../doctor/role.rules.ts'
import { viewsDrawnBy } from '../draw.ts'
import { people, type SamplePerson } from '../sample/people.ts'
import { SAMPLE_DAY } from '../wording/dates.rules.ts'
import { shareWording, shellWording } from '../wording/shell-wording.ts'
import { followAddress } from './address.ts'
import { may } from './capability.ts'
import { isDenied, removeDenied } from './denied.ts'
import { readControls } from './dispatch.ts'
import { createJobs } from './jobs.rules.ts'
import { speakLabels } from './labels.ts'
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
    ROLE: ClinicRole
    /** The sample clinic's staff. */
    PEOPLE: Record<string, SamplePerson>
    /** Storage that may refuse. */
    store: { get(key: string): string | null; set(key: string, text: string): void }
    /** Answers false when the page has no picker. */
    clinPick(options: PickOptions): boolean
  }
}

export function install() {
  const role = clinicRole(new URLSearchParams(location.search))
  const isReal = Boolean(globalThis.TAVACCOUNT)
  const jobs = createJobs({
    isShown: (view) => PH.shown(view),
    isAway,
    viewsDrawnBy,
    failed: (reason) => console.error('render failed', reason),
  })

  offer({
    ...shellWording(() => (isReal ? new Date(TAVTIME.now()) : SAMPLE_DAY)),
    ...screenMembers({ addRender: jobs.add, isDenied }),
    ...tabMembers,
    ...viewMembers,
    ...settingsFor(role),
    REAL: isReal,
    ROLE: role,
    HERE: 'c-olvek',
    PEOPLE: { drolvek: { ...people.drolvek }, pexa: { ...people.pexa }, quor: { ...people.quor } },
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

  shareWording()
  removeDenied()
  keepSideBar()
  routeNavigation()
  readControls()
  followWindows()
  followAddress()
  if (document.documentElement.dataset.page !== 'lab') speakLabels()

  document.addEventListener('viewchange', ({ detail: view }) => {
    document.body.dataset.view = view
    jobs.catchUp(view)
    welcome(view)
  })
  document.addEventListener('langchange', () => PH.renderAll(true))
}

/** What the kit's modules read. */
function settingsFor(role: ClinicRole): Partial<PageShell> {
  const isDoctor = role === 'doc'
  const account = globalThis.TAVACCOUNT
  const own = role === 'sec' && account ? `.${account.uid.slice(0, 8)}` : ''
  return {
    wsKey: isDoctor ? 'tavrel.doc.ws' : `tavrel.desk.ws${own}`,
    wsPin: isDoctor ? 'queue' : 'desk',
    wsPinMsg: isDoctor
      ? ['قائمة اليوم تبقى مفتوحة', 'Today’s list stays open']
      : ['الاستقبال يبقى مفتوحاً', 'Reception stays open'],
    wsCalm: true,
    miniKey: 'tavrel.doc.mini',
    uiKey: 'tavrel.doc.ui',
    uiRoles: [
      ['manager', 'الطبيب', 'Doctor'],
      ['pharmacist', 'السكرتارية', 'Secretary'],
    ],
    themeKey: 'tavrel.theme',
    orgScreen: 'org',
  }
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
