// The last look at the shelf before a payment: another sale may have taken the stock since a line was added.
import type { Pair } from '../../wording/pair.rules.ts'
import type { Items } from '../stock/items.rules.ts'
import type { Basket } from './basket.rules.ts'
import type { Sale } from './sale.rules.ts'

export interface ShelfOptions {
  items: Pick<Items, 'P' | 'DB' | 'bname' | 'sellable' | 'effQ'>
  basket: Pick<Basket, 'batchOf' | 'lineStrips'>
}

/** Why the sale can't be paid as it stands, after its lines were cut to what is left; nothing when all of it is there. */
export function missingOnShelf(sale: Sale, { items, basket }: ShelfOptions): Pair | undefined {
  const nameOf = (id: string) => {
    const row = items.DB.drug(id)
    return row ? items.bname(row) : id
  }
  const gone = sale.lines.filter(({ id }) => !items.sellable(id).length).map(({ id }) => nameOf(id))
  if (gone.length) {
    return [
      `نفد من المخزون الآن: ${gone.join('، ')} — بيع آخر أخذه. احذفه من السلة`,
      `Out of stock now: ${gone.join(', ')} — another sale took it. Remove it from the cart`,
    ]
  }

  const cut: string[] = []
  for (const line of sale.lines) {
    const units = items.effQ(basket.batchOf(line), items.P[line.id])
    if (basket.lineStrips(line) <= units) continue
    const packs = Math.floor(units / (items.P[line.id]?.strips || 1))
    if (line.u === 'pack' && packs) line.q = packs
    else Object.assign(line, { u: 'strip', q: units })
    cut.push(`${nameOf(line.id)} ${line.q}`)
  }
  if (!cut.length) return
  return [
    `بيع آخر أخذ من المخزون — عُدّلت الكمية إلى المتوفر الآن: ${cut.join('، ')}. راجعها ثم ادفع`,
    `Another sale took from the stock — the quantity is now what is left: ${cut.join(', ')}. Check it, then pay`,
  ]
}
