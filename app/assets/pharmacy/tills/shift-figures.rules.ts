// What a till's drawer should hold, and what its current holder has sold.

export const FIGURES = ['opening', 'cash', 'card', 'credit', 'out', 'ret', 'adj', 'coll', 'retCard'] as const

export type Figure = (typeof FIGURES)[number]

/** Since the first opening of the day the figures only grow. Amounts are whole dinars. */
export interface ShiftFigures {
  open: boolean
  /** hh:mm, when the shift or its present holder's part of it began; or empty. */
  since: string
  /** Chosen so that the expected drawer equals what was counted at the last opening or hand-over. */
  opening: number
  cash: number
  card: number
  credit: number
  /** Expenses paid from the drawer. */
  out: number
  /** Refunds in cash. */
  ret: number
  /** Every other movement of the drawer, and count differences. */
  adj: number
  /** Debts collected in cash. */
  coll?: number
  /** Refunds by card since the last opening or hand-over. */
  retCard?: number
  /** The day that the figures belong to. */
  d?: string
  /** The day on which the shift was opened. */
  od?: string
  /** The figures at the last opening or hand-over. A sum of tills only says that there was one. */
  re?: ShiftBaseline | 1
  /** Today, on a shift still open from an earlier day. */
  x?: string
}

export interface ShiftBaseline {
  /** What was in the drawer. */
  open: number
  cash: number
  card: number
  credit: number
  out: number
  ret: number
  adj: number
  coll?: number
}

export type ShiftView = ShiftFigures & { coll: number; retCard: number }

export const closedShift = (): ShiftView => ({
  open: false,
  since: '',
  opening: 0,
  cash: 0,
  card: 0,
  credit: 0,
  out: 0,
  ret: 0,
  adj: 0,
  coll: 0,
  retCard: 0,
})

/** The cash that should be in the drawer. */
export function drw(shift: Pick<ShiftFigures, 'opening' | 'cash' | 'coll' | 'out' | 'ret' | 'adj'>) {
  return shift.opening + shift.cash + (shift.coll ?? 0) - shift.out - shift.ret + shift.adj
}

/**
 * The shift begins anew on what was counted, while the day's figures run on: the opening makes up for them.
 * `elsewhere` is in the branch's other open drawers.
 */
export function rebase(shift: ShiftFigures, counted: number, elsewhere = 0) {
  const { cash, card, credit, out, ret, adj, coll = 0 } = shift
  shift.re = { open: counted + elsewhere, cash, card, credit, out, ret, adj, coll }
  shift.opening = counted - (cash + coll - out - ret + adj)
  shift.retCard = 0
}

/** The shift since its last opening or hand-over. */
export function shvOf(shift: ShiftFigures): ShiftView {
  const { re, coll = 0, retCard = 0 } = shift
  if (typeof re !== 'object') return { ...shift, coll, retCard }
  return {
    open: shift.open,
    since: shift.since,
    opening: re.open,
    cash: shift.cash - re.cash,
    card: shift.card - re.card,
    credit: shift.credit - re.credit,
    out: shift.out - re.out,
    ret: shift.ret - re.ret,
    adj: shift.adj - re.adj,
    coll: coll - (re.coll ?? 0),
    retCard,
  }
}

export function addSh(shifts: readonly ShiftFigures[]): ShiftView {
  const sum = closedShift()
  for (const shift of shifts) {
    for (const figure of FIGURES) sum[figure] += shift[figure] ?? 0
    if (!shift.open) continue
    sum.open = true
    if (!sum.since || (shift.since && shift.since < sum.since)) sum.since = shift.since
  }
  return sum
}
