import type { AccountRecord } from '../../cloud/account.rules.ts'
import type { OfflineStatus } from '../../cloud/local-account.rules.ts'

/** Where an offline account goes on: a step of the start page, or its workplace. */
export type Way =
  | { to: 'localUnlock'; credential: 'pin' | 'password' }
  | { to: 'localWorkplace' | 'account'; account: AccountRecord }
  | { to: 'workplace'; account: AccountRecord; id: string }

/** Nothing without an offline account, or when the shell could not tell. */
export function wayOf(status: OfflineStatus | undefined, showAccount = false): Way | undefined {
  if (!status || 'error' in status) return undefined
  const { locked, credential, account } = status
  if (locked || !account) return { to: 'localUnlock', credential: credential === 'pin' ? 'pin' : 'password' }
  const [place] = account.places
  if (!place) return { to: 'localWorkplace', account }
  return showAccount ? { to: 'account', account } : { to: 'workplace', account, id: account.current ?? place.id }
}
