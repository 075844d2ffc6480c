// A live store on the desktop: its records are rows of the device database, and this page keeps a copy of them.
//
// The database numbers its changes. A copy whose number isn't the database's is behind, and is loaded again before
// it is read. Windows tell one another what they changed, so that this stays rare.
import type { Members } from '../../../desktop/bridge/call.ts'
import type { db, StoreChange } from '../../../desktop/bridge/calls/storage.ts'
import { unpackRows } from '../../../desktop/bridge/rows.ts'
import type { TextStorage } from './browser-store.rules.ts'
import { keepWriters, type LiveStore, rowsOf, textsOf, toRows } from './live-store.rules.ts'
import { type Contents, change, copy, diff, fromRows, join, restText, split } from './store-document.rules.ts'

export type StoreDatabase = Members<typeof db>

/** A change that another window made, and the version it led to. */
export interface StoreNews {
  store: string
  ver: number
  change: StoreChange
}

export interface RowStore extends LiveStore {
  /** The store as the text of a document, for whoever uses the page's storage. */
  text: { read(): string | null; write(text: string): void; remove(): void }
  hear(news: StoreNews): void
  stats(): StoreStats
}

export interface StoreStats {
  ver: number | undefined
  /** Records in this page's copy. */
  rows: number | null
  reads: number
  loads: number
  writes: number
  put: number
  del: number
}

/** One for all stores of a page. */
export interface StoreHealth {
  /** A store could not be read, and none has been since. */
  hurt: boolean
  changed(ok: boolean): void
}

interface RowStoreOptions {
  database: StoreDatabase
  /** The browser's own: it may still hold the store from before there were rows. */
  storage: TextStorage & { removeItem(key: string): void }
  health: StoreHealth
  tell: (news: StoreNews) => void
}

interface Cache {
  contents: Contents
  /** The version it mirrors, or `BEHIND`. */
  ver: number
  text?: string
  /**
   * Whoever has read the text may write it back with a change. What other windows changed since then must not count
   * as removed by that text, so it stays out of a copy that was given as text.
   */
  isGiven?: boolean
}

/** A store without contents is a text that is no document. */
type Found = { contents?: undefined; text: string } | Cache

const NO_STORE = -1
const BEHIND = -2

