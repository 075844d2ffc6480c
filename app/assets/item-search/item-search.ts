/*
 * Puts the search functions on globalThis, where code can reach them without an import.
 */
import { digits, matcher, name, rank } from './item-search.rules.ts'

declare global {
  var TAVItemSearch: { digits: typeof digits; name: typeof name; matcher: typeof matcher; rank: typeof rank }
}

export function install() {
  globalThis.TAVItemSearch = { digits, name, matcher, rank }
}
