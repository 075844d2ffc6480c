import { currentPlace, type Place, readAccount } from './account.rules.ts'
import { addressOf } from './route.rules.ts'

/** What somebody asked the start page for: it has a step to show then. */
const REQUESTS = ['switch', 'new', 'pick', 'local', 'db', 'soon', 'apps', 'manage', 'signout']

type Read = (key: string) => string | null
type Query = { has(name: string): boolean }

/**
 * The workplace of an open offline account, when nothing has to be asked before. `read` gives the account as the shell
 * has just told it. Left locked, the workplace asks for its PIN on the start page.
 */
export function offlinePlace(query: Query, read: Read, opens: (place: Place) => boolean) {
  if (REQUESTS.some((name) => query.has(name))) return
  const account = readAccount(read('tavrel.account'))
  const place = currentPlace(account)
  if (account && place && opens(place) && read('tavrel.lockd') !== account.uid) return { account, place }
}

/**
 * The address of the workplace that this device holds, so that the start page can go there at once.
 * A workplace that was never opened here, or another person's data, needs the start page to bring the data first.
 */
export function addressHeld(query: Query, read: Read) {
  if (REQUESTS.some((name) => query.has(name))) return
  const account = readAccount(read('tavrel.account'))
  const place = currentPlace(account)
  if (!account || !place || account.offline) return
  const owner = read('tavrel.cloud.who')
  if (read('tavrel.cloud.wp') !== place.id || (owner !== null && owner !== account.uid)) return
  return addressOf(place)
}
