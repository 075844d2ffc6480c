// Totals that several PCs change at once. Each run of a page publishes what it added itself, and adds up what the others
// did: two sales on two PCs both count, and a record that arrives twice counts once.
import { hasMarkup, isForbidden } from './screen.rules.ts'
import type { CounterUnit, Listed, ManyCounters, RisingUnit } from './unit.rules.ts'

export type Counters = ReturnType<typeof createCounters>

/** By counter. Names come from other PCs: none may mean a member that every object has. */
type Amounts = Map<string, number>

const USUAL_LIMIT = 100_000_000_000

/** Values that are looked at between two looks at the clock. */
const AT_ONCE = 1_000

/**
 * `run` names this run of the page. Made before stored records are applied: it starts from the numbers of then. With
 * `listed` only what changed is added up, where the unit can tell.
 */
export function createCounters(unit: CounterUnit, run: string, listed?: Listed) {
  const { sum, put, many, lim = USUAL_LIMIT } = unit
  const base = finite(sum())
  /** By run. */
  const contributions = new Map<string, Amounts>()
  /** What the other runs added. */
  const others: Amounts = new Map()
  /** Amounts for counters that aren't here yet. */
  const waiting: Amounts = new Map()
  let published = '{}'
  const of = (amounts: Amounts | undefined, name: string) => amounts?.get(name) ?? 0

  /** A counter that is gone here keeps what this run added to it. */
  function own(): Amounts {
    const now = finite(sum())
    const before = contributions.get(run)
    return ownOf([...now.keys(), ...(before?.keys() ?? [])], (name) => now.get(name))
  }

  function ownOf(names: Iterable<string>, currentOf: (name: string) => number | undefined): Amounts {
    const before = contributions.get(run)
    const amounts: [name: string, amount: number][] = []
    for (const name of new Set(names)) {
      const current = currentOf(name)
      const amount =
        current === undefined ? of(before, name) : current - of(base, name) - of(others, name) + of(waiting, name)
      const rounded = Math.round(amount * 1e6) / 1e6
      if (rounded) amounts.push([name, rounded])
    }
    // Of thousands of counters few have an amount of this run.
    return new Map(amounts.sort(byName))
  }

  function publishAll(amounts = own()) {
    const text = JSON.stringify(Object.fromEntries(amounts))
    touched.clear()
    if (text === published) return
    published = text
    contributions.set(run, amounts)
    return text
  }

  /** As last looked at. */
  let values: number[] = []
  let swept = 0
  /** Counters that other runs changed since then. */
  const touched = new Set<string>()

  /** The same as `publishAll`, but looks first at what most changes show in. */
  function publishQuickly() {
    if (!listed) return publishAll()
    if (!many) return unit.vals && isSameAgain(unit.vals()) && !touched.size ? undefined : publishAll()
    const places = changedPlaces()
    return places ? publishAt(many, places, listed) : publishAll()
  }

  /** All counters: one may have changed although no value did. */
  function sweep(isOver: () => boolean, goesOn: boolean) {
    if (!goesOn) swept = 0
    let text = goesOn ? undefined : publishQuickly()
    while (many && listed && swept < values.length) {
      const places = Array.from({ length: Math.min(AT_ONCE, values.length - swept) }, (_, place) => swept + place)
      text = publishAt(many, places, listed) ?? text
      swept += AT_ONCE
      if (isOver()) break
    }
    return { text, isDone: swept >= values.length }
  }

  function isSameAgain(now: readonly number[]) {
    const isSame = now.length === values.length && now.every((value, place) => value === values[place])
    values = [...now]
    return isSame
  }

  /** Nothing where counters came or went. No new list is made: after every click that would cost more than the look. */
  function changedPlaces() {
    const places: number[] = []
    const changed: number[] = []
    let count = 0
    const compare = (value: number) => {
      if (values[count] !== value) {
        places.push(count)
        changed.push(value)
      }
      count++
    }
    if (listed) many?.each(compare, listed)
    const isMoved = count !== values.length
    values.length = count
    for (const [at, place] of places.entries()) values[place] = changed[at] as number
    return isMoved ? undefined : places
  }

  function publishAt({ names }: ManyCounters, places: readonly number[], listed: Listed) {
    if (!places.length && !touched.size) return
    const due = new Set([...names(places, listed), ...touched])
    const changed = ownOf(due, currentOf)
    const others = [...(contributions.get(run) ?? [])].filter(([name]) => !due.has(name))
    return publishAll(new Map([...others, ...changed].sort(byName)))
  }

  const currentOf = (name: string) => {
    const value = many?.one(name)
    return Number.isFinite(value) ? value : undefined
  }

  function add(name: string, amount: number, current: number | undefined) {
    const change = amount + of(waiting, name)
    if (!change) return
    touched.add(name)
    if (current === undefined && put(name, change, true) !== true) {
      waiting.set(name, change)
      return
    }
    if (current !== undefined) put(name, current + change)
    waiting.delete(name)
  }

  return {
    /** This run's record, when it changed since it was last asked for. */
    publish: () => publishAll(),
    publishQuickly,
    sweep: many && listed && sweep,

    /** What this run added so far counts as published. */
    markAll() {
      const amounts = own()
      published = JSON.stringify(Object.fromEntries(amounts))
      changedPlaces()
      touched.clear()
    },
    snap: () => Object.fromEntries(own()),

    /** Answers why another run's record is refused. */
    receive(from: string, text: string) {
      let received: unknown
      try {
        received = JSON.parse(text) ?? {}
      } catch {
        return
      }
      if (hasMarkup(from) || !isAmounts(received, lim)) return `not numbers within ${lim}`
      const amounts = finite(received)
      const before = contributions.get(from)
      const now = many ? undefined : finite(sum())
      for (const name of new Set([...amounts.keys(), ...(before?.keys() ?? [])])) {
        const change = of(amounts, name) - of(before, name)
        if (from !== run) others.set(name, of(others, name) + change)
        add(name, change, now ? now.get(name) : currentOf(name))
      }
      contributions.set(from, amounts)
    },

    /** After each batch, which may have brought what amounts wait for. */
    retry() {
      if (!waiting.size) return
      const now = many ? undefined : finite(sum())
      for (const name of [...waiting.keys()]) {
        const current = now ? now.get(name) : currentOf(name)
        if (current !== undefined) add(name, 0, current)
      }
    },
  }
}

