// Finds changed records among tens of thousands after every click. It publishes what the plain test would, but makes no
// text of a record that looks as it did when it was sent, and leaves the middle of long lists to the idle sweep.
import type { ChangeOptions, ChangeTest, Part, PartialLooks } from './changes.rules.ts'
import { type Collection, recordText } from './collection.rules.ts'
import type { LiveRecord } from './options.rules.ts'
import { isPrintedAs, type Shadow, type Shadows, shadowText } from './shadow.rules.ts'
import { createTracking } from './tracking.rules.ts'

export interface ShadowOptions extends ChangeOptions {
  shadows: Shadows
  /** Longer lists number equal keys anew only around those that changed. */
  twinMin: number
}

/** A text, or how a record looked. With `pack` and `whole` its text can't be told from that. */
type Sent = string | Shadow | { text: string; shadow: Shadow }

const DELETED = 'null'
const LONG = 4_000
/** Records at either end of a long list that a quick look reads. */
const ENDS = 24
/** Records in the middle that were changed lately, and may be once more. */
const MOST_RECENT = 300
/** Between two looks at the clock. */
const SWEPT_AT_ONCE = 64
const AUDITED_AT_ONCE = 16

export function createShadowChanges(collection: Collection, options: ShadowOptions): ChangeTest {
  const { device, tools, shadows, isManager } = options
  const { name, unit, index, ownKey } = collection
  const tracking = createTracking(collection, options)
  const isExact = !unit.pack && !unit.whole
  const sent = new Map<string, Sent>()
  const recent = new Set<string>()

  const textOf = (record: object) => recordText(unit, record, tools) ?? DELETED
  const isShown = (record: object) => unit.keep?.(record) !== false
  const isManagersTurn = () => !unit.mgr || isManager()
  const isLong = () => tracking.keys().length > LONG

  function sentText(key: string) {
    const entry = sent.get(key)
    if (typeof entry !== 'object' || entry === null) return entry as string | undefined
    return 'text' in entry ? entry.text : shadowText(entry)
  }

  function remember(key: string, record: object, text?: string) {
    const shadow = shadows.take(record, isExact ? unit.omit : undefined)
    sent.set(key, isExact ? shadow : { text: text ?? textOf(record), shadow })
  }

  function looksSame(key: string, record: object) {
    const entry = sent.get(key)
    if (typeof entry === 'string') return isExact && !unit.omit && isPrintedAs(record, entry)
    if (typeof entry !== 'object' || entry === null) return false
    return 'text' in entry ? shadows.equals(entry.shadow, record) : shadows.equals(entry, record, unit.omit)
  }

  /** Nothing where the record is as it was sent, or where its change stays here. */
  function changeOf(key: string, record: object, isQuick: boolean): LiveRecord[] {
    const before = sentText(key)
    let text = textOf(record)
    if (text === before) {
      // Only quick looks gain by it, and they leave out the middle of a long list.
      if ((isExact || isQuick || !isLong()) && !looksSame(key, record)) remember(key, record, text)
      return []
    }
    if (isLong()) keepRecent(key)
    let staysHere = false
    if (unit.stamp && isManagersTurn()) {
      staysHere = unit.stamp(record, JSON.parse(before ?? DELETED), device, ownKey(key)) === false
      text = textOf(record)
    }
    remember(key, record, text)
    return staysHere || text === (before ?? DELETED) ? [] : [[name, key, text]]
  }

  function keepRecent(key: string) {
    recent.delete(key)
    recent.add(key)
    const [oldest] = recent
    if (recent.size > MOST_RECENT && oldest !== undefined) recent.delete(oldest)
  }

  function deletionOf(key: string): LiveRecord[] {
    const entry = sent.get(key)
    if (!collection.publishesDeletions || !isManagersTurn() || entry === undefined || entry === DELETED) return []
    sent.set(key, DELETED)
    return [[name, key, DELETED]]
  }

  /** One look. Where a record has another key now, all of them are tested under their new ones. */
  function createLook(isQuick = false) {
    const changes: LiveRecord[] = []
    let isRelisted = false

    function test(key: string, record = index.get(key)) {
      if (!record) return
      const isHere = isShown(record)
      if (isHere && (isQuick || isExact) && looksSame(key, record)) return
      if (!isRelisted && !tracking.isKeptBy(key, record)) relist()
      else changes.push(...(isHere ? changeOf(key, record, isQuick) : deletionOf(key)))
    }

    /** A record that another one of the same key hides may get a key of its own. */
    function testAt(place: number) {
      const key = tracking.keys()[place] as string
      const record = tracking.records()[place] as object
      if (index.get(key) === record) test(key, record)
      else if (!isRelisted && !tracking.isKeptBy(key, record)) relist()
    }

    function relist() {
      isRelisted = true
      tracking.relist()
      testNews()
    }

    /** What came and went. Answers whether that was everything. */
    function testNews() {
      const { isAnew, came, gone } = tracking
      tracking.isAnew = false
      tracking.came = new Set()
      if (isAnew) {
        for (const key of sent.keys()) if (!index.has(key)) gone.add(key)
        for (let place = 0; place < tracking.keys().length; place++) testAt(place)
      } else for (const key of came) test(key)
      if (isManagersTurn()) {
        for (const key of gone) if (!index.has(key)) changes.push(...deletionOf(key))
        gone.clear()
      }
      return isAnew
    }

    return { test, testAt, testNews, relist, changes: () => (isManagersTurn() ? changes : []) }
  }

  /** So many records between two looks at the clock. */
  function lookOn(
    isOver: () => boolean,
    goesOn: boolean,
    atOnce: number,
    test: (look: Look, place: number) => void,
  ): Part {
    if (!goesOn) tracking.place = 0
    const look = createLook()
    look.testNews()
    while (tracking.place < tracking.keys().length) {
      test(look, tracking.place++)
      if (tracking.place % atOnce === 0 && isOver()) return { changes: look.changes(), isDone: false }
    }
    return { changes: look.changes(), isDone: true }
  }

  type Look = ReturnType<typeof createLook>

  const parts: PartialLooks = {
    listed: () => ({ keys: tracking.keys(), records: tracking.records() }),
    isNeeded: () => !isExact || !!unit.log || isLong(),
    changedOf(keys) {
      const look = createLook()
      look.testNews()
      for (const key of keys) look.test(key)
      return look.changes()
    },
    sweep: (isOver, goesOn) => lookOn(isOver, goesOn, SWEPT_AT_ONCE, (look, place) => look.testAt(place)),

    audit: (isOver, goesOn, missed) =>
      lookOn(isOver, goesOn, AUDITED_AT_ONCE, (look, place) => {
        const key = tracking.keys()[place] as string
        const record = tracking.records()[place] as object
        const before = look.changes().length
        const isKept = tracking.isKeptBy(key, record)
        if (!isKept) look.relist()
        else {
          const text = sentText(key)
          const isMissed =
            isShown(record) && index.get(key) === record && looksSame(key, record) && textOf(record) !== text
          if (isMissed && text !== undefined) sent.set(key, text)
          look.testAt(place)
          if (!isMissed) return
        }
        const found = look.changes()[before]
        if (found) missed(found[1], isKept ? 'content' : 'list')
      }),
  }

  function mark(key: string, stored = DELETED) {
    const record = index.get(key)
    // What isn't shown here would go out as deleted.
    if (record && isShown(record)) remember(key, record)
    else sent.set(key, collection.publishesDeletions ? DELETED : stored)
  }

  return {
    list(applied) {
      tracking.follow()
      if (applied) tracking.confirm(applied)
    },

    changed(isQuick) {
      const look = createLook(isQuick)
      if (!look.testNews()) {
        const { length } = tracking.keys()
        const isPartly = isQuick && (isLong() || unit.log)
        const end = isPartly ? Math.min(ENDS, length) : length
        for (let place = 0; place < end; place++) look.testAt(place)
        if (isPartly) {
          for (let place = Math.max(end, length - ENDS); place < length; place++) look.testAt(place)
          for (const key of recent) look.test(key)
        }
      }
      return look.changes()
    },

    mark,
    markAll(keys, stored) {
      for (const [key, record] of index) {
        // How it looks is seen when a look reaches it.
        if (!isShown(record)) mark(key)
        else if (!isExact) sent.set(key, textOf(record))
        else {
          const text = stored(key)
          if (text !== undefined && !unit.omit && isPrintedAs(record, text)) sent.set(key, text)
          else mark(key)
        }
      }
      for (const key of keys) if (!index.has(key)) mark(key, stored(key))
      tracking.forgetNews()
    },
    forget(key) {
      sent.delete(key)
      tracking.came.add(key)
    },
    // A quick look reads every record that it reaches, changing or not.
    warm() {},
    isChanged(key) {
      const record = index.get(key)
      return !!record && isShown(record) && textOf(record) !== sentText(key)
    },
    stamp(key) {
      const record = index.get(key)
      const before = sentText(key)
      if (!record || textOf(record) === before) return
      unit.stamp?.(record, JSON.parse(before ?? DELETED), device, ownKey(key))
    },
    texts: () => Object.fromEntries(Array.from(index, ([key, record]) => [key, textOf(record)])),
    sent: sentText,
    parts,
  }
}
