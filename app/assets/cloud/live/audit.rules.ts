// Every ten minutes, while nobody changes anything, each record's text is held against what was sent. A change that the
// quick looks and the sweeps have missed goes out after all, and is noted: it tells of a fault in them.
import type { Collections, Registered } from './collections.rules.ts'
import type { Judged, LayerOptions, LayerStats, LiveHost, LiveRecord } from './options.rules.ts'
import type { Publisher } from './publishing.rules.ts'

interface Options {
  host: Pick<LiveHost, 'timers' | 'warn'>
  options: Pick<LayerOptions, 'listen'>
  collections: Collections
  publisher: Publisher
  stat: LayerStats
  isQuick: boolean
  attempt(what: string, step: () => void): void
}

const FIRST_AFTER = 120_000
const EVERY = 600_000
const SLICES_APART = 120
const SLICE = 5
/** Nobody has published anything for so long. */
const QUIET = 15_000
const PUT_OFF = 20_000
const MOST_MISSED = 100

export function createAudit({ host, options, collections, publisher, stat, isQuick, attempt }: Options) {
  const { timers } = host
  const missed: Judged[] = []
  /** What this round still has to look at. */
  let units: Registered[] = []
  /** The first of them was looked at in part. */
  let isHalfDone = false

  function plan(wait = FIRST_AFTER) {
    if (isQuick && !options.listen) timers.after(wait, step)
  }

  function step() {
    if (!publisher.mayPublish() || publisher.quietFor() < QUIET || publisher.isSweeping()) {
      isHalfDone = false
      return plan(PUT_OFF)
    }
    if (!units.length) units = [...collections.all.values()]
    const end = timers.ticks() + SLICE
    look(() => timers.ticks() >= end)
    plan(units.length ? SLICES_APART : EVERY)
  }

  function look(isOver: () => boolean) {
    publisher.publishIdly(() => {
      const found: LiveRecord[] = []
      do found.push(...lookOn(isOver))
      while (units.length && !isOver())
      return found
    })
    if (!units.length) stat.audits++
  }

  function lookOn(isOver: () => boolean) {
    const [next] = units
    let found: LiveRecord[] = []
    let isDone = true
    attempt('audit', () => {
      if (next?.kind !== 'rows' || !next.changes.parts || !publisher.takesPart(next)) return
      const goesOn = isHalfDone
      isHalfDone = false
      if (!goesOn) next.changes.list()
      const part = next.changes.parts.audit(isOver, goesOn, (key, why) => note([next.name, key, why]))
      found = part.changes
      isDone = part.isDone
      isHalfDone = !isDone
    })
    if (isDone) units.shift()
    return found
  }

  function note(change: Judged) {
    stat.missed++
    if (missed.length < MOST_MISSED) missed.push(change)
    host.warn('live: the safety scan found a change the quick look had missed', ...change)
  }

  return {
    plan: () => plan(),
    missed: () => missed,
    /** All of it at once. Answers how many changes joined the list of missed ones. */
    run() {
      if (!isQuick || !publisher.mayPublish()) return 0
      const before = missed.length
      units = [...collections.all.values()]
      isHalfDone = false
      look(() => false)
      return missed.length - before
    },
  }
}
