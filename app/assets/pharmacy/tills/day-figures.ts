// Today's sales and the shifts behind them, over the branches in view.

import { textOfLines } from '../core/figure-wording.ts'
import type {} from '../core/ph.ts'
import type { ShiftView } from './shift-figures.rules.ts'

/**
 * Takes the id that PH.tot hands over and reads the shift view, while sumOfDays reads the branch's
 * own record, so the two can differ once a drawer has changed hands.
 */
const sumOfShifts = (figure: (shift: ShiftView) => number) => PH.money(PH.tot((_branch, id) => figure(PH.shv(id))))

/** Each branch's whole day, hand-overs or not. */
const sumOfDays = (figure: 'cash' | 'card' | 'credit') => PH.tot(({ shift }) => shift[figure])
/**
 * Money given back for returns leaves the drawer just as expenses do, so both count as paid out.
 */
const paidOut = ({ out, ret }: Pick<ShiftView, 'out' | 'ret'>) => out + ret

/** Less what customers brought back today; the sample's figure is already without it. */
function sales() {
  const sold = PH.tot(({ day }) => day.sales)
  // Only this branch's returns are taken off, and only while it is in view; otherwise the sum
  // would lose money that it never contained. With 500,000 sold and 20,000 brought back today the
  // answer is 480,000.
  if (PH.DEMO || !PH.scIds().includes(PH.HERE)) return sold
  const today = PH.bd(PH.HERE).ret.filter(({ date }) => date === PH.CLK.dmy)
  return sold - today.reduce((sum, { amt }) => sum + amt, 0)
}

function margin() {
  const sold = sales()
  // Without sales there is nothing to divide by, hence the fixed text. A profit of 60,000 on
  // 480,000 is 12.5 and shows as 13%.
  return sold ? `${Math.round((PH.tot(({ profit }) => profit) / sold) * 100)}%` : '0%'
}

function rxNote() {
  if (PH.scope !== 'all') return TAV.t('من الأطباء المرتبطين', 'Sent by linked doctors')
  // Branches with nothing waiting get no line.
  const waiting = PH.scIds().filter((branch) => PH.rxWait(branch))
  return textOfLines(waiting.map((branch) => `${PH.brShort(branch)} ${PH.num(PH.rxWait(branch))}`))
}

/** Expenses name their day as "09/11". */
const isFromDrawer = (expense: unknown) => {
  const { src, day } = expense as { src?: string; day?: string }
  // Only the first five characters are compared, so the year plays no part. An expense without a
  // day never matches.
  return src === 'drawer' && day?.slice(0, 5) === PH.CLK.dmy.slice(0, 5)
}

export const dayFigures = {
  sales: () => PH.money(sales()),
  salesN: () => PH.num(sales()),
  inv: () => PH.num(PH.tot(({ day }) => day.n)),
  profit: () => PH.money(PH.tot(({ profit }) => profit)),
  margin,
  profitDelta: () => (PH.scope === 'all' ? '+9%' : PH.bd(PH.scope).delta),

  opening: () => sumOfShifts(({ opening }) => opening),
  shCash: () => sumOfShifts(({ cash }) => cash),
  shCard: () => sumOfShifts(({ card }) => card),
  shCredit: () => sumOfShifts(({ credit }) => credit),
  shOut: () => sumOfShifts(paidOut),

  sCash: () => PH.money(sumOfDays('cash')),
  sCard: () => PH.money(sumOfDays('card')),
  sCredit: () => PH.money(sumOfDays('credit')),
  sOut: () => PH.money(PH.tot(({ shift }) => paidOut(shift as ShiftView))),
  payCash: () => PH.num(sumOfDays('cash')),
  payCard: () => PH.num(sumOfDays('card')),
  payCredit: () => PH.num(sumOfDays('credit')),

  expDrawerN: () => PH.num(PH.scRows('exp').filter(({ v }) => isFromDrawer(v)).length),
  rxWait: () => PH.num(PH.rxWait()),
  rxNote,
}
