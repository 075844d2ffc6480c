// What the counter writes down of its day besides the invoices. All lists are newest first.
import type { Pair } from '../../wording/pair.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import type { SoldRecord } from './invoice.rules.ts'

/** A movement of stock. */
export interface StockEvent {
  type: string
  /** Item. */
  id: string
  /** Below zero when they left the stock; a fraction when strips did. */
  packs: number
  /** The document that it belongs to, or an empty text. */
  ref: string
  d?: string
  t?: string
  by?: Pair
  /** The run of the page that wrote it. */
  dv?: string
}

export interface LoyaltyEntry {
  pid: string
  /** Below zero when they were redeemed. */
  pts: number
  /** Invoice number. */
  ref: string
  /** The run of the page that wrote it. */
  dv?: string
}

export interface JournalOptions {
  clock: Pick<PharmacyClock, 'real' | 'iso' | 'hm'>
  /** Who works on this PC. */
  by: () => Pair
}

export type Journal = ReturnType<typeof createJournal>

export function createJournal({ clock, by }: JournalOptions) {
  const EVENTS: StockEvent[] = []
  return {
    /** Sold records of today. */
    SOLD: [] as SoldRecord[],
    LOYALTY: [] as LoyaltyEntry[],
    EVENTS,
    log(type: string, id: string, packs: number, ref = '') {
      EVENTS.unshift({ type, id, packs, ref, ...(clock.real && { d: clock.iso, t: clock.hm(), by: by() }) })
    },
  }
}
