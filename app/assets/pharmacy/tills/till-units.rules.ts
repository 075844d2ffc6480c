// How tills travel between PCs: figures as sums to which every PC adds its share, the rest as records.
import type { PharmacyClock } from '../core/clock.ts'
import { FIGURES, type Figure, type ShiftFigures } from './shift-figures.rules.ts'

/** Where a till's shift began in the cash book. */
export interface ShiftMarker {
  d: string
  t: string
  /** Entries that the book held then. */
  n: number
  id?: string
}

export interface TillRow {
  id: string
  /** Everything of the till but its figures. */
  s: Record<string, unknown>
  mk?: ShiftMarker | null
  /** Who is on it. */
  who?: string
}

interface TillModel {
  MULTI: boolean
  MYTILL: string
  day: { sales: number; n: number }
  profit: number
  objOf(till: string): ShiftFigures
  tillIds(): string[]
}

interface UnitOptions {
  clock: Pick<PharmacyClock, 'real' | 'iso'>
  markers?: Record<string, ShiftMarker>
  currentUser?: () => string | null | undefined
}

const SHARED = 'D1'
const OWN_TILL = /^D[a-z0-9]{5}$/
const COUNTER = /^(?:(D[a-z0-9]{5})\/)?sh\.([a-zA-Z]+)(?:\|(.+))?$/

export function tillUnits(tills: TillModel, options: UnitOptions, lastUsers: Map<string, string>) {
  const { clock, markers = {}, currentUser } = options
  const dayOf = (till: ShiftFigures) => till.d || clock.iso

  function setState(till: ShiftFigures, state: Record<string, unknown>) {
    for (const field of Object.keys(till)) {
      if (!isFigure(field) && !(field in state)) delete till[field as keyof ShiftFigures]
    }
    Object.assign(till, stateOf(state))
    till.open = !!till.open
    till.since ??= ''
    if (clock.real) rollDay(till, clock.iso)
  }

  function rowOf(id: string): TillRow {
    const who = id === tills.MYTILL ? currentUser?.() : lastUsers.get(id)
    return sorted({ id, s: stateOf(tills.objOf(id)), mk: markers[id] ?? null, who: who ?? '' })
  }

  return {
    counters: {
      LIMIT: 10_000_000_000,

      sums() {
        const sums: Record<string, number> = {}
        for (const id of tills.tillIds()) {
          const till = tills.objOf(id)
          const prefix = id === SHARED ? '' : `${id}/`
          const day = clock.real ? `|${dayOf(till)}` : ''
          for (const figure of FIGURES) sums[`${prefix}sh.${figure}${day}`] = till[figure] ?? 0
        }
        if (clock.real) return sums
        return { ...sums, 'day.sales': tills.day.sales, 'day.n': tills.day.n, profit: tills.profit }
      },

      /** False for a total that waits; true when it was taken, or dropped for good. */
      put(key: string, total: number) {
        if (!clock.real && putDay(tills, key, total)) return true
        const [, id, figure = '', day] = key.match(COUNTER) ?? []
        if (!isFigure(figure)) return true
        if (id && !tills.MULTI) return false
        const till = tills.objOf(id ?? SHARED)
        if (day && day !== dayOf(till)) return !id
        till[figure] = total
        return true
      },
    },

    /** The shared till, without its figures. */
    shared: {
      get: () => stateOf(tills.objOf(SHARED)),
      set: (state: Record<string, unknown>) => setState(tills.objOf(SHARED), state),
    },

    /** The tills that belong to one PC each. Only this PC's own row is published. */
    own: {
      rows() {
        const ids = tills.tillIds().filter((id) => id !== SHARED)
        return ids.filter((id) => id !== tills.MYTILL || tills.objOf(id).d || markers[id]).map(rowOf)
      },

      isPublished: (id: string) => id === tills.MYTILL,

      /** Why an arriving row is refused; nothing when it was taken. */
      apply(key: string, row: TillRow) {
        if (key !== row.id || !OWN_TILL.test(key)) return 'not a till'
        setState(tills.objOf(key), row.s)
        if (row.mk) markers[key] = row.mk
        else delete markers[key]
        lastUsers.set(key, row.who ?? '')
      },
    },
  }
}

export function rollDay(till: ShiftFigures, today: string) {
  if (!till.d || till.d === today) return
  if (till.open) {
    till.x = today
  } else if (till.x !== today) {
    delete till.re
    delete till.x
    till.since = ''
    till.d = today
  }
}

function putDay(tills: TillModel, key: string, total: number) {
  if (key === 'day.sales') tills.day.sales = total
  else if (key === 'day.n') tills.day.n = total
  else if (key === 'profit') tills.profit = total
  else return false
  return true
}

const isFigure = (field: string): field is Figure => (FIGURES as readonly string[]).includes(field)

const stateOf = (till: object) => Object.fromEntries(Object.entries(till).filter(([field]) => !isFigure(field)))

/** The same row always reads the same, whatever order its fields were set in. */
function sorted<T>(value: T): T {
  if (Array.isArray(value) || typeof value !== 'object' || value === null) return value
  const entries = Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1))
  return Object.fromEntries(entries.map(([key, inner]) => [key, sorted(inner)])) as T
}
