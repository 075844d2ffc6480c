// The customers' records, for the whole page.
import { offer } from '../../shell/offer.ts'
import { addFigures } from '../core/figures.ts'
import type { Model } from '../core/model.ts'
import { ALLERGY, condNorm, condPicked, createConditions, type Picker } from './conditions.rules.ts'
import { customerFigures } from './figures.ts'

type Members = ReturnType<typeof members>

declare module '../../shell/neighbours.ts' {
  interface ClinicalPicker extends Picker {}
}

declare module '../../shell/ph.ts' {
  interface PageShell extends Members {}
}

/**
 * Offers the members before adding the figures, which read PH.PATIENTS only when one of them is
 * asked for.
 */
export function install(model: Model) {
  offer(members(model))
  addFigures(customerFigures)
}

function members({ customers }: Model) {
  const { PATIENTS, nextFile, nextCustomer, nameOf: customerName } = customers
  const conditions = createConditions({
    language: () => TAV.lang,
    // Looked up at each call, so the picker may be set on the page after this has run.
    picker: () => globalThis.CLINPICK,
    // Gathered anew at each call, which takes in customers who arrive later; one without omeds
    // adds nothing.
    otherMedicines: () => Object.values(PATIENTS).flatMap(({ omeds }) => omeds ?? []),
  })
  return { PATIENTS, nextFile, nextCustomer, customerName, ALLERGY, condNorm, condPicked, ...conditions }
}
