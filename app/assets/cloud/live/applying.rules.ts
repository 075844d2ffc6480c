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

/** By unit, the keys of records that the page has now. */
export type KeysByUnit = Map<string, string[]>

/** The stored records, handed out one by one: a hundred thousand at once would fill the memory. */
export interface StoredEntries {
  units: readonly string[]
  keys(unit: string): readonly string[]
  entry(unit: string, key: string): Entry | undefined
}

/** What a batch comes to while it is applied. At the start only the keys are kept. */
interface Progress extends Applied {
  loaded?: KeysByUnit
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

  const compare = (one: Entry, other: Entry) => compareUnits(one.unit, other.unit)

  function compareUnits(one: string, other: string) {
    const [a, b] = [all.get(one), all.get(other)]
    if (!a || !b) return Number(!a) - Number(!b)
    return KINDS.indexOf(a.kind) - KINDS.indexOf(b.kind) || rank(a) - rank(b)
  }

  function applyOne(entry: Entry, applied: Progress) {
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
    const { val, apart } = registered.unit
    const record = val || apart ? undefined : registered.collection.index.get(key)
    if (record) collections.note(registered.collection, key, record)
    // The next record of this name in the batch must not find a change of the page's own.
    if (entry.live && registered.unit.merge && registered.unit.stamp) registered.changes.mark(key, text)
  }

  function settle(entry: Entry, outcome: Outcome, { taken, refused, dropped, loaded }: Progress) {
    const { id } = entry
    if (outcome.is === 'ignored') return
    if (refused.size) refused.delete(id)
    if (outcome.is === 'refused') {
      refused.add(id)
      judged.release(id)
      judged.setAside(entry, outcome.why)
    } else if (outcome.is === 'held') judged.hold(entry, outcome.why)
    else {
      judged.accept(id)
      if (outcome.is === 'applied') {
        if (loaded) addKey(loaded, entry)
        else taken.set(id, entry)
      } else if (outcome.is === 'dropped') dropped.add(id)
      else judged.skip(entry, outcome.why)
    }
  }

  function attempt(entry: Entry, applied: Progress) {
    try {
      applyOne(entry, applied)
    } catch (reason) {
      error('live: record skipped', reason)
    }
  }

  function loadUnit(unit: string, { keys, entry }: StoredEntries, applied: Progress) {
    const stored = keys(unit)
    const steps = () => {
      for (const key of stored) {
        const found = entry(unit, key)
        if (found) attempt(found, applied)
      }
    }
    const rows = collections.rows(unit)
    if (rows && stored.length > MANY) rows.collection.addTogether(steps)
    else steps()
  }

  /** Those that were held before, too: what they wait for may have come. */
  function retryHeld(applied: Progress) {
    for (let round = 0; round < RETRIES; round++) {
      const waiting = judged.waiting().sort(compare)
      for (const entry of waiting) attempt(entry, applied)
      if (waiting.every(({ id }) => judged.isHeld(id))) return
    }
  }

  function finish(applied: Progress) {
    retryHeld(applied)
    tools.tie()
    for (const registered of all.values()) if (registered.kind === 'sum') registered.retry?.()
  }

  return {
    apply(entries: readonly Entry[]): Applied {
      const applied = nothingYet()
      for (const entry of entries.toSorted(compare)) attempt(entry, applied)
      finish(applied)
      return applied
    },

    /** Everything that the store holds, at the start. */
    load(stored: StoredEntries) {
      const loaded: KeysByUnit = new Map()
      const applied = { ...nothingYet(), loaded }
      for (const unit of stored.units.toSorted(compareUnits)) loadUnit(unit, stored, applied)
      finish(applied)
      return { loaded, refused: applied.refused }
    },
  }
}

const nothingYet = (): Applied => ({
  taken: new Map(),
  refused: new Set(),
  dropped: new Set(),
  corrected: new Map(),
  resent: new Set(),
})

export function keysByUnit(records: Iterable<Named>): KeysByUnit {
  const keys: KeysByUnit = new Map()
  for (const record of records) addKey(keys, record)
  return keys
}

type Named = Pick<Entry, 'unit' | 'key'>

export function splitId(id: string): [unit: string, key: string] {
  const end = id.indexOf('|')
  return [id.slice(0, end), id.slice(end + 1)]
}

function addKey(keys: KeysByUnit, { unit, key }: Named) {
  const known = keys.get(unit)
  if (known) known.push(key)
  else keys.set(unit, [key])
}

const KINDS: readonly Registered['kind'][] = ['rows', 'max', 'sum']

function arrivalOf({ id, unit, key, role, writer, from, src, live, before, isKnown }: Entry): Arrival {
  const known = before?.writer === '?' && isKnown ? '?ok' : before?.writer
  const arrival: Arrival = {
    coll: unit,
    key,
    id,
    wu: writer || known || null,
    role: role || from || before?.role || '',
    src,
    live,
  }
  if (role === undefined && writer === undefined) return arrival
  return { ...arrival, ...(role !== undefined && { role0: role }), ...(writer !== undefined && { wu0: writer }) }
}
