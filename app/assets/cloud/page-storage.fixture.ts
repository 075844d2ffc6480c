// A browser's storage in memory, for tests: as many as a test needs, each a PC or a window of its own.

/**
 * With `like`, another storage of the same window: they share their methods. Two windows that share a storage are
 * given the same map.
 */
export function memoryStorage(entries: Record<string, string> | Map<string, string> = {}, like?: Storage): Storage {
  const methods = like ? Object.getPrototypeOf(like) : { ...METHODS }
  const storage = Object.create(methods)
  Object.defineProperty(storage, 'map', { value: entries instanceof Map ? entries : new Map(Object.entries(entries)) })
  Object.defineProperty(storage, 'length', { get: () => storage.map.size })
  return storage
}

type Memory = { map: Map<string, string> }

const METHODS = {
  getItem(this: Memory, key: string) {
    return this.map.get(String(key)) ?? null
  },
  setItem(this: Memory, key: string, value: string) {
    this.map.set(String(key), String(value))
  },
  removeItem(this: Memory, key: string) {
    this.map.delete(String(key))
  },
  key(this: Memory, place: number) {
    return [...this.map.keys()][place] ?? null
  },
  clear(this: Memory) {
    this.map.clear()
  },
}
