import type {} from './neighbours.ts'

/** A failing check must not open what it guards; only a page without an organisation model allows everything. */
export function may(capability: string) {
  const organisation = globalThis.ORG
  if (!organisation?.can) return true
  try {
    return organisation.can(organisation.viewer(), capability, organisation.scope())
  } catch (reason) {
    console.error('A capability check failed', reason)
    return false
  }
}
