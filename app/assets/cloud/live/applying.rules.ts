// A batch of records on its way into the page: in the order in which units need one another, those that wait for another
// record once more after it, then the references between them.
import { type Applying, applyRecord, type Outcome } from './apply.rules.ts'
import type { Collections, Registered } from './collections.rules.ts'
import type { JudgedRecords } from './judged.rules.ts'
import type { StoredRecord } from './stored.rules.ts'
import type { Arrival, Source } from './unit.rules.ts'

/** A record as it arrived. */
export interface Entry {
  id: string
  unit: string
  key: string
  text: string
  /** As the record itself names them. */
  role: string | undefined
  writer: string | undefined
  /** Of the batch. */
  from: string
  src: Source
  live: boolean
  /** What the store held under its name before. */
  before: StoredRecord | undefined
  /** Accepted once although nobody vouched for its writer. */
  isKnown: boolean
}

/** What a batch came to. */
export interface Applied {
  /** Records that the page has now, or has no longer. */
  taken: Map<string, Entry>
  refused: Set<string>
  dropped: Set<string>
  /** What the store must hold in place of what arrived. */
  corrected: Map<string, { entry: Entry; text: string | undefined; role: string | undefined }>
  /** Records of which this PC's state is to be published. */
  resent: Set<string>
}

interface Options {
  collections: Collections
  judged: JudgedRecords<Entry>
  applying: Applying
  /** Units without a rank are applied as they were registered. */
  isOrdered: boolean
  error(text: string, reason: unknown): void
}

const RETRIES = 3
/** From so many stored records of one unit on they are loaded together. */
const MANY = 500
const LONGEST_NAME = 64

export function createApplier({ collections, judged, applying, isOrdered, error }: Options) {
  const { all, tools } = collections
  const rank = ({ unit, place }: Registered) => unit.rank ?? (isOrdered ? place : 0)

  function compare(one: Entry, other: Entry) {
    const [a, b] = [all.get(one.unit), all.get(other.unit)]
    if (!a || !b) return Number(!a) - Number(!b)
    return KINDS.indexOf(a.kind) - KINDS.indexOf(b.kind) || rank(a) - rank(b)
  }

  function applyOne(entry: Entry, applied: Applied) {
    const registered = all.get(entry.unit)
    if (!registered || registered.unit.on?.() === false) return
    const { id, key, text } = entry
    if (registered.kind !== 'rows') {
      const why = registered.receive(key, text)
      return settle(entry, why ? { is: 'refused', why } : { is: 'applied' }, applied)
    }
    const arrival = arrivalOf(entry)
    const outcome = applyRecord(registered.collection, text, arrival, applying)
    settle(entry, outcome, applied)
    if (outcome.is === 'refused') return
    if (outcome.is === 'applied') judged.judgeAgain(entry, !!arrival.again)
    const role = (entry.live && arrival.by?.slice(0, LONGEST_NAME)) || undefined
    const corrected = outcome.is === 'applied' ? outcome.text : undefined
    if (corrected !== undefined || role) applied.corrected.set(id, { entry, text: corrected, role })
    if (arrival.resend) applied.resent.add(id)
    const record = registered.collection.index.get(key)
    if (record && !registered.unit.val) collections.note(registered.collection, key, record)
    // The next record of this name in the batch must not find a change of the page's own.
    if (entry.live && registered.unit.merge && registered.unit.stamp) registered.changes.mark(key, text)
  }

  function settle(entry: Entry, outcome: Outcome, { taken, refused, dropped }: Applied) {
    const { id } = entry
    if (outcome.is === 'ignored') return
    refused.delete(id)
    if (outcome.is === 'refused') {
      refused.add(id)
      judged.release(id)
      judged.setAside(entry, outcome.why)
    } else if (outcome.is === 'held') judged.hold(entry, outcome.why)
    else {
      judged.accept(id)
      if (outcome.is === 'applied') taken.set(id, entry)
      else if (outcome.is === 'dropped') dropped.add(id)
      else judged.skip(entry, outcome.why)
    }
  }

  function attempt(entry: Entry, applied: Applied) {
    try {
      applyOne(entry, applied)
    } catch (reason) {
      error('live: record skipped', reason)
    }
  }

  /** Records of one unit stand together where many are loaded. */
  function applyAll(entries: readonly Entry[], applied: Applied) {
    for (let from = 0; from < entries.length; ) {
      const { unit, live } = entries[from] as Entry
      let to = from + 1
      while (entries[to]?.unit === unit) to++
      const together = entries.slice(from, to)
      const steps = () => {
        for (const entry of together) attempt(entry, applied)
      }
      const rows = collections.rows(unit)
      if (rows && !live && together.length > MANY) rows.collection.addTogether(steps)
      else steps()
      from = to
    }
  }

  /** Those that were held before, too: what they wait for may have come. */
  function retryHeld(applied: Applied) {
    for (let round = 0; round < RETRIES; round++) {
      const waiting = judged.waiting().sort(compare)
      for (const entry of waiting) attempt(entry, applied)
      if (waiting.every(({ id }) => judged.isHeld(id))) return
    }
  }

  return (entries: readonly Entry[]): Applied => {
    const applied: Applied = {
      taken: new Map(),
      refused: new Set(),
      dropped: new Set(),
      corrected: new Map(),
      resent: new Set(),
    }
    applyAll(entries.toSorted(compare), applied)
    retryHeld(applied)
    tools.tie()
    for (const registered of all.values()) if (registered.kind === 'sum') registered.retry?.()
    return applied
  }
}

export function keysByUnit(records: Iterable<Pick<Entry, 'unit' | 'key'>>) {
  const keys = new Map<string, string[]>()
  for (const { unit, key } of records) {
    const known = keys.get(unit)
    if (known) known.push(key)
    else keys.set(unit, [key])
  }
  return keys
}

const KINDS: readonly Registered['kind'][] = ['rows', 'max', 'sum']

function arrivalOf({ id, unit, key, role, writer, from, src, live, before, isKnown }: Entry): Arrival {
  const known = before?.writer === '?' && isKnown ? '?ok' : before?.writer
  return {
    ...{ coll: unit, key, id, src, live },
    wu: writer || known || null,
    role: role || from || before?.role || '',
    ...(role !== undefined && { role0: role }),
    ...(writer !== undefined && { wu0: writer }),
  }
}
