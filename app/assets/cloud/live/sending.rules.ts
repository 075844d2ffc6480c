// The way of a change out of the page: into the outbox, into the live store, to the other windows. In this order, so that
// a page may end between any two steps: what others have heard of is kept, and what the store lacks is in the outbox.
import type { LiveMessage } from '../hearing.rules.ts'
import { createAhead } from './ahead.rules.ts'
import type { Latest } from './latest.rules.ts'
import type { LayerOptions, LayerStats, LiveHost, LiveRecord } from './options.rules.ts'
import type { Stored } from './stored.rules.ts'
import type { WriteQueue } from './write-queue.rules.ts'

interface Options {
  host: Pick<LiveHost, 'boot' | 'now' | 'error'>
  options: Pick<LayerOptions, 'role' | 'out'>
  pid: string
  latest: Latest
  stored: Stored
  writes: WriteQueue
  stat: LayerStats
  post(message: LiveMessage): void
  attempt(what: string, step: () => void): void
}

export type Sender = ReturnType<typeof createSender>

export function createSender({ host, options, pid, latest, stored, writes, stat, post, attempt }: Options) {
  const roleNow = () => options.role?.() ?? ''
  const ahead = createAhead((unit, key) => !!stored.get(unit, key))

  /** Answers whose outbox has the records: the leading window's, or this window's until the leader has them. */
  function putInOutbox(records: readonly LiveRecord[], role: string): Pick<LiveMessage, 'ob' | 'w'> {
    const boot = host.boot()
    if (!boot) return {}
    for (const [unit, key, data] of records) boot.push(unit, key, data, role)
    if (!boot.leader) return boot.wid === undefined ? {} : { w: boot.wid }
    boot.saveOut?.(true)
    return { ob: 1 }
  }

  return {
    /** `isHot`: somebody waits for it to be safe. */
    send(records: LiveRecord[], isHot: boolean) {
      if (!records.length || host.boot()?.gone?.()) return
      attempt('out', () => options.out?.(records))
      const role = roleNow()
      const at = host.now()
      let mark: Pick<LiveMessage, 'ob' | 'w'> = {}
      attempt('outbox', () => {
        mark = putInOutbox(records, role)
      })
      const note = mark.ob || mark.w ? ahead.note(records, at, !mark.w) : undefined
      for (const [unit, key, text] of records) {
        stored.set(unit, key, { text, role, writer: '' })
      }
      writes.put(
        records.map(([unit, key, data]) => [unit, key, data, role || null, null]),
        isHot,
        note,
      )
      for (const [unit, key] of records) latest.publish(`${unit}|${key}`, at)
      stat.sent += records.length
      attempt('channel', () => post({ from: pid, ...(role && { role }), recs: records, ...mark, at }))
    },

    /** The page's workplace is no longer the device's: only its outbox still takes what the page holds. */
    sendLast(records: LiveRecord[]) {
      attempt('last outbox', () => putInOutbox(records, roleNow()))
    },
  }
}
