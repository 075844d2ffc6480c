// A window that doesn't lead writes into the live store before the leader's outbox has the change. Should all windows end
// in between, the outbox would give the store an older text back: so the store notes what it is ahead with.
import type { RecordName, StoreRecord } from '../live-store.rules.ts'
import type { LiveRecord } from './options.rules.ts'

/** A record of no unit. One note is enough: somebody sells in one window at a time. */
export const NOTE = ['_ahead', 'ids'] as const satisfies RecordName

/** The leader has every change long before. */
const NOTED_FOR = 60_000

type Noted = [unit: string, key: string, at: number]

export function createAhead() {
  let noted = new Map<string, Noted>()
  return {
    /** To be written together with the records. */
    note(records: readonly LiveRecord[], at: number): StoreRecord {
      noted = new Map([...noted].filter(([, [, , time]]) => Math.abs(at - time) < NOTED_FOR))
      for (const [unit, key] of records) noted.set(`${unit}|${key}`, [unit, key, at])
      return [...NOTE, JSON.stringify([...noted.values()])]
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
