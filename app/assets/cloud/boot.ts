// The gate of every workplace page: it runs before the page's own scripts, finds the workplace that the page is for,
// or sends the window elsewhere before anything shows.
import { type AccountRecord, createPageAccount, type PageAccount, type Place } from './account.rules.ts'
import type { CloudClient } from './cloud-loader.rules.ts'
import type {} from './configuration.ts'
import type {} from './desktop.ts'
import { type LiveNames, takeOver } from './device.rules.ts'
import { type Decision, decide, pageName } from './gate.rules.ts'
import type {} from './local-account.ts'
import type { OutboxDocument } from './outbox-document.rules.ts'
import type { PageStorage } from './page-storage.ts'
import type {} from './release.ts'
import type { Route } from './route.rules.ts'
import { createSafeStorage, type SafeStorage } from './safe-storage.rules.ts'
import { leaveFor, openWorkplace } from './workplace.ts'

declare global {
  /** Absent on the start page, which comes before the gate. */
  var TAVBOOT: Boot
  /** The account that the page runs for; null in a sample workplace. */
  var TAVACCOUNT: PageAccount | null
}

/** The page's storage is absent where the browser refuses it. */
export function install(storage: PageStorage | undefined) {
  globalThis.TAVACCOUNT = null
  globalThis.TAVBOOT = createSampleBoot()
  const safe = storage && createSafeStorage(storage)
  const decision = look(safe)
  if (decision.mode === 'sample') return
  if (safe && decision.who) safe.put('tavrel.cloud.who', decision.who)
  // The browser reads no further in a document that is being left: none of its scripts runs.
  if (decision.mode === 'leave') leaveFor(decision.to)
  else if (storage && safe) enter(storage, safe, decision)
}

function look(storage: SafeStorage | undefined) {
  const query = new URLSearchParams(location.search)
  return decide({
    read: storage?.read,
    address: {
      page: pageName(location.pathname),
      user: query.get('user') ?? '',
      display: query.get('display') ?? '',
    },
    hosted: globalThis.TAVCFG?.hostedWorkspace === true,
    shell: Boolean(globalThis.tavrelDesktop),
    stores: globalThis.TAVSTORE,
    isLocked() {
      const status = globalThis.TAVLOCAL?.status()
      return Boolean(status && 'locked' in status && status.locked)
    },
    opens: (place) => globalThis.TAVRELEASE?.opens(place) ?? place.kind === 'pharmacy',
  })
}

function enter(storage: PageStorage, safe: SafeStorage, decision: Extract<Decision, { mode: 'account' }>) {
  const { account, place, route, display } = decision
  hashPin(safe, account)
  globalThis.TAVACCOUNT = createPageAccount(account, place, route.demoId)
  if (!display) attempt(() => sessionStorage.setItem('tavrel.signed', route.demoId))

  if (safe.read('tavrel.cloud.epoch') === null) safe.write('tavrel.cloud.epoch', '0')
  const owner = { wp: place.id, who: account.uid, ep: safe.read('tavrel.cloud.epoch') ?? '0' }
  const before = takeOver(safe, owner)
  if (before === 'kept') return leaveFor('start.html?db=1')
  if (before === 'wiped') console.warn('tavboot: removed the data of another workplace or person from this device')

  openWorkplace({ storage, safe, owner, place, display })
}

/** A PIN that was kept as its four digits becomes a hash. */
function hashPin(storage: SafeStorage, account: AccountRecord) {
  if (!/^\d{4}$/.test(account.pin ?? '')) return
  attempt(() => {
    const hash = globalThis.TAVPIN?.make(account.pin ?? '')
    if (!hash) return
    account.pin = hash
    storage.write('tavrel.account', JSON.stringify(account))
  })
}

function createSampleBoot(): SampleBoot {
  const out: OutboxDocument = { r: {}, n: {} }
  return {
    on: false,
    leader: false,
    SEP: '\u0001',
    st: 'off',
    status: () => TAVBOOT.st,
    out,
    pending: () => Object.keys(out.r).length + Object.keys(out.n).length,
    kvKeys: {},
    kv() {},
    cloud() {},
    push() {},
    pushNet() {},
  }
}

function attempt(step: () => void) {
  try {
    step()
  } catch {}
}

/** `TAVBOOT.on` tells which: a sample workplace that sends nothing anywhere, or an account's workplace. */
export type Boot = SampleBoot | AccountBoot

export interface SampleBoot extends CommonBoot {
  on: false
  leader: false
}

/** What every page finds on `TAVBOOT`, also in a sample workplace, where the functions do nothing. */
interface CommonBoot {
  /** Stands between the parts of a record id: U+0001. */
  SEP: string
  st: SyncStatus
  status(): SyncStatus
  /** Calls the function with the cloud client, which is loaded first when needed. */
  cloud(use: (client: CloudClient) => void): void

  out: OutboxDocument
  /** The number of records that wait for the server. */
  pending(): number
  push(collection: string, key: string, data: string, role?: string | null, heard?: boolean): void
  pushNet(kind: string, id: string, record: object, heard?: boolean): void
  /** Registers page-storage keys whose values follow the workplace to its other PCs. */
  kv(...keys: string[]): void
  kvKeys: Record<string, 1>
}

/** Modules that hang more on `TAVBOOT` add it here by declaration merging; the outbox does so in outbox.ts. */
export interface AccountBoot extends CommonBoot {
  on: true
  /** This window alone talks to the server and the other PCs. */
  leader: boolean
  place: Place
  live: LiveNames
  /** The page of a place, with what its address needs. */
  route(place: Place): Route
  url(place: Place): string

  /** Whether the device has gone over to another workplace or person since this page opened; true for good. */
  gone(): boolean
  dead: boolean
  /** Whether the page may write now. */
  guarded(): boolean
  /** Above 0 while the cloud client wipes the device. */
  wiping: number
  /** The page hands its last changes to the outbox, though its workplace is gone. */
  lastOut: boolean
  /** The page is leaving. */
  left: boolean
  /** Marks this account's page as locked, so that the start page asks before it opens a workplace. */
  lockMark(locked: boolean): void
}

export type SyncStatus = 'off' | 'offline' | 'connecting' | 'syncing' | 'synced' | 'error'
