// Whether the tills add up to their branch, and agree with the cash book.
import type { PharmacyBook } from '../book/pharmacy-book.rules.ts'
import type { Branches } from '../branches/branches.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import type { SoldRecord } from '../counter/invoice.rules.ts'
import { drw } from './shift-figures.rules.ts'
import { hasBaseline, type ShiftViews, type TillView } from './shift-views.rules.ts'
import { primaryOf, type TillDevices } from './till-devices.rules.ts'

/**
 * Compares the same money as told by the tills, their branch and the cash book, and answers with
 * one message for each mismatch, or an empty list. checkShifts goes through the branches that have
 * tills: checkSums sets the tills against the branch's shift, and checkBook sets the open drawers
 * against the book. Sales are then checked once across all branches. While `book` gives nothing,
 * the comparisons with it are skipped and the others still run. bookForCheck turns the pharmacy's
 * book into the narrow view used here.
 */
export interface ShiftCheckOptions {
  clock: Pick<PharmacyClock, 'real' | 'iso'>
  branches: Pick<Branches, 'bd'>
  devices: TillDevices
  views: ShiftViews
  sold: () => readonly SoldRecord[]
  /** The cash book, once it has started. */
  book?: () => ShiftBook | undefined
}

export interface ShiftBook {
  /** What a till's drawer held at the end of yesterday; nothing when it had no rows then. */
  carriedOver(till: string): number | undefined
  drawerLines(till: string): DrawerStatement | null | undefined
  /** Those of the sales whose cash part has no row. Reads the book once for all of them. */
  unpaid(sales: string[]): Iterable<string>
}

/**
 * For a sound drawer `end` is open + inSum − outSum, and `linesSum` is inSum − outSum. With
 * 150,000 at opening, 486,500 in and 35,000 out, they are 601,500 and 451,500.
 */
export interface DrawerStatement {
  open: number
  inSum: number
  outSum: number
  end: number
  /** The sum of the lines, what went out counted negative. */
  linesSum: number
}

export const bookForCheck = (
  { book, drawerLines }: Pick<PharmacyBook, 'book' | 'drawerLines'>,
  yesterday: string,
): ShiftBook => ({
  carriedOver(till) {
    const acct = `drawer:${till}`
    // The rows are looked up first because a balance alone can't tell a day without rows from a
    // drawer that ended at 0. Undefined makes checkBook skip the comparison, while 0 is compared.
    return book.rows({ acct, d0: yesterday, d1: yesterday }).length ? book.bal(acct, yesterday) : undefined
  },
  unpaid(sales) {
    // Starts from all the given numbers and strikes out those that a sale row refers to: of A and
    // B, with a row for A, B remains. A number given twice is reported once.
    const missing = new Set(sales)
    for (const { kind, ref } of book.all) if (kind === 'sale' && ref) missing.delete(ref)
    return missing
  },
  drawerLines(till) {
    // This calls the book's own drawerLines, taken from the parameter, and not the method around
    // it. A missing statement is passed on as it came, for checkDrawer to report.
    const statement = drawerLines(till)
    const linesSum = statement?.lines.reduce((sum, { dir, amt }) => sum + (dir === 'in' ? amt : -amt), 0) ?? 0
    return statement && { ...statement, linesSum }
  },
})

/**
 * Each name must exist both on a till's view and on the branch's shift view, since checkSums reads
 * the two by the same key.
 */
const FIGURES = ['opening', 'cash', 'card', 'credit', 'coll', 'ret', 'out', 'adj'] as const

