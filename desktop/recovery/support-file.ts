// The one text file that a person can save and send to the support staff.
import { existsSync, statfsSync, statSync } from 'node:fs'
import { release, totalmem } from 'node:os'
import { join } from 'node:path'
import { app, BrowserWindow, dialog } from 'electron'
import type { SavedFile } from '../bridge/calls/paper.ts'
import { contract } from '../bridge/contract.ts'
import type { ShellBridge } from '../bridge/shell.ts'
import type { Database } from '../data/database.ts'
import { replaceFile } from '../files.ts'
import type { ErrorLog } from '../log/log.ts'
import { type Language, say } from '../wording.ts'

export interface SupportFileOptions {
  bridge: Pick<ShellBridge, 'answer'>
  profile: string
  log: Pick<ErrorLog, 'bundle' | 'write'>
  database: Pick<Database, 'file' | 'state'>
  /** The mode of the workplace whose data this is: "offline", "cloud" or empty. */
  mode?: () => string
  /** The last backup's time and kind, or "none", then what went wrong, or "ok". */
  backup?: () => string
  /** How the updates of the installed application stand. */
  update?: () => string
}

const MB = 1024 ** 2

/** Answers how to save the file. From now on pages can ask for it, too. */
export function createSupportFile(options: SupportFileOptions) {
  const { bridge, profile, log } = options

  async function save(language: Language, window?: BrowserWindow): Promise<SavedFile> {
    const question = {
      title: say(language, 'حفظ ملف للدعم', 'Save a file for support'),
      defaultPath: join(app.getPath('desktop'), 'Dorvani-support.txt'),
      filters: [{ name: 'Text', extensions: ['txt'] }],
    }
    const { canceled, filePath: path } = await (window
      ? dialog.showSaveDialog(window, question)
      : dialog.showSaveDialog(question))
    if (canceled || !path) return { ok: false, cancelled: true }
    try {
      replaceFile(path, log.bundle({ info: gatherFacts(options), files: listLogs(profile) }))
      return { ok: true, path }
    } catch (reason) {
      log.write('note', `support file: ${reason}`)
      return { ok: false, error: 'write' }
    }
  }

  bridge.answer(contract.logs.save, (sender, language) =>
    save(language === 'en' ? 'en' : 'ar', BrowserWindow.fromWebContents(sender) ?? undefined),
  )
  return save
}

function gatherFacts({ profile, database, mode, backup, update }: SupportFileOptions) {
  return {
    version: app.getVersion(),
    runtime: process.versions.electron ?? process.versions.node,
    windows: `${release()} ${process.arch}`,
    memory: `${Math.floor(totalmem() / MB)} MB`,
    free: fact(() => {
      const { bavail, bsize } = statfsSync(profile)
      return `${Math.floor((bavail * bsize) / MB)} MB`
    }),
    database: fact(() => {
      // Asking for its state would make a database that isn't there.
      if (!existsSync(database.file)) return 'missing'
      return `${Math.floor(statSync(database.file).size / 1024)} KB ${database.state()}`
    }),
    mode: fact(() => mode?.() || 'none'),
    backup: fact(() => backup?.() ?? 'unknown'),
    update: fact(() => update?.() ?? 'off'),
  }
}

/** What can't be found out must not keep the rest from being saved. */
function fact(find: () => string) {
  try {
    return find()
  } catch {
    return 'unknown'
  }
}

const listLogs = (profile: string): [title: string, path: string][] => [
  ['update', join(profile, 'update.log')],
  ['pages', join(profile, 'ui/ui.log')],
  ['drug library', join(profile, 'drugdb/drugdb.log')],
  ['whatsapp', join(profile, 'wa/wa.log')],
]
