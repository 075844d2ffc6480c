// A full page storage must neither open a locked page nor end a wait after wrong PINs: some space is kept for them.
import type { PageStorage } from './page-storage.ts'

const RESERVE = 'tavrel.reserve'
/** In characters: the waits of more than a hundred people. */
const SIZE = 16_384
const URGENT = /^tavrel\.(lock\..+|lockd|pin\.(wait|tries)|ph\.(op|pinwait))$/

/** Before any other layer, so that it sees what the browser itself refuses. */
export function keepReserve(storage: PageStorage | undefined) {
  if (!storage) return
  const { raw } = storage
  const size = (key: string) => raw.getItem(key)?.length ?? 0

  /** Takes what space there is, and never less than it has. */
  function fill(most = SIZE) {
    for (let room = most; room > size(RESERVE); room = Math.floor(room / 2)) {
      try {
        return raw.setItem(RESERVE, ' '.repeat(room))
      } catch {}
    }
  }

  storage.use({
    write(key, value, next) {
      if (!URGENT.test(key)) return next()
      try {
        next()
      } catch (reason) {
        const room = size(RESERVE)
        if (!room) throw reason
        const taken = value.length - size(key) + (raw.getItem(key) === null ? key.length : 0)
        raw.removeItem(RESERVE)
        try {
          next()
        } finally {
          fill(room - taken)
        }
      }
    },
    remove(key, next) {
      next()
      if (URGENT.test(key)) fill()
    },
  })
  fill()
}
