// Medicines against each other, against what the patient takes already and against the patient's allergies.
import type { Pair } from '../wording/pair.rules.ts'
import type { InteractionRow, InteractionSeverity } from './interactions.rules.ts'
import type { DrugRow } from './row.rules.ts'

export type Severity = 'allergy' | InteractionSeverity

export interface Patient {
  /** Ids of the medicines that the patient takes already. */
  meds?: readonly string[] | null
  allergies?: readonly AllergyEntry[] | null
}

/** An allergen key, or what was picked: a family of substances (`fam`) or one substance (`sid`). */
export type AllergyEntry = string | { fam?: string; sid?: number | string; n?: Pair | string } | null | undefined

export interface InteractionAlert extends InteractionRow {
  /** One of the two is only among the medicines that the patient takes already. */
  fromHistory: boolean
}

export interface AllergyAlert {
  sev: 'allergy'
  a: string
  allergen: string
  alName?: Pair
}

export type Alert = InteractionAlert | AllergyAlert

/** The most severe first. */
const RANKS: Record<Severity, number> = { allergy: 0, contra: 1, major: 2, moderate: 3, minor: 4 }

export function checkDrugs(
  ids: readonly string[],
  patient: Patient | null | undefined,
  interactions: readonly InteractionRow[],
  drug: (id: string) => DrugRow | undefined,
): Alert[] {
  const tested = new Set(ids)
  const history = new Set(patient?.meds?.filter((id) => !tested.has(id)))
  const known = (id: string) => tested.has(id) || history.has(id)
  const alerts: Alert[] = []
  for (const { a, b, sev, ar, en, alt } of interactions) {
    if (!known(a) || !known(b) || (history.has(a) && history.has(b))) continue
    alerts.push({ a, b, sev, ar, en, alt: alt ?? null, fromHistory: history.has(a) || history.has(b) })
  }
  for (const id of ids) {
    const row = drug(id)
    const allergy = row && allergyOf(row, patient?.allergies ?? [])
    if (allergy) alerts.push({ sev: 'allergy', a: id, ...allergy })
  }
  return alerts.sort((one, other) => RANKS[one.sev] - RANKS[other.sev])
}

export const isSevere = (alerts: readonly { sev: Severity }[]) => alerts.some(({ sev }) => RANKS[sev] <= RANKS.major)

/** Allergen keys of the page, by the families of the allergy catalogue. */
const FAMILIES: Partial<Record<string, string>> = { penicillins: 'penicillin', sulfonamides: 'x:sulfa' }

/** The first entry that the drug meets decides. */
function allergyOf(row: DrugRow, allergies: readonly AllergyEntry[]) {
  for (const entry of allergies) {
    if (typeof entry === 'string') {
      if (row.allergen && entry === row.allergen) return { allergen: row.allergen }
      continue
    }
    if (!entry) continue
    const pair = typeof entry.n === 'object' && entry.n
    const name = pair ? { alName: pair } : {}
    if (row.allergen && entry.fam && FAMILIES[entry.fam] === row.allergen) return { allergen: row.allergen, ...name }
    if (entry.sid !== undefined && pair && ingredients(row).includes(pair[1].toLowerCase().trim())) {
      return { allergen: row.allergen || `sub:${entry.sid}`, ...name }
    }
  }
}

/** The parts of a combination's English name. */
const ingredients = (row: DrugRow) =>
  row.en
    .toLowerCase()
    .trim()
    .split(/\s*[/+]\s*|\s+and\s+/)
    .filter(Boolean)
