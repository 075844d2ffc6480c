/*
 * Puts one drug list on the global object; its texts follow `TAV.lang` at each call.
 */
import { createDrugList, type DrugList } from './drug-list.rules.ts'

declare global {
  /** The page's drug list. */
  var TAVDB: DrugList
}

export function install() {
  globalThis.TAVDB = createDrugList(() => TAV.lang)
}
