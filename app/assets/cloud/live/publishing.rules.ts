// When the layer looks for changes, and where: the units that change with a sale after every click, the others while
// nothing else happens.
import { keysByUnit } from './applying.rules.ts'
import type { Collections, Registered } from './collections.rules.ts'
import type { LayerOptions, LayerStats, LiveHost, LiveRecord, ReceivedRecord } from './options.rules.ts'
import type { Sender } from './sending.rules.ts'
import type { LiveUnit } from './unit.rules.ts'

interface Options {
  host: Pick<LiveHost, 'timers' | 'boot'>
  options: Pick<LayerOptions, 'before' | 'after' | 'first' | 'listen' | 'soonMs'>
  collections: Collections
  sender: Sender
  stat: LayerStats
  /** Long lists are looked at in parts. */
  isQuick: boolean
  hasStarted(): boolean
  attempt(what: string, step: () => void): void
}

const SOON = 90
const SWEEP_EVERY = 250
/** Where it has stopped in the middle of a list. */
const SWEEP_ON = 14
/** An idle sweep gives the page back after so many ms: with a key press beside it that is still less than a frame. */
const SWEEP_FOR = 7
/** All records of smaller units are looked at before a batch. */
const FEW = 400

export type Publisher = ReturnType<typeof createPublisher>

