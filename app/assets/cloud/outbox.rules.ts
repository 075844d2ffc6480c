// Records on their way to the server and to the workplace's other PCs. One of its windows on this PC, the leader, owns
// the outbox and talks to them; the others hand their records to it, and keep a copy until it confirms them.
import { type Confirmation, createConfirmations, fingerprint } from './confirmations.rules.ts'
import { createEarlyQueue, type EarlyItems, type EarlyRecord, readEarlyQueues } from './early.rules.ts'
import { createOutboxCopies, type Journal, type OutboxDocument, type OutboxEntry } from './outbox-document.rules.ts'
import { createPace, type Timers } from './pace.rules.ts'
import type { SafeStorage } from './safe-storage.rules.ts'

export const SEP = '\u0001'

/** The members of `TAVBOOT` that the outbox shares with the cloud client. */
export interface OutboxState {
  leader: boolean
  out: OutboxDocument
  /** The page's workplace is no longer the device's. */
  gone(): boolean
  /** The page hands over its last changes, though it is gone. */
  lastOut: boolean
  onOut?(): void
  onPush?(collection: string, key: string, data: string, role: string, time: number): void
  onPushNet?(kind: string, id: string, record: object): void
  onLead?(): void
  /** Puts a record on the refused list. */
  keepBad(id: string, entry: OutboxEntry, why?: string): boolean
}

export interface Locks {
  /** Holds the lock from when it is free until the window closes. */
  hold(name: string, granted: () => void): void
  /** Takes the step if no window holds the lock. */
  ifFree(name: string, step: () => void): void
}

/** What the windows of a workplace tell one another. A record's last member is the time of the change. */
export interface RelayMessage {
  push?: [collection: string, key: string, data: string, role: string, time?: number]
  ack?: Confirmation[]
}

export interface OutboxOptions {
  boot: OutboxState
  /** The workplace and the account. */
  owner: { wp: string; who: string }
  /** This window's id. */
  wid: string
  storage: SafeStorage
  journal: Journal | undefined
  now: () => number
  timers: Timers
  locks: Locks
  relay: (message: RelayMessage) => void
  /** The waiting room's display never leads. */
  mayLead: boolean
  /** From how many characters on the outbox isn't written whole for each change. */
  long?: number
}

const SAVE_AGAIN = 2000
const SAVE_WHOLE = 1000
const READ_AGAIN = 250
/** By then a window has answered the confirmation of its records. */
const LOOK_AFTER = 1000
const LOOK_AGAIN = 5000

export type Outbox = ReturnType<typeof createOutbox>

