// Which items a typed text or a scanned barcode finds at the counter.
import { prepare, rank } from '../../item-search/item-search.rules.ts'
import type { DrugRow, Items } from '../model/items.rules.ts'

export function createSearch({ P, ARN, items }: Pick<Items, 'P' | 'ARN' | 'items'>) {
  function itemSearchNames({ id, brand, ar, en, str }: DrugRow) {
    const item = P[id]
    return [item?.nameOverride, brand, ar, en, ARN[id], item?.bar, str.ar, str.en]
  }

  return {
    itemSearchNames,
    /** The best first. */
    searchItems: (typed: string) => rank(items(), typed, itemSearchNames, ({ id }) => P[id]?.bc),
    /** Makes the forms of all names in small steps, so that the first key needn't. */
    prepareSearch: () => prepare(items(), itemSearchNames),
  }
}
