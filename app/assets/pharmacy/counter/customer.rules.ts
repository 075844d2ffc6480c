// Whom a sale is for: finding a customer, and what choosing another one changes.
import { name } from '../../item-search/name.rules.ts'
import { latinDigits } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { type Customer, WALK_IN } from '../customers/customers.rules.ts'
import type { Sale } from './sale.rules.ts'

/**
 * By parts of the name in either language, the phone or the file number, in the order of the customers. Letters are read
 * as in the search of items: "انس" finds أنس. The walk-in customer is none of them.
 */
export function findCustomers(customers: Record<string, Customer>, typed: string): [id: string, customer: Customer][] {
  const { text, words } = name(typed)
  // A phone is written "0770 214 5836", but often typed in one go.
  const number = /^[\d\s+-]+$/.test(latinDigits(typed)) ? digitsOf(text) : ''
  const parts = number ? [text] : words
  return Object.entries(customers).filter(([id, customer]) => {
    if (id === WALK_IN) return false
    const known = textOf(customer)
    return parts.every((part) => known.includes(part)) || (number && digitsOf(customer.phone ?? '').includes(number))
  })
}

/** Made once for each customer, since a search reads all of them at each key. */
const texts = new WeakMap<Customer, { written: string; text: string }>()

function textOf(customer: Customer) {
  const { ar, en, phone = '', file = '' } = customer
  const written = `${ar} ${en} ${phone} ${file}`
  const known = texts.get(customer)
  if (known?.written === written) return known.text
  const { text } = name(written)
  texts.set(customer, { written, text })
  return text
}

/** Reads the names in small steps, so that the first key needn't. */
export function* prepareCustomers(customers: Record<string, Customer>) {
  let read = 0
  for (const customer of Object.values(customers)) {
    textOf(customer)
    if (++read % 20 === 0) yield
  }
}

/** A file with no more than a name and a phone. */
export function newCustomer(name: string, phone: string, file: string): Customer {
  return { ar: name, en: name, file, phone, meds: [], allergies: [], points: 0, debt: 0, old: 0 }
}

const digitsOf = (text: string) => text.replace(/\D/g, '')

/** What returns a pair did more than asked: the pair says it to the person. */
export function setCustomer(sale: Sale, pid: string): Pair | undefined {
  const isOther = sale.pid !== pid
  const answered = isOther && sale.nrx && sale.nrx.pid !== pid
  if (isOther) {
    for (const line of sale.lines) {
      delete line.sig
      delete line.sigK
    }
  }
  if (answered) delete sale.nrx
  Object.assign(sale, { pid, ack: false, ackSig: null })
  if (answered) {
    return [
      'تغيّر الزبون: البيع لم يعد مرتبطاً بالوصفة',
      'The customer changed: the sale no longer answers the prescription',
    ]
  }
}
