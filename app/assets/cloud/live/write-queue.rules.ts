// Rows on their way into the live store. What the store refuses waits here and is tried again.
import type { StoreRecord } from '../live-store.rules.ts'
import type { HostStore, LiveHost } from './options.rules.ts'

interface Options {
  store: HostStore
  host: Pick<LiveHost, 'timers' | 'announce'>
  /** A page whose workplace is gone writes nothing more. */
  isGone(): boolean
  /** Writes what stands beside the records, if it has changed. Answers false when the store doesn't take it. */
  saveFields(): boolean
}

const RETRY_AFTER = 5_000
/** A store that is written whole takes several changes at once. */
const GATHER = 120

export type WriteQueue = ReturnType<typeof createWriteQueue>

export function createWriteQueue({ store, host, isGone, saveFields }: Options) {
  let waiting: StoreRecord[] = []
  let note: StoreRecord | undefined
  let cancel: (() => void) | undefined
  let isOk = true

  function plan(wait: number) {
    cancel ??= host.timers.after(wait, () => {
      cancel = undefined
      write()
    })
  }

  function write() {
    cancel?.()
    cancel = undefined
    if (isGone()) {
      waiting = []
      return
    }
    if (!waiting.length && isOk) return
    const isTaken = !waiting.length || store.put(note ? [...waiting, note] : waiting)
    if (isTaken) waiting = []
    const isAll = isTaken && (isOk || saveFields())
    if (!isAll) plan(RETRY_AFTER)
    setOk(isAll)
  }

  function setOk(ok: boolean) {
    if (isOk === ok) return
    isOk = ok
    host.announce('tavsave', { ok, waiting: waiting.length })
  }

  return {
    /** Records whose writer waits for them are written at once. A note that goes with them replaces the one before. */
    put(rows: readonly StoreRecord[], isHot: boolean, beside = note) {
      waiting.push(...rows)
      note = beside
      if (isHot || store.on) write()
      else plan(GATHER)
    },
    write,
    isBusy: () => waiting.length > 0,
    ok: () => isOk,
    /** What stands beside the records couldn't be written. */
    failed() {
      plan(RETRY_AFTER)
      setOk(false)
    },
  }
}
