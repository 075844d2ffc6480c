// When the layer looks for changes, and where: the units that change with a sale after every click, the others while
// nothing else happens.
import type { Collections, Registered } from './collections.rules.ts'
import type { LayerOptions, LayerStats, LiveHost, LiveRecord } from './options.rules.ts'
import type { Sender } from './sending.rules.ts'
import type { LiveUnit } from './unit.rules.ts'

interface Options {
  host: Pick<LiveHost, 'timers' | 'boot'>
  options: Pick<LayerOptions, 'before' | 'after' | 'first' | 'listen' | 'soonMs'>
  collections: Collections
  sender: Sender
  stat: LayerStats
  hasStarted(): boolean
  attempt(what: string, step: () => void): void
}

const SOON = 90
const SWEEP_EVERY = 250
/** An idle sweep gives the page back after so many ms. */
const SWEEP_FOR = 8

export type Publisher = ReturnType<typeof createPublisher>

export function createPublisher({ host, options, collections, sender, stat, hasStarted, attempt }: Options) {
  const { timers } = host
  /** The units that an idle sweep still has to look at. */
  let queue: Registered[] = []
  let isSweepPlanned = false
  let isSweptAgain = false
  let hasPublished = false
  let cancelSoon: (() => void) | undefined
  /** What `ver` of a unit answered when a quick publish last looked at it. */
  const versions = new Map<Registered, unknown>()

  const units = () => [...collections.all.values()]
  const mayPublish = () => hasStarted() && !options.listen && !host.boot()?.gone?.()
  const takesPart = ({ unit }: Registered) => unit.on?.() !== false && (!unit.first || hasPublished)

  /** The changes of some units, each guarded: what fails in one is left for the next time. */
  function look(from: readonly Registered[], isQuick: boolean) {
    const looked = from.filter((registered) => {
      let isDue = false
      attempt(registered.name, () => {
        isDue = takesPart(registered) && !(isQuick && isUnchanged(registered))
        if (isDue && registered.kind === 'rows') registered.changes.list()
      })
      return isDue
    })
    return looked.flatMap((registered) => {
      let changes: LiveRecord[] = []
      attempt(registered.name, () => {
        changes = registered.changed(isQuick)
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
    return records
  }

  function publish(from: readonly Registered[], isQuick: boolean) {
    const began = timers.ticks()
    const records = pass(() => look(from, isQuick))
    sender.send(records, true)
    stat.n++
    stat.last = timers.ticks() - began
    stat.max = Math.max(stat.max, stat.last)
    return records
  }

  function fast() {
    if (!mayPublish()) return 0
    const hot = units().filter(({ isCold }) => !isCold)
    const { length } = publish(hot, true)
    // What a running sweep has looked at already may have changed since.
    if (queue.length) isSweptAgain = true
    else queue = units().filter(isPassedOver)
    planSweep()
    return length
  }

  function planSweep() {
    if (isSweepPlanned || !queue.length) return
    isSweepPlanned = true
    timers.after(SWEEP_EVERY, () => {
      isSweepPlanned = false
      if (mayPublish()) sweep(SWEEP_FOR)
      if (!queue.length && isSweptAgain) {
        isSweptAgain = false
        queue = units().filter(isPassedOver)
      }
      planSweep()
    })
  }

  function sweep(budget: number) {
    const end = timers.ticks() + budget
    const records = pass(() => {
      const found: LiveRecord[] = []
      do found.push(...look(queue.splice(0, 1), false))
      while (queue.length && timers.ticks() < end)
      return found
    })
    stat.cold++
    sender.send(records, false)
    return records.length
  }

  return {
    mayPublish,
    fast,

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
      return publish(units(), false).length
    },

    /** Before records arrive, so that what the page changed is kept before they replace it. */
    publishBefore() {
      if (!mayPublish()) return
      queue = queue.filter(({ unit }) => yields(unit))
      publish(
        units().filter(({ unit }) => !yields(unit)),
        false,
      )
    },

    /** Everything that quick publishes pass over, at once. */
    sweep() {
      if (!mayPublish()) return 0
      queue = units()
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

const isPassedOver = ({ isCold, unit }: Registered) =>
  isCold || !!unit.ver || ('log' in unit && !!unit.log) || ('cool' in unit && !!unit.cool)

const yields = (unit: LiveUnit) => 'yield' in unit && !!unit.yield
