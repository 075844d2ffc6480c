import type { DrugList } from '../../drugs/drug-list.rules.ts'
import type { Customers } from '../customers/customers.rules.ts'
import type { Items } from '../stock/items.rules.ts'
import { generatePharmacy } from './generate.ts'

declare global {
  /** Filled in by the build: false in the pages that are installed. */
  const DEVELOPMENT: boolean
}

/** The address option `sample=15000` adds so many items to the sample pharmacy, and customers to match. */
export function enlarge(
  db: Pick<DrugList, 'drugs'>,
  { P }: Pick<Items, 'P'>,
  { PATIENTS }: Pick<Customers, 'PATIENTS'>,
) {
  const size = Number(new URLSearchParams(location.search).get('sample'))
  if (!(size > 0)) return
  const { drugs, stock, customers } = generatePharmacy(Math.min(size, 100_000))
  for (const row of drugs) db.drugs.push(row)
  Object.assign(P, stock)
  Object.assign(PATIENTS, customers)
}
