// Records that the server refuses. One refusal may be a passing fault: the record stays in the outbox. Refused in a second
// run of the page, too, it goes to the refused list, and the server's copy is fetched in its place.
import { SEP } from '../outbox.rules.ts'
import type { Entry } from './applying.rules.ts'
import type { Collections } from './collections.rules.ts'
import type { JudgedRecords } from './judged.rules.ts'
import type { HostBoot, LayerOptions, LiveHost } from './options.rules.ts'

interface Options {
  host: Pick<LiveHost, 'boot' | 'storage'>
  options: Pick<LayerOptions, 'key' | 'refused' | 'refusedKey'>
  /** Names this run of the page. */
  tag: string
  collections: Collections
  judged: JudgedRecords<Entry>
  hasStarted(): boolean
}

/** By record id: the run that first saw the refusal, or that the server's copy is to be taken. */
type Refusals = Map<string, string>

const TAKE = 'take'
/** The sync engine fetches everything anew while this is set. */
const FETCH_ALL = 'tavrel.cloud.full'
const WHY =
  'the server refused this record twice (this account may not write it): dropped here, the server’s copy is kept'

export function createRefusals({ host, options, tag, collections, judged, hasStarted }: Options) {
  const { refusedKey = options.key.replace(/\.live$/, '.refused') } = options
  const { storage } = host
  const taken = new Set<string>()

  function read(): Refusals {
    try {
      return new Map(Object.entries(JSON.parse(storage?.read(refusedKey) ?? '{}')))
    } catch {
      return new Map()
    }
  }

  /** Answers whether the outbox has lost records. */
  function note(refusals: Refusals, boot: HostBoot, records: OutboxRecords) {
    let hasDropped = false
    for (const [id, entry] of Object.entries(records)) {
      const [unit = '', key, ...others] = id.split(SEP)
      if (!entry[REFUSED] || key === undefined || others.length || !collections.all.has(unit)) continue
      const record = `${unit}|${key}`
      const since = refusals.get(record)
      if (!since) refusals.set(record, tag)
      if (!since || since === tag || since === TAKE || boot.keepBad?.(id, entry, 'refused') === false) continue
      delete records[id]
      refusals.set(record, TAKE)
      taken.add(record)
      judged.setAside({ id: record, unit, key }, WHY)
      hasDropped = true
    }
    return hasDropped
  }

  function forget(refusals: Refusals, records: OutboxRecords, hasDropped: boolean) {
    const isFetched = !hasDropped && !storage?.read(FETCH_ALL)
    for (const [record, since] of refusals) {
      const isOver = since === TAKE ? isFetched : !(record.replace('|', SEP) in records)
      if (!isOver) continue
      refusals.delete(record)
      taken.delete(record)
    }
  }

  return {
    /** The server's copy counts, whatever this account's rules say of its writer. */
    isTaken: (id: string) => taken.size > 0 && taken.has(id),

    start() {
      if (options.refused === false) return
      for (const [record, since] of read()) if (since === TAKE) taken.add(record)
    },

    look() {
      const boot = host.boot()
      const records = boot?.out?.r
      if (options.refused === false || !hasStarted() || !boot?.leader || !records || boot.gone?.()) return
      const refusals = read()
      const before = JSON.stringify([...refusals])
      const hasDropped = boot.status?.() === 'error' && note(refusals, boot, records)
      forget(refusals, records, hasDropped)
      if (JSON.stringify([...refusals]) !== before) {
        storage?.write(refusedKey, refusals.size ? JSON.stringify(Object.fromEntries(refusals)) : null)
      }
      if (!hasDropped) return
      boot.saveOut?.(true)
      storage?.write(FETCH_ALL, '1')
      boot.cloud?.((client) => client.syncNow?.())
    },
  }
}

type OutboxRecords = NonNullable<HostBoot['out']>['r']

/** Where an outbox entry tells that the server refused it. */
const REFUSED = 3
