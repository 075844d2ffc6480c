// Which items a typed text or a scanned barcode finds at the counter.
import { type Hit, prepare, rank } from '../../item-search/item-search.rules.ts'
import type { Names } from '../../item-search/kept-names.rules.ts'
import type { DrugRow, Items } from '../stock/items.rules.ts'

/** Milliseconds for which the keys of one typed text share one look at the whole stock. */
const BURST = 2000

interface OnSale {
  row: DrugRow
  names: Names
  code: string | undefined
}

export function createSearch({ P, ARN, items }: Pick<Items, 'P' | 'ARN' | 'items'>, now: () => number = Date.now) {
  /** One for each drug row, by which the search knows the forms of its names. */
  const entries = new WeakMap<DrugRow, OnSale>()
  let onSale: OnSale[] = []
  let lookedAt = Number.NEGATIVE_INFINITY

  function itemSearchNames({ id, brand, ar, en, str }: DrugRow) {
    const item = P[id]
    return [item?.nameOverride, brand, ar, en, ARN[id], item?.bar, str.ar, str.en]
  }

  function look() {
    onSale = items().map((row) => {
      const entry = entries.get(row) ?? { row, names: [], code: undefined }
      entries.set(row, entry)
      return Object.assign(entry, { names: itemSearchNames(row), code: P[row.id]?.bc })
    })
    lookedAt = now()
  }

  const find = (typed: string): Hit<DrugRow>[] =>
    rank(
      onSale,
      typed,
      ({ names }) => names,
      ({ code }) => code,
    ).map(({ item, score, fuzzy, auto }) => ({ item: item.row, score, fuzzy, auto }))

  return {
    itemSearchNames,
    /** The best first. */
    searchItems(typed: string) {
      const age = now() - lookedAt
      const isFresh = !(age >= 0 && age < BURST)
      if (isFresh) look()
      const hits = find(typed)
      if (hits.length || isFresh) return hits
      // It may have arrived since.
      look()
      return find(typed)
    },
    /** Makes the forms of all names in small steps, so that the first key needn't. */
    *prepareSearch() {
      look()
      yield* prepare(onSale, ({ names }) => names)
    },
  }
}
