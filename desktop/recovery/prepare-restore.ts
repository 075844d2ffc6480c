// Makes a copy, or a backup file, ready to take the place of this PC's data at the next start.
import { randomBytes } from 'node:crypto'
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { verifyAside } from '../backup/aside.ts'
import type { RestorePrepared, RestoreSource } from '../backup/backup.ts'
import { changeConfig, type StoredKey } from '../backup/config.ts'
import type { Copies } from '../backup/copies.ts'
import type { BackupOptions } from '../backup/copy.ts'
import { BackupFailure, faultOf, type Refusal, refuse } from '../backup/faults.ts'
import type { Making } from '../backup/making.ts'
import type { Password } from '../backup/password.ts'
import { messageOf } from '../data/faults.ts'
import { errorCode, flush } from '../files.ts'
import { adjustRows } from './adjust-rows.ts'
import {
  cancelRestore,
  leftover,
  putAside,
  type RestoreNote,
  removePrepared,
  startEmpty,
  timeStamp,
  writeNote,
} from './restore.ts'
import { type Staged, stageCopy, stageFile } from './stage.ts'

/**
 * prepareRestore and confirmRestore share one variable, prepared. The first stages the data and
 * fills it, the second writes it to disk as the note that applyPending looks for. Until then a
 * restart changes nothing.
 */
export function createRestoring(
  options: BackupOptions,
  { copies, making, password }: { copies: Copies; making: Making; password: Password },
) {
  const { userData, db, schema, device, place, log, now = Date.now } = options
  /** Everything is staged. The note itself waits until the person has answered the last question. */
  let prepared: RestoreNote | undefined

  async function prepareRestore(from: RestoreSource): Promise<RestorePrepared | Refusal> {
    // Forgotten first: if this attempt fails, confirmRestore must not write a note for a staging
    // folder that is gone.
    prepared = undefined
    try {
      removePrepared(userData)
      // Six bytes make twelve hex digits, as in s0123456789ab.
      const stage = `s${randomBytes(6).toString('hex')}`
      const folder = join(userData, 'restore', stage)
      for (const part of ['db', 'journal']) mkdirSync(join(folder, part), { recursive: true })
      const staged =
        'id' in from
          ? await making.reading(from.id, () => stageCopy(folder, from.id, copies, userData))
          : await stageFile(folder, from, { ...options, sealKey: password.sealKey })
      // The await matters: without it a rejection would miss the catch below, and the staged
      // folder would stay.
      return await prepare(staged, { folder, stage, name: 'id' in from ? from.id : 'a file', fromFile: 'file' in from })
    } catch (reason) {
      cancelRestore(userData)
      log(`backup: restore: ${messageOf(reason)}`)
      // A file that does not exist is told apart by its error code; a reason that faultOf does not
      // know counts as "storage".
      return refuse(errorCode(reason) === 'ENOENT' ? 'missing' : faultOf(reason, 'storage'))
    }
  }

  async function prepare(
    { note, pinHash, key }: Staged,
    { folder, stage, name, fromFile }: { folder: string; stage: string; name: string; fromFile: boolean },
  ): Promise<RestorePrepared> {
    const file = join(folder, 'db/tavrel.db')
    const { records, layout, sha256 } = await verifyAside(file)
    // A note may come without a sum, and the comparison is then left out.
    if (note.db.sha256 && note.db.sha256 !== sha256) {
      throw new BackupFailure('damaged', 'the copy is not the one that was checked')
    }
    // An equal or older layout passes: with schema 7, layout 7 is accepted and 8 refused.
    if (layout > schema) throw new BackupFailure('newer', `the copy has layout ${layout}`)

    const { at, mode, wp, who } = note
    const here = place()
    // When the present database cannot be used, no rows are taken from it, and neither the same
    // account nor a way back is assumed.
    const isUsable = db.state() === 'ok'
    const sameDevice = note.device === device()
    // Changes the staged file, so it has to come after the comparison of the sum.
    adjustRows(file, {
      ...options,
      ...(isUsable && { present: db.kv }),
      sameDevice,
      sameAccount: isUsable && mode === 'cloud' && here.mode === 'cloud' && here.who === who,
      pinHash,
    })
    // On the disk before a note can name it; otherwise a power cut could leave a note that points
    // to an incomplete database.
    flush(file)

    const time = now()
    // One reading of the clock serves both the note and the name of the folder for what is
    // replaced, as in 20260301-093000-restore-offline. For an offline copy, back joins place and
    // person, as in "wp1.me"; otherwise it is empty.
    prepared = {
      v: 1,
      at: time,
      parts: ['clinic-papers', 'journal', 'db'],
      stage,
      keep: `${timeStamp(time)}-restore-${here.mode || 'none'}`,
      clear: true,
      work: true,
      back: mode === 'offline' && isUsable && wp && who ? `${wp}.${who}` : '',
      ...(key && wp && { key }),
    }
    const elsewhere = sameDevice ? '' : ' (made on another device)'
    log(`backup: restore prepared from ${name} of ${new Date(at).toISOString()}${elsewhere}`)
    return { ok: true, at, mode, wp, name: note.name, sameDevice, records, fromFile }
  }

  return {
    prepareRestore,

    /**
     * The last question is answered: the next start restores what is prepared. Sound data is copied first, so that a
     * wrong choice can be taken back.
     */
    async confirmRestore(): Promise<{ ok: true } | Refusal> {
      try {
        if (!prepared) throw new Error('no restore is prepared')
        // Should this fail, what is replaced is still set aside.
        if (place().mode && db.state() === 'ok') await making.run('before')
        // Comes last, after the copy of the present data: from here on a restart restores.
        writeNote(userData, prepared)
        return { ok: true }
      } catch (reason) {
        cancelRestore(userData)
        log(`backup: restore: ${messageOf(reason)}`)
        return refuse(faultOf(reason, 'storage'))
      } finally {
        // Used up by one answer, whether the note could be written or not.
        prepared = undefined
      }
    },

    cancelRestore() {
      prepared = undefined
      cancelRestore(userData)
    },

    startEmpty: () => startEmpty({ profile: userData, database: db, log, now }),
    putAside: () => putAside(userData, now()),
    leftover: () => leftover(userData, now()),

    /** After a restore is in place: by the password that opened its file, a forgotten PIN can be set anew here. */
    keepKey(key: StoredKey) {
      // Fills a gap only: a password already set for that place stays.
      if (!password.hasCode(key.wp)) changeConfig(userData, { code: key })
    },
  }
}
