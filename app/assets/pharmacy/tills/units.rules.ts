// How tills travel between PCs: figures as sums to which every PC adds its share, the rest as records.
import { replace } from '../../cloud/live/screen.rules.ts'
import type { CounterUnit, RowsUnit, ValueUnit } from '../../cloud/live/unit.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import { FIGURES, type ShiftFigures } from './shift-figures.rules.ts'
import type { TillMove } from './till-devices.rules.ts'
import { isFigure, type ShiftMarker, setState, stateOf, type TillState } from './till-state.rules.ts'
import { OWN_TILL, SHARED_TILL, type Tills } from './tills.rules.ts'

export interface TillUnitOptions {
  clock: Pick<PharmacyClock, 'real' | 'iso'>
  tills: Pick<Tills, 'MULTI' | 'MYTILL' | 'day' | 'profit' | 'objOf' | 'tillIds' | 'lastUsers' | 'shNorm'>
  /** Where each till's shift began in the cash book. */
  markers: Record<string, ShiftMarker>
  moves: Record<string, TillMove>
  /** The float that each other till opens with. */
  floats: Record<string, number>
  currentUser: () => string | null | undefined
  /** What drawers are worked out from has changed. */
  moneyMoved: () => void
}

/** A till that belongs to one PC. */
interface TillRow {
  id: string
  s: TillState
  mk?: ShiftMarker | null
  /** Who is on it. */
  who?: string
}

/** What happened on the tills, as all PCs know it. */
interface TillMoney {
  mv?: Record<string, TillMove>
  fl?: Record<string, number>
  shb?: Record<string, ShiftMarker>
}

export const tillUnits = (options: TillUnitOptions) => ({
  till: figures(options),
  shift: sharedTill(options),
  tsh: ownTills(options),
  tills: tillMoney(options),
})

const COUNTER = /^(?:(D[a-z0-9]{5})\/)?sh\.([a-zA-Z]+)(?:\|(.+))?$/

function figures({ clock, tills }: TillUnitOptions): CounterUnit {
  const dayOf = (till: ShiftFigures) => till.d || clock.iso
  return {
    cold: 0,
    lim: 10_000_000_000,

    sum() {
      const sums: Record<string, number> = {}
      for (const id of tills.tillIds()) {
        const till = tills.objOf(id)
        const prefix = id === SHARED_TILL ? '' : `${id}/`
        const day = clock.real ? `|${dayOf(till)}` : ''
        for (const figure of FIGURES) sums[`${prefix}sh.${figure}${day}`] = till[figure] ?? 0
      }
      if (clock.real) return sums
      return { ...sums, 'day.sales': tills.day.sales, 'day.n': tills.day.n, profit: tills.profit }
    },

    /** False for an amount that waits; true when it was taken, or dropped for good. */
    put(name, value) {
      if (!clock.real && putDay(tills, name, value)) return true
      const [, id, figure = '', day] = name.match(COUNTER) ?? []
      if (!isFigure(figure)) return true
      if (id && !tills.MULTI) return false
      const till = tills.objOf(id ?? SHARED_TILL)
      if (day && day !== dayOf(till)) return !id
      till[figure] = value
      return true
    },
  }
}

function putDay(tills: TillUnitOptions['tills'], name: string, value: number) {
  if (name === 'day.sales') tills.day.sales = value
  else if (name === 'day.n') tills.day.n = value
  else if (name === 'profit') tills.profit = value
  else return false
  return true
}

function sharedTill({ clock, tills, moneyMoved }: TillUnitOptions): ValueUnit<TillState> {
  const till = () => tills.objOf(SHARED_TILL)
  return {
    cold: 0,
    val: () => stateOf(till()),
    set: (state) => setState(till(), state, clock),
    norm: tills.shNorm,
    after: moneyMoved,
  }
}

function ownTills({ clock, tills, markers, currentUser, moneyMoved }: TillUnitOptions): RowsUnit<TillRow> {
  const { MYTILL, lastUsers, objOf } = tills

  function rowOf(id: string): [string, TillRow] {
    const who = (id === MYTILL ? currentUser() : lastUsers.get(id)) ?? ''
    return [id, sorted({ id, s: stateOf(objOf(id)), mk: markers[id] ?? null, who })]
  }

  return {
    cold: 0,
    rows() {
      const ids = tills.tillIds().filter((id) => id !== SHARED_TILL)
      return ids.filter((id) => id !== MYTILL || objOf(id).d || markers[id]).map(rowOf)
    },
    keep: ({ id }) => id === MYTILL,
    shape: { id: 's', s: 'o', 'mk?': 'o', 'who?': 's' },
    ok: ({ id }, _current, key) => (key === id && OWN_TILL.test(key)) || 'not a till',
    apply(_current, row, _tools, key) {
      setState(objOf(key), row.s, clock)
      if (row.mk) markers[key] = row.mk
      else delete markers[key]
      lastUsers.set(key, row.who ?? '')
      return row
    },
    norm: tills.shNorm,
    after: moneyMoved,
  }
}

function tillMoney({ markers, moves, floats, moneyMoved }: TillUnitOptions): ValueUnit<TillMoney> {
  /** The other markers travel with their till. */
  const shared = (all: Record<string, ShiftMarker>) =>
    Object.fromEntries(Object.entries(all).filter(([till]) => !OWN_TILL.test(till)))
  return {
    cold: 0,
    shape: { 'mv?': 'o', 'fl?': 'o', 'shb?': 'o' },
    val: () => ({ mv: moves, fl: floats, shb: shared(markers) }),
    set({ mv, fl, shb }) {
      const own = Object.entries(markers).filter(([till]) => OWN_TILL.test(till))
      replace(moves, mv ?? {})
      replace(floats, fl ?? {})
      replace(markers, { ...shb, ...Object.fromEntries(own) })
    },
    after: moneyMoved,
  }
}

/** The same row always reads the same, whatever order its fields were set in. */
function sorted<T>(value: T): T {
  if (Array.isArray(value) || typeof value !== 'object' || value === null) return value
  const entries = Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1))
  return Object.fromEntries(entries.map(([key, inner]) => [key, sorted(inner)])) as T
}
