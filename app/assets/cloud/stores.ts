// `TAVSTORE`: every record of the workplace on this device, and the copy of the keys that say who the device is.
// It loads before anything that reads an account.
import type { StoreRow } from '../../../desktop/bridge/calls/storage.ts'
import { createBrowserStore } from './browser-store.rules.ts'
import { createKeyMirror, type MirrorState, STAMP } from './key-mirror.rules.ts'
import type { LiveStore, RecordName, StoreCopy, StoreFields, StoreRecord } from './live-store.rules.ts'
import type { PageStorage } from './page-storage.ts'
import {
  createRowStore,
  refusal,
  type StoreDatabase,
  type StoreHealth,
  type StoreNews,
  type StoreStats,
} from './row-store.rules.ts'
import { createSafeStorage } from './safe-storage.rules.ts'
import './desktop.ts'

declare global {
  var TAVSTORE: LiveStores
}

/** Each operation takes one of `keys`, and answers false or null for any other. `LiveStore` says what they do. */
export interface LiveStores {
  readonly keys: readonly string[]
  /** The stores are rows of the device database. */
  readonly on: boolean
  /** The device database cannot be used. */
  readonly bad: boolean
  /** A store could not be read, and none has been since. */
  readonly hurt: boolean
  readonly mirror: Readonly<MirrorState>
  read(key: string): StoreCopy | null
  texts(key: string, names: readonly RecordName[]): (string | null)[]
  rows(key: string, names: readonly RecordName[]): (StoreRow | null)[]
  put(key: string, records: readonly StoreRecord[]): boolean
  merge(key: string, records: readonly StoreRecord[]): boolean
  del(key: string, names: readonly RecordName[]): boolean
  rest(key: string, fields: object): boolean
  kept(key: string): StoreFields | null
  has(key: string): boolean
  /** True for any other key. */
  sound(key: string): boolean
  stats(): Record<string, StoreStats>
}

export interface LiveStoresOptions {
  /** Absent where the browser refuses it. */
  storage: PageStorage | undefined
  /** Absent in an ordinary browser. */
  database: StoreDatabase | undefined
  /** A page in a frame leaves the mirror's first pass to the window. */
  isFrame: boolean
  /** Reading a store has begun to fail, or works again. */
  healthChanged(ok: boolean): void
  /** Joins the windows of this PC: answers how to tell them something. */
  connect(hear: (news: StoreNews) => void): (news: StoreNews) => void
}

const KEYS = ['tavrel.clinic.live', 'tavrel.lab.live', 'tavrel.ph.live']
const NO_MIRROR: MirrorState = { on: false, did: 'none', keys: 0 }

export function install(storage: PageStorage | undefined) {
  globalThis.TAVSTORE = createLiveStores({
    storage,
    database: findDatabase(),
    isFrame: window !== window.top,
    healthChanged(ok) {
      if (!ok) console.error('tavrel store: the local database cannot be read')
      document.dispatchEvent(new CustomEvent('tavsave', { detail: { ok, waiting: 0 } }))
    },
    connect(hear) {
      const channel = new BroadcastChannel('tavrel.store')
      channel.onmessage = ({ data }) => hear(data)
      return (news) => channel.postMessage(news)
    },
  })
}

export function createLiveStores(options: LiveStoresOptions): LiveStores {
  const { storage, database } = options
  if (!storage || !database) return inBrowser(storage)
  if (isUsable(database) || isUsable(database)) return inRows(storage, database, options)
  // This device has never had rows: what its browser holds is all there is.
  const hasNeverHadRows = storage.raw.getItem(STAMP) === null
  if (hasNeverHadRows && KEYS.some((key) => storage.raw.getItem(key) !== null)) return inBrowser(storage)
  return outOfReach(storage)
}

function inBrowser(storage: PageStorage | undefined) {
  const store = (key: string) => createBrowserStore(key, storage ?? NO_STORAGE)
  return gather(new Map(KEYS.map((key) => [key, store(key)])), {})
}

