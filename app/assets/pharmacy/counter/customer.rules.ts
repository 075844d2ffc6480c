// Whom a sale is for: finding a customer, and what choosing another one changes.
import { latinDigits } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { type Customer, WALK_IN } from '../customers/customers.rules.ts'
import type { Sale } from './sale.rules.ts'

/**
 * By a part of the name in either language, the phone or the file number, in the order of the customers. The walk-in
 * customer is none of them.
 */
export function findCustomers(customers: Record<string, Customer>, typed: string): [id: string, customer: Customer][] {
  const text = latinDigits(typed).trim().toLowerCase()
  // A phone is written "0770 214 5836", but often typed in one go.
  const phoneDigits = /^[\d\s+-]+$/.test(text) ? digitsOf(text) : ''
  return Object.entries(customers).filter(([id, { ar, en, phone = '', file = '' }]) => {
    if (id === WALK_IN) return false
    if (`${ar} ${en} ${phone} ${file}`.toLowerCase().includes(text)) return true
    return phoneDigits !== '' && digitsOf(phone).includes(phoneDigits)
  })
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
