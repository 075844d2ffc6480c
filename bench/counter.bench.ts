/*
 * Times the counter's rules directly, without a browser or a page. A generated pharmacy supplies
 * the items; the names are then made ready for the search, four texts are searched, and a line is
 * added to a filled basket.
 */
import { createDrugList } from '../app/assets/drugs/drug-list.rules.ts'
import { createSampleClock } from '../app/assets/pharmacy/core/clock.ts'
import { generatePharmacy } from '../app/assets/pharmacy/core/generate.ts'
import { createCounter } from '../app/assets/pharmacy/counter/counter.rules.ts'
import { createCustomers } from '../app/assets/pharmacy/customers/customers.rules.ts'
import { createItems } from '../app/assets/pharmacy/stock/items.rules.ts'
import { median, print } from './measure.ts'

/** What the counter works out at a key press, in a pharmacy with 15,000 items: a frame has 16.7 ms. */
export async function measure() {
  const { drugs, stock } = generatePharmacy(15_000)
  const language = () => 'ar' as const
  const clock = createSampleClock()
  const items = createItems({ db: createDrugList(language), clock, language, sample: stock })
  items.DB.drugs.push(...drugs)
  const { sale, add, calc, undo, searchItems, prepareSearch } = createCounter({
    ...{ clock, language, items, customers: createCustomers({ language }), invoices: [] },
    ...{ isShiftOpen: () => true, discountCap: () => 15 },
  })

  const steps: number[] = []
  const all = prepareSearch()
  // Each next() does one piece of the work and is timed alone, so the longest single pause is
  // known as well as the sum.
  for (let isDone = false; !isDone; ) {
    const from = performance.now()
    isDone = !!all.next().done
    steps.push(performance.now() - from)
  }
  print('counter: making the names ready, while idle', sum(steps))
  print('counter: the longest step of that', Math.max(...steps))
  const name = drugs[7_000]?.brand ?? ''
  // From one letter through the start of a name and the whole name to the `bc` of an item.
  for (const typed of ['م', name.slice(0, 2), name, stock.item9000?.bc ?? '']) {
    print(`counter: "${typed}" typed, to the answer`, await median(() => searchItems(typed).slice(0, 6)))
  }

  // The first 30 drugs with something sellable fill the basket, and the 31st is the one timed.
  const sold = drugs.filter(({ id }) => items.sellable(id).length)
  for (const { id } of sold.slice(0, 30)) add(id)
  const next = sold[30]?.id ?? ''
  const time = await median(() => {
    add(next)
    calc()
    // Takes the line back, so that all 300 rounds start from the same basket.
    undo()
  }, 300)
  print(`counter: a line added to ${sale().lines.length}, with its prices`, time)
}

const sum = (numbers: number[]) => numbers.reduce((all, one) => all + one, 0)
