// Which till took what of a day: each seller's invoices are put on the seats that the seller had.
import type { Pair } from '../../wording/pair.rules.ts'
import type { TillDevice } from '../tills/till-devices.rules.ts'

/** Who sat at which till, in minutes of the day. Sellers and tills by their places. */
export interface Seat {
  dev: number
  by: number
  from: number
  to: number
  s: number
  n: number
}

/**
 * The figures of one seller at one till, or of a whole till once the sellers are added up.
 */
export interface TillCell {
  s: number
  n: number
  ret: number
  retN: number
  cost: number
}

export type TillColumn = TillCell & { id: string; name: Pair }

export interface SplitOptions {
  /** How many. */
  sellers: number
  tills: readonly TillDevice[]
  invoices: readonly { no: string; s: number; cost: number; seller: number; till: number; minute: number }[]
  /** A till of -1 isn't known. */
  returns: readonly { seller: number; amt: number; till: number }[]
  isToday: boolean
}

export const OPENS = 8 * 60
export const CLOSES = 22 * 60 + 30

/**
 * Deals sellers out over the tills in turn: with two tills, sellers 0, 1 and 2 get tills 0, 1 and
 * 0. There must be at least one till for the remainder to give a place.
 */
export const seatsOf = (sellers: number, tills: number): Seat[] =>
  Array.from({ length: sellers }, (_, by) => ({ dev: by % tills, by, from: OPENS, to: CLOSES, s: 0, n: 0 }))

export function splitTills({ sellers, tills, invoices, returns, isToday }: SplitOptions) {
  const seats = seatsOf(sellers, tills.length)
  const times = new Map<Seat, number[]>()
  const x = Array.from({ length: sellers }, () => tills.map(emptyCell))
  const sellDev: Record<string, number> = {}

  for (const { no, s, cost, seller, till, minute } of invoices) {
    // A sale at a till other than the seller's dealt one opens a further seat there.
    let seat = seats.find(({ by, dev }) => by === seller && dev === till)
    if (!seat) {
      seat = { dev: till, by: seller, from: minute, to: CLOSES, s: 0, n: 0 }
      seats.push(seat)
    }
    times.set(seat, [...(times.get(seat) ?? []), minute])
    sellDev[no] = till
    // The seat and the cell count the same sale. A seller or till outside the table has no cell,
    // so that sale stays out of the columns.
    for (const total of [seat, x[seller]?.[till]]) {
      if (!total) continue
      total.s += s
      total.n++
    }
    const cell = x[seller]?.[till]
    if (cell) cell.cost += cost
  }
  // Seats without sales keep the full opening hours. Sales at 600 and 700 give 600 to 700 on a
  // past day, but today the seat stays open until CLOSES.
  for (const [seat, minutes] of times) {
    seat.from = Math.min(...minutes)
    if (!isToday) seat.to = Math.max(...minutes)
  }
  for (const { seller, amt, till } of returns) {
    // A return from an unknown till goes to the till first dealt to its seller.
    const cell = x[seller]?.[till < 0 ? seller % tills.length : till]
    if (!cell) continue
    cell.ret += amt
    cell.retN++
  }
  const dev = tills.map(({ id, name }, till): TillColumn => {
    const column = { id, name, ...emptyCell() }
    for (const cells of x) for (const figure of FIGURES) column[figure] += cells[till]?.[figure] ?? 0
    return column
  })
  return { seats, x, dev, sellDev }
}

const FIGURES = ['s', 'n', 'ret', 'retN', 'cost'] as const
const emptyCell = (): TillCell => ({ s: 0, n: 0, ret: 0, retN: 0, cost: 0 })
