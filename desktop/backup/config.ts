// `config.json` beside the copies: the sealed recovery key and the second folder.
import { mkdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { errorCode, PATIENCE, patiently, replaceFile } from '../files.ts'
import { backupsFolder } from './copy.ts'

export interface BackupConfig {
  code?: StoredKey
  /** Of workplaces that this PC was in before: one that comes back may come with a forgotten PIN. */
  earlier?: StoredKey[]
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
  /** Whose copy the next two speak of. */
  wp?: string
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

/** The recovery key of a workplace. */
export const keyOf = (config: BackupConfig, wp: string) => keysIn(config).find((key) => key.wp === wp)

const keysIn = ({ code, earlier = [] }: BackupConfig) => [code, ...earlier].filter((key) => key !== undefined)

/** Raises when the file can't be read now: it may hold the recovery key. */
export function changeConfig(userData: string, change: Omit<BackupConfig, 'earlier'>) {
  const file = fileOf(userData)
  mkdirSync(backupsFolder(userData), { recursive: true })
  const before = read(userData)
  const { code } = change
  const earlier = code && keysIn(before).filter(({ wp }) => wp !== code.wp)
  replaceFile(file, JSON.stringify({ ...before, ...change, ...(earlier?.length && { earlier }) }), {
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