export type Rising = ReturnType<typeof createRising>

const HIGHEST = 1_000_000_000

export function createRising({ max, up }: RisingUnit) {
  const seen = { ...max() }
  /** Another window of this PC has written lower numbers into the record that they share. */
  let isOvertaken = false
  const isHigher = (name: string, value: number) => value > (seen[name] ?? Number.NEGATIVE_INFINITY)

  return {
    /** This PC's record, when a number rose here. */
    publish() {
      const now = Object.entries(max()).sort(([a], [b]) => (a < b ? -1 : 1))
      const risen = now.filter(([name, value]) => isHigher(name, value))
      if (!risen.length && !isOvertaken) return
      isOvertaken = false
      Object.assign(seen, Object.fromEntries(risen))
      return JSON.stringify(Object.fromEntries(now))
    },

    /** The present numbers count as published. */
    markAll() {
      Object.assign(seen, max())
      isOvertaken = false
    },
    snap: () => ({ ...max() }),

    /** Numbers that aren't whole, too large or unknown here are passed over. `isOwn`: the record is this PC's. */
    receive(text: string, isOwn = false) {
      let numbers: unknown
      try {
        numbers = JSON.parse(text)
      } catch {
        return
      }
      if (!isObject(numbers)) return
      const now = max()
      for (const [name, value] of Object.entries(numbers)) {
        const current = Object.hasOwn(now, name) ? now[name] : undefined
        if (current === undefined || !isWhole(value)) continue
        if (value > current) up(name, value)
        else if (value < current && isOwn) isOvertaken = true
        if (isHigher(name, value)) seen[name] = value
      }
    },
  }
}

function finite(amounts: Record<string, number>): Amounts {
  const found: Amounts = new Map()
  for (const name of Object.keys(amounts)) {
    const amount = amounts[name]
    if (Number.isFinite(amount)) found.set(name, amount as number)
  }
  return found
}

const byName = ([one]: readonly [string, number], [other]: readonly [string, number]) => (one < other ? -1 : 1)

const isObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

function isAmounts(value: unknown, limit: number): value is Record<string, number> {
  if (!isObject(value)) return false
  return Object.entries(value).every(
    ([name, amount]) =>
      !isForbidden(name) && !hasMarkup(name) && Number.isFinite(amount) && Math.abs(amount as number) <= limit,
  )
}

const isWhole = (value: unknown): value is number =>
  Number.isInteger(value) && (value as number) >= 0 && (value as number) <= HIGHEST
