// Page-storage keys whose values follow the workplace to its other PCs, as records of the collection "_kv".
import type { Outbox } from './outbox.rules.ts'

interface Options {
  boot: Pick<Outbox['members'], 'push'> & { gone(): boolean }
  storage: {
    getItem(key: string): string | null
    setItem(key: string, value: string): void
    /** Past the write guard. */
    raw: { getItem(key: string): string | null; setItem(key: string, value: string): void }
  }
  isDataKey: (key: string) => boolean
  /** Tells this window of a change that another PC made. */
  announce: (key: string, before: string | null, value: string) => void
}

const LIST = 'tavrel.cloud.kvkeys'

export function createSyncedKeys({ boot, storage, isDataKey, announce }: Options) {
  const kvKeys: Record<string, 1> = {}
  let isMuted = false

  function kv(...keys: string[]) {
    for (const key of keys) kvKeys[key] = 1
    try {
      const known = readList(storage.raw.getItem(LIST))
      const all = [...new Set([...known, ...keys])]
      if (all.length > known.length) storage.raw.setItem(LIST, JSON.stringify(all))
    } catch {}
  }

  /** Stores a value that came from another PC, without sending it back. */
  function setLocal(key: string, value: string) {
    if (isDataKey(key) && boot.gone()) return
    const before = storage.getItem(key)
    if (before === value) return
    isMuted = true
    try {
      storage.setItem(key, value)
    } finally {
      isMuted = false
    }
    announce(key, before, value)
  }

  return {
    members: { kv, kvKeys, setLocal },
    /** Stands between the page and its storage. */
    layer: {
      write(key: string, value: string, next: () => void) {
        next()
        if (Object.hasOwn(kvKeys, key) && !isMuted && !boot.gone()) boot.push('_kv', key, value)
      },
    },
  }
}

function readList(text: string | null): string[] {
  try {
    const list: unknown = JSON.parse(text ?? '[]')
    return Array.isArray(list) ? list : []
  } catch {
    return []
  }
}
