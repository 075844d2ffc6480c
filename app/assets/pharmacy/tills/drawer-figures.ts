// Cash drawers of the branches in view.
import { drawerOf, safeOf } from '../book/accounts.rules.ts'
import type { DrawerLine, DrawerLines } from '../book/drawer-lines.rules.ts'
import type {} from '../core/ph.ts'
import { shared } from '../core/shared-figures.ts'
import { closedShift, drw, type ShiftView } from './shift-figures.rules.ts'

declare module '../../shell/ph.ts' {
  interface PageShell {
    /** The tills that the cash screen adds up. */
    dvShown?(): (ShiftView & { dev?: string })[]
  }
}

/** The drawers that the cash screen has chosen; without such a choice each branch's own. */
const drawers = (): ShiftView[] => PH.dvShown?.() ?? PH.scIds().map(drawerOfBranch)

/** Without a shift it holds what the last count left in it. */
function drawerOfBranch(branch: string): ShiftView {
  const shift = PH.shv(branch)
  if (shift.open) return shift
  const tills = PH.devRows().filter(({ br }) => br === branch)
  // The balance goes in as the opening amount, which is where atRest and dvOpening look for the
  // money of a closed drawer.
  return { ...closedShift(), opening: tills.reduce((sum, { dev }) => sum + PH.book.bal(drawerOf(dev)), 0) }
}

const isAnyOpen = () => drawers().some(({ open }) => open)
/** In drawers that no statement is of. */
const atRest = () => (PH.dvShown ? 0 : drawers().reduce((sum, { open, opening }) => sum + (open ? 0 : opening), 0))

/** Their tills. */
const tills = () => (PH.dvShown ? PH.dvShown().map(({ dev }) => dev ?? '') : PH.scIds().flatMap(openTills))

/** The statements of the same drawers; nothing unless the cash book has each. */
export const statements = shared((): DrawerLines[] | undefined => {
  // All or nothing: if a single till has no statement, the answer is `undefined` and the callers
  // fall back on the shifts. A sum over only some of the tills would look complete and be too low.
  // No tills at all also gives `undefined`.
  const listed = tills()
  const found = listed.map((till) => PH.drawerLines(till)).filter((statement) => !!statement)
  return found.length && found.length === listed.length ? found : undefined
})

const openTills = (branch: string) =>
  PH.devRows()
    .filter(({ br, open }) => br === branch && open)
    .map(({ dev }) => dev)

/**
 * Without statements this is an empty list, so callers that must tell "no book" from "no such
 * lines" ask statements() as well.
 */
const linesOf = (dir: DrawerLine['dir']) =>
  statements()?.flatMap(({ lines }) => lines.filter((line) => line.dir === dir)) ?? []

/** What the cash book says; without its rows, what the shifts say. */
const booked = (figure: (statement: DrawerLines) => number, otherwise: () => number) =>
  PH.money(statements()?.reduce((sum, statement) => sum + figure(statement), 0) ?? otherwise())

/**
 * Also true when nothing has come in or there are no statements, so the label is then the one for
 * cash sales.
 */
const isOnlySales = () => linesOf('in').every(({ kind }) => kind === 'sale')

/**
 * Lines with the same label become one part, in the order in which the labels first appear: 5,000
 * and 3,000 under one label are told as 8,000. Without lines the text is empty, which dvOutNote
 * relies on.
 */
function perLabel(dir: DrawerLine['dir']) {
  const sums = new Map<string, number>()
  for (const { label, amt } of linesOf(dir)) sums.set(label, (sums.get(label) ?? 0) + amt)
  return [...sums].map(([label, sum]) => `${label} ${PH.num(sum)}`).join(' · ')
}

const sumOf = (figure: (drawer: ShiftView) => number) => drawers().reduce((sum, drawer) => sum + figure(drawer), 0)
/** Inside a sentence an amount stays on one line. */
const amount = (dinars: number) => PH.money(dinars).replaceAll(' ', '\u00a0')
const paidOut = ({ out, ret }: ShiftView) => out + ret

function openNote() {
  const [branch, ...others] = PH.scIds()
  // The hour and the name make sense for exactly one branch. For several, or none, the note only
  // counts the open shifts.
  if (!branch || others.length) return howManyOpen(PH.scIds().map((id) => PH.shv(id)))
  const { open, since, by, am } = PH.shv(branch)
  if (!open) return TAV.t('لا وردية مفتوحة', 'No shift is open')
  // `am` marks a shift that began with a hand-over during the day, so its time is that of the
  // count and not of an opening.
  const opened = am
    ? TAV.t(`عدّ التسليم ${since}`, `Counted at the hand-over ${since}`)
    : TAV.t(`فُتحت الوردية ${since}`, `Shift opened ${since}`)
  return by ? `${opened} · ${PH.T(by)}` : opened
}

/**
 * Counts over whatever it is given, so the caller decides what "all" means: two open out of three
 * passed in reads "2 of 3".
 */
