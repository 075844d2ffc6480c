// Takes one arriving record into the page: read, judged by its unit, merged, applied. The first thing wrong ends its
// way, and the page never sees it.
import type { Collection } from './collection.rules.ts'
import { canon, hasMarkup, read } from './screen.rules.ts'
import { type Shape, shape } from './shape.rules.ts'
import type { Arrival, RecordTools, Verdict } from './unit.rules.ts'

export interface Applying {
  device: string
  tools: RecordTools
  /** Whether the account may write what only managers write. */
  mayWrite(writer: string, arrival: Arrival): boolean
  /** False: this page's texts may hold markup. */
  cleans?: boolean
  /** The server's copy counts, whatever the unit says of its writer. */
  isTaken?(id: string): boolean
  /** Stamps a change that was made here and not published yet, before the record is merged with what arrived. */
  stamp?(unit: string, key: string): void
}

/** What became of a record. `text` is what the store must hold in place of what arrived. */
export type Outcome =
  { is: 'ignored' } | { is: 'applied'; text?: string } | { is: 'held' | 'skipped' | 'dropped' | 'refused'; why: string }

const LONGEST_KEY = 300
const IGNORED: Outcome = { is: 'ignored' }

/** `text` is the record as JSON; "null" for a deleted one. */
export function applyRecord<R extends object>(
  collection: Collection<R>,
  text: string,
  arrival: Arrival,
  layer: Applying,
): Outcome {
  const { unit } = collection
  const { key, wu: writer } = arrival
  if (unit.on?.() === false || !collection.isMine(key)) return IGNORED

  let received: R | null
  try {
    received = read(text, !(unit.clean ?? layer.cleans ?? true)) as R | null
  } catch (reason) {
    return refused(reason)
  }
  if (key.length > LONGEST_KEY || hasMarkup(key)) return refused('key')
  if (unit.mgr && writer && !layer.mayWrite(writer, arrival)) {
    return refused('written by an account that is not a manager')
  }

  const current = collection.index.get(key) ?? null
  if (received === null) return remove(collection, current, arrival)

  const judged = judge(collection, received, current, arrival, layer)
  if (judged.outcome) return judged.outcome
  if (typeof received !== 'object') return unit.val ? IGNORED : refused('not a record')
  let isChanged = judged.isFixed

  if (arrival.live && current && unit.merge) {
    if (unit.stamp && unit.yield) layer.stamp?.(collection.name, key)
    const merged = unit.merge(current, received, collection.ownKey(key), arrival)
    if (merged && merged !== received && canon(merged) !== canon(received)) {
      isChanged = true
      if (unit.own?.(merged, received, layer.device, arrival)) arrival.resend = true
    }
    received = merged ?? received
  }
  const stored = (isChanged || arrival.keep) && !arrival.again ? JSON.stringify(received) : undefined
  // The rare letter first: at the start a search for both would read every text twice.
  const isPageData = !!unit.whole || !text.includes('$') || !text.includes('"$')
  const fault = takeOver(collection, { received, isPageData }, current, arrival, layer.tools)
  if (fault) return refused(fault)
  return stored === undefined ? { is: 'applied' } : { is: 'applied', text: stored }
}

/** What this PC would never delete, no other PC deletes here. */
function remove<R extends object>(
  { unit, publishesDeletions, ownKey, remove }: Collection<R>,
  current: R | null,
  arrival: Arrival,
): Outcome {
  if (unit.val) return IGNORED
  if (current) {
    if (!publishesDeletions) return refused('records of this kind are not deleted')
    try {
      const outcome = outcomeOf(unit.leave?.(current, ownKey(arrival.key), arrival.wu, arrival))
      if (outcome) return outcome
    } catch (reason) {
      return refused(reason)
    }
  }
  remove(arrival.key)
  return { is: 'applied' }
}

/** By shape, then `fix`, `hold` and `ok`. */
function judge<R extends object>(
  { unit, ownKey }: Collection<R>,
  received: R,
  current: R | null,
  arrival: Arrival,
  { isTaken }: Applying,
) {
  const key = ownKey(arrival.key)
  let isFixed = false

  function fix() {
    if (!unit.fix) return
    const before = arrival.live && JSON.stringify(received)
    const verdict = unit.fix(received, current, key, arrival)
    isFixed = arrival.live && JSON.stringify(received) !== before
    return verdict
  }

  function hold() {
    const reason = unit.hold?.(received, key, arrival)
    return reason ? { hold: reason === true ? 'waits for another record' : reason } : true
  }

  // One after the other, without a list of steps: a hundred thousand records pass here at the start.
  try {
    const outcome =
      outcomeOf(unit.shape === undefined || { bad: shape(received, unit.shape as Shape) }) ??
      outcomeOf(fix()) ??
      outcomeOf(hold()) ??
      outcomeOf(isTaken?.(arrival.id) || unit.ok?.(received, current, key, arrival.wu, arrival))
    return { outcome, isFixed }
  } catch (reason) {
    return { outcome: refused(reason), isFixed }
  }
}

function outcomeOf(verdict: Verdict): Outcome | undefined {
  if (verdict === true || verdict === undefined) return
  if (typeof verdict !== 'object') return refused(verdict || 'refused')
  if ('hold' in verdict) return { is: 'held', why: verdict.hold }
  if ('skip' in verdict) return { is: 'skipped', why: verdict.skip }
  if ('drop' in verdict) return { is: 'dropped', why: '' }
  return verdict.bad ? refused(verdict.bad) : undefined
}

/** Answers why the page can't take the record. */
function takeOver<R extends object>(
  collection: Collection<R>,
  { received, isPageData }: { received: R; isPageData: boolean },
  current: R | null,
  arrival: Arrival,
  tools: RecordTools,
): string | undefined {
  const { unit, index, ownKey } = collection
  const { key } = arrival
  if (unit.val) {
    unit.set(received)
    return
  }
  if (unit.apply) {
    const made = unit.apply(current, received, tools, ownKey(key), arrival)
    if (!current && typeof made === 'object' && made) index.set(key, made as R)
    return
  }
  if (!current) {
    if (collection.canAdd) collection.add(isPageData ? received : tools.build(received), key)
    return
  }
  if (received === current) return
  if (Array.isArray(current) !== Array.isArray(received)) return 'kind'
  if (unit.whole) tools.replace(current, received)
  else tools.merge(current, received, unit.omit)
}

const refused = (reason: unknown): Outcome => ({
  is: 'refused',
  why: (reason instanceof Error ? reason.message : String(reason)).slice(0, 120),
})
