// Records of other branches that only the sample pharmacy holds whole: their purchases.
import type { Pair } from '../../wording/pair.rules.ts'

export interface BranchPurchase {
  /** The supplier's number of the invoice. */
  no: string
  /** The supplier's place in the supplier list. */
  sup: number
  /** 2026-11-03 */
  date: string
  /** Lines. */
  n: number
  total: number
  paid: number
  /** Value returned. */
  ret: number
}

export interface BranchOrder {
  no: string
  sup: number
  /** dd/mm/yyyy */
  date: string
  st: 'draft' | 'sent' | 'done'
  n: number
  total: number
  /** The lines that are known. */
  it?: [item: string, packs: number][]
  /** Packs on the other lines. */
  restQ?: number
}

export interface BranchSupplierReturn {
  no: string
  date: string
  sup: number
  /** The purchase invoice. */
  inv: string
  id: string
  batch: string
  /** Packs. */
  qty: number
  /** Of one pack. */
  cost: number
  reason: 'near' | 'damaged' | 'expired'
  st: 'requested' | 'sent' | 'credited'
}

export interface BranchExpense {
  /** dd/mm */
  d: string
  cat: string
  desc: Pair
  from: 'drawer' | 'safe'
  amt: number
}
