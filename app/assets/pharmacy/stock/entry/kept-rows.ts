// Typed rows outlive the page: it loads anew at midnight, and PCs lose their power. Each window has a place of its own
// for them, which it holds by a lock; a new window takes over what a window that is gone has left.
import type {} from '../../live/live.ts'
import type { EntryRow } from './entry.rules.ts'

const PLACES = 16
/** A window keeps its place over a reload. */
const MINE = 'tavrel.ph.entry'
/** A copied window says that it has the place of its original, which holds on to it. */
const RELOADED_WITHIN = 3000

const noteOf = (place: number) => `entry${place}`
const rowsAt = (place: number) => (PH.live.note?.(noteOf(place)) as EntryRow[] | undefined) ?? []

let mine: number | undefined

/** Answers the rows that this window has to go on with. */
export async function findKept(): Promise<EntryRow[]> {
  if (!PH.live.note || !navigator.locks) return []
  mine = await findPlace()
  if (mine === undefined) return []
  sessionStorage.setItem(MINE, String(mine))
  return rowsAt(mine)
}

async function findPlace() {
  const known = sessionStorage.getItem(MINE)
  if (known && (await hold(Number(known), { signal: AbortSignal.timeout(RELOADED_WITHIN) }))) return Number(known)
  const places = Array.from({ length: PLACES }, (_, place) => place)
  places.sort((a, b) => Math.sign(rowsAt(b).length) - Math.sign(rowsAt(a).length))
  for (const place of places) if (await hold(place, { ifAvailable: true })) return place
}

/** For as long as the window lives. */
const hold = (place: number, options: LockOptions) =>
  new Promise<boolean>((answer) => {
    const held = navigator.locks.request(`${MINE}.${place}`, options, (lock) => {
      answer(!!lock)
      return lock ? new Promise<never>(() => {}) : undefined
    })
    held.catch(() => answer(false))
  })

/** Everything is written when it returns. */
export function keepRows(rows: readonly EntryRow[]) {
  if (mine !== undefined && (rows.length || rowsAt(mine).length)) PH.live.note?.(noteOf(mine), rows)
}
