// What the person whose view shows may do here, on the whole page.
import { CAPS } from '../../org/constants.rules.ts'
import type {} from '../../org/org.ts'
import type {} from '../core/ph.ts'

export function install() {
  syncRights()
  for (const event of ['viewer', 'scopechange', 'change'] as const) ORG?.on(event, syncRights)
}

/** Follows a change of the viewer, of the scope or of the organisation's roles. */
export function syncRights() {
  const lacking = CAPS.map(([id]) => id).filter((id) => !PH.can(id))
  document.body.dataset.deny = lacking.join(' ')
}
