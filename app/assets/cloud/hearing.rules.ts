// What a window takes for the outbox from the channels of its workplace.
import type { Outbox, RelayMessage } from './outbox.rules.ts'

/** The live layer's word of changed records. */
export interface LiveMessage {
  from?: string
  role?: string | null
  /** From the sync engine also with the writer, and with the time of each change. */
  recs?: [collection: string, key: string, data: string, role?: string | null, writer?: string | null, at?: number][]
  /** From the server or another PC: no work for the outbox. */
  cloud?: boolean
  /** The sender, as the leader, has put them in the outbox. */
  ob?: number
  /** The sender keeps them in its early queue; its window id. */
  w?: string
  /** When the sender put them there. */
  at?: number
}

export interface NetMessage {
  src?: string
  kind?: string
  id?: string
  rec?: object
  cloud?: boolean
}

interface Options {
  boot: Pick<Outbox['members'], 'push' | 'pushNet' | 'wid' | 'leader'> & { gone(): boolean }
  confirmed: Outbox['confirmed']
}

export function createHearing({ boot, confirmed }: Options) {
  return {
    relay({ push, ack }: RelayMessage) {
      if (push && boot.leader) {
        const [collection, key, data, role, time] = push
        boot.push(collection, key, data, role, true, time)
      }
      // A window of the workplace before hears the leader of this one, too.
      if (ack && !boot.gone()) confirmed(ack)
    },

    live({ cloud, ob, w, at, recs, role }: LiveMessage) {
      if (cloud || ob || !recs?.length || w === boot.wid || (w && !boot.leader)) return
      for (const [collection, key, data, own] of recs) boot.push(collection, key, data, own || role, true, at)
    },

    net({ cloud, kind, id, rec }: NetMessage) {
      if (!cloud && kind && kind !== 'clock' && id !== undefined && rec) boot.pushNet(kind, id, rec, true)
    },
  }
}
