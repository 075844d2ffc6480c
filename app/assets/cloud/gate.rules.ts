// Which workplace a page runs for, or where the window has to go instead.
import { type AccountRecord, currentPlace, type Place, readAccount } from './account.rules.ts'
import { LIVE } from './device.rules.ts'
import { addressOf, type Route, routeOf } from './route.rules.ts'

export interface Situation {
  /** Absent where the page has no storage. */
  read?: (key: string) => string | null
  address: { page: string; user: string; display: string }
  /** The configuration says that nobody works here without an account. */
  hosted: boolean
  shell: boolean
  /** The live stores. */
  stores?: { bad: boolean; sound(store: string): boolean }
  /** Whether this PC has an offline account that is locked. */
  isLocked: () => boolean
  /** Whether this build opens the workplace. */
  opens: (place: Place) => boolean
}

export type Decision =
  | { mode: 'sample' }
  | { mode: 'leave'; to: string; who?: string }
  | { mode: 'account'; account: AccountRecord; place: Place; route: Route; display: boolean; who: string }

/** `who` of the answer is the person to whom the device's data belongs. */
export function decide({ read, address, hosted, shell, stores, isLocked, opens }: Situation): Decision {
  if (!read) return hosted ? toStart() : { mode: 'sample' }
  const stored = read('tavrel.account')
  if (!hosted && !shell && stored === null && read('tavrel.cloud.on') !== '1') return { mode: 'sample' }

  const account = readAccount(stored)
  const place = currentPlace(account)
  if (stores?.bad) return toStart('?db=1')
  if (isLocked()) return toStart('?local=1')
  // The chooser loads no release record and leaves in any case: it must not call a workplace unready that opens here.
  const isChooser = address.page === 'index'
  if (place && !isChooser && !(place.kind in LIVE && opens(place))) return toStart('?soon=1')
  if (place && stores && !stores.sound(LIVE[place.kind].ls)) return toStart('?db=1')
  if (!account || !place || read('tavrel.cloud.wp') !== place.id) return toStart()

  const who = read('tavrel.cloud.who') ?? account.uid
  if (who !== account.uid) return toStart('?switch=1')
  if (isChooser) return { ...toStart('?switch=1'), who }

  const route = routeOf(place)
  const display = address.page === 'clinic-doctor' && address.display !== '' && place.kind === 'clinic'
  const fits = address.page === route.page && (!route.user || address.user.toLowerCase() === route.user)
  if (!display && !fits) return { mode: 'leave', to: addressOf(place), who }
  return { mode: 'account', account, place, route, display, who }
}

const toStart = (query = '') => ({ mode: 'leave' as const, to: `start.html${query}` })

/** The page's name in an address: "lab" for "/lab.html". */
export function pageName(path: string) {
  const last = path.split('/').at(-1) ?? ''
  return last.toLowerCase().replace(/\.html?$/, '') || 'index'
}
