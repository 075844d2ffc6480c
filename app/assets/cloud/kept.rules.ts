// Workplaces that go on opening on this device, whatever kinds its build opens: nobody loses data by an update.
import { type AccountRecord, readAccount } from './account.rules.ts'
import type { SafeStorage } from './safe-storage.rules.ts'

const KEY = 'dorvani.kept'

/** Work that waits for the server names its workplace. */
const QUEUE = /^tavrel\.(?:cloud\.(?:out|bad|early)|pf\.out)\.([a-z0-9-]+)/i

/** A device without the list begins with every workplace that it holds. */
export function createKeptList(storage: SafeStorage) {
  const ids = new Set<string>()
  /** Accounts whose workplaces are in the list. */
  const uids = new Set<string>()

  /** Answers whether there was a list. */
  function read() {
    const list = readList(storage.read(KEY))
    for (const id of list?.ids ?? []) ids.add(String(id))
    for (const uid of list?.uids ?? []) uids.add(String(uid))
    return list !== undefined
  }

  const write = () => storage.write(KEY, JSON.stringify({ v: 1, ids: [...ids], uids: [...uids] }))

  /** Answers whether the list was written. A cloud account is taken in once, an offline one at every call. */
  function keep(account?: Pick<AccountRecord, 'uid' | 'places' | 'offline'> | null) {
    if (!account?.uid || !Array.isArray(account.places)) return false
    read() // another window may have added to it
    if (!account.offline && uids.has(String(account.uid))) return false
    const before = ids.size + uids.size
    uids.add(String(account.uid))
    for (const place of account.places) ids.add(String(place.id))
    return ids.size + uids.size > before && write()
  }

  if (!read()) {
    const current = storage.read('tavrel.cloud.wp')
    if (current) ids.add(current)
    for (const key of storage.keys()) {
      const id = QUEUE.exec(key)?.[1]
      if (id) ids.add(id)
    }
    if (!keep(readAccount(storage.read('tavrel.account')))) write()
  }

  return { has: (id: string) => ids.has(String(id)), keep }
}

function readList(text: string | null): { ids: unknown[]; uids: unknown[] } | undefined {
  try {
    const list = JSON.parse(text ?? 'null')
    return Array.isArray(list?.ids) && Array.isArray(list.uids) ? list : undefined
  } catch {
    return undefined
  }
}