export function createOutbox(options: OutboxOptions) {
  const { boot, owner, wid, storage, journal, now, timers, locks, relay, mayLead } = options
  const outKey = `tavrel.cloud.out.${owner.wp}.${owner.who}`
  const earlyPrefix = `tavrel.cloud.early.${owner.wp}.${owner.who}.`
  const copies = createOutboxCopies({ key: outKey, storage, journal, wid, long: options.long })
  const early = createEarlyQueue({ key: earlyPrefix + wid, storage, timers })
  const confirmations = createConfirmations({
    timers,
    save: () => saveOut(true, true),
    post: (ack) => relay({ ack }),
  })
  /** The newest change of each record that this window knows of, also when the server has it already. */
  const times = new Map<string, number>()
  /** The same of network records. */
  const netRecords = new Map<string, object>()
  let isChanged = false
  let hasFailed = false
  const pace = createPace(timers, () => write(hasFailed, true))
  let isLookPlanned = false

  function push(collection: string, key: string, data: string, role?: string | null, heard = false, at = now()) {
    if (boot.gone() && !boot.lastOut) return
    const id = collection + SEP + key
    // Typed as text, but a record that is no more has none.
    if (typeof data !== 'string') return void refuse(id, [data, role, at])
    const writer = role || ''
    if (!boot.leader) {
      early.put(id, [data, writer, at])
      if (collection === '_kv') relay({ push: [collection, key, data, writer, at] })
      return
    }
    if (heard && isOlder(id, at)) return confirmations.add(0, id, data)
    const time = putRecord(id, [data, writer, at])
    if (!heard) saveOut()
    boot.onOut?.()
    boot.onPush?.(collection, key, data, writer, time)
    if (heard) confirmations.add(0, id, data)
  }

  function pushNet(kind: string, id: string, record: object, heard = false) {
    if (boot.gone()) return
    const netId = kind + SEP + id
    if (!boot.leader) return early.putNet(netId, record)
    putNetRecord(netId, record)
    if (heard) confirmations.add(1, netId, JSON.stringify(record))
    else saveOut()
    boot.onOut?.()
    boot.onPushNet?.(kind, id, record)
  }

  /** Answers the record's time, which rises with each change whatever the clock says. */
  function putRecord(id: string, [data, role, at]: EarlyRecord) {
    const time = Math.max(at, (times.get(id) ?? 0) + 1)
    times.set(id, time)
    boot.out.r[id] = [data, role, time]
    delete boot.out.d?.[id]
    return time
  }

  /** Whether the outbox has had a later change. One from the future only tells that the clock has been set back. */
  function isOlder(id: string, time: number) {
    const known = times.get(id) ?? 0
    return time < known && !(time <= now() && now() < known)
  }

  function putNetRecord(id: string, record: object) {
    netRecords.set(id, record)
    boot.out.n[id] = record
    delete boot.out.dn?.[id]
  }

  /** Saves soon, or at once; `sure` waits for the disk. Answers false when it wasn't kept. */
  function saveOut(atOnce = false, sure = false) {
    if (!boot.leader) return false
    isChanged = true
    if (atOnce) return write(sure)
    pace.plan()
    return true
  }

  function write(sure: boolean, isQuiet = false) {
    if (!isChanged && !sure && !(isQuiet && copies.isDue())) return true
    const isKept = pace.run(() => copies.write(boot.out, times, sure, isQuiet))
    isChanged = !isKept
    hasFailed = !isKept
    if (hasFailed) pace.plan(SAVE_AGAIN)
    else if (copies.isDue()) pace.plan(SAVE_WHOLE)
    return isKept
  }

  /** Nothing is written, and so nothing replaced, before the stored outbox could be read. */
  function lead() {
    const stored = copies.read(times, refuse)
    if (stored === undefined) return void timers.after(READ_AGAIN, lead)
    if (stored) {
      for (const [id, record] of Object.entries(stored.n)) netRecords.set(id, record)
      boot.out = { ...stored, r: { ...stored.r, ...boot.out.r }, n: { ...stored.n, ...boot.out.n } }
    }
    boot.leader = true
    const taken = takeEarly()
    boot.onLead?.()
    announce(taken)
    planLook(LOOK_AFTER)
  }

  /** Sets aside what is no entry: whoever sends the others would stop at it. */
  function refuse(id: string, entry: unknown) {
    const [data, role, time] = Array.isArray(entry) ? entry : [entry]
    const text = data instanceof Object ? JSON.stringify(data) : typeof data === 'string' ? data : ''
    const why = id.startsWith(`net${SEP}`) ? 'net' : 'refused'
    return boot.keepBad(id, [text, typeof role === 'string' ? role : '', Number(time) || now()], why)
  }

  /**
   * Takes over what windows keep that no leader has confirmed: their messages may have met a leader that was closing.
   * A queue goes only once the outbox holds its records in page storage, where they were, or on the disk.
   */
  function takeEarly() {
    const queues = readEarlyQueues(storage, earlyPrefix)
    const taken = newest([early.items, ...queues])
    const isNothing = !queues.length && !Object.keys({ ...taken.r, ...taken.n }).length
    if (isNothing && copies.isInStep()) return []
    const records = Object.entries(taken.r).filter(([id, record]) => isNews(id, record))
    for (const [id, record] of records) putRecord(id, record)
    for (const [id, record] of Object.entries(taken.n))
      if (isLater(record, netRecords.get(id))) putNetRecord(id, record)
    if (!saveOut(true, true) && !copies.isStored()) return records
    early.clear()
    const others = queues.filter((queue) => queue.key !== early.key)
    if (others.length) relay({ ack: others.flatMap(confirmationsOf) })
    // A window that is still open takes its records out itself, and may have added some by now.
    for (const { key, text } of others) {
      locks.ifFree(key, () => {
        if (storage.read(key) === text) storage.write(key, null)
      })
    }
    return records
  }

  /** Whether the outbox has never had this change, also when the server has it by now. */
  function isNews(id: string, [data, , time]: EarlyRecord) {
    if (isOlder(id, time)) return false
    const held = boot.out.r[id] ?? boot.out.d?.[id]
    return held ? held[0] !== data : time !== times.get(id)
  }

  function announce(records: [id: string, EarlyRecord][]) {
    boot.onOut?.()
    for (const [id, [data, role, time]] of records) {
      const [collection, key] = splitId(id)
      if (collection !== '_kv') boot.onPush?.(collection, key, data, role, time)
    }
  }

  function planLook(wait: number) {
    if (isLookPlanned || !boot.leader) return
    isLookPlanned = true
    timers.after(wait, () => {
      isLookPlanned = false
      if (!readEarlyQueues(storage, earlyPrefix).length) return
      const taken = takeEarly()
      if (taken.length) announce(taken)
      planLook(LOOK_AGAIN)
    })
  }

  return {
    members: {
      leader: false,
      out: { r: {}, n: {} } as OutboxDocument,
      outKey,
      wid,
      pending: () => Object.keys(boot.out.r).length + Object.keys(boot.out.n).length,
      push,
      pushNet,
      saveOut,
    },
    /** Once the members are on `boot`. */
    start() {
      // Tells the leader whether this window is still open.
      locks.hold(early.key, () => {})
      if (mayLead) locks.hold(`tavrel.cloud.${owner.wp}`, lead)
    },
    /** The leader has saved these records. */
    confirmed(ack: Confirmation[]) {
      if (!boot.leader) early.confirm(ack)
    },
    /** Page storage says that another window has changed a key. */
    stored(key: string) {
      if (key.startsWith(earlyPrefix)) planLook(LOOK_AFTER)
    },
    /** The window is no longer seen: it may end without another word. */
    hide() {
      if (!boot.leader) early.save()
      else if (isChanged) write(true)
    },
  }
}

