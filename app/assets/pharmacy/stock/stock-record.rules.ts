import type { CategoryKey } from '../core/constants.rules.ts'

/** What this pharmacy sells of a drug. Prices and costs are whole dinars. */
export interface StockRecord {
  /** The pharmacy's trade name of the item, shown on Arabic pages. */
  bar: string
  /** Of one pack. */
  price: number
  /** Of one pack, for batches that carry none. */
  cost: number
  /** What the last invoice said of a pack: the cost before bonus packs. */
  buy?: number
  /** Units in one pack: strips, pieces, bottles. Batches count these units. */
  strips: number
  /** In packs: the item is low when it has fewer. */
  min: number
  /** A shelf code, SAFE, FRIDGE, or — for none. */
  loc: string
  cat: CategoryKey
  /** Shown among the counter's quick tiles. */
  quick: 0 | 1
  /** Packs sold a day. */
  rate: number
  /** The supplier's place in the supplier list; −1 for none. */
  sup: number
  /** Packs on purchase orders already sent. */
  onOrder: number
  /** The barcode. */
  bc: string
  b: Batch[]
  /** Of one unit; without it the counter works it out from the pack's price. */
  priceS?: number
  /** Wholesale, of one pack. */
  price2?: number
  /** The lowest price of a pack that a discount may reach. */
  discountFloor?: number
  /** Prices set by hand, which are not worked out again. */
  man?: { pack?: boolean; strip?: boolean; whole?: boolean }
  /** A name that wins over every other. */
  nameOverride?: string
  ctl?: 0 | 1
  cold?: 0 | 1
  deleted?: true
  dform?: string
  route?: string
  unit?: string
  /** The maker's id. */
  co?: string
  catalogPackageId?: string
}

export interface Batch {
  /** Unique within the item. */
  no: string
  /** A month, 2027-03: the batch is good through its last day. */
  exp: string
  /** Units on hand; below zero when more was sold than recorded. */
  q: number
  /** The printed number, where `no` had to differ from it. */
  lot?: string
  /** Of one pack; without it the item's. */
  cost?: number
  /** Held from sale by a recall. */
  hold?: true
}

/**
 * Out of the catalogue. While it holds stock it is still sold: another PC may have taken some in before it heard of the
 * deletion, and customers bring packs back.
 */
export const isDeleted = ({ deleted, b }: StockRecord) => !!deleted && !b?.some(({ q }) => q > 0)

/** A batch as it travels between devices, without its quantity. */
export interface BatchRecord {
  /** Of the item. */
  id: string
  no: string
  exp: string
  lot?: string
  cost?: number
  /** Every expiry that is known for it, earliest first; only where there are several. */
  exs?: string[]
  /** The run of the page that made the record. */
  dv?: string
  /** The day on which it was made. */
  d?: string
}

export interface ReceivedStock {
  /** The printed number; one is made when it is missing. */
  no?: string
  exp: string
  /** Units. */
  q: number
  /** Of one pack. */
  cost?: number
}
