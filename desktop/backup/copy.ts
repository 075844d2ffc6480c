// What the parts of the backups share: a copy with its note, the folders, and what the shell lends them.
import { join } from 'node:path'
import type { Database } from '../data/database.ts'
import type { DataPlace } from '../data/place.ts'

/** When it was made: by the first look after a start, by the clock, at the end of a run, on request, before data goes. */
export const COPY_KINDS = ['start', 'daily', 'quit', 'manual', 'before'] as const
export type CopyKind = (typeof COPY_KINDS)[number]

/** `meta.json` of a copy. */
export interface CopyNote {
  v: 1
  id: string
  /** When it was finished, ms since 1970. */
  at: number
  kind: CopyKind
  /** The application's version. */
  app: string
  /** The id of the PC that made it. */
  device: string
  /** Empty, as are the next three, when the PC was in no workplace. */
  mode: DataPlace['mode']
  wp: string
  who: string
  /** The workplace's name. */
  name: string
  db: CheckedDatabase
  /** The names of the journal's files. */
  journal: string[]
}

export interface CheckedDatabase {
  /** Bytes. */
  size: number
  sha256: string
  records: number
  layout: number
}

/** A copy as it is listed. */
export type Copy = Pick<CopyNote, 'id' | 'at' | 'kind' | 'mode' | 'wp' | 'who' | 'name'> &
  Pick<CheckedDatabase, 'size' | 'records'> & {
    /** The workplace that it is of: mode and id. */
    group: string
    ok: true
  }

export interface BackupOptions {
  /** The profile folder. */
  userData: string
  db: Pick<Database, 'file' | 'state' | 'changes' | 'hold' | 'copyTo' | 'kv' | 'letGo'>
  safe: Sealing
  /** The application's version. */
  app: string
  /** The newest layout of the database that this application knows. */
  schema: number
  device: () => string
  place: () => DataPlace
  /** Reads the database's file again: a copy met damage in it. */
  suspect: () => void
  /** Rows that belong to this PC, not to its data. */
  deviceRows: readonly string[]
  /** The row of the offline account. */
  profileKey: string
  log: (line: string) => void
  changed: () => void
  now?: () => number
  /** False: copies are made on the thread that asks for them. */
  worker?: boolean
}

/** The operating system's data protection. */
export interface Sealing {
  available(): boolean
  seal(text: string): string
  /** Raises for a text that another user or PC sealed. */
  open(sealed: string): string
  /** Sealed papers lie as bytes. */
  sealBytes(text: string): Uint8Array
  openBytes(sealed: Uint8Array): string
}

export const backupsFolder = (userData: string) => join(userData, 'backups')

export const groupOf = ({ mode, wp }: { mode: string; wp?: string }) => `${mode}|${wp ?? ''}`
