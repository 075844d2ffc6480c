// Two windows change one record at the same moment, and each hears of the other's change after its own. All of them, and
// the store, must come to the same one: the later.

export type Latest = ReturnType<typeof createLatest>

interface Change {
  at: number
  /** The layer that published it. */
  by: string
  /** When this window last wrote the record into the store, maybe over a later change that it hadn't heard of. */
  written: number
}

export function createLatest(pid: string, now: () => number) {
  const changes = new Map<string, Change>()

  return {
    publish: (id: string, at: number) => void changes.set(id, { at, by: pid, written: now() }),

    /** Whether what this window knows of the record is later than a change that it hears of. */
    isOlder(id: string, at: number, by: string) {
      const known = changes.get(id)
      // One from the future only tells that the clock has been set back.
      if (!known || known.at > now()) return false
      return at < known.at || (at === known.at && by < known.by)
    },
    hear(id: string, at: number, by: string) {
      changes.set(id, { at, by, written: changes.get(id)?.written ?? 0 })
    },
    /** Whether this window may have written over the change that it heard of last. */
    isOverwritten(id: string) {
      const known = changes.get(id)
      return !!known && known.written >= known.at
    },
    write(id: string) {
      const known = changes.get(id)
      if (known) known.written = now()
    },
  }
}
