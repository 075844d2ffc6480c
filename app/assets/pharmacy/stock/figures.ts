// Stock of the branches in view.
import { firstThree, withBranches } from '../core/figure-wording.ts'
import type {} from '../core/ph.ts'
import { shared } from '../core/shared-figures.ts'
import type { DrugRow } from './items.rules.ts'
import { marginFigures } from './repricing.rules.ts'

/** Expired and expiring batches, soonest first. */
const leaving = shared(() => PH.scBatches(undefined, 90))
/**
 * A batch with `dl` 0 still counts as expiring soon; from -1 down it is expired. Both lists filter
 * the same batches at the same limit, so none is in both.
 */
export const expired = () => leaving().filter(({ dl }) => dl < 0)
export const expiringSoon = () => leaving().filter(({ dl }) => dl >= 0)
export const lowLines = shared(() => PH.lowLines())
/**
 * An item that is low in several branches has a line for each but is named and counted once here.
 * The Set compares the row objects themselves, not their ids.
 */
const lowItems = shared(() => [...new Set(lowLines().map(({ d }) => d))])

const lowMargin = shared(() => marginFigures(PH).low.map(({ row }) => row))

/** Each item once, with the branches that have it. */
function expiredNames() {
  // Keyed by the row, so three expired batches of one item in two branches make one entry with two
  // branches.
  const branches = new Map<DrugRow, Set<string>>()
  for (const { d, br } of expired()) branches.set(d, (branches.get(d) ?? new Set()).add(br))
  return firstThree([...branches], ([item, where]) => withBranches(PH.bname(item), [...where]))
}

function soonNames() {
  // Unlike the expired names, batches aren't merged by item, since each shows its own days left.
  return firstThree(expiringSoon(), ({ d, dl, br }) =>
    withBranches(`${PH.bname(d)} ${PH.num(dl)} ${TAV.t('يوم', 'd')}`, [br]),
  )
}

function lowNote() {
  if (PH.scope !== 'all') return TAV.t('تُغذّي اقتراح الطلب', 'Feeds the suggested order')
  return `${PH.count(lowItems().length, 'item')}${TAV.t(' · يُعدّ لكل فرع', ' · counted per branch')}`
}

const stockValue = shared(() => PH.stockValue())

const stockProfit = () =>
  `${TAV.t('الربح المتوقع عند البيع:', 'Expected profit when sold:')} ${PH.money(PH.stockProfit())}`

/**
 * The largest count of a single branch, not the sum: 300 and 280 items give 300. The 0 keeps an
 * empty list of branches from giving -Infinity.
 */
const mostItems = () => Math.max(0, ...PH.scIds().map((branch) => PH.bd(branch).items))

export const stockFigures = {
  stockVal: () => PH.money(stockValue()),
  stockProfit,
  stockItems: () => PH.num(mostItems()),
  stockCount: () => PH.count(mostItems(), 'item'),
  stockUnits: () => PH.num(PH.tot(({ units }) => units)),
  stockIn: () => PH.num(PH.packs('warfarin')),

  lowN: () => PH.num(lowLines().length),
  lowNames: () => firstThree(lowItems(), (item) => withBranches(PH.bname(item), PH.lowBrs(item.id))),
  lowNote,
  soonN: () => PH.num(expiringSoon().length),
  soonNames,
  expN: () => PH.num(expired().length),
  expNames: expiredNames,

  marginN: () => PH.num(lowMargin().length),
  marginNames: () => lowMargin().map(PH.bname).join(TAV.t('، ', ', ')) || '—',
}
