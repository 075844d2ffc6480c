// The rules of the counter, joined: open sales, baskets, prices, search and invoice numbers.
import type { Language } from '../../wording/pair.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import type { Customers } from '../customers/customers.rules.ts'
import type { Items } from '../stock/items.rules.ts'
import { createBasket } from './basket.rules.ts'
import type { Invoice } from './invoice.rules.ts'
import { createNumbers } from './numbers.rules.ts'
import { createPricing, type PricingOptions } from './pricing.rules.ts'
import { createSales, type SalesOptions } from './sale.rules.ts'
import { createSearch } from './search.rules.ts'

/**
 * Each option keeps the type of the part that reads it, so a change there shows up here when types
 * are checked.
 */
export interface CounterOptions
  extends Pick<SalesOptions, 'isPayOn' | 'preferredPay' | 'sample'>,
    Pick<PricingOptions, 'discountCap' | 'isShiftOpen' | 'neighbours'> {
  clock: Pick<PharmacyClock, 'real' | 'ym'>
  language: () => Language
  items: Items
  customers: Pick<Customers, 'PATIENTS'>
  /**
   * Only the numbers are needed, to pass over those already taken.
   */
  invoices: readonly Pick<Invoice, 'no'>[]
}

/**
 * The order matters: the basket works on the sales, and the prices need both. The sales, basket,
 * prices and search are spread into one object, where a later part would win over an equal name.
 * The numbers stay an object of their own: their seq can be set from outside, and a spread copy of
 * it would no longer reach nextNo.
 */
export function createCounter(options: CounterOptions) {
  const { clock, items, invoices } = options
  const sales = createSales(options)
  const basket = createBasket({ items, sales })
  return {
    ...sales,
    ...basket,
    ...createPricing({ ...options, real: clock.real, basket, sale: sales.sale }),
    ...createSearch(items),
    numbers: createNumbers({ clock, invoices }),
  }
}