/** Of each record the newest that any of the queues holds. */
function newest(queues: EarlyItems[]) {
  const items: EarlyItems = { r: {}, n: {} }
  for (const { r, n } of queues) {
    for (const [id, record] of Object.entries(r)) {
      if (record[2] > (items.r[id]?.[2] ?? -1)) items.r[id] = record
    }
    for (const [id, record] of Object.entries(n)) {
      if (isLater(record, items.n[id])) items.n[id] = record
    }
  }
  return items
}

function confirmationsOf({ r, n }: EarlyItems): Confirmation[] {
  return [
    ...Object.entries(r).map(([id, [data]]): Confirmation => [0, id, fingerprint(data)]),
    ...Object.entries(n).map(([id, record]): Confirmation => [1, id, fingerprint(JSON.stringify(record))]),
  ]
}

/** The network-record bus notes in each record when it was changed, and counts the changes. */
function isLater(record: { ts?: number; v?: number }, other: { ts?: number; v?: number } | undefined) {
  if (!other) return true
  const { ts = 0, v = 0 } = record
  const { ts: otherTs = 0, v: otherV = 0 } = other
  return ts === otherTs ? v > otherV : ts > otherTs
}

export function splitId(id: string): [collection: string, key: string] {
  const end = id.indexOf(SEP)
  return [id.slice(0, end), id.slice(end + 1)]
}
