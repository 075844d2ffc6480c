// What the start page asks of the cloud client, which also answers for an offline account.
import type { AccountRecord } from '../cloud/account.rules.ts'
import type { Pair } from '../wording/pair.rules.ts'

export interface CloudAnswer {
  ok: boolean
  code?: string
  error?: Pair
}

export interface StartClient {
  /** False: this build has no server. */
  configured: boolean
  /** The text of an answer's code. */
  say(code: string): Pair
  cached(): AccountRecord | null
  session(): Promise<{ user: { id: string } } | null>
  account(): Promise<AccountRecord | null>
  /** Makes the workplace the device's current one. `progress` hears the number of records received. */
  choose(id: string, progress: (records: number) => void): Promise<CloudAnswer & { url?: string }>
  /** What has not reached the server. */
  left(): Left
  signOut(options?: { force?: boolean }): Promise<CloudAnswer>
}

export interface Left {
  unsent: number
  refused: number
  items: { what: string; key: string; data: string; why: string }[]
}

/** Absent where the browser refuses to keep anything. */
export const client = () => (globalThis as { TAVCLOUD?: StartClient }).TAVCLOUD
