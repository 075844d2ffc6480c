// The second folder, on a USB stick or another disk: about once a day it gets the newest copy as an encrypted file.
import { createHash, randomBytes } from 'node:crypto'
import { readdir, rm, stat, writeFile } from 'node:fs/promises'
import { join, resolve, sep } from 'node:path'
import { freeSpace } from '../data/disk-watch.ts'
import { messageOf } from '../data/faults.ts'
import { timeStamp } from '../recovery/restore.ts'
import { type BackupConfig, changeConfig, readConfig, type SecondFolder } from './config.ts'
import { EXT } from './container.ts'
import type { Copies } from './copies.ts'
import type { BackupOptions, Copy } from './copy.ts'
import type { Exporting } from './export.ts'
import { BackupFailure, faultOf, refuse } from './faults.ts'
import type { Password } from './password.ts'
import { isAhead, isUnset, keepers } from './retention.rules.ts'

const ALMOST_A_DAY = 20 * 60 * 60 * 1000
/** Bytes that stay free beside the file. */
const SPARE = 32 * 1024 * 1024

export function createSecondFolder(
  options: Pick<BackupOptions, 'userData' | 'device' | 'log' | 'changed' | 'now'>,
  { copies, password, exporting }: { copies: Copies; password: Password; exporting: Exporting },
) {
  const { userData, log, changed, now = Date.now } = options
  const read = (wp: string) => folderFor(readConfig(userData), wp)
  let underWay: Promise<unknown> = Promise.resolve()

  async function setFolder(path: string | null) {
    if (path === null) {
      changeConfig(userData, { folder: null })
      changed()
      return { ok: true as const }
    }
    if (!password.hasCode()) return refuse('code')
    if (isInside(path, userData)) return refuse('same')
    const probe = join(path, `.dorvani-${randomBytes(4).toString('hex')}.tmp`)
    try {
      await writeFile(probe, 'x')
      await rm(probe)
    } catch {
      // On a full disk the file is there, but empty.
      await rm(probe, { force: true }).catch(() => {})
      return refuse('write')
    }
    changeConfig(userData, { folder: { path, at: 0, error: '' } })
    changed()
    return { ok: true as const, path }
  }

  /** One at a time: the next looks again at what there is to do. */
  function toFolder(force: boolean) {
    const turn = underWay.then(() => update(force))
    underWay = turn.catch(() => {})
    return turn
  }

  async function update(force: boolean) {
    const copy = copies.newest()
    const folder = copy && read(copy.wp)
    if (!copy || !folder?.path) return undefined
    const { path, at } = folder
    if (!force && at && copy.at - at < ALMOST_A_DAY && !isAhead(at, now())) return undefined
    const key = password.storedKey()
    if (!key) return failed(path, copy, 'code')
    try {
      if (!(await isFolder(path))) throw new BackupFailure('missing', 'the folder is not there')
      const mine = prefixOf(copy)
      await removeParts(path, mine)
      const free = await freeSpace(path)
      if (free !== null && free < copy.size + SPARE) throw new BackupFailure('disk', 'not enough free space')
      const name = `${mine}${timeStamp(copy.at)}.${EXT}`
      await exporting.writeCopyFile(copy.id, join(path, name), key)
      note(path, copy, { at: copy.at, error: '' })
      await thin(path, mine, name)
      return { ok: true as const }
    } catch (reason) {
      log(`backup: second folder: ${messageOf(reason)}`)
      if (faultOf(reason, 'write') === 'disk') return failed(path, copy, 'disk')
      return failed(path, copy, (await isFolder(path)) ? 'write' : 'missing')
    } finally {
      key.kek.fill(0)
    }
  }

  function failed<Fault extends 'code' | 'missing' | 'disk' | 'write'>(path: string, copy: Copy, error: Fault) {
    note(path, copy, { error })
    return refuse(error)
  }

  /** Meanwhile a person may have chosen another folder. */
  function note(path: string, { wp }: Copy, change: Partial<SecondFolder>) {
    try {
      const folder = read(wp)
      if (folder?.path === path) changeConfig(userData, { folder: { ...folder, ...change, wp } })
    } catch (reason) {
      log(`backup: second folder: ${messageOf(reason)}`)
    }
    changed()
  }

  /** What the names of this PC's files for this workplace begin with: nobody else's are ever touched. */
  function prefixOf({ wp }: Copy) {
    const owner = createHash('sha256').update(`${options.device()}|${wp}`).digest('hex')
    return `Dorvani-${owner.slice(0, 8)}-`
  }

  /** Parts of files stay when the stick is pulled out or the PC loses power, and would fill it in time. */
  async function removeParts(path: string, mine: string) {
    const names = await readdir(path)
    await removeAll(
      path,
      names.filter((name) => timeOf(name, mine, `.${EXT}.part`) !== undefined),
    )
  }

  async function thin(path: string, mine: string, newest: string) {
    if (isUnset(now())) return
    const files = (await readdir(path)).flatMap((id) => {
      const at = timeOf(id, mine, `.${EXT}`)
      return at === undefined ? [] : [{ id, at, kind: 'daily' as const, group: mine }]
    })
    // With a clock that was wrong, the newest may seem to be an old one.
    const kept = keepers(files, now(), mine).add(newest)
    await removeAll(
      path,
      files.map(({ id }) => id).filter((id) => !kept.has(id)),
    )
  }

  return { setFolder, toFolder }
}

/** As a workplace finds the folder: a copy of another one there is none of its own. */
export function folderFor({ folder }: BackupConfig, wp: string): Omit<SecondFolder, 'wp'> | null {
  if (!folder) return null
  const { path, wp: owner = wp, at, error } = folder
  return owner === wp ? { path, at, error } : { path, at: 0, error: '' }
}

const isInside = (path: string, folder: string) =>
  `${resolve(path)}${sep}`.toLowerCase().startsWith(`${resolve(folder)}${sep}`.toLowerCase())

const isFolder = (path: string) =>
  stat(path).then(
    (found) => found.isDirectory(),
    () => false,
  )

/** When the copy in the file was made, ms since 1970; undefined for a name of another form. */
function timeOf(name: string, start: string, end: string) {
  if (!name.startsWith(start) || !name.endsWith(end)) return undefined
  const stamp = name.slice(start.length, -end.length)
  const parts = /^(\d{4})(\d\d)(\d\d)-(\d\d)(\d\d)(\d\d)$/.exec(stamp)?.slice(1).map(Number)
  if (!parts) return undefined
  const [year = 0, month = 0, day, hour, minute, second] = parts
  const at = new Date(year, month - 1, day, hour, minute, second).getTime()
  return timeStamp(at) === stamp ? at : undefined
}

/** What can't be removed now goes the next time. */
async function removeAll(folder: string, names: string[]) {
  for (const name of names) await rm(join(folder, name), { force: true }).catch(() => {})
}
