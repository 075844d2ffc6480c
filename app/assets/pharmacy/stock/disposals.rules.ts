// Stock that was thrown away, with what it had cost.
import type { ListUnit } from '../../cloud/live/unit.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import type { Journal } from '../counter/journal.rules.ts'
import type { Items } from './items.rules.ts'

export interface Disposal {
  /** Of the item. */
  id: string
  batch: string
  /** A fraction when strips were left over. */
  packs: number
  /** At cost, in whole dinars. */
  loss: number
  reason: string
  note?: string
  /** As 09/11/2026. */
  date?: string
  by?: Pair
  /** Its own key, where another disposal is alike in everything. */
  k?: string
}

export interface DisposalOptions {
  clock: Pick<PharmacyClock, 'real' | 'dmy' | 'ms'>
  items: Pick<Items, 'P' | 'batchFind' | 'batCost' | 'daysLeft'>
  log: Journal['log']
  /** Who works on this PC. */
  by: () => Pair
  runTag: () => string | undefined
}

export type Disposals = ReturnType<typeof createDisposals>

export function createDisposals({ clock, items, log, by, runTag }: DisposalOptions) {
  /** Newest first. */
  const DISPOSALS: Disposal[] = []

  /** Answers nothing when another PC has emptied the batch already, or it may still be sold. */
  function writeOff(id: string, no: string): Disposal | undefined {
    const batch = items.batchFind(id, no)
    if (!batch || batch.q <= 0 || items.daysLeft(batch.exp) >= 0) return
    const packs = batch.q / (items.P[id]?.strips || 1)
    const loss = Math.round(packs * items.batCost(id, batch))
    const disposal: Disposal = { id, batch: batch.no, packs, loss, reason: 'expired' }
    if (clock.real) {
      Object.assign(disposal, { date: clock.dmy, by: by() })
      const key = alike(disposal)
      if (DISPOSALS.some((other) => alike(other) === key)) disposal.k = `${key}~${runTag() ?? ''}${clock.ms()}`
    }
    DISPOSALS.unshift(disposal)
    log('writeoff', id, -packs, batch.no)
    batch.q = 0
    return disposal
  }

  const disp: ListUnit<Disposal> = {
    arr: () => DISPOSALS,
    key: keyOf,
    front: true,
    dels: false,
    // Published with the quantity: a loss without its record would never be found.
    cold: 0,
    shape: { id: 's', batch: 's', packs: 'n', loss: 'n' },
  }
  return { DISPOSALS, writeOff, units: { disp } }
}

const alike = ({ id, batch, packs, reason }: Disposal) => [id, batch, packs, reason ?? ''].join('|')

function keyOf(disposal: Disposal) {
  const key = alike(disposal)
  return typeof disposal.k === 'string' && disposal.k.startsWith(`${key}~`) ? disposal.k : key
}
