// The counter's rules on this page: what other screens ask of them stands on `PH`, the rest is for its own.
import { offer } from '../../shell/offer.ts'
import { daysFrom } from '../../wording/dates.rules.ts'
import type { Model } from '../core/model.ts'
import type { Invoice } from './invoice.rules.ts'

export let counter: Model['counter']

type Members = ReturnType<typeof members>

declare module '../../shell/ph.ts' {
  interface PageShell extends Members {}
}

export function openCounter(model: Model) {
  counter = model.counter
  offer(members(model))
  PH.checks.push(model.days.duplicates)
}

function members({ clock, counter, journal, days }: Model) {
  const { sale, sales, openForNext, add, payOn, defPay, calc, price2, limitOf, overLimit } = counter
  const { searchItems, itemSearchNames } = counter
  const invDate = ({ d, sold }: Invoice) => d ?? sold?.d ?? clock.iso
  return {
    ...{ sale, sales, openForNext, add, payOn, defPay, calc, price2, limitOf, overLimit },
    ...{ searchItems, itemSearchNames },
    ...journal,
    invV: days.invV,
    /** An invoice's day. */
    invDate,
    /** Days since then. */
    invAge: (invoice: Invoice | undefined) => (invoice ? Math.max(0, -daysFrom(invDate(invoice), clock.date)) : 0),
    /** Today's approved discounts, and by how much each was above the seller's limit. */
    discOver: () =>
      journal.SOLD.filter(({ discBy }) => discBy).map(({ no, who, discBy: by, disc: amt, discOver: over }) => ({
        ...{ no, who, by, amt, over },
      })),
  }
}
