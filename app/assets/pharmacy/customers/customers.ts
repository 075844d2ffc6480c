// The customers' records, for the whole page.
import { offer } from '../../shell/offer.ts'
import { addFigures } from '../core/figures.ts'
import type { Model } from '../core/model.ts'
import { ALLERGY, condNorm, condPicked } from './conditions.rules.ts'
import { customerFigures } from './figures.ts'

type Members = ReturnType<typeof members>

declare module '../../shell/ph.ts' {
  interface PageShell extends Members {}
}

export function install(model: Model) {
  offer(members(model))
  addFigures(customerFigures)
}

function members({ customers, conditions }: Model) {
  const { PATIENTS, nextFile, nextCustomer, nameOf: customerName } = customers
  return { PATIENTS, nextFile, nextCustomer, customerName, ALLERGY, condNorm, condPicked, ...conditions }
}
