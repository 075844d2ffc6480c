// The page's persistent storage, with what stands between the page and its browser.
//
// Modules and foreign code go on using `localStorage`. Layers see every read and write of it: the layer added last
// comes first. From the page to the disk: synced keys, write guard, key mirror, live stores, the browser.

export interface StorageLayer {
  read?(key: string, next: () => string | null): string | null
  write?(key: string, value: string, next: () => void): void
  remove?(key: string, next: () => void): void
}

export interface PageStorage {
  /** Through every layer, like any use of `localStorage`. */
  getItem(key: string): string | null
  setItem(key: string, value: string): void
  removeItem(key: string): void
  /** The browser's own keys: what layers keep elsewhere isn't among them. */
  keys(): string[]
  /** Past every layer. */
  raw: Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>
  use(layer: StorageLayer): void
}

/** Stands between a page and its storage from now on. Absent where the browser has none, or refuses it. */
export function openPageStorage(find: () => Storage = () => localStorage): PageStorage | undefined {
  try {
    const storage = find()
    storage.getItem('')
    return layered(storage)
  } catch {
    return undefined
  }
}

function layered(storage: Storage): PageStorage {
  const methods = Object.getPrototypeOf(storage) as Storage
  const { getItem, setItem, removeItem } = methods
  const raw = {
    getItem: (key: string) => getItem.call(storage, key),
    setItem: (key: string, value: string) => setItem.call(storage, key, value),
    removeItem: (key: string) => removeItem.call(storage, key),
  }
  let read = raw.getItem
  let write = raw.setItem
  let remove = raw.removeItem

  // The window's own storage shares these methods and stays as it is.
  methods.getItem = function (key) {
    return this === storage ? read(String(key)) : getItem.call(this, key)
  }
  methods.setItem = function (key, value) {
    if (this === storage) write(String(key), String(value))
    else setItem.call(this, key, value)
  }
  methods.removeItem = function (key) {
    if (this === storage) remove(String(key))
    else removeItem.call(this, key)
  }

  return {
    getItem: (key) => read(key),
    setItem: (key, value) => write(key, value),
    removeItem: (key) => remove(key),
    keys: () => Array.from({ length: storage.length }, (_, place) => storage.key(place) ?? ''),
    raw,
    use(layer) {
      const next = { read, write, remove }
      const { read: reads, write: writes, remove: removes } = layer
      if (reads) read = (key) => reads.call(layer, key, () => next.read(key))
      if (writes) write = (key, value) => writes.call(layer, key, value, () => next.write(key, value))
      if (removes) remove = (key) => removes.call(layer, key, () => next.remove(key))
    },
  }
}
