// What went into and out of the drawers during their present shifts, besides sales.
import { half, type Language, type Pair } from '../../wording/pair.rules.ts'
import { drawerOf } from '../book/accounts.rules.ts'
import { signed } from '../book/balances.rules.ts'
import type { DrawerLines } from '../book/drawer-lines.rules.ts'
import { type BookEntry, type EntryKind, momentOf } from '../book/entry.rules.ts'
import type { TillView } from './shift-views.rules.ts'

/**
 * One line of the list, seen from one drawer: the same book entry would have the opposite sign in
 * the drawer at its other end.
 */
export interface Movement {
  id: string
  /** hh:mm */
  time: string
  /**
   * For openings this is set directly; for book entries it comes from their kind, or from the sign
   * when the kind has no type of its own.
   */
  type: MoveType
  note: Pair
  /** Negative when cash left the drawer. */
  amt: number
  by: Pair
  till: string
  br: string
}

/**
 * Derived from the table below, so a new type needs its name there first.
 */
export type MoveType = keyof typeof TYPES

const TYPES = {
  exp: ['مصروف', 'Expense'],
  open: ['افتتاح', 'Opening'],
  in: ['إيداع', 'Cash in'],
  out: ['سحب', 'Cash out'],
  sup: ['دفعة مورّد', 'Supplier payment'],
  sal: ['راتب أو سلفة', 'Salary or advance'],
  wd: ['مسحوبات المالك', 'Owner’s withdrawal'],
  float: ['تحويل رصيد', 'Float'],
  diff: ['فرق عدّ', 'Count difference'],
  col: ['تسديد دين', 'Debt collected'],
  dep: ['إيداع في الخزنة', 'To the safe'],
  ret: ['مرتجع نقدي', 'Cash refund'],
} satisfies Record<string, Pair>

export const typeName = (type: MoveType): Pair => TYPES[type]

/**
 * Kinds that are missing here fall back to cash in or cash out by the sign of the amount, as a
 * transfer from the safe (xfer) does. Several kinds may share a type: salary and advance are both
 * sal.
 */
const OF_KIND: Partial<Record<EntryKind, MoveType>> = {
  expense: 'exp',
  suppay: 'sup',
  salary: 'sal',
  advance: 'sal',
  wd: 'wd',
  cashin: 'in',
  cashout: 'out',
  collect: 'col',
  float: 'float',
  diff: 'diff',
  deposit: 'dep',
  refund: 'ret',
  contrib: 'in',
}

/** What the list can be narrowed to. Openings are among all alone. */
export const GROUPS = {
  exp: { name: ['مصاريف', 'Expenses'], types: ['exp'] },
  sal: { name: ['رواتب ومسحوبات', 'Salaries and withdrawals'], types: ['sal', 'wd'] },
  cash: { name: ['إيداع وسحب وتحويل', 'Cash in / out, floats'], types: ['in', 'out', 'float', 'diff', 'col', 'dep'] },
  ret: { name: ['مرتجعات نقدية', 'Cash refunds'], types: ['ret'] },
  sup: { name: ['دفعات موردين', 'Supplier payments'], types: ['sup'] },
} satisfies Record<string, { name: Pair; types: MoveType[] }>

export type MoveGroup = keyof typeof GROUPS

/**
 * Undefined for an opening, which no group lists. It is therefore counted in no group and
 * disappears as soon as one is chosen.
 */
const groupOf = ({ type }: Movement) =>
  (Object.keys(GROUPS) as MoveGroup[]).find((group) => (GROUPS[group].types as MoveType[]).includes(type))

export type OpenTill = Pick<TillView, 'open' | 'since' | 'openBy' | 'br'>

const OPENING: Pair = ['رصيد الافتتاح', 'Opening balance']
const NOBODY: Pair = ['—', '—']

/** Newest first, the openings last. Each statement comes with its till. */
export function movementsOf(drawers: readonly (readonly [DrawerLines, OpenTill])[]): Movement[] {
  // Each entry keeps the till and branch of its statement, because the sign of its amount depends
  // on whose drawer is looking.
  const entries = drawers.flatMap(([{ dev, rows }, { br }]) =>
    rows.filter(({ kind }) => kind !== 'sale').map((entry) => ({ entry, till: dev, br })),
  )
  // Of one minute the one that came last stands first.
  const moments = new Map(entries.map(({ entry }) => [entry, momentOf(entry)]))
  const later = (a: BookEntry, b: BookEntry) => {
    // The empty defaults only satisfy the types: each entry compared here has its moment in the
    // map.
    const [first = '', second = ''] = [moments.get(a), moments.get(b)]
    return first > second ? -1 : first < second ? 1 : 0
  }
  // The sort is stable, so reversing first decides the order within a minute: of two entries at
  // 10:15, the one listed second comes out first.
  const moved = entries.reverse().sort((a, b) => later(a.entry, b.entry))
  // A closed till still gets its opening line if anything was booked in it, sales included; a
  // closed till without rows gets none.
  const opened = drawers.filter(([{ rows }, { open }]) => open || rows.length > 0)
  return [
    ...moved.map(({ entry, till, br }) => movementOf(entry, till, br)),
    ...opened.map(
      ([{ dev, open }, { since, openBy, br }]): Movement => ({
        ...{
          id: `open ${dev}`,
          time: since,
          type: 'open',
          note: OPENING,
          amt: open,
          by: openBy ?? NOBODY,
          till: dev,
          br,
        },
      }),
    ),
  ]
}

function movementOf(entry: BookEntry, till: string, br: string): Movement {
  const { id, t, kind, note, by } = entry
  // Positive when the entry put cash into this drawer, negative when it took cash out.
  const amt = signed(entry, drawerOf(till))
  return { id, time: t ?? '', type: OF_KIND[kind] ?? (amt > 0 ? 'in' : 'out'), note, amt, by, till, br }
}

/** Those groups that hold something. */
export function groupsIn(movements: readonly Movement[]) {
  const counts = new Map<MoveGroup, number>()
  for (const movement of movements) {
    const group = groupOf(movement)
    if (group) counts.set(group, (counts.get(group) ?? 0) + 1)
  }
  // Goes through GROUPS and not the map, so the order stays fixed whichever movement came first.
  return (Object.keys(GROUPS) as MoveGroup[]).flatMap((group) => {
    const n = counts.get(group)
    return n ? [{ group, n }] : []
  })
}

/**
 * Both conditions must hold, and an absent group or a blank search lets everything through. The
 * order of the movements is kept.
 */
export function findMovements(
  movements: readonly Movement[],
  { typed, group, language }: { typed: string; group?: MoveGroup | undefined; language: Language },
) {
  const text = typed.trim().toLowerCase()
  // The note is searched in the language shown only, but the name in both, so a colleague is found
  // by either spelling.
  return movements.filter(
    (movement) =>
      (!group || groupOf(movement) === group) &&
      (!text || [half(movement.note, language), ...movement.by].some((one) => one.toLowerCase().includes(text))),
  )
}
