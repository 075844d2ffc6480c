// `config.json` beside the copies: the sealed recovery key and the second folder.
import { mkdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { errorCode, PATIENCE, patiently, replaceFile } from '../files.ts'
import { backupsFolder } from './copy.ts'

export interface BackupConfig {
  code?: StoredKey
  /** Of the workplace that was here before another's file was restored, perhaps by mistake. */
  former?: StoredKey | undefined
  folder?: SecondFolder | null
}

/** How a key is made from a password. */
export interface KeyRecipe {
  /** Base64 of 16 bytes or more. */
  salt: string
  n: number
  r: 8
  p: 1
}

export interface StoredKey {
  /** The workplace whose files it opens. */
  wp: string
  kdf: KeyRecipe
  /** Base64, sealed for this user of this PC. */
  sealed: string
  /** ms since 1970. */
  at: number
}

export interface SecondFolder {
  path: string
  /** The time of the copy last written there; 0 before the first. */
  at: number
  error: '' | 'code' | 'missing' | 'disk' | 'write'
}

const fileOf = (userData: string) => join(backupsFolder(userData), 'config.json')

/** For whoever only looks, a file that can't be read counts as empty. */
export function readConfig(userData: string): BackupConfig {
  try {
    return read(userData)
  } catch {
    return {}
  }
}

/** Raises when the file can't be read now: it may hold the recovery key. */
export function changeConfig(userData: string, change: BackupConfig) {
  const file = fileOf(userData)
  mkdirSync(backupsFolder(userData), { recursive: true })
  replaceFile(file, JSON.stringify({ ...read(userData), ...change }), {
    ...PATIENCE,
    temporary: `${file}.${process.pid}.tmp`,
  })
}

function read(userData: string): BackupConfig {
  let text: string
  try {
    text = patiently(PATIENCE, () => readFileSync(fileOf(userData), 'utf8'))
  } catch (reason) {
    if (errorCode(reason) === 'ENOENT') return {}
    throw reason
  }
  try {
    return { ...JSON.parse(text) }
  } catch {
    return {}
  }
}
