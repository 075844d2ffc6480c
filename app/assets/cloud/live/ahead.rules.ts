// The live store may have a change that the outbox on the disk lacks: another window than the leading one made it, or the
// disk had no room for the outbox. The next start would then give the store an older text back: so the store notes what
// it may be ahead with.
import type { RecordName, StoreRecord } from '../live-store.rules.ts'
import type { LiveRecord } from './options.rules.ts'

/** Records of no unit: one of the leading window, one of the others, of which somebody sells in one at a time. */
export const NOTES = [
  ['_ahead', 'leader'],
  ['_ahead', 'others'],
] as const satisfies RecordName[]

/** A new record has no older text; but the outbox should hear of it. */
const NEW_FOR = 60_000
const MOST = 300

type Noted = [unit: string, key: string, at: number]

export function createAhead(isStored: (unit: string, key: string) => boolean) {
  const noted = new Map<string, { name: Noted; isNew: boolean }>()
  return {
    /** Asked before the store has the records, and written together with them. */
    note(records: readonly LiveRecord[], at: number, isLeader: boolean): StoreRecord {
      for (const [id, { name, isNew }] of noted) if (isNew && Math.abs(at - name[2]) > NEW_FOR) noted.delete(id)
      for (const [unit, key] of records) {
        const id = `${unit}|${key}`
        noted.delete(id)
        noted.set(id, { name: [unit, key, at], isNew: !isStored(unit, key) })
      }
      const names = Array.from(noted.values(), ({ name }) => name)
      return [...NOTES[isLeader ? 0 : 1], JSON.stringify(names.slice(-MOST))]
    },
  }
}

export function readNote(text: string | null | undefined): Noted[] {
  try {
    const noted = JSON.parse(text ?? '[]')
    return Array.isArray(noted) ? noted.filter((each) => Array.isArray(each) && Number.isFinite(each[2])) : []
  } catch {
    return []
  }
}
