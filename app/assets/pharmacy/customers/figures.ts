// Customers, the walk-in customer left out.
import type {} from '../core/ph.ts'
import { type Customer, WALK_IN } from './customers.rules.ts'

const countOf = (counts: (customer: Customer) => unknown = () => true) =>
  PH.num(
    Object.entries(PH.PATIENTS).filter(([id, customer]) => id !== WALK_IN && !customer.ghost && counts(customer))
      .length,
  )

export const customerFigures = {
  patN: () => countOf(),
  patDebtN: () => countOf(({ debt }) => debt > 0),
  patAllergy: () => countOf(({ allergies }) => allergies.length),
  patChronic: () => countOf(({ cond, chronic }) => cond?.length || chronic),
  /** What the ticked lines of the return form are worth. */
  retSum: () =>
    PH.money(PH.$$<HTMLInputElement>('[data-ret]:checked').reduce((sum, { dataset }) => sum + Number(dataset.ret), 0)),
}