export function howManyOpen(some: readonly Pick<ShiftView, 'open'>[]) {
  const open = PH.num(some.filter((drawer) => drawer.open).length)
  const all = PH.count(some.length, 'device', { gen: true })
  return TAV.t(`${open} من ${all} مفتوحة`, `${open} of ${all} open`)
}

function cashNote(otherwise: string) {
  // Collected debts come first, because they are cash in the drawer that no sale of the day
  // explains.
  const collected = sumOf(({ coll }) => coll)
  if (collected) {
    return `${TAV.t('+ تسديدات ديون في الدرج: ', '+ debts collected into the drawer: ')}${amount(collected)}`
  }
  // Only after a hand-over does the shift's cash differ from the whole day's, and only then are
  // both told. Otherwise the caller's own text stands.
  if (!PH.scIds().some((branch) => PH.shv(branch).am)) return otherwise
  const wholeDay = amount(PH.tot(({ shift }) => shift.cash))
  return TAV.t(`نقد هذه الوردية · اليوم كله ${wholeDay}`, `This shift’s cash · the whole day ${wholeDay}`)
}

/** Of one open drawer that the cash book has. */
function sinceWhen() {
  const [statement, ...others] = statements() ?? []
  // With several statements there is no single time to name. The `undefined` here, as for a closed
  // till, lets dvCashNote go on to cashNote.
  if (!statement || others.length) return
  const { open, since } = PH.devShift(statement.dev)
  const till = PH.devName(statement.dev)
  return open ? TAV.t(`نقد ${till} منذ ${since}`, `Cash on ${till} since ${since}`) : undefined
}

function whoCounts() {
  const [first, ...others] = drawers()
  if (first && !others.length) {
    if (!first.open) return PH.devName(PH.devRows()[0]?.dev ?? PH.MYTILL)
    return `${PH.devName(tills()[0] ?? PH.MYTILL)} · ${TAV.t('يُقارن بعدّك عند الإغلاق', 'compared with your count at closing')}`
  }
  // `others` leaves out the first drawer, hence the one added back.
  const all = PH.count(others.length + 1, 'device', { gen: true })
  const sum =
    PH.scope === 'all'
      ? TAV.t(`مجموع ${all}`, `Total of ${all}`)
      : TAV.t(`مجموع الفرع — ${all}`, `Branch total — ${all}`)
  return `${sum} · ${TAV.t('كل درج يُعدّ على جهازه', 'each drawer is counted at its device')}`
}

export const drawerFigures = {
  // From the branches' whole-day records, while dvDrawer below adds up the drawers that the cash
  // screen has chosen.
  drawer: () => PH.money(PH.tot(({ shift }) => drw(shift))),
  dvOpening() {
    const booked = statements()
    // Statements cover open tills only, so the sum starts from what lies in closed drawers: 50,000
    // at rest and a statement opening on 100,000 make 150,000. The other way needs no such start,
    // since drawers() already includes the closed ones.
    return PH.money(booked ? booked.reduce((sum, { open }) => sum + open, atRest()) : sumOf(({ opening }) => opening))
  },
  dvCash: () =>
    booked(
      ({ inSum }) => inSum,
      () => sumOf(({ cash }) => cash),
    ),
  dvOut: () =>
    booked(
      ({ outSum }) => outSum,
      () => sumOf(paidOut),
    ),
  dvDrawer: () => PH.money(sumOf(drw)),
  dvCard: () => PH.money(sumOf(({ card }) => card)),
  dvCredit: () => PH.money(sumOf(({ credit }) => credit)),
  dvInLbl: () => (isOnlySales() ? TAV.t('المبيعات النقدية', 'Cash sales') : TAV.t('النقد الداخل', 'Cash received')),
  // An empty list of labels has two meanings. If the shifts show money paid out but the book has
  // no statements, the note stays empty, because "Nothing paid out yet" would contradict the
  // amount beside it.
  dvOutNote: () =>
    perLabel('out') ||
    (!statements() && sumOf(paidOut) ? '' : TAV.t('لا مصاريف ولا سحوبات بعد', 'Nothing paid out yet')),
  dvOpenNote: openNote,
  // From the most telling to the plainest: nothing while all drawers are closed, then the kinds of
  // cash if more than sales came in, then since when, and last the general note.
  dvCashNote() {
    if (!isAnyOpen()) return ''
    if (!isOnlySales()) return perLabel('in')
    return sinceWhen() ?? cashNote(TAV.t('نقد الوردية الحالية', 'Cash of the current shift'))
  },
  dvWho: whoCounts,
  openNote,
  cashNote: () => cashNote(TAV.t('الجزء النقدي من مبيعات اليوم', 'The cash part of today’s sales')),
  safe: () => PH.money(PH.scIds().reduce((sum, branch) => sum + PH.book.bal(safeOf(branch)), 0)),
}
