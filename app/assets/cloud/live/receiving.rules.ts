// Takes records that were written elsewhere: first what the page changed itself goes out, then they are applied, and where
// the page made something else of one, the store gets that. Nothing that arrived is published back.
import type { RecordName, StoreRecord } from '../live-store.rules.ts'
import { type Applied, type Entry, type KeysByUnit, keysByUnit, splitId } from './applying.rules.ts'
import type { Collections } from './collections.rules.ts'
import type { Latest } from './latest.rules.ts'
import type {
  AppliedChange,
  HostStore,
  LayerOptions,
  LayerStats,
  LiveHost,
  LiveRecord,
  ReceivedFrom,
  ReceivedRecord,
} from './options.rules.ts'
import type { Publisher } from './publishing.rules.ts'
import type { Sender } from './sending.rules.ts'
import { stopwatch } from './stopwatch.rules.ts'
import type { Stored, StoredRecord } from './stored.rules.ts'
import type { Source } from './unit.rules.ts'
import type { WriteQueue } from './write-queue.rules.ts'

interface Options {
  host: Pick<LiveHost, 'boot' | 'now' | 'timers' | 'announce'>
  options: Pick<LayerOptions, 'before' | 'after' | 'applied' | 'event' | 'redraw' | 'listen'>
  store: HostStore
  stored: Stored
  writes: WriteQueue
  collections: Collections
  /** Units whose records this page must not have. */
  dropped: ReadonlySet<string>
  publisher: Publisher
  sender: Sender
  latest: Latest
  stat: LayerStats
  apply(entries: readonly Entry[]): Applied
  /**
   * While this is true, a record of unknown writer doesn't get its mark.
   */
  isHeld(id: string): boolean
  hasStarted(): boolean
  saveFields(): void
  /** `after` of each unit with the keys that it got, then what waits for each batch. */
  finish(taken: KeysByUnit, src: Source): void
  attempt(what: string, step: () => void): void
}

/**
 * Roles, writers and senders come from elsewhere and are cut to this length: of 80 characters the
 * first 64 stay.
 */
const LONGEST_NAME = 64
/** Only the sync engine brings these, and it names the writer where it knows one. */
const SYNCED: readonly Source[] = ['cloud', 'lan', 'outbox']
/** Whoever sends these has them in the store already. */
const WRITTEN: readonly Source[] = ['tab', 'storage', 'again']

export type Receiver = ReturnType<typeof createReceiver>

