// What screens ask to word an amount, a month or a sentence about somebody.
import { offer } from '../../shell/offer.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { TeamRow } from '../signin/account-team.rules.ts'
import { breakdown, monthAndYear, type Part, type PartOptions } from './breakdown.rules.ts'
import { type KnownPerson, type Somebody, sexOf } from './people.rules.ts'
import type {} from './ph.ts'

declare module '../../shell/ph.ts' {
  interface PageShell {
    parts(parts: Part[], total?: number, options?: PartOptions): string
    sexOf(person: Somebody): 'f' | 'm'
    /** The masculine or the feminine wording, as the person needs it. */
    gx(person: Somebody, masculine: string | Pair, feminine: string | Pair): string
    monY(day: Date | string): string
    STAFF?: { EMP?: KnownPerson[] }
    TEAM: TeamRow[]
  }
}

export function wordPeople() {
  offer({
    parts: (parts, total, options = {}) => breakdown(parts, total, options, TAV.lang),
    sexOf: (person) => sexOf(person, lists),
    // Asks through `PH.sexOf`, so somebody whom no list knows gets the masculine wording. A plain
    // string is returned as it is; only a pair still needs its language chosen.
    gx(person, masculine, feminine) {
      const wording = PH.sexOf(person) === 'f' ? feminine : masculine
      return typeof wording === 'string' ? wording : PH.T(wording)
    },
    monY: (day) => monthAndYear(day, TAV.lang),
  })
}

/**
 * The order matters: the first list that knows a person's sex decides, so the organisation's
 * record goes before a customer of the same name. They are functions so that each question reads
 * the records as they are then.
 */
const lists: (() => Iterable<KnownPerson> | undefined)[] = [
  () => globalThis.ORG?.people,
  () => PH.STAFF?.EMP,
  () => PH.TEAM,
  customers,
]

/**
 * Yields one at a time, so a search that finds its person early builds no more rows.
 */
function* customers(): Iterable<KnownPerson> {
  for (const [id, { ar, en, sex }] of Object.entries(PH.PATIENTS)) yield { id, name: [ar, en], sex }
}
