// Copies of this PC's data: made and kept here, carried away as encrypted files, put back at the next start.
import type { DataPlace } from '../data/place.ts'
import { freeBytes } from '../files.ts'
import { createRestoring } from '../recovery/prepare-restore.ts'
import { readConfig, type SecondFolder, type StoredKey } from './config.ts'
import { createCopies } from './copies.ts'
import { type BackupOptions, type Copy, type CopyKind, groupOf } from './copy.ts'
import { createExporting, type Exported } from './export.ts'
import type { BackupFault, Refusal } from './faults.ts'
import { type CopyMade, createMaking } from './making.ts'
import { createPassword } from './password.ts'
import { createPurge, type Purge } from './purge.ts'
import { sizeLimit } from './retention.rules.ts'
import { createSchedule } from './schedule.ts'
import { createSecondFolder, folderFor } from './second-folder.ts'

/** One for each process of the shell. */
export interface Backup {
  status(): BackupStatus
  /** Newest first. */
  list(): Copy[]
  about(id: string): Copy | null
  folderPath(): string
  run(kind: CopyKind): Promise<CopyMade | Refusal>
  /** The copy at the end of a run, on the calling thread, while the database is still open. */
  atQuit(): void
  /** Begins the schedule; the times are in ms. */
  start(times?: { firstMs?: number; everyMs?: number }): void
  stop(): void
  /** Takes the copies of cloud workplaces off this PC, except those of the given place. */
  purgeCloud: Purge

  newCode(): string
  setCode(
    text: string,
    old?: string | null,
    how?: { lost?: boolean },
  ): Promise<{ ok: true } | Refusal<'short' | 'denied' | 'old' | 'storage' | 'disk'>>
  /** Of the present workplace when none is named, as in the next. */
  hasCode(wp?: string): boolean
  checkCode(text: string, wp?: string): Promise<boolean>
  /** For a page that waits for the answer. */
  checkCodeNow(text: string, wp?: string): boolean
  /** Without a password the stored recovery key seals the file. */
  exportTo(path: string, password?: string): Promise<Exported | Refusal>
  setFolder(path: string | null): Promise<{ ok: true; path?: string } | Refusal<'code' | 'same' | 'write'>>
  /** Undefined when there was nothing to do. */
  toFolder(force: boolean): Promise<{ ok: true } | Refusal<'code' | 'missing' | 'disk' | 'write'> | undefined>

  /** Makes everything ready for a restore, which needs one more word. */
  prepareRestore(from: RestoreSource): Promise<RestorePrepared | Refusal>
  /** The last question is answered: the next start restores what is prepared. */
  confirmRestore(): Promise<{ ok: true } | Refusal>
  cancelRestore(): void
  /** Once a restored file is in place, what opened it is the workplace's recovery key here. */
  keepKey(key: StoredKey): void
  startEmpty(): void
  /** This PC leaves its workplace at the next start. */
  putAside(): void
  /** After leaving: sets the journal and the papers aside. */
  leftover(): void
}

export type RestoreSource = { id: string } | { file: string; code: string }

export interface RestorePrepared {
  ok: true
  at: number
  mode: DataPlace['mode']
  wp: string
  name: string
  sameDevice: boolean
  records: number
  fromFile: boolean
}

type CopyFacts = Pick<Copy, 'id' | 'at' | 'kind' | 'size' | 'records' | 'ok'>

export interface BackupStatus {
  ok: true
  on: true
  auto: true
  every: 'day'
  /** A copy is being made. */
  busy: boolean
  mode: DataPlace['mode']
  /** The newest copy of this workplace. */
  last: CopyFacts | null
  /** Of the last copy when it failed, with its time in ms; else empty and 0. */
  error: BackupFault | ''
  errorAt: number
  /** `here`: of this workplace. */
  list: (CopyFacts & { mode: DataPlace['mode']; place: string; here: boolean })[]
  /** Bytes, as are the next two. */
  used: number
  limit: number
  /** Null when it can't be measured. */
  free: number | null
  /** Whether this workplace has a recovery password, and when it was set. */
  code: boolean
  codeAt: number
  second: { dir: string; at: number; ok: boolean; error: SecondFolder['error'] } | null
  folder: SecondFolder | null
  dir: string
}

export function createBackup(given: BackupOptions): Backup {
  const options = { ...given, changed: () => tellChange(given) }
  const { userData, place } = options
  const copies = createCopies(options)
  const password = createPassword(options)
  const making = createMaking(options, copies)
  const exporting = createExporting(options, { copies, making, password })
  const second = createSecondFolder(options, { copies, password, exporting })
  const schedule = createSchedule(options, { copies, making, toFolder: second.toFolder })

  function status(): BackupStatus {
    const list = copies.list()
    const last = copies.newest(list)
    const present = place()
    const here = groupOf(present)
    const used = list.reduce((sum, { size }) => sum + size, 0)
    const free = freeBytes(userData)
    const folder = folderFor(readConfig(userData), present.mode && present.wp)
    const code = password.codeOf()
    return {
      ok: true,
      on: true,
      auto: true,
      every: 'day',
      ...making.state(),
      mode: present.mode,
      last: last ? factsOf(last) : null,
      list: list.map((copy) => ({
        ...factsOf(copy),
        mode: copy.mode,
        place: copy.name,
        here: copy.group === here,
      })),
      used,
      limit: sizeLimit(freeBytes(copies.folder) ?? free, used),
      free,
      code: code !== undefined,
      codeAt: code?.at ?? 0,
      second: folder && { dir: folder.path, at: folder.at, ok: folder.at > 0 && !folder.error, error: folder.error },
      folder,
      dir: copies.folder,
    }
  }

  return {
    status,
    list: () => copies.list(),
    about: copies.about,
    folderPath: () => copies.folder,
    newCode: password.newCode,
    setCode: password.setCode,
    hasCode: password.hasCode,
    checkCode: password.checkCode,
    checkCodeNow: password.checkCodeNow,
    exportTo: exporting.exportTo,
    setFolder: second.setFolder,
    toFolder: second.toFolder,
    run: making.run,
    atQuit() {
      schedule.stop()
      making.atQuit()
    },
    start: schedule.start,
    stop: schedule.stop,
    purgeCloud: createPurge(options, { copies, making }),
    ...createRestoring(options, { copies, making, password }),
  }
}

function tellChange({ changed }: BackupOptions) {
  try {
    changed()
  } catch {
    // The windows may be closing.
  }
}

const factsOf = ({ id, at, kind, size, records, ok }: Copy): CopyFacts => ({ id, at, kind, size, records, ok })
