// What the other windows of the workplace tell this one, over a channel or, without one, by the page's storage.
import type { LiveMessage } from '../hearing.rules.ts'
import type { HostStore, LayerOptions, LiveHost, LiveLayer, ReceivedFrom, ReceivedRecord } from './options.rules.ts'
import type { Stored } from './stored.rules.ts'
import type { Source } from './unit.rules.ts'

interface Options {
  host: Pick<LiveHost, 'connect' | 'onStored' | 'timers' | 'error'>
  options: Pick<LayerOptions, 'key' | 'channel' | 'batchMs'>
  pid: string
  store: HostStore
  stored: Stored
  receive: LiveLayer['receive']
  hasStarted(): boolean
}

interface Batch {
  records: ReceivedRecord[]
  from: ReceivedFrom
}

export function createInbox({ host, options, pid, store, stored, receive, hasStarted }: Options) {
  const { key, channel, batchMs = 0 } = options
  let waiting: Batch[] = []

  function hear(message: LiveMessage | null | undefined) {
    // A window's own messages carry its `pid` and are dropped, as is anything without a list of
    // records.
    if (!message || message.from === pid || !Array.isArray(message.recs)) return
    const { recs, role, at, from } = message
    const records = recs.filter(Array.isArray).map((record): ReceivedRecord => {
      // A record's own time counts. One that came without takes the time of its message: five
      // fields in a message with `at` 1000 become six, the last of them 1000.
      const [unit, key, data, role, writer, time = at] = record as unknown as ReceivedRecord
      return [unit, key, data, role, writer, time]
    })
    const batch = { records, from: { src: sourceOf(message), role, from } }
    // Without `batchMs` a message is taken at once. Otherwise the first one to wait sets the
    // timer, and those that follow join it without putting it off.
    if (!batchMs) return take(batch)
    if (!waiting.length) host.timers.after(batchMs, takeAll)
    waiting.push(batch)
  }

  function take({ records, from }: Batch) {
    // Caught here, so that one failing batch doesn't keep `takeAll` from the batches behind it.
    try {
      receive(records, from)
    } catch (reason) {
      host.error('live receive', reason)
    }
  }

  function takeAll() {
    // The list is exchanged first: what is heard while these are taken starts a new list with a
    // timer of its own.
    const batches = waiting
    waiting = []
    while (batches.length) {
      const batch = batches.shift() as Batch
      // Joins only neighbours of the same origin, which keeps the order of arrival. Origins A, A,
      // B, A make three calls, not two, so a later change of a record never comes before an
      // earlier one.
      while (batches[0] && isSame(batch.from, batches[0].from)) batch.records.push(...(batches.shift()?.records ?? []))
      take(batch)
    }
  }

  // Finds the records whose text in the store differs from the one known here. It goes through
  // what the store has now, so a record missing there isn't reported.
  function compare() {
    const found = store.read()
    if (!found) return
    const changed = Object.entries(found.c).flatMap(([unit, records]) =>
      Object.entries(records).flatMap(([key, text]): ReceivedRecord[] => {
        const id = `${unit}|${key}`
        return stored.get(unit, key)?.text === text ? [] : [[unit, key, text, found.by[id], found.w[id]]]
      }),
    )
    if (changed.length) take({ records: changed, from: { src: 'storage' } })
  }

  // Storage is watched only where there is no channel, and not before the start, when the records
  // aren't loaded yet.
  if (channel === undefined) host.onStored((changed) => changed === key && hasStarted() && compare())
  const post = channel === undefined ? () => {} : host.connect(channel, hear)
  return { post }
}

function sourceOf({ cloud, from }: LiveMessage): Source {
  // Without `cloud` a message is from another window of this PC, whatever its `from` says. With
  // it, 'lan' and 'outbox' keep their names and the rest counts as 'cloud'.
  if (!cloud) return 'tab'
  return from === 'lan' || from === 'outbox' ? from : 'cloud'
}

const isSame = (one: ReceivedFrom, other: ReceivedFrom) =>
  one.src === other.src && one.role === other.role && one.from === other.from
