// What the start page shows first, or where it goes at once.
import { type AccountRecord, currentPlace, type Place } from '../cloud/account.rules.ts'
import type { OfflineStatus } from '../cloud/local-account.rules.ts'
import { via } from './moves.rules.ts'
import type { StepName, Visit } from './state.ts'

export interface Situation {
  /** The page's address. */
  query: { has(name: string): boolean; get(name: string): string | null }
  /** The workplace that another page of this window asked for: an address that was copied holds its id alone. */
  picked: string | null
  /** The live stores. */
  stores: { bad: boolean; keys: readonly string[]; sound(store: string): boolean }
  /** Absent where the browser keeps nothing. */
  client?: { configured: boolean; cached: AccountRecord | null }
  /** Absent outside the shell; null: this PC has no offline account. */
  offline?: OfflineStatus
  /** Somebody has used this device before. */
  isUsed: boolean
  isOnline: boolean
  /** The id of the person signed in, or null. Absent until the client was asked. */
  user?: string | null
  /** That person's account from the server; null when it could not be had. Absent until the client was asked. */
  account?: AccountRecord | null
  /** Whether this build opens the workplace. */
  opens(place: Place): boolean
}

export type First =
  | { to: 'step'; step: StepName; hist?: Visit[]; account?: AccountRecord; failed?: true }
  /** The steps of an offline account know the way. */
  | { to: 'offline'; showAccount: boolean }
  | { to: 'soon'; account: AccountRecord; place: Place }
  | { to: 'place'; account: AccountRecord; id: string; hist: Visit[] }
  /** The client has to be asked first. */
  | { to: 'ask'; what: 'user' | 'account' }

export function decide(situation: Situation): First {
  const { query, stores, client, offline, isUsed, isOnline, user } = situation
  if (stores.bad || (query.get('db') === '1' && !stores.keys.every(stores.sound))) return step('dbbad')
  if (!client) return step('noserver')
  // An account that the shell can't read is there all the same: nobody may take this PC for a new one.
  if (offline && 'error' in offline) return step('dbbad')
  if (offline) return { to: 'offline', showAccount: isSwitch(query) }
  if (!client.configured) return step(offline === null ? 'welcome' : 'noserver')

  if (user === undefined) return { to: 'ask', what: 'user' }
  const { cached } = client
  if (user === null) {
    if (query.has('signout') && cached) return { ...step('signout'), account: cached, hist: wayBack(cached) }
    if (isSwitch(query) && cached?.places.length && !isOnline) return { ...step('account'), account: cached }
    return step(isSwitch(query) || isUsed ? 'signin' : 'welcome')
  }
  const account = cached?.uid === user ? cached : situation.account
  if (account === undefined) return { to: 'ask', what: 'account' }
  return account ? firstOf(account, situation) : { ...step('signin'), failed: true }
}

function firstOf(account: AccountRecord, { query, picked, opens }: Situation): First {
  const { places } = account
  const place = currentPlace(account)
  if (query.has('signout')) return { ...step('signout'), account, hist: via('account') }
  if (query.has('soon') && place && !opens(place)) return { to: 'soon', account, place }
  const asked = picked !== null && query.get('pick') === picked && places.find(({ id }) => id === picked)
  if (asked) return { to: 'place', account, id: asked.id, hist: via('account') }
  if (query.has('new')) return { ...step('who'), account, hist: wayBack(account) }
  if (places.length === 1 && places[0] && !isSwitch(query)) return { to: 'place', account, id: places[0].id, hist: [] }
  return { ...step(places.length ? 'account' : 'who'), account }
}

const isSwitch = (query: Situation['query']) => ['switch', 'soon', 'pick'].some((name) => query.has(name))
const step = (name: StepName) => ({ to: 'step' as const, step: name })
const wayBack = ({ places }: AccountRecord) => (places.length ? via('account') : [])
