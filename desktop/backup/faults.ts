// Why a copy, a backup file or a restore failed, in a word that the pages and the shell put into sentences.
import { classify } from '../data/faults.ts'
import { errorCode } from '../files.ts'

export type BackupFault =
  | 'busy'
  | 'cancelled'
  | 'code'
  | 'damaged'
  | 'denied'
  | 'disk'
  | 'kind'
  | 'missing'
  | 'newer'
  | 'old'
  | 'other'
  | 'same'
  | 'short'
  | 'storage'
  | 'write'

export type Refusal<Fault extends BackupFault = BackupFault> = { ok: false; error: Fault }

export const refuse = <Fault extends BackupFault>(error: Fault): Refusal<Fault> => ({ ok: false, error })

/** A failure that already has its word. */
export class BackupFailure extends Error {
  readonly word: BackupFault

  constructor(word: BackupFault, message: string) {
    super(message)
    this.word = word
  }
}

/** "disk" for a full one, then the failure's own word, then `other`. */
export function faultOf<Other extends BackupFault>(reason: unknown, other: Other): BackupFault | Other {
  if (isDiskFull(reason)) return 'disk'
  if (reason instanceof BackupFailure) return reason.word
  return classify(reason) === 'damaged' ? 'damaged' : other
}

export function isDiskFull(reason: unknown) {
  if (errorCode(reason) === 'ENOSPC') return true
  const number = reason instanceof Error && 'errcode' in reason ? Number(reason.errcode) & 0xff : 0
  return number === 13 || (reason instanceof Error && /disk is full/i.test(reason.message))
}
