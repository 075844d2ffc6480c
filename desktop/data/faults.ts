import { errorCode } from '../files.ts'
import type { DatabaseState } from './database.ts'

/** What kept the database from being opened, read or written. */
export type Fault = Exclude<DatabaseState, 'ok'>

/** A finding of our own, where SQLite itself raises nothing. */
export class Refusal extends Error {
  readonly kind: Fault

  constructor(kind: Fault, message: string) {
    super(message)
    this.kind = kind
  }
}

const DAMAGED = [11, 26]
const DISK = [13, 8]
/** Busy, locked, a failed read or write, and a file that cannot be opened: another program may hold it. */
const BUSY = [5, 6, 10, 14]

export function classify(reason: unknown): Fault {
  if (reason instanceof Refusal) return reason.kind
  const result = primaryResult(reason)
  const message = messageOf(reason)
  const code = errorCode(reason)
  if (DAMAGED.includes(result) || /malformed|not a database|disk image/i.test(message)) return 'damaged'
  if (DISK.includes(result) || /disk is full|readonly/i.test(message) || ['ENOSPC', 'EROFS'].includes(code)) {
    return 'disk'
  }
  if (BUSY.includes(result) || /locked|busy|unable to open/i.test(message)) return 'busy'
  return ['EPERM', 'EACCES', 'EBUSY'].includes(code) ? 'busy' : 'error'
}

export function messageOf(reason: unknown) {
  return reason instanceof Error ? reason.message : String(reason)
}

/** SQLite's result number, without the detail in its higher bytes; 0 when SQLite did not raise it. */
function primaryResult(reason: unknown) {
  const code = reason instanceof Error && 'errcode' in reason ? reason.errcode : 0
  return typeof code === 'number' ? code & 0xff : 0
}
