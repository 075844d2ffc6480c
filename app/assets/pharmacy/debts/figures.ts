// Who owes the pharmacy money, largest balance first.

import type {} from '../core/ph.ts'
import { WALK_IN } from '../customers/customers.rules.ts'

interface Debt {
  br: string
  debt: number
  /** In days; null when nobody can tell. */
  old: number | null
}

declare module '../../shell/ph.ts' {
  interface PageShell {
    debtRows?(): Debt[]
  }
}

/** The debt book, where the page has it, also knows corporate accounts and reckons ages. */
const debts = (): Debt[] =>
  PH.debtRows?.() ??
  PH.scIds()
    .flatMap((br) => (br === PH.HERE ? customers() : PH.bd(br).debts).map(({ debt, old }) => ({ br, debt, old })))
    .sort((a, b) => b.debt - a.debt)

const customers = () =>
  Object.entries(PH.PATIENTS)
    .filter(([id, { debt, ghost }]) => id !== WALK_IN && !ghost && debt > 0)
    .map(([, customer]) => customer)

const overdue = () => debts().filter(({ old }) => old !== null && old > 30)
const sumOf = (some: Debt[]) => PH.money(some.reduce((sum, { debt }) => sum + debt, 0))

/** What customers paid back since the first of the month, beyond what the sample begins with. */
const collections = () =>
  PH.book
    .rows({ kind: 'collect', from: 'ar:cust', br: PH.scIds(), d0: `${PH.CLK.iso.slice(0, 8)}01`, d1: PH.CLK.iso })
    .filter(({ seed }) => !seed)

function overdueNote() {
  const late = overdue()
  const branches = [...new Set(late.map(({ br }) => PH.brShort(br)))]
  return PH.scope === 'all' && branches.length ? `${sumOf(late)} (${branches.join(TAV.t('، ', ', '))})` : sumOf(late)
}

export const debtFigures = {
  debtTotal: () => sumOf(debts()),
  debtN: () => PH.num(debts().length),
  debtOld: () => sumOf(overdue()),
  debtOldN: () => PH.num(overdue().length),
  debtOldNote: overdueNote,
  collected: () =>
    PH.money(PH.tot(({ collected }) => collected[0]) + collections().reduce((sum, { amt }) => sum + amt, 0)),
  collectedN: () => PH.num(PH.tot(({ collected }) => collected[1]) + collections().length),
  debtMax: () => PH.money(debts()[0]?.debt ?? 0),
}
