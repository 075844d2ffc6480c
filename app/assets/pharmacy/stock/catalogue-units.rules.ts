// How the items' names, their makers and the margins travel: what the stock's records refer to.

import { replace } from '../../cloud/live/screen.rules.ts'
import { type Fields, shape } from '../../cloud/live/shape.rules.ts'
import type { ListUnit, ValueUnit } from '../../cloud/live/unit.rules.ts'
import type { Companies, Company } from './companies.rules.ts'
import type { DrugRow, Items } from './items.rules.ts'
import { LARGEST_MARGIN, type Pricing, type SalePrices } from './sale-prices.rules.ts'

export interface CatalogueUnitOptions {
  items: Pick<Items, 'DB'>
  companies: Pick<Companies, 'COMPANIES'>
  prices: Pick<SalePrices, 'PRICING'>
}

/**
 * Call it before any item is added: the rows present at that moment are taken for those every page
 * starts with.
 */
export const catalogueUnits = ({ items, companies, prices }: CatalogueUnitOptions) => ({
  drug: addedDrugs(items),
  co: makers(companies),
  pricing: margins(prices),
})

const WORDS: Fields = { ar: 's', en: 's' }

/** The rows that every page starts with stay as they are. */
function addedDrugs({ DB }: Pick<Items, 'DB'>): ListUnit<DrugRow> {
  // Taken once and not kept up to date, which is how later rows can be told from the first ones.
  const own = new Set(DB.drugs.map(({ id }) => id))
  return {
    arr: () => DB.drugs,
    key: ({ id }) => id,
    front: true,
    dels: false,
    cold: 0,
    // Rows are added, never changed.
    ver: () => DB.drugs.length,
    // Leaves out the starting rows and those whose id begins with an x.
    keep: ({ id }) => !own.has(id) && !id.startsWith('x'),
    shape: { id: 's', ar: 's', en: 's', brand: 's', str: WORDS },
    // The shape doesn't ask for these four, so a row may arrive without them. Empty words are
    // filled in, and those that came are kept.
    fix(row) {
      for (const words of ['form', 'cls', 'sig', 'dur'] as const) row[words] ??= { ar: '', en: '' }
    },
    // A received row may neither carry another id than its key nor pass itself off as a starting
    // row.
    ok: ({ id }, _current, key) => (id === key && !own.has(id)) || 'not a row that was added',
  }
}

const makers = ({ COMPANIES }: Pick<Companies, 'COMPANIES'>): ListUnit<Company> => ({
  arr: () => COMPANIES,
  key: ({ id }) => id,
  dels: false,
  // Published with the item that names it.
  cold: 0,
  // The length is enough to notice a change, since makers are only ever appended.
  ver: () => COMPANIES.length,
  shape: { id: 's', name: 'p', cn: 's' },
})

/**
 * NaN fails as well, because it is neither at least 0 nor at most the largest margin.
 */
const isMargin = (margin: unknown) => typeof margin === 'number' && margin >= 0 && margin <= LARGEST_MARGIN
/**
 * Here shape answers something only for a set that doesn't fit. An object without any sets passes.
 */
const areAll = (expected: Fields) => (sets: object) => Object.values(sets).every((set) => !shape(set, expected))

const MARGINS: Fields = {
  ...{ pack: isMargin, strip: isMargin, whole: isMargin, 'round?': 'n+' },
  cats: areAll({ 'pack?': isMargin, 'strip?': isMargin, 'whole?': isMargin }),
}

/** One value for the whole workplace. */
const margins = ({ PRICING }: Pick<SalePrices, 'PRICING'>): ValueUnit<Pricing> => ({
  val: () => PRICING,
  // Fills the object that the prices already work with; assigning to the name here would not reach
  // them.
  set: (received) => replace(PRICING, received),
  shape: { org: MARGINS, br: areAll(MARGINS) },
})