export function createRowStore(key: string, { database, storage, health, tell }: RowStoreOptions): RowStore {
  let cache: Cache | undefined
  const counts = { reads: 0, loads: 0, writes: 0, put: 0, del: 0 }

  function look(): Found | undefined {
    counts.reads++
    const ver = database.ver(key)
    if (ver === NO_STORE) return takeOver()
    return cache && cache.ver === ver ? readable(cache) : load()
  }

  function load() {
    const loaded = loadParts()
    if (loaded === undefined) {
      setHurt(true)
      return cache
    }
    if (loaded && !cache) storage.removeItem(key)
    cache = loaded ?? undefined
    counts.loads++
    return readable(cache)
  }

  /** Part by part: the shell reads the next one while this page takes in the last. */
  function loadParts() {
    let part = database.load(key, 0)
    if (!part) return part
    const { ver, json } = part
    const contents = fromRows([], json)
    for (;;) {
      const { next, rows } = part
      change(contents, { put: unpackRows(rows) })
      if (next === undefined) return { contents, ver }
      part = database.load(key, next)
      // Parts of two versions don't make one store.
      if (part?.ver !== ver) return loadWhole()
    }
  }

  function loadWhole() {
    const whole = database.load(key)
    return whole && { contents: fromRows(unpackRows(whole.rows), whole.json), ver: whole.ver }
  }

  /** There are no rows: a store from before there were any moves into them, and stays where it is until it has. */
  function takeOver(): Found | undefined {
    cache = undefined
    const text = storage.getItem(key)
    if (text === null) return readable(undefined)
    const contents = split(text)
    if (!contents) return readable({ text })
    const ver = database.apply(key, diff(undefined, contents))
    if (ver === undefined) return { contents, ver: BEHIND, text }
    storage.removeItem(key)
    cache = { contents, ver, text }
    return readable(cache)
  }

  function readable<T>(found: T) {
    setHurt(false)
    return found
  }

  function setHurt(hurt: boolean) {
    if (health.hurt === hurt) return
    health.hurt = hurt
    health.changed(!hurt)
  }

  /** Changes records or the rest, without regard to what the copy holds. */
  function apply(made: StoreChange) {
    let before = database.ver(key)
    if (before === NO_STORE) {
      const found = takeOver()
      // Rows beside a store that has not moved yet would hide it.
      if (found?.contents && !cache) return false
      before = cache?.ver
      if (before === undefined && made.del) return true
    }
    const ver = database.apply(key, made)
    if (ver === undefined) return false
    count(made)
    if (cache) {
      change(cache.contents, made)
      cache.text = undefined
      cache.ver = ver === cache.ver + 1 ? ver : BEHIND
    }
    // Copies of a store that was removed and made again must not grow into the new one.
    if (before !== undefined) tell({ store: key, ver, change: made })
    return true
  }

  const canWrite = () => {
    if (health.hurt) look()
    return !health.hurt
  }

  function write(text: string) {
    counts.writes++
    const contents = split(text)
    if (!contents) {
      clear()
      storage.setItem(key, text)
      return
    }
    const before = database.ver(key)
    if (before === NO_STORE) cache = undefined
    else if (!cache) {
      load()
      if (health.hurt) throw refusal('cannot be read')
    }
    const old = cache
    const made = diff(old?.contents, contents)
    if (old && !made.put.length && !made.del.length && made.json === undefined) {
      cache = { contents, ver: old.ver, text: old.ver === BEHIND ? undefined : text, isGiven: true }
      return
    }
    const ver = database.apply(key, made)
    if (ver === undefined) throw refusal('did not take the change')
    count(made)
    if (!old) storage.removeItem(key)
    else tell({ store: key, ver, change: made })
    const isNext = !old || ver === old.ver + 1
    cache = { contents, ver: isNext ? ver : BEHIND, text: isNext ? text : undefined, isGiven: true }
  }

  function clear() {
    cache = undefined
    if (database.ver(key) !== NO_STORE && !database.remove(key)) throw refusal('did not take the change')
  }

  function count({ put = [], del = [] }: StoreChange) {
    counts.put += put.length
    counts.del += del.length
  }

  return {
    read() {
      const contents = look()?.contents
      return contents ? copy(contents) : null
    },
    rows: (names) => rowsOf(look()?.contents?.records, names),
    texts: (names) => textsOf(look()?.contents?.records, names),
    put(records) {
      if (!canWrite()) return false
      const put = toRows(records)
      return !put.length || apply({ put })
    },
    merge(records) {
      const rows = toRows(records)
      if (!rows.length) return true
      const stored = look()?.contents?.records
      return canWrite() && apply({ put: keepWriters(rows, stored) })
    },
    del: (names) => !names.length || apply({ del: names.map(([coll, key]) => [String(coll), String(key)]) }),
    rest: (fields) => canWrite() && apply({ json: restText(fields) }),
    kept() {
      const contents = look()?.contents
      return contents ? JSON.parse(contents.rest) : null
    },
    has: () => (database.ver(key) ?? NO_STORE) >= 0 || look() !== undefined,
    sound() {
      const ver = database.ver(key)
      if (ver === undefined) return false
      if (ver !== NO_STORE) look()
      return ver === NO_STORE || !health.hurt
    },

    text: {
      read() {
        const found = look()
        if (!found?.contents) return found?.text ?? null
        found.isGiven = true
        found.text ??= join(found.contents)
        return found.text
      },
      write,
      remove() {
        clear()
        storage.removeItem(key)
      },
    },

    hear(news) {
      if (!cache || cache.isGiven || news.ver !== cache.ver + 1) return
      change(cache.contents, news.change)
      cache.text = undefined
      cache.ver = news.ver
    },

    stats() {
      const rows = cache && [...cache.contents.records.values()].reduce((sum, { size }) => sum + size, 0)
      return { ver: database.ver(key), rows: rows ?? null, ...counts }
    },
  }
}

/** Whoever writes to the page's storage already handles a full one by this name. */
export function refusal(reason: string) {
  const error = new Error(`tavrel store: the local database ${reason}`)
  error.name = 'QuotaExceededError'
  return error
}