/** Problems, in English: they are for whoever keeps the program. */
export function checkShifts(options: ShiftCheckOptions, ids = options.views.allBranches()): string[] {
  const { views, sold, book } = options
  const problems = ids.flatMap((branch) => {
    const tills = views.viewsIn([branch])
    return tills.length ? [...checkSums(options, branch, tills), ...checkBook(options, branch, tills)] : []
  })
  const started = book?.()
  if (started) {
    // A sale without a cash part, or with one of 0, needs no row.
    const inCash = sold().filter(({ cashIn }) => cashIn)
    const missing = started.unpaid(inCash.map(({ no }) => no))
    for (const no of missing) problems.push(`sale ${no}: its cash part has no book row`)
  }
  const unnamed = sold().filter(({ who, dev }) => !who || !dev).length
  if (unnamed) problems.push(`session sales without a seller or a device: ${unnamed}`)
  return problems
}

function checkSums({ branches, views }: ShiftCheckOptions, branch: string, tills: TillView[]) {
  const problems: string[] = []
  const shift = views.shv(branch)
  const total = (of: (till: TillView) => number) => tills.reduce((sum, till) => sum + of(till), 0)
  // With a baseline the separate figures aren't compared, but the expected drawers and the signs
  // below still are.
  if (!hasBaseline(branches.bd(branch).shift)) {
    for (const figure of FIGURES) {
      // `fl` counts towards the opening alone: openings of 100,000 and 40,000 with `fl` of 10,000
      // and 0 have to match a branch opening of 150,000.
      const sum = total((till) => till[figure] + (figure === 'opening' ? till.fl : 0))
      if (sum !== shift[figure]) problems.push(`device shifts ${branch} ${figure}: ${sum} ≠ ${shift[figure]}`)
    }
  }
  const expected = total((till) => till.expected)
  if (expected !== drw(shift)) problems.push(`device drawers ${branch}: ${expected} ≠ ${drw(shift)}`)
  // One negative figure among these four is enough, and a till with several still gets a single
  // message.
  const below = tills.filter((till) => Math.min(till.cash, till.card, till.credit, till.opening) < 0)
  return [...problems, ...below.map(({ dev }) => `device shift ${dev} has a negative figure`)]
}

function checkBook({ book, branches, clock, devices, views }: ShiftCheckOptions, branch: string, tills: TillView[]) {
  const started = book?.()
  if (!started) return []
  const problems: string[] = []
  const { shift } = branches.bd(branch)
  const primary = primaryOf(devices, branch)?.id ?? ''
  const carried = started.carriedOver(primary)
  // Yesterday's balance can be held against the opening only if the shift belongs to today. On the
  // real clock it must be open, without `x`, and dated today or not at all; the sample's clock
  // skips this test.
  const isOfToday = !clock.real || (shift.open && !shift.x && (!shift.d || shift.d === clock.iso))
  const view = views.shv(branch)
  // Where the view has an `am` part, the day began with that part's opening, so it goes before the
  // view's own.
  const opening = view.am?.opening ?? view.opening
  if (carried !== undefined && !hasBaseline(shift) && isOfToday && carried !== opening) {
    problems.push(`drawer ${primary}: carried overnight ${carried} ≠ the day’s opening ${opening}`)
  }
  // Closed tills are left out, so a missing shift marker is a problem only for an open one.
  return [...problems, ...tills.filter(({ open }) => open).flatMap((till) => checkDrawer(started, till))]
}

function checkDrawer(book: ShiftBook, { dev, opening, expected }: TillView) {
  const lines = book.drawerLines(dev)
  if (!lines) return [`drawer ${dev}: no shift marker in the book`]
  const { open, inSum, outSum, end, linesSum } = lines
  const problems: string[] = []
  if (open !== opening) problems.push(`drawer ${dev} book opening ${open} ≠ shift opening ${opening}`)
  if (end !== expected) problems.push(`drawer ${dev} book ${end} ≠ expected ${expected}`)
  // Tests the statement against itself, apart from the shift: the totals have to lead from `open`
  // to `end`, and the single lines have to give the same net movement.
  if (open + inSum - outSum !== end || linesSum !== inSum - outSum) {
    problems.push(`drawer ${dev}: the shift lines do not add up`)
  }
  return problems
}
