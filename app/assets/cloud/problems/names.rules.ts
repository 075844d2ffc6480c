// What people call the records of a workplace.
import type { Pair } from '../../wording/pair.rules.ts'
import { SEP } from '../outbox.rules.ts'

const NAMES: Partial<Record<string, Pair>> = {
  inv: ['فاتورة', 'Invoice'],
  ret: ['مرتجع', 'Return'],
  zrec: ['إغلاق وردية', 'Shift close'],
  book: ['قيد نقدي', 'Cash entry'],
  item: ['صنف', 'Item'],
  bat: ['دفعة مخزون', 'Stock batch'],
  qty: ['كمية', 'Quantity'],
  pat: ['زبون', 'Customer'],
  po: ['أمر شراء', 'Purchase order'],
  exp: ['مصروف', 'Expense'],
  emp: ['موظف', 'Employee'],
  _kv: ['إعداد', 'Setting'],
  rx: ['وصفة', 'Prescription'],
  msg: ['رسالة', 'Message'],
}

/** Of a collection, or of a kind of network record. */
export const nameOf = (what: string): Pair => (Object.hasOwn(NAMES, what) && NAMES[what]) || [what, what]

/** The collection or kind, and the key, of a record on the refused list. */
export function partsOf(id: string): [what: string, ...key: string[]] {
  const [first = '', ...others] = id.split(SEP)
  if (first !== 'net') return [first, ...others]
  const [kind = '', ...key] = others
  return [kind, ...key]
}
