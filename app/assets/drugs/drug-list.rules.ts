// The medicines that the pharmacy and the clinic pages work from, and a quick check among them that needs neither the
// drug database nor a network. Later modules add rows and pairs, and replace members: even these functions reach one
// another through the list.
import type { Markup } from '../markup.ts'
import type { Language } from '../wording/pair.rules.ts'
import { type AlertOptions, alertBoxes, noDataBox, SEV } from './alerts.rules.ts'
import { baseRows } from './base-rows.rules.ts'
import { type Alert, checkDrugs, isSevere, type Patient } from './check.rules.ts'
import { baseInteractions, type InteractionRow } from './interactions.rules.ts'
import type { DrugRow } from './row.rules.ts'

export interface DrugList {
  drugs: DrugRow[]
  interactions: InteractionRow[]
  SEV: typeof SEV
  drug(id: string): DrugRow | undefined
  /** The alerts of new medicines, the most severe first. */
  check(ids: readonly string[], patient?: Patient | null): Alert[]
  isSevere: typeof isSevere
  /** Whether the drug has interaction data. */
  hasData(id: string): boolean
  /** The ids without interaction data, each once. */
  unchecked(ids: readonly string[]): string[]
  noDataHTML(ids: readonly string[]): Markup
  alertsHTML(alerts: readonly Alert[], options?: AlertOptions): Markup
  /** What the page calls an item. */
  label?(row: DrugRow): string
  /** What the page calls a medicine that the list lacks. */
  keyName?(id: string): string
}

export function createDrugList(language: () => Language): DrugList {
  const list: DrugList = {
    drugs: baseRows(),
    interactions: baseInteractions(),
    SEV,
    drug: finder(() => list.drugs),
    check: (ids, patient) => checkDrugs(ids, patient, list.interactions, (id) => list.drug(id)),
    isSevere,
    hasData: (id) => !!list.drug(id)?.ix,
    unchecked: (ids) => [...new Set(ids)].filter((id) => !list.hasData(id)),
    noDataHTML: (ids) => noDataBox(list, ids, language()),
    alertsHTML: (alerts, options) => alertBoxes(list, alerts, options ?? {}, language()),
  }
  return list
}

/** Remembers each row's distance from the end of the list, which stays right when rows are put at its front. */
function finder(rows: () => DrugRow[]) {
  const fromEnd = new Map<string, number>()
  return (id: string) => {
    const drugs = rows()
    const row = drugs[drugs.length - (fromEnd.get(id) ?? 0)]
    if (row?.id === id) return row
    const place = drugs.findIndex((one) => one.id === id)
    if (place >= 0) fromEnd.set(id, drugs.length - place)
    return drugs[place]
  }
}
