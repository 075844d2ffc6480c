import { currentPlace, readAccount } from './account.rules.ts'
import { addressOf } from './route.rules.ts'

/** What somebody asked the start page for: it has a step to show then. */
const REQUESTS = ['switch', 'new', 'pick', 'local', 'db', 'soon', 'apps', 'manage', 'signout']

/**
 * The address of the workplace that this device holds, so that the start page can go there at once.
 * A workplace that was never opened here, or another person's data, needs the start page to bring the data first.
 */
export function addressHeld(query: { has(name: string): boolean }, read: (key: string) => string | null) {
  if (REQUESTS.some((name) => query.has(name))) return
  const account = readAccount(read('tavrel.account'))
  const place = currentPlace(account)
  if (!account || !place || account.offline) return
  const owner = read('tavrel.cloud.who')
  if (read('tavrel.cloud.wp') !== place.id || (owner !== null && owner !== account.uid)) return
  return addressOf(place)
}
