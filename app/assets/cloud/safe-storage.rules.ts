export interface SafeStorage {
  /** Null also when the storage refuses. */
  read(key: string): string | null
  /** Null removes the key. Answers whether the storage took it. */
  write(key: string, text: string | null): boolean
  /** Writes only what differs. */
  put(key: string, text: string | null): boolean
  keys(): string[]
}

interface AnyStorage {
  getItem(key: string): string | null
  setItem(key: string, value: string): void
  removeItem(key: string): void
  keys(): string[]
}

/** Storage for steps that must go on when a key cannot be read or written. */
export function createSafeStorage(storage: AnyStorage): SafeStorage {
  const safe: SafeStorage = {
    read: (key) => attempt(() => storage.getItem(key), null),
    write: (key, text) =>
      attempt(() => {
        if (text === null) storage.removeItem(key)
        else storage.setItem(key, text)
        return true
      }, false),
    put: (key, text) => safe.read(key) === text || safe.write(key, text),
    keys: () => attempt(() => storage.keys(), []),
  }
  return safe
}

function attempt<T>(step: () => T, otherwise: T) {
  try {
    return step()
  } catch {
    return otherwise
  }
}
