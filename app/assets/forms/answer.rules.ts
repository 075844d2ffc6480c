// What the rule behind a form answers.
import type { Pair } from '../wording/pair.rules.ts'

export type Answer<Name = never> = Refusal<Name> | Done | undefined

interface Refusal<Name> {
  /** "told" when the person has been told why, as the cash book does. */
  refusal: Pair | 'told'
  /** The field that it is about. */
  field?: Name
}

export interface Done {
  refusal?: undefined
  /** For the activity log. */
  log?: [what: Pair, detail: Pair, area: Pair]
  told?: Pair
}
