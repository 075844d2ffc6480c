// Copies the few keys that say who this device is into the device database, and brings them back when the browser
// has lost its storage.
import { MIRRORED_KEYS } from '../../../desktop/data/mirror.ts'
import { forgetEarlierOwner } from './device.rules.ts'
import type { StoreDatabase } from './row-store.rules.ts'
import type { SafeStorage } from './safe-storage.rules.ts'

export interface MirrorState {
  /** Whether it works in this page. */
  on: boolean
  /** What it did when the page started. */
  did: 'none' | 'copied' | 'caught up' | 'restored'
  /** Keys changed on either side when the page started. */
  keys: number
}

interface MirrorOptions {
  keyValues: StoreDatabase['kv']
  /** The browser's own, past every layer. */
  storage: SafeStorage
}

type Pair = [key: string, value: string | null]

/** The highest change count of the database that the page's storage is known to match. */
export const STAMP = 'tavrel-mirror.n'
const OWNER = ['tavrel.cloud.wp', 'tavrel.cloud.who']

export function createKeyMirror({ keyValues, storage }: MirrorOptions) {
  const state: MirrorState = { on: true, did: 'none', keys: 0 }

  function send(key: string, value: string | null) {
    if (!state.on || !MIRRORED_KEYS.has(key)) return
    const count = keyValues.set([[key, value]])
    if (count !== undefined && count > (readStamp() ?? 0)) storage.write(STAMP, String(count))
  }

  return {
    state,

    /** Once in a window, before anything reads the account. */
    start() {
      const rows = keyValues.all()
      if (rows) Object.assign(state, settle(rows))
      else state.on = false
    },

    layer: {
      write(key: string, value: string, next: () => void) {
        if (storage.read(key) !== value) send(key, value)
        next()
      },
      remove(key: string, next: () => void) {
        send(key, null)
        next()
      },
    },
  }

  function settle({ '#n': counted = '0', ...rows }: Record<string, string>): Pick<MirrorState, 'did' | 'keys'> {
    const stamp = readStamp()
    const isLost = stamp === undefined && storage.read('tavrel.account') === null && 'tavrel.account' in rows
    const isBehind = !isLost && stamp !== undefined && stamp < Number(counted)

    const toSend: Pair[] = []
    const toTake: Pair[] = []
    for (const key of MIRRORED_KEYS) {
      const here = storage.read(key)
      const there = rows[key] ?? null
      if (here === there) continue
      const isSent = isLost ? there === null : !isBehind && (here !== null || stamp !== undefined)
      if (isSent) toSend.push([key, here])
      else toTake.push([key, there])
    }

    const isOtherOwner = toTake.some(([key, value]) => value !== null && OWNER.includes(key))
    if (isBehind && isOtherOwner) forgetEarlierOwner(storage)
    const refused = toTake.filter(([key, value]) => !storage.write(key, value))
    // The cloud client then fetches the whole workplace again.
    if (isLost) storage.write('tavrel.cloud.full', '1')
    const count = (toSend.length && keyValues.set(toSend)) || Number(counted)
    if (!refused.length && count > 0 && count !== stamp) storage.write(STAMP, String(count))

    const keys = toTake.length + toSend.length
    const did = isBehind ? 'caught up' : 'copied'
    return { did: isLost ? 'restored' : keys ? did : 'none', keys }
  }

  function readStamp() {
    const stamp = storage.read(STAMP)
    return stamp === null ? undefined : Number(stamp)
  }
}
