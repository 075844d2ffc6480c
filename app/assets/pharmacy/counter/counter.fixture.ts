/*
 * Puts together a whole counter from the sample stock, customers and sales, so that tests can
 * drive the real rules without a page. openCounter asks for the samples anew at each call, lays
 * the caller's stock fields over them and then hands everything to createCounter. The two small
 * makers below fill in what a test doesn't mention in a basket line or a sale.
 */
import { createDrugList } from '../../drugs/drug-list.rules.ts'
import { createSampleClock } from '../core/clock.ts'
import { createCustomers } from '../customers/customers.rules.ts'
import { sampleCustomers } from '../customers/sample.ts'
import { createItems, type StockRecord } from '../stock/items.rules.ts'
import { sampleStock } from '../stock/sample.ts'
import { type CounterOptions, createCounter } from './counter.rules.ts'
import { type BasketLine, emptySale, type Sale } from './sale.rules.ts'
import { sampleSales } from './sample.ts'

/** The sample pharmacy's counter, in English, with a seller who may give 15 % of discount. */
export function openCounter({
  stock = {},
  ...options
}: Partial<CounterOptions> & { stock?: Record<string, Partial<StockRecord>> } = {}) {
  const clock = createSampleClock(() => 0)
  // Without "as const" the function would return any string, which is wider than a language.
  const language = () => 'en' as const
  const items = createItems({ db: createDrugList(language), clock, language, sample: sampleStock() })
  // The fields go into the item itself and replace whole values: { b: [] } takes away all its
  // batches. An id that the sample stock lacks changes nothing.
  for (const [id, fields] of Object.entries(stock)) Object.assign(items.P[id] ?? {}, fields)
  const customers = createCustomers({ language, sample: sampleCustomers() })
  // Later spreads win, so a caller's option replaces the default: { sample: [saleOf({})] } opens
  // one empty sale in place of the sample ones.
  const counter = createCounter({
    ...{ clock, language, items, customers, invoices: [], sample: sampleSales() },
    ...{ isShiftOpen: () => true, discountCap: () => 15 },
    ...options,
  })
  // Items and customers are handed out too, so that a test can change the stock under an open
  // basket.
  return { ...counter, items, customers }
}

/**
 * One pack unless the fields say otherwise: line('warfarin') is { id: 'warfarin', q: 1, u: 'pack'
 * }.
 */
export const line = (id: string, fields: Partial<BasketLine> = {}): BasketLine => ({
  ...{ id, q: 1, u: 'pack' },
  ...fields,
})

/**
 * The fields replace whole values of the empty sale: a given pay must bring both its type and what
 * was received.
 */
export const saleOf = (fields: Partial<Sale>): Sale => ({ ...emptySale('walkin', 'cash'), ...fields })