export function createPublisher(layer: Options) {
  const { host, options, collections, sender, stat, isQuick: isInParts, hasStarted, attempt } = layer
  const { timers } = host
  /** The units that an idle sweep still has to look at. */
  let queue: Registered[] = []
  let isSweepPlanned = false
  let isSweptAgain = false
  /** The first of the queue was looked at in part. */
  let isHalfSwept = false
  let lastAt = Number.NEGATIVE_INFINITY
  let hasPublished = false
  let cancelSoon: (() => void) | undefined
  /** What `ver` of a unit answered when a quick publish last looked at it. */
  const versions = new Map<Registered, unknown>()

  const units = () => [...collections.all.values()]
  const mayPublish = () => hasStarted() && !options.listen && !host.boot()?.gone?.()
  const takesPart = ({ unit }: Registered) => unit.on?.() !== false && (!unit.first || hasPublished)

  /** The changes of some units, each guarded: what fails in one is left for the next time. */
  function look(
    from: readonly Registered[],
    isQuick: boolean,
    changesOf = (registered: Registered) => registered.changed(isQuick),
    isListed = false,
  ) {
    const looked = from.filter((registered) => {
      let isDue = false
      attempt(registered.name, () => {
        isDue = takesPart(registered) && !(isQuick && isUnchanged(registered))
        if (isDue && !isListed && registered.kind === 'rows') registered.changes.list()
      })
      return isDue
    })
    return looked.flatMap((registered) => {
      let changes: LiveRecord[] = []
      attempt(registered.name, () => {
        changes = changesOf(registered)
      })
      return changes
    })
  }

  function isUnchanged(registered: Registered) {
    const { ver } = registered.unit
    if (!ver) return false
    const version = registered.unit.ver?.()
    if (versions.has(registered) && versions.get(registered) === version) return true
    versions.set(registered, version)
    return false
  }

  /** Everything that one look finds, with the units that wait until there is something to publish. */
  function pass(find: () => LiveRecord[]) {
    attempt('before', () => options.before?.('publish'))
    const records = find()
    if (records.length && !hasPublished) {
      hasPublished = true
      const first = units().filter(({ unit }) => unit.first)
      if (first.length) {
        attempt('first', () => options.first?.())
        records.push(...look(first, false))
      }
    }
    attempt('after', () => options.after?.('publish'))
    return lastOfEach(records)
  }

  function publish(find: () => LiveRecord[]) {
    const began = timers.ticks()
    const records = pass(find)
    sender.send(records, true)
    lastAt = began
    stat.n++
    stat.last = timers.ticks() - began
    stat.max = Math.max(stat.max, stat.last)
    return records
  }

  function fast() {
    if (!mayPublish()) return 0
    const hot = units().filter(({ isCold }) => !isCold)
    const { length } = publish(() => look(hot, true))
    // What a running sweep has looked at already may have changed since.
    if (queue.length) isSweptAgain = true
    else queue = passedOver()
    planSweep()
    return length
  }

  function planSweep() {
    if (isSweepPlanned || !queue.length) return
    isSweepPlanned = true
    timers.after(isHalfSwept ? SWEEP_ON : SWEEP_EVERY, () => {
      isSweepPlanned = false
      if (mayPublish()) sweep(SWEEP_FOR)
      if (!queue.length && isSweptAgain) {
        isSweptAgain = false
        queue = passedOver()
      }
      planSweep()
    })
  }

  function sweep(budget: number) {
    const end = timers.ticks() + budget
    const isOver = () => timers.ticks() >= end
    const sent = publishIdly(() => {
      const found: LiveRecord[] = []
      do found.push(...lookOn(isOver))
      while (queue.length && !isOver())
      return found
    })
    stat.cold++
    return sent
  }

  /** The next unit of the queue, or as much of it as there is time for. */
  function lookOn(isOver: () => boolean) {
    const wasHalfSwept = isHalfSwept
    isHalfSwept = false
    const find = (registered: Registered) => {
      const sweep = registered.kind === 'rows' ? partsOf(registered)?.sweep : registered.sweep
      if (!sweep) return registered.changed(false)
      const { changes, isDone } = sweep(isOver, wasHalfSwept)
      isHalfSwept = !isDone
      return changes
    }
    // Whatever comes or goes meanwhile is found by the quick looks.
    const found = look(queue.slice(0, 1), false, find, wasHalfSwept)
    if (!isHalfSwept) queue.shift()
    return found
  }

  /** Nobody waits for these changes. */
  function publishIdly(find: () => LiveRecord[]) {
    const records = pass(find)
    sender.send(records, false)
    return records.length
  }

  const passedOver = () =>
    units()
      .filter(isPassedOver)
      .sort((one, other) => Number(isLong(other)) - Number(isLong(one)))

  /** The page's own state of what a batch is about to replace, and of all that is small. */
  function lookBefore(records: readonly ReceivedRecord[]) {
    const keys = keysByUnit(records.map(([unit, key]) => ({ unit, key })))
    const own = units().filter(({ unit }) => !yields(unit))
    const isSmall = (registered: Registered) =>
      registered.kind === 'rows' && (!partsOf(registered) || registered.collection.index.size <= FEW)
    const changes = look(
      own.filter((registered) => !registered.isCold || isSmall(registered)),
      true,
    )
    const arriving = own.filter(({ name }) => keys.has(name))
    return [
      ...changes,
      ...look(
        arriving,
        false,
        (registered) => partsOf(registered)?.changedOf(keys.get(registered.name) ?? []) ?? registered.changed(true),
      ),
    ]
  }

  return {
    mayPublish,
    takesPart,
    fast,
    publishIdly,
    /** Since the last publish, in ms. */
    quietFor: () => timers.ticks() - lastAt,
    isSweeping: () => queue.length > 0,

    soon() {
      if (!hasStarted()) return
      cancelSoon?.()
      cancelSoon = timers.after(options.soonMs ?? SOON, () => {
        cancelSoon = undefined
        fast()
      })
    },

    publish() {
      if (!mayPublish()) return 0
      queue = []
      isHalfSwept = false
      return publish(() => look(units(), false)).length
    },

    /** Before records arrive, so that what the page changed is kept before they replace it. */
    publishBefore(records: readonly ReceivedRecord[]) {
      if (!mayPublish()) return
      if (isInParts) return void publish(() => lookBefore(records))
      queue = queue.filter(({ unit }) => yields(unit))
      const own = units().filter(({ unit }) => !yields(unit))
      publish(() => look(own, false))
    },

    /** Everything that quick publishes pass over, at once. */
    sweep() {
      if (!mayPublish()) return 0
      queue = units()
      isHalfSwept = false
      return sweep(Number.POSITIVE_INFINITY)
    },

    /** Also when the page is gone. */
    lastOut() {
      if (!hasStarted() || options.listen) return 0
      const records = pass(() => look(units(), false))
      sender.sendLast(records)
      return records.length
    },
  }
}

/** One look may find a record twice, under a key that it then gives up. */
function lastOfEach(records: readonly LiveRecord[]) {
  const last = new Map<string, LiveRecord>()
  for (const record of records) {
    const id = `${record[0]}|${record[1]}`
    last.delete(id)
    last.set(id, record)
  }
  return [...last.values()]
}

const partsOf = (registered: Registered) => (registered.kind === 'rows' ? registered.changes.parts : undefined)

const isLong = (registered: Registered) => registered.kind === 'rows' && registered.collection.index.size > 4_000

function isPassedOver(registered: Registered) {
  const { isCold, unit } = registered
  if (isCold || unit.ver || partsOf(registered)?.isNeeded()) return true
  return (
    ('log' in unit && !!unit.log) ||
    ('cool' in unit && !!unit.cool) ||
    ('vals' in unit && !!unit.vals) ||
    (registered.kind !== 'rows' && !!registered.sweep)
  )
}

const yields = (unit: LiveUnit) => 'yield' in unit && !!unit.yield
