// Finds the records of one collection that changed since they were last sent. The layer knows only the interface below.
// Here every record's text is compared with the text that was sent last: plain, and slow where there are many records. A
// faster test takes its place in `createCollections`, must publish the same records, and can be judged by this one.
import { type Collection, recordText } from './collection.rules.ts'
import type { LiveRecord } from './options.rules.ts'
import type { Tools } from './record-tools.rules.ts'

export interface ChangeTest {
  /**
   * Finds the records on the page anew. A pass does so for all of its collections before it asks for changes, so that
   * texts refer to records that are as new as themselves. `applied`: keys that a batch has changed.
   */
  list(applied?: readonly string[]): void
  /** The changes, which from now on count as sent. A quick look may pass over what seldom changes. */
  changed(isQuick: boolean): LiveRecord[]
  /** The record as listed counts as sent. `stored` is its stored text, for one that isn't on the page. */
  mark(key: string, stored?: string): void
  /** So do all, at the start, and those that the store has under these keys. */
  markAll(keys: readonly string[], stored: (key: string) => string | undefined): void
  /** The record counts as never sent. */
  forget(key: string): void
  /** A record that `cool` calls unchanging is looked at in quick publishes again. */
  warm(record: object): void
  isChanged(key: string): boolean
  /** Lets the unit stamp a change that wasn't sent, before the record is merged with one that arrived. */
  stamp(key: string): void
  /** Of each record on the page, as it would be sent now. */
  texts(): Record<string, string>
  /** As last sent or received; "null" for a deleted record. */
  sent(key: string): string | undefined
  /** Only a test that passes over records has it. */
  parts?: PartialLooks
}

/** Looks at some records at a time, where there are so many that a look at all of them would be felt. */
export interface PartialLooks {
  /** As last listed. */
  listed(): { keys: readonly string[]; records: readonly object[] }
  /** Whether quick looks leave some records out. */
  isNeeded(): boolean
  /** The changes of these records. */
  changedOf(keys: readonly string[]): LiveRecord[]
  /** All records until `isOver`, from the first or, with `goesOn`, from where the last look ended. */
  sweep(isOver: () => boolean, goesOn: boolean): Part
  /** The same, and finds out what quick looks and sweeps have missed. */
  audit(isOver: () => boolean, goesOn: boolean, missed: (key: string, why: 'list' | 'content') => void): Part
}

export interface Part {
  changes: LiveRecord[]
  /** Nothing is left of this round. */
  isDone: boolean
}

export interface ChangeOptions {
  device: string
  tools: Tools
  /** Others publish nothing of what only managers write. */
  isManager(): boolean
  /** Records of other units refer to this object by the key. */
  note(collection: Collection, key: string, record: object): void
}

const DELETED = 'null'
/** Records at either end of a log that a quick look reads. */
const LOG_ENDS = 24

export function createTextChanges(collection: Collection, options: ChangeOptions): ChangeTest {
  const { device, tools, isManager, note } = options
  const { name, unit, index, ownKey } = collection
  const sent = new Map<string, string>()
  const warmed = new WeakSet<object>()
  const textOf = (record: object) => recordText(unit, record, tools) ?? DELETED
  const isShown = (record: object) => unit.keep?.(record) !== false
  const wasSent = (key: string) => (sent.get(key) ?? DELETED) !== DELETED

  /** Nothing where the record is as it was sent, or where its change stays here. */
  function changeOf(key: string, record: object) {
    const before = sent.get(key)
    let text = textOf(record)
    if (text === before) return
    let staysHere = false
    if (unit.stamp && isManagersTurn()) {
      staysHere = unit.stamp(record, JSON.parse(before ?? DELETED), device, ownKey(key)) === false
      text = textOf(record)
    }
    sent.set(key, text)
    return staysHere || text === (before ?? DELETED) ? undefined : text
  }

  const isManagersTurn = () => !unit.mgr || isManager()

  function mark(key: string, stored = DELETED) {
    const record = index.get(key)
    // What isn't shown here would go out as deleted.
    if (record && isShown(record)) sent.set(key, textOf(record))
    else sent.set(key, collection.publishesDeletions ? DELETED : stored)
  }

  return {
    list() {
      for (const [key, record] of collection.list()) if (!unit.val) note(collection, key, record)
    },

    changed(isQuick) {
      const changes: LiveRecord[] = []
      const lastOfMiddle = index.size - LOG_ENDS
      const shown = new Set<string>()
      let place = 0
      for (const [key, record] of index) {
        const isInMiddle = place >= LOG_ENDS && place < lastOfMiddle
        place++
        if (!isShown(record)) continue
        shown.add(key)
        const isCool = () => !!unit.cool?.(record)
        if (isQuick && wasSent(key) && ((unit.log && isInMiddle) || (isCool() && !warmed.has(record)))) continue
        const isNew = !sent.has(key)
        const text = changeOf(key, record)
        if (text === undefined) continue
        if (!isQuick && !isNew && isCool()) warmed.add(record)
        changes.push([name, key, text])
      }
      if (!isManagersTurn()) return []
      if (!collection.publishesDeletions) return changes
      for (const [key, text] of sent) {
        if (text === DELETED || shown.has(key)) continue
        sent.set(key, DELETED)
        changes.push([name, key, DELETED])
      }
      return changes
    },

    mark,
    markAll(keys, stored) {
      for (const key of index.keys()) mark(key)
      for (const key of keys) if (!index.has(key)) mark(key, stored(key))
    },
    forget: (key) => void sent.delete(key),
    warm: (record) => void warmed.add(record),
    isChanged(key) {
      const record = index.get(key)
      return !!record && isShown(record) && textOf(record) !== sent.get(key)
    },
    stamp(key) {
      const record = index.get(key)
      const before = sent.get(key)
      if (!record || textOf(record) === before) return
      unit.stamp?.(record, JSON.parse(before ?? DELETED), device, ownKey(key))
    },
    texts: () => Object.fromEntries(Array.from(index, ([key, record]) => [key, textOf(record)])),
    sent: (key) => sent.get(key),
  }
}
