// An account that the shell keeps on this PC without any cloud account, as the pages see it.
import type { AskOffline, Handoff, OfflineProfile, OfflineRefusal } from '../../../desktop/bridge/calls/offline.ts'
import type { AccountRecord, Place } from './account.rules.ts'
import type { SafeStorage } from './safe-storage.rules.ts'

/** Null: this PC has no offline account. A refusal: the shell could not tell. */
export type OfflineStatus = OfflineProfile | OfflineRefusal | null

interface LocalAccountOptions {
  /** Asks the shell. */
  call: AskOffline
  storage: SafeStorage
  journal?: { get(key: string): string | null | undefined; setSync(key: string, text: string | null): boolean }
  /** Whether the device database can't be used. */
  isBad: () => boolean
  /** Absent on a page without the PIN module. */
  pins: () => { isHash(value: unknown): boolean; keep(pin: string, old: string): string } | undefined
  /** Remembers that the account's workplace opens on this device. */
  remember: (account: AccountRecord) => void
  now: () => number
}

export type LocalAccount = ReturnType<typeof createLocalAccount>

export function createLocalAccount({ call, storage, journal, isBad, pins, remember, now }: LocalAccountOptions) {
  let active = false
  let handoff: Handoff | null = null

  const status = (): OfflineStatus => call('status') ?? null

  /** Brings page storage in line with the shell's account. */
  function restore(): OfflineStatus {
    if (isBad()) return null
    const found = status()
    active = found !== null
    handoff = found ? null : findHandoff()
    if (handoff) moveWork(storage, handoff)
    else if (!found) forgetGone()
    if (!found) return null
    if ('error' in found) return found
    storage.put('tavrel.auth', null)
    if (found.account) {
      remember({ ...found.account, offline: true })
      found.account.pin = keepProfilePin(found.account)
    }
    storage.put('tavrel.account', found.account && JSON.stringify(found.account))
    return found
  }

  /** An account that the shell no longer has, since this PC started over, must not stand in the way of a new one. */
  function forgetGone() {
    const account = parse(storage.read('tavrel.account')) as AccountRecord | undefined
    if (!account?.offline) return
    for (const key of ['tavrel.account', 'tavrel.cloud.wp', 'tavrel.cloud.who']) storage.put(key, null)
  }

  function findHandoff() {
    const found = call('handoff')
    const account = parse(storage.read('tavrel.account')) as AccountRecord | undefined
    return found && 'to' in found && found.to === account?.uid ? found : null
  }

  /** Moves the PIN out of the shell's profile into a hash beside it. Answers what the pages see. */
  function keepProfilePin({ uid, pin = '' }: AccountRecord) {
    const old = readHash(uid)
    if (!pin) return old
    const hash = pins()?.isHash(pin) ? pin : /^\d{4}$/.test(pin) ? pins()?.keep(pin, old) : ''
    if (hash && storeHash(uid, hash)) call('profile', { pin: null })
    return hash || pin
  }

  function readHash(uid: string) {
    const key = `tavrel.pin.${uid}`
    const hashes = [journal?.get(key), storage.read(key)].map((text) => parse(text))
    return (hashes.find((hash) => pins()?.isHash(hash)) as string | undefined) ?? ''
  }

  function storeHash(uid: string, hash: string) {
    const key = `tavrel.pin.${uid}`
    const text = hash ? JSON.stringify(hash) : null
    const isStored = storage.put(key, text)
    return journal ? journal.setSync(key, text) : isStored
  }

  return {
    call,
    status,
    restore,
    /** As the last `restore` found it. An error answer counts: an unreadable account is not an absent one. */
    get active() {
      return active
    },
    get handoff() {
      return handoff
    },
    /** Stores the PIN hash of the current account; an empty one removes it. */
    keepPin(hash: string) {
      const found = status()
      return Boolean(found && 'account' in found && found.account && storeHash(found.account.uid, hash))
    },
    /** Makes the place the device's workplace. */
    choose({ uid }: Pick<AccountRecord, 'uid'>, { id }: Pick<Place, 'id'>) {
      const ep = storage.read('tavrel.cloud.epoch') ?? '0'
      storage.put('tavrel.cloud.on', '1')
      storage.put('tavrel.cloud.wp', id)
      storage.put('tavrel.cloud.who', uid)
      storage.put('tavrel.cloud.epoch', ep)
      storage.put('tavrel.cloud.own', JSON.stringify({ wp: id, who: uid, ep }))
    },
    /** Locks the account, so that every open page of its workplace is gone. */
    lock() {
      const answer = call('lock')
      if (!answer.ok) return answer
      // The person first: after a new epoch this page may not remove it any more.
      storage.put('tavrel.cloud.who', null)
      storage.put('tavrel.cloud.own', null)
      storage.put('tavrel.cloud.epoch', now().toString(36))
      restore()
      return answer
    },
  }
}

/** Gives the workplace's data and its unsent work to the cloud account. */
function moveWork(storage: SafeStorage, { place, from, to }: Handoff) {
  const own = parse(storage.read('tavrel.cloud.own')) as { wp?: string; who?: string } | undefined
  if (own?.wp === place && own.who === from && storage.read('tavrel.cloud.who') === to) {
    const ep = storage.read('tavrel.cloud.epoch') ?? '0'
    storage.put('tavrel.cloud.own', JSON.stringify({ wp: place, who: to, ep }))
  }
  for (const queue of ['tavrel.pf.out.', 'tavrel.cat.out.']) {
    const source = `${queue}${place}.${from}`
    const target = `${queue}${place}.${to}`
    const moving = storage.read(source)?.replaceAll(from, to)
    if (moving === undefined) continue
    const joined = joinQueues(storage.read(target), moving)
    if (joined !== undefined && storage.put(target, joined)) storage.put(source, null)
  }
}

/** Nothing when one of them can't be read: both then stay as they are. */
function joinQueues(waiting: string | null, moving: string) {
  if (waiting === null) return moving
  const first = readQueue(waiting)
  const second = readQueue(moving)
  if (!first || !second) return
  // A move that was cut off before its end is made again.
  const known = new Set(first.map((entry) => JSON.stringify(entry)))
  return JSON.stringify([...first, ...second.filter((entry) => !known.has(JSON.stringify(entry)))])
}

/** A queue is a list, or stands in an object as `q`. */
function readQueue(text: string): unknown[] | undefined {
  const queue = parse(text) as { q?: unknown } | undefined
  const list = Array.isArray(queue) ? queue : queue?.q
  return Array.isArray(list) ? list : undefined
}

function parse(text: string | null | undefined): unknown {
  try {
    return JSON.parse(text ?? 'null') ?? undefined
  } catch {
    return undefined
  }
}
