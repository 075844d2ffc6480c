// An account's workplace on this page: its `TAVBOOT`, and the way out when the device goes over to another one.
import type { Place } from './account.rules.ts'
import type { AccountBoot } from './boot.ts'
import type {} from './client/client.ts'
import { createCloudLoader } from './cloud-loader.rules.ts'
import { LIVE, type Owner, removeForeignRecords } from './device.rules.ts'
import { createGuard } from './guard.rules.ts'
import type {} from './live/live.ts'
import { watchLock } from './lock-marks.ts'
import { createOutbox } from './outbox.ts'
import type { PageStorage } from './page-storage.ts'
import { createReplay } from './replay.rules.ts'
import { addressOf, routeOf } from './route.rules.ts'
import type { SafeStorage } from './safe-storage.rules.ts'
import type {} from './stores.ts'

interface Opening {
  storage: PageStorage
  safe: SafeStorage
  owner: Owner
  place: Place
  /** The page is the waiting room's display. */
  display: boolean
}

/** What the cloud client consists of. */
const CLIENT_SCRIPTS = [{ src: 'pages/cloud.js', isLoaded: () => Boolean(globalThis.TAVCLOUD) }]
const IDLE_WITHIN = 2_500
const PRUNE_EVERY = 60_000

export function openWorkplace({ storage, safe, owner, place, display }: Opening) {
  const loader = createCloudLoader({
    scripts: () => CLIENT_SCRIPTS.filter((script) => !script.isLoaded()).map((script) => script.src),
    load: addScript,
    client: () => globalThis.TAVCLOUD,
    failed: () => {
      boot.st = 'offline'
    },
    report: (reason) => console.error(reason),
  })
  const gate = {
    on: true as const,
    SEP: '\u0001',
    st: 'off' as const,
    status: () => boot.st,
    cloud: loader.cloud,
    place,
    live: LIVE[place.kind],
    route: routeOf,
    url: addressOf,
    dead: false,
    wiping: 0,
    lastOut: false,
    left: false,
    gone: () => guard.gone(),
    guarded: () => guard.guarded(),
    lockMark(locked: boolean) {
      if (locked) safe.put('tavrel.lockd', owner.who)
      else if (safe.read('tavrel.lockd') === owner.who) safe.write('tavrel.lockd', null)
    },
  }
  const guard = createGuard({ state: gate, storage, owner, warn: (text) => console.warn(text) })
  storage.use(guard.layer)
  guardStores(guard.guarded)
  removeForeignRecords(safe, place.kind)

  const boot: AccountBoot = createOutbox({ boot: gate, owner, storage, mayLead: !display })
  globalThis.TAVBOOT = boot
  boot.onLead = () => keepInStep(boot, owner)
  if (place.kind === 'clinic') boot.kv('tavrel.clinic.pol', 'tavrel.clinic.tv2')

  addEventListener('storage', ({ storageArea, key }) => {
    if (storageArea === localStorage && guard.mustLeave(key)) leaveWorkplace(boot)
  })
  addEventListener('pageshow', ({ persisted }) => {
    if (persisted && !boot.left && boot.gone()) leaveWorkplace(boot)
  })
  catchChooserLinks(boot)
  if (place.kind === 'pharmacy') watchLock(boot, safe)
  if (new URLSearchParams(location.search).get('preview') !== '1') whenIdle(loader.start)
}

/** The outbox gives the live store what it lost, and lets go of what nobody else waits for. */
function keepInStep(boot: AccountBoot, { who }: Owner) {
  const { ls } = boot.live
  const { replayOutbox, prune } = createReplay({
    ...{ boot, account: who, now: Date.now },
    store: {
      texts: (names) => TAVSTORE.texts(ls, names),
      rows: (names) => TAVSTORE.rows(ls, names),
      merge: (records) => TAVSTORE.merge(ls, records),
    },
    post: (recs) => boot.ch.postMessage({ from: 'outbox', cloud: true, recs }),
    setLocal: boot.setLocal,
    durable: async () => (await globalThis.tavrelDesktop?.db.durable()) ?? false,
  })
  replayOutbox()
  if (globalThis.TAVACCOUNT?.offline) setInterval(() => void prune(), PRUNE_EVERY)
}

/** Hides the page at once, so that nothing of it shows on the way. */
export function leaveFor(address: string) {
  document.documentElement.style.setProperty('display', 'none', 'important')
  location.replace(address)
}

/** The device belongs to another workplace now: what this page still holds goes to the outbox of its own. */
function leaveWorkplace(boot: AccountBoot) {
  boot.left = true
  boot.lastOut = true
  try {
    globalThis.TAVLIVE?.lastOut()
  } catch (reason) {
    console.error(reason)
  }
  boot.saveOut(true, true)
  boot.lastOut = false
  leaveFor('start.html?switch=1')
}

/** A store that isn't kept in page storage has its writes guarded here. */
function guardStores(guarded: () => boolean) {
  const { put, del, rest, merge } = TAVSTORE
  TAVSTORE.put = (key, records) => guarded() && put(key, records)
  TAVSTORE.del = (key, names) => guarded() && del(key, names)
  TAVSTORE.rest = (key, fields) => guarded() && rest(key, fields)
  TAVSTORE.merge = (key, records) => guarded() && merge(key, records)
}

/** With an account, people change their workplace on the start page. */
function catchChooserLinks(boot: AccountBoot) {
  const catchClick = (event: Event) => {
    const link = event.target instanceof Element && event.target.closest('a[href]')
    if (!link || !/^(index\.html)([?#]|$)/i.test(link.getAttribute('href') ?? '')) return
    event.preventDefault()
    event.stopImmediatePropagation()
    boot.saveOut(true, true)
    leaveFor('start.html?switch=1')
  }
  addEventListener('click', catchClick, { capture: true })
}

function addScript(src: string) {
  return new Promise<void>((resolve, reject) => {
    const script = document.createElement('script')
    // A module, so that it shares the code that the page has loaded already.
    script.type = 'module'
    script.src = src
    script.async = false
    script.onload = () => resolve()
    script.onerror = () => reject(new Error(`${src} could not be loaded`))
    document.head.append(script)
  })
}

function whenIdle(step: () => void) {
  const plan = () => requestIdleCallback(step, { timeout: IDLE_WITHIN })
  if (document.readyState === 'complete') plan()
  else addEventListener('load', plan, { once: true })
}
