// The sales that stand open at the sample pharmacy's counter.

import { WALK_IN } from '../customers/customers.rules.ts'
import { type BasketLine, emptySale } from './sale.rules.ts'

/** New records at each call, since a page changes them. */
export const sampleSales = () => [
  {
    ...emptySale('anas', 'cash'),
    lines: [line('warfarin', 1), line('paracetamol', 2), line('ibuprofen', 1, 'strip')],
  },
  { ...emptySale(WALK_IN, 'cash'), lines: [line('calcium', 1), line('cetirizine', 1)] },
]

const line = (id: string, q: number, u: BasketLine['u'] = 'pack'): BasketLine => ({ id, q, u })
