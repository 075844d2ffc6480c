// Stock that comes in: into the batch that holds the same medicine already, or into one of its own.
import type { PharmacyClock } from '../core/clock.ts'
import type { Batch, BatchRecord, ReceivedStock, StockRecord } from './stock-record.rules.ts'

interface Receiving {
  P: Partial<Record<string, StockRecord>>
  batCost(id: string, batch: Batch): number
  clock: Pick<PharmacyClock, 'ms'>
  tag?: () => string | undefined
  batchChanged?: (id: string, batch: Batch) => void
}

export function createReceiving({ P, batCost, clock, tag, batchChanged }: Receiving) {
  let made = 0

  /** Answers the batch that now holds the units; nothing for an unknown item or an expiry that is no month. */
  function addBatch(id: string, received: ReceivedStock): Batch | undefined {
    const item = P[id]
    if (!item || !expOk(received.exp)) return
    item.b ??= []
    const q = Math.round(Number(received.q)) || 0
    const cost = costOf(received.cost)
    const printed = batNo(received.no) || makeNumber(item.b)
    const alike = item.b.filter((batch) => lotKey(batch.lot ?? batch.no) === lotKey(printed))
    const same = alike.find((batch) => batch.exp === received.exp)
    if (same) {
      if (cost !== undefined) same.cost = meanCost(same.q, batCost(id, same), q, cost)
      same.q += q
      if (cost !== undefined) batchChanged?.(id, same)
      return same
    }
    const no = freeNumber(item.b, printed, received.exp, alike.length > 0)
    const batch: Batch = { no, exp: received.exp, q }
    if (no !== printed) batch.lot = printed
    if (cost !== undefined) batch.cost = cost
    item.b.push(batch)
    batchChanged?.(id, batch)
    return batch
  }

  function makeNumber(batches: Batch[]) {
    for (;;) {
      const no = `R-${tag?.() || 'X'}-${clock.ms().toString(36)}${made++}`.toUpperCase()
      if (isFree(batches, no)) return no
    }
  }

  /** Takes over what a batch record tells. Quantities never come from one. */
  function batPut({ id, no, exp, lot, cost }: BatchRecord) {
    const item = P[id]
    if (!item) return
    item.b ??= []
    let batch = item.b.find((one) => one.no === no)
    if (!batch) {
      batch = { no, exp, q: 0 }
      item.b.push(batch)
    }
    batch.exp = exp
    if (lot !== undefined) batch.lot = lot
    if (cost !== undefined) batch.cost = cost
  }

  return { addBatch, batPut }
}

/** A month, as 2027-03. */
export const expOk = (exp: unknown) => /^\d{4}-(0[1-9]|1[0-2])$/.test(String(exp ?? ''))

const LONGEST_NUMBER = 40

/** A batch number without what would break keys or markup. */
export function batNo(text: unknown) {
  return (
    String(text ?? '')
      .replace(/[|:]/g, '-')
      // biome-ignore lint/suspicious/noControlCharactersInRegex: scanners send them.
      .replace(/[<>"'&\u0000-\u001f]/g, '')
      .replace(/\s+/g, ' ')
      .trim()
      .slice(0, LONGEST_NUMBER)
  )
}

/** The same for all ways of typing one printed number. */
export const lotKey = (text: unknown) => batNo(text).toUpperCase().replace(/\s/g, '')

const isFree = (batches: Batch[], no: string) => !batches.some((batch) => batch.no === no)

/** The printed number; with the expiry behind it where another batch of the item has that number. */
function freeNumber(batches: Batch[], printed: string, exp: string, taken: boolean) {
  if (!taken && isFree(batches, printed)) return printed
  for (let n = 1; ; n++) {
    const end = n === 1 ? `/${exp}` : `/${exp}/${n}`
    const no = printed.slice(0, LONGEST_NUMBER - end.length) + end
    if (isFree(batches, no)) return no
  }
}

function costOf(cost: number | undefined) {
  return typeof cost === 'number' && Number.isFinite(cost) && cost >= 0 ? Math.round(cost) : undefined
}

/** What a pack costs once both are in one batch. */
function meanCost(held: number, heldCost: number, added: number, addedCost: number) {
  const old = Math.max(0, held)
  const units = old + added
  return units > 0 ? Math.round((old * heldCost + added * addedCost) / units) : addedCost
}