export function createReceiver(layer: Options) {
  const { host, options, store, stored, writes, collections, publisher, sender, latest, stat, attempt } = layer

  // Has to run before copy, because before and isKnown tell what was stored and marked until now.
  function entryOf([unit, key, text, role, writer]: ReceivedRecord, { src = 'api', role: from }: ReceivedFrom): Entry {
    const id = `${unit}|${key}`
    // An empty writer counts as none. It becomes '?' if the sync engine brought the record and
    // stays undefined otherwise.
    const named = writer?.slice(0, LONGEST_NAME) || (SYNCED.includes(src) ? '?' : undefined)
    return {
      ...{ id, unit, key, text, src, live: true },
      role: role?.slice(0, LONGEST_NAME) || undefined,
      writer: named,
      from: from?.slice(0, LONGEST_NAME) ?? '',
      before: stored.get(unit, key),
      isKnown: stored.isMarked(id),
    }
  }

  /** Records that came without a writer, and those that page code handed over, aren't in the store as they are here. */
  const isUnwritten = ({ src }: Entry, [, , , , writer]: ReceivedRecord) =>
    SYNCED.includes(src) ? !writer && src !== 'lan' : !WRITTEN.includes(src)

  // Reads the stored copy and not the entry's own text, so that a row written after a refusal or a
  // correction has the outcome. For an older record, which is never copied, it gives what stood
  // before.
  function rowOf({ unit, key }: Entry): StoreRecord {
    const { text, role, writer } = stored.get(unit, key) ?? {}
    return [unit, key, text, role || null, writer || null]
  }

  /** Records that are merged have no later one. */
  function isOlder({ id, unit, key, text }: Entry, at: number | undefined, from = '') {
    const rows = collections.rows(unit)
    if (at === undefined || !rows) return false
    // A merged record passes whatever its time, provided that it isn't a deletion and the page has
    // its key. Its time is still heard below.
    const isMerged = !!rows.unit.merge && text !== 'null' && rows.collection.index.has(key)
    if (!isMerged && latest.isOlder(id, at, from)) return true
    latest.hear(id, at, from)
    return false
  }

  function screen(records: readonly ReceivedRecord[]) {
    // Malformed records are passed over silently, and the rest of the batch goes on.
    const sound = records.filter(isSound)
    const unwanted = sound.filter(([unit]) => layer.dropped.has(unit))
    // Removed from memory and from the store, since whoever sent them may have written them there
    // already.
    for (const [unit, key] of unwanted) stored.remove(unit, key)
    remove(unwanted.map(([unit, key]) => [unit, key]))
    return sound.filter(([unit]) => !layer.dropped.has(unit))
  }

  /** The page isn't ready: it will find them among the stored ones. */
  function keepForStart(records: readonly ReceivedRecord[], from: ReceivedFrom) {
    const rows: StoreRecord[] = []
    for (const record of records) {
      const entry = entryOf(record, from)
      // The copy comes first because rowOf reads it.
      copy(entry)
      if (isUnwritten(entry, record)) rows.push(rowOf(entry))
    }
    if (rows.length) writes.put(rows, true)
  }

  const copy = (entry: Entry) => stored.set(entry.unit, entry.key, recordOf(entry))

  function receive(records: readonly ReceivedRecord[], from: ReceivedFrom = {}) {
    if (host.boot()?.gone?.()) return
    const sound = screen(records)
    // Screening comes before this, so records of dropped units are removed even when the layer
    // hasn't started.
    if (!layer.hasStarted()) return keepForStart(sound, from)
    const { src = 'api' } = from
    const clock = stopwatch(host.timers.ticks)
    attempt('before', () => options.before?.('batch'))
    // Has to come before apply, which would otherwise write over changes of the page that nobody
    // has seen yet.
    publisher.publishBefore(sound)
    stat.rx = { pre: clock() }

    const entries: Entry[] = []
    const unwritten = new Set<string>()
    const older: Entry[] = []
    for (const record of sound) {
      const entry = entryOf(record, from)
      // Older records are neither copied nor applied; they only lead to a write of what is stored
      // here.
      if (isOlder(entry, record[5], from.from)) older.push(entry)
      else entries.push(entry)
      // Even a record that its sender has stored is written again if it has a time and was
      // overwritten, or if writes are under way: the store may then hold something else.
      const isOverwritten = record[5] !== undefined && (latest.isOverwritten(entry.id) || writes.isBusy())
      if (isOverwritten || isUnwritten(entry, record)) unwritten.add(entry.id)
    }
    for (const unit of unitsOf(entries)) if (unit.kind === 'rows') unit.changes.list()
    // Taken before apply, because marking the records later changes what counts as sent. Without
    // an applied hook nobody needs these texts.
    const before = options.applied && textsOf(entries)
    // All copies are set before any record is applied; keep puts the earlier ones back where the
    // page refused.
    for (const entry of entries) copy(entry)
    const applied = layer.apply(entries)
    stat.rx.apply = clock()
    keep(entries, applied, unwritten)
    // The sender may have stored the older text already, so the newer record from memory is
    // written over it.
    if (older.length) writes.put(older.map(rowOf), true)
    for (const { id } of older) latest.write(id)
    stat.rx.store = clock()

    // Comes after keep and before the hooks, so that what the page made of the records is marked
    // before finish and after run.
    const changes = markTaken(applied, before)
    stat.rx.seen = clock()
    layer.finish(keysByUnit(applied.taken.values()), src)
    attempt('after', () => options.after?.('batch'))
    resend(applied.resent)
    stat.rx.after = clock()

    // Counts older records too, as does the announcement below. Only malformed ones and those of
    // dropped units are missing from it.
    stat.got += sound.length
    if (changes.length) attempt('applied', () => options.applied?.(changes, src))
    if (options.event) host.announce(options.event, sound.length)
    attempt('redraw', () => options.redraw?.())
    publisher.soon()
  }

  // Each unit comes once, however many records it got, and names without a unit are skipped.
  const unitsOf = (entries: Iterable<Entry>) =>
    [...new Set(Array.from(entries, ({ unit }) => unit))].flatMap((name) => collections.all.get(name) ?? [])

  /** The store follows what became of the batch, and remembers whose writer nobody has vouched for. */
  function keep(entries: readonly Entry[], { refused, dropped, corrected, taken }: Applied, unwritten: Set<string>) {
    // Keyed by id, so a record that occurs twice in the batch is written once, with its last row.
    const rows = new Map<string, StoreRecord>()
    const write = (entry: Entry) => rows.set(entry.id, rowOf(entry))
    for (const entry of entries) {
      const { id, unit, key } = entry
      const earlier = taken.get(id)
      // If the page took another entry for the same id, that one stands; otherwise it is what was
      // stored before the batch.
      const standing = earlier ? recordOf(earlier) : entry.before
      // For example, the page shows n = 1 and refuses n = 2: memory gets the record with 1 back,
      // and the store is told. Where the texts are equal or the page lacks the key, nothing is put
      // back.
      if (refused.has(id) && standing && standing.text !== entry.text && isOnPage(entry)) {
        stored.set(unit, key, standing)
        write(entry)
      } else if (unwritten.has(id)) write(entry)
    }
    for (const [id, { entry, text, role }] of corrected) {
      const record = stored.get(entry.unit, entry.key)
      // A refused record has just got its standing text back, and a correction would replace that.
      if (!record || refused.has(id)) continue
      stored.set(entry.unit, entry.key, { ...record, text: text ?? record.text, role: role ?? record.role })
      write(entry)
    }
    const gone = entries.filter(({ id }) => dropped.has(id))
    for (const { id, unit, key } of gone) {
      stored.remove(unit, key)
      // Without this the write below would bring back a record that is being deleted.
      rows.delete(id)
    }
    remove(gone.map(({ unit, key }) => [unit, key]))
    if (rows.size) writes.put([...rows.values()], true)
    // Comes last because it looks at the writer of the record that now stands.
    for (const entry of entries) markWriter(entry, refused.has(entry.id))
    layer.saveFields()
  }

  function isOnPage({ unit, key }: Entry) {
    const rows = collections.rows(unit)
    // Units with val never count as having the key, so a record they refuse isn't put back.
    return !!rows && !rows.unit.val && rows.collection.index.has(key)
  }

  function markWriter({ id, unit, key, writer }: Entry, isRefused: boolean) {
    if (!collections.all.has(unit)) return
    // A refused record of unknown writer changes no mark, because what stands on the page isn't
    // from it.
    if (writer === '?' && !isRefused && !layer.isHeld(id)) stored.setMark(id, true)
    else if (writer !== '?' && !(isRefused && stored.get(unit, key)?.writer === '?')) stored.setMark(id, false)
  }

  /** The page has them as it now shows them: that isn't a change of its own. */
  function markTaken({ taken }: Applied, before: ReadonlyMap<string, string | undefined> | undefined) {
    for (const [name, keys] of keysByUnit(taken.values())) {
      // Runs before the keys are listed and marked, so that whatever it changes in the objects
      // belongs to what was taken.
      attempt('norm', () => collections.all.get(name)?.unit.norm?.())
      collections.rows(name)?.changes.list(keys)
    }
    return [...taken.values()].flatMap(({ id, unit, key, text }): AppliedChange[] => {
      const changes = collections.rows(unit)?.changes
      if (!changes) return []
      attempt('seen', () => changes.mark(key, text))
      // Both sides are parsed from texts, so the hook gets plain data and not the page's objects.
      // A record that is new here has null as its earlier state.
      return before ? [{ coll: unit, key, was: parse(before.get(id)), now: parse(changes.sent(key)) }] : []
    })
  }

  const textsOf = (entries: readonly Entry[]) =>
    new Map(entries.map(({ id, unit, key }) => [id, collections.rows(unit)?.changes.sent(key)]))

  function resend(ids: ReadonlySet<string>) {
    // A page that only listens sends nothing, not even its own version of a record.
    if (options.listen) return
    const records = [...ids].flatMap((id): LiveRecord[] => {
      const [unit, key] = splitId(id)
      const text = collections.rows(unit)?.changes.sent(key)
      // A record that has no sent text by now is left out.
      return text === undefined ? [] : [[unit, key, text]]
    })
    sender.send(records, true)
  }

  function remove(names: readonly RecordName[]) {
    if (names.length) store.del(names)
  }

  return receive
}

/** Names that every object has would be found in any list of units. */
const isSound = (record: unknown): record is ReceivedRecord =>
  Array.isArray(record) &&
  record.slice(0, 3).every((part) => typeof part === 'string') &&
  record.length > 2 &&
  !(record[0] in {}) &&
  record[1] !== '__proto__'

/**
 * An empty role falls back on that of the sender. A missing writer is kept as '', which rowOf
 * turns into null for the store.
 */
const recordOf = ({ text, role, from, writer }: Entry): StoredRecord => ({
  ...{ text, role: role || from, writer: writer ?? '' },
})

/**
 * No text gives null, the same as the text of a deleted record.
 */
const parse = (text: string | undefined) => JSON.parse(text ?? 'null')
