import { createHash } from 'node:crypto'
import { mkdirSync, readdirSync, readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import type { Session } from 'electron'
import { replaceFile } from './files.ts'

/**
 * Page files keep their names from version to version while the browser may keep them for a year:
 * a run that serves other files than the last one begins with empty caches.
 */
export async function clearStaleCaches(
  profile: string,
  identity: string,
  session: Pick<Session, 'clearCache' | 'clearCodeCaches'>,
) {
  const folder = join(profile, 'ui')
  const file = join(folder, 'boot.json')
  const record = readRecord(file)
  if (record.cacheId === identity) return false
  await session.clearCache()
  await session.clearCodeCaches({})
  mkdirSync(folder, { recursive: true })
  replaceFile(file, JSON.stringify({ ...record, cacheId: identity }))
  return true
}

/** Names the program version and the page files that it serves. */
export function pageFilesIdentity(version: string, root: string) {
  const hash = createHash('sha256')
  // In an installed application's archive every file has the time of this start.
  const timed = !root.includes('.asar')
  for (const name of readdirSync(root, { recursive: true, encoding: 'utf8' })) {
    const file = statSync(join(root, name))
    if (file.isFile()) hash.update(`${name}\n${file.size}\n${timed ? file.mtimeMs : ''}\n`)
  }
  return `${version}|${hash.digest('hex').slice(0, 16)}`
}

function readRecord(file: string): Record<string, unknown> {
  try {
    const record: unknown = JSON.parse(readFileSync(file, 'utf8'))
    return record && typeof record === 'object' && !Array.isArray(record) ? { ...record } : {}
  } catch {
    return {}
  }
}