function inRows(storage: PageStorage, database: StoreDatabase, options: LiveStoresOptions) {
  const health: StoreHealth = { hurt: false, changed: options.healthChanged }
  const tell = options.connect((news) => stores.get(news.store)?.hear(news))
  const stores = new Map(
    KEYS.map((key) => [key, createRowStore(key, { database, storage: storage.raw, health, tell })]),
  )
  storage.use({
    read(key, next) {
      const store = stores.get(key)
      return store ? store.text.read() : next()
    },
    write(key, value, next) {
      const store = stores.get(key)
      if (store) store.text.write(value)
      else next()
    },
    remove(key, next) {
      const store = stores.get(key)
      if (store) store.text.remove()
      else next()
    },
  })
  return gather(stores, {
    on: true,
    health,
    mirror: startMirror(storage, database, options.isFrame),
    stats: () => Object.fromEntries(Array.from(stores, ([key, store]) => [key, store.stats()])),
  })
}

/** A database that cannot be opened is never taken for an empty one: nothing is read, and every write fails. */
function outOfReach(storage: PageStorage) {
  storage.use({
    read: (key, next) => (KEYS.includes(key) ? null : next()),
    write(key, _value, next) {
      if (KEYS.includes(key)) throw refusal('cannot be opened')
      next()
    },
    remove(key, next) {
      if (!KEYS.includes(key)) next()
    },
  })
  return gather(new Map(), { bad: true })
}

function startMirror(storage: PageStorage, { kv }: StoreDatabase, isFrame: boolean) {
  if (!kv?.all || !kv.set) return NO_MIRROR
  const mirror = createKeyMirror({
    keyValues: kv,
    storage: createSafeStorage({ ...storage.raw, keys: storage.keys }),
  })
  if (!isFrame) mirror.start()
  storage.use(mirror.layer)
  return mirror.state
}

interface Kind {
  on?: boolean
  bad?: boolean
  health?: StoreHealth
  mirror?: MirrorState
  stats?: LiveStores['stats']
}

function gather(stores: ReadonlyMap<string, LiveStore>, kind: Kind): LiveStores {
  const { on = false, bad = false, health, mirror = NO_MIRROR, stats = () => ({}) } = kind
  return {
    keys: KEYS,
    on,
    bad,
    get hurt() {
      return health?.hurt ?? false
    },
    mirror,
    read: (key) => stores.get(key)?.read() ?? null,
    rows: (key, names) => stores.get(key)?.rows(names) ?? names.map(() => null),
    texts: (key, names) => stores.get(key)?.texts(names) ?? names.map(() => null),
    put: (key, records) => stores.get(key)?.put(records) ?? false,
    merge: (key, records) => stores.get(key)?.merge(records) ?? false,
    del: (key, names) => stores.get(key)?.del(names) ?? false,
    rest: (key, fields) => stores.get(key)?.rest(fields) ?? false,
    kept: (key) => stores.get(key)?.kept() ?? null,
    has: (key) => stores.get(key)?.has() ?? false,
    sound: (key) => stores.get(key)?.sound() ?? !(bad && KEYS.includes(key)),
    stats,
  }
}

function isUsable(database: StoreDatabase) {
  return database.state() !== 'bad' && database.ver('tavrel.clinic.live') !== undefined
}

/** The bridge stands in the window's own page; frames in it reach it there. */
function findDatabase() {
  let page: typeof window = window
  for (let step = 0; step <= 3; step++) {
    try {
      if (page.tavrelDesktop?.db) return page.tavrelDesktop.db
    } catch {
      // A page of another origin.
    }
    if (page === page.top) return undefined
    page = page.parent as typeof window
  }
  return undefined
}

const NO_STORAGE = {
  getItem: () => null,
  setItem() {
    throw new Error('this browser keeps nothing')
  },
}
