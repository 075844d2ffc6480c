// What pages ask of the shell's storage.
import { setImmediate as turn } from 'node:timers/promises'
import type { Session } from 'electron'
import type { PackedStore, StoreChange } from '../bridge/calls/storage.ts'
import { contract } from '../bridge/contract.ts'
import { packRows } from '../bridge/rows.ts'
import type { ShellBridge } from '../bridge/shell.ts'
import type { Language } from '../wording.ts'
import type { Database } from './database.ts'
import type { DeviceKey } from './device-key.ts'
import { freeSpace } from './disk-watch.ts'
import type { Journal } from './journal.ts'
import { pickMirrored, readPairs } from './mirror.ts'
import { derivePin } from './pin.ts'
import type { StorageState } from './storage-state.ts'

export interface DataServices {
  /** The profile folder. */
  profile: string
  session: Pick<Session, 'clearCache' | 'clearCodeCaches' | 'clearStorageData'>
  deviceKey: DeviceKey
  storage: StorageState
  journal: Journal
  database: Database
  /** A page has chosen another language. */
  setLanguage: (language: Language) => void
  log: (line: string) => void
}

/** The only stores that pages reach. */
const LIVE_STORES = new Set(['tavrel.clinic.live', 'tavrel.lab.live', 'tavrel.ph.live'])

/** Rows in a part of a store: half a megabyte of text or so. Pages take in longer ones with more work for their memory. */
const PART = 1500
/** Milliseconds that a part has to leave before the next is read. */
const AHEAD = 5

const MOST_SIGNED = 5000
/** Texts signed at a time: a few milliseconds, after which waiting pages get their turn. */
const SIGNED_AT_ONCE = 100

/**
 * Registers the handlers on the bridge. What pages send is checked before it reaches a service,
 * and a request of the wrong shape gets an empty answer, not an error. The state for reading ahead
 * is shared by all pages.
 */
export function answerDataRequests(bridge: ShellBridge, services: DataServices) {
  const { profile, session, deviceKey, storage, journal, database, setLanguage, log } = services

  bridge.answer(contract.clearCache, async () => {
    try {
      await session.clearCache()
      // Without the list of storages Electron would clear every kind, the pages' own local storage
      // among them.
      await session.clearStorageData({ storages: ['cachestorage', 'shadercache', 'serviceworkers'] })
      await session.clearCodeCaches({})
      return true
    } catch (reason) {
      log(`the caches were not cleared: ${reason}`)
      return false
    }
  })

  bridge.answer(contract.keys.pub, () => deviceKey.load().pub)
  bridge.answer(contract.keys.sign, async (_page, texts) => {
    const signatures: string[] = []
    if (!Array.isArray(texts)) return signatures
    for (const text of texts.slice(0, MOST_SIGNED)) {
      signatures.push(deviceKey.sign(String(text)))
      // Signing is synchronous, so the loop itself has to let other events in: after 100
      // signatures, after 200 and so on.
      if (signatures.length % SIGNED_AT_ONCE === 0) await turn()
    }
    return signatures
  })

  bridge.answer(contract.derivePin, (_page, pin, salt, rounds) => derivePin(pin, salt, rounds))

  bridge.answer(contract.storage, async () => ({ kind: storage.kind(), free: await freeSpace(profile) }))

  const isEntry = (entry: [key: unknown, text: unknown]): entry is [string, string | null] =>
    typeof entry[0] === 'string' && (typeof entry[1] === 'string' || entry[1] === null)
  // Null stands for an absent entry, so a bad key looks like one. Undefined from the journal means
  // that the file can't be read now.
  bridge.answer(contract.journal.get, (_page, key) => (typeof key === 'string' ? journal.get(key) : null))
  bridge.answer(contract.journal.set, (_page, ...entry) => {
    // The page gets no word of failure here, so keep does the retrying; setSync below returns the
    // outcome and leaves the rest to the page.
    if (isEntry(entry)) journal.keep(...entry)
  })
  bridge.answer(contract.journal.setSync, (_page, ...entry) => isEntry(entry) && journal.set(...entry))

  const { db } = contract
  bridge.answer(db.state, () => (database.state() === 'ok' ? 'ok' : 'bad'))
  /** What a page will ask for next. */
  let ahead: { store: string; from: number; part: PackedStore | null | undefined } | undefined
  // The timer of the pending read. There is one timer and one slot, so two pages reading in turn
  // displace each other's part, which costs a second read but never gives a wrong one.
  let reading: NodeJS.Timeout | undefined
  const load = (store: string, from?: number) => {
    const content = database.load(store, from === undefined ? undefined : { after: from, most: PART })
    return content && { ...content, rows: packRows(content.rows) }
  }
  bridge.answer(db.load, (_page, store, from) => {
    if (!isLive(store)) return undefined
    if (typeof from !== 'number') return load(store)
    const known = ahead?.store === store && ahead.from === from ? ahead.part : undefined
    // Emptied at every request for a part, together with the timer, so that a read planned for an
    // earlier request can't fill the slot later.
    ahead = undefined
    clearTimeout(reading)
    // A part read ahead serves only while the store has the same version. If a change came
    // between, the part is read afresh from the same position.
    const part = known && known.ver === database.ver(store) ? known : load(store, from)
    const next = part?.next
    if (next !== undefined) {
      reading = setTimeout(() => {
        // The database may have been closed while the timer ran.
        if (database.isOpen()) ahead = { store, from: next, part: load(store, next) }
      }, AHEAD)
    }
    return part
  })
  bridge.answer(db.ver, (_page, store) => (isLive(store) ? database.ver(store) : undefined))
  bridge.answer(db.apply, (_page, store, change) =>
    isLive(store) && isChange(change) ? database.apply(store, change) : undefined,
  )
  bridge.answer(db.remove, (_page, store) => isLive(store) && database.remove(store))

  bridge.answer(db.durable, async () => database.durable())

  bridge.answer(db.kv.all, () => {
    const rows = database.kv.all()
    return rows && pickMirrored(rows)
  })
  bridge.answer(db.kv.set, (_page, list) => {
    const pairs = readPairs(list)
    const count = pairs && database.kv.set(pairs)
    // Undefined covers both a refused list and a database that gave no count; the language then
    // stays as it is. A count of 0 is a valid answer and passes.
    if (count === undefined) return undefined
    // The last pair wins, as it does in the database, where pairs are written in order.
    const language = pairs?.findLast(([key]) => key === 'tavrel.lang')
    if (language) setLanguage(language[1] === 'en' ? 'en' : 'ar')
    return count
  })
}

const isLive = (store: unknown): store is string => typeof store === 'string' && LIVE_STORES.has(store)

function isChange(change: unknown): change is StoreChange {
  if (typeof change !== 'object' || change === null) return false
  // A part left out counts as empty and passes. Null does not get the default, so { put: null } is
  // refused.
  const { put = [], del = [], json = '' } = change as Partial<Record<keyof StoreChange, unknown>>
  return isNamed(put) && isNamed(del) && typeof json === 'string'
}

/** Each row begins with its collection and its key. */
const isNamed = (rows: unknown) =>
  Array.isArray(rows) &&
  rows.every((row) => Array.isArray(row) && typeof row[0] === 'string' && typeof row[1] === 'string')
