import type { Database } from './database.ts'

/** The workplace whose data this PC holds, and for whom. Without one the mode is empty. */
export type DataPlace =
  { mode: 'offline' | 'cloud'; wp: string; who: string; name: string; may: boolean } | { mode: ''; may: false }

/** What the place needs of an account record. */
interface Account {
  uid?: string
  current?: string | null
  places?: { id?: string; name?: string; manager?: boolean; owner?: boolean }[]
}

/** Worked out anew at each call, since the pages sign in and out. */
export function readPlace({ kv }: Pick<Database, 'kv'>): DataPlace {
  try {
    const profile = kv.get('offline.profile')
    if (profile !== undefined) {
      const { account, locked } = JSON.parse(profile) as { account: Account; locked?: boolean }
      const place = account.places?.[0]
      return { mode: 'offline', wp: place?.id ?? '', who: account.uid ?? '', name: place?.name ?? '', may: !locked }
    }
    const account = JSON.parse(kv.get('tavrel.account') ?? 'null') as Account | null
    if (account?.uid) {
      const place = account.places?.find(({ id }) => id === account.current)
      return {
        mode: 'cloud',
        wp: kv.get('tavrel.cloud.wp') ?? '',
        who: account.uid,
        name: place?.name ?? '',
        may: Boolean(place?.manager || place?.owner),
      }
    }
  } catch {
    // A record that can't be read names no place.
  }
  return { mode: '', may: false }
}
