// This PC's data: the services around the device database, and what must hold before the first window.
import { readFileSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { app, BrowserWindow, nativeTheme, safeStorage, session } from 'electron'
import { ask, tellError, type Wording } from './ask.ts'
import { createBackup } from './backup/backup.ts'
import { answerBackup } from './backup/requests.ts'
import { contract } from './bridge/contract.ts'
import type { ShellBridge } from './bridge/shell.ts'
import { checkFile } from './data/check-file.ts'
import { clearPages } from './data/clear-pages.ts'
import { createDatabase } from './data/database.ts'
import { createDeviceKey } from './data/device-key.ts'
import { watchDisk } from './data/disk-watch.ts'
import { messageOf } from './data/faults.ts'
import { createJournal } from './data/journal.ts'
import { readPlace } from './data/place.ts'
import { answerDataRequests } from './data/requests.ts'
import { createStorageState } from './data/storage-state.ts'
import { checkData, type DataState } from './data-check.ts'
import { replaceFile } from './files.ts'
import type { ErrorLog } from './log/log.ts'
import { createOffline, DEVICE_ROWS, PROFILE } from './offline/offline.ts'
import { answerOffline } from './offline/requests.ts'
import { readIssuers } from './offline/support-code.ts'
import { answerClinicPapers } from './papers/clinic.ts'
import { createRecovery } from './recovery/recovery.ts'
import { type Applied, pendingDone } from './recovery/restore.ts'
import { createRunningRecovery } from './recovery/running.ts'
import { createSupportFile } from './recovery/support-file.ts'
import type { Run } from './run.ts'
import type { RunningMark } from './running.ts'
import type { Language } from './wording.ts'

export interface DataOptions {
  run: Run
  profile: string
  prepared: Applied | null
  bridge: ShellBridge
  log: ErrorLog
  note: (line: string) => void
  language: { get: () => Language; set: (language: Language) => void }
  /** Whether the first main window has been made. */
  started: () => boolean
  window: () => BrowserWindow | undefined
  flushPages: () => void
  restart: () => void
}

type Prepared = Extract<Applied, { applied: true }>

const SYNC_EVERY = 2000
const NOT_RESTORED: Wording = [
  'تعذّرت الاستعادة. بقيت البيانات كما كانت.',
  'The restore could not be done. The data is as it was.',
]
const NOT_LEFT: Wording = [
  'تعذّرت المغادرة: لم تُحفظ النسخة الاحتياطية. بقيت البيانات كما كانت.',
  'Leaving was not possible: the backup could not be saved. The data is as it was.',
]
/** Bytes and ms: a new version's first start copies no more than this, and waits no longer. */
const MOST_TO_COPY = 300 * 1024 ** 2
const COPY_PATIENCE = 30_000

/** What is written reaches the disk before the call that wrote it ends; what is lost is told. */
export function openData(options: DataOptions) {
  const { run, profile, bridge, log, note, language, flushPages, restart } = options
  const prepared = options.prepared?.applied ? options.prepared : null
  const versionFile = join(profile, 'last-version.txt')

  const deviceKey = createDeviceKey({ folder: profile, safe: safeStorage, note })
  const storage = createStorageState({
    tell: (news) => bridge.tell(contract.onStorage, news),
    ask,
    language: language.get,
    window: options.window,
    quiet: run.automation,
  })
  watchDisk(profile, storage)
  const journal = createJournal({
    folder: join(profile, 'journal'),
    flush: flushPages,
    failed: (kind) => storage.lost('journal', kind),
    kept: () => storage.kept('journal'),
    log: console.error,
  })

  const hadData = deviceKey.exists() && journal.used()
  /** For an empty start. Pages that are open until the restart must not begin another database. */
  let putAside = false
  const sealing = {
    seal: (text: string) => safeStorage.encryptString(text).toString('base64'),
    open: (sealed: string) => safeStorage.decryptString(Buffer.from(sealed, 'base64')),
  }
  const database = createDatabase({
    dir: join(profile, 'db'),
    fault: (kind) => {
      if (kind === 'damaged') running.damageMet()
      else storage.lost('database', kind === 'disk' ? 'full' : 'unsaved')
    },
    kept: () => storage.kept('database'),
    empty: () => prepared?.fresh === true && !putAside,
    expect: () => hadData || putAside || backup.list().length > 0,
    log: console.error,
    sealing,
  })
  const place = () => readPlace(database)
  const backup = createBackup({
    userData: profile,
    db: database,
    safe: {
      ...sealing,
      available: () => safeStorage.isEncryptionAvailable(),
      sealBytes: (text) => safeStorage.encryptString(text),
      openBytes: (sealed) => safeStorage.decryptString(Buffer.from(sealed)),
    },
    app: app.getVersion(),
    schema: database.SCHEMA,
    device: deviceKey.id,
    place,
    suspect: () => void checkFile(database.file).then((damaged) => damaged && running.damageMet()),
    deviceRows: DEVICE_ROWS,
    profileKey: PROFILE,
    log: note,
    changed: () => bridge.tell(contract.backup.onChange, undefined),
  })
  const dataState = (): DataState => (deviceKey.readable() ? database.reopen() : 'key')
  const saveSupportFile = createSupportFile({
    bridge,
    profile,
    log,
    database,
    mode: () => place().mode,
    backup() {
      const { last, error } = backup.status()
      return `${last ? `${new Date(last.at).toISOString()} ${last.kind}` : 'none'} ${error || 'ok'}`
    },
  })
  const recovery = createRecovery({
    folder: import.meta.dirname,
    dataState,
    backups: () => (deviceKey.readable() ? backup : undefined),
    replaceKey: deviceKey.replace,
    startEmpty() {
      backup.startEmpty()
      putAside = true
    },
    saveSupportFile,
    note,
    dark: () => nativeTheme.shouldUseDarkColors,
  })
  const running = createRunningRecovery({
    recovery,
    bridge,
    database,
    dataState,
    storageIs: storage.storageIs,
    storageIsOk: storage.recovered,
    language: language.get,
    started: options.started,
    automation: run.automation,
    restart,
  })
  answerDataRequests(bridge, {
    profile,
    session: session.defaultSession,
    deviceKey,
    storage,
    journal,
    database,
    setLanguage: language.set,
    log: note,
  })
  const offline = createOffline({
    database,
    device: deviceKey.id,
    sealing,
    issuers: readIssuers(join(import.meta.dirname, 'support-keys.json'), note),
    recoveryPassword: { isSet: backup.hasCode, test: backup.checkCodeNow },
    note,
  })
  answerOffline(bridge, offline, note)
  answerBackup(bridge, { backup, place, offline, language: language.get, restart, note })
  answerClinicPapers(bridge, { profile, database, safe: safeStorage })
  setInterval(database.sync, SYNC_EVERY).unref()

  /** Whether the application can open: false when it ends, or starts again, without a window. */
  async function ready(mark: RunningMark) {
    if (prepared?.clear && !prepared.forget) await endPrepared(prepared)
    const endedOrderly = !mark.isThere()
    mark.begin()
    const state = await checkData({
      look: () => (deviceKey.readable() ? database.state() : 'key'),
      database,
      checkFile,
      mustRead: !endedOrderly || !backup.list().length,
      damagedLater: running.damageMet,
      sleep,
    })
    // Only a whole reading may find it sound again: damage deep in the file lets it open.
    if (state === 'damaged') database.condemn('found at the start')
    if (state !== 'ok' && !(await recover(state))) return false

    const isLeft = !prepared?.forget || (await leave(prepared))
    if (prepared?.fresh) rememberFresh()
    const renewed = deviceKey.renewId((id) => database.kv.set([['tavrel.cloud.device', id]]) !== undefined)
    if (renewed) note('device id: renewed with the key')
    if (!run.automation) {
      await copyBeforeNewVersion()
      rememberVersion()
    }
    // Unlike `get`, this never raises.
    language.set(database.kv.all()?.['tavrel.lang'] === 'en' ? 'en' : 'ar')
    if (!run.automation) {
      if (!isLeft) tellError(language.get(), NOT_LEFT)
      if (options.prepared?.applied === false) tellError(language.get(), NOT_RESTORED)
    }
    return true
  }

  /** From now on this database is never taken for a lost one. */
  const rememberFresh = () => database.kv.set([['shell.fresh', new Date().toISOString()]])

  async function recover(state: DataState) {
    const error = database.error instanceof Error ? ` (${database.error.message})` : ''
    note(`the data cannot be opened: ${state}${error}`)
    if (run.automation) {
      console.log(`RUN-ERROR data ${state}`)
      app.exit(4)
      return false
    }
    const answer = await recovery.open(state, language.get())
    if (answer === 'restart') restart()
    else if (answer !== 'ok') app.quit()
    return answer === 'ok'
  }

  /** What was prepared is in place: the pages begin anew with it. */
  async function endPrepared({ work, back, key, forget, fresh }: Prepared) {
    try {
      const open = (settings: Electron.BrowserWindowConstructorOptions) => new BrowserWindow(settings)
      await clearPages({ session: session.defaultSession, open, work, back })
      await session.defaultSession.clearCache()
      if (forget) backup.leftover()
      if (key) backup.keepKey(key)
      // Before the note goes: without it a start that is cut short here would leave a database that counts as lost.
      if (fresh) rememberFresh()
      pendingDone(profile)
    } catch (reason) {
      note(`backup: the browser storage was not cleared: ${messageOf(reason)}`)
    }
  }

  /** Takes the workplace off this PC. False: everything is as it was. */
  async function leave(asked: Prepared) {
    let isGone = false
    try {
      // A leave that was cut short after the account had gone only has to be ended.
      isGone = offline.present() ? (await backup.run('before')).ok && offline.forget() : offline.wipe()
    } catch (reason) {
      note(`backup: leaving: ${messageOf(reason)}`)
    }
    if (isGone) await endPrepared(asked)
    // Whatever failed: the next start must not take another workplace off this PC.
    backup.cancelRestore()
    return isGone
  }

  /** Should the new version spoil the data, there is a copy of before. */
  async function copyBeforeNewVersion() {
    try {
      if (readVersion() === app.getVersion() || !place().mode) return
      if (statSync(database.file).size >= MOST_TO_COPY) return
      await Promise.race([backup.run('start'), sleep(COPY_PATIENCE)])
    } catch (reason) {
      note(`backup: before the first start of this version: ${messageOf(reason)}`)
    }
  }

  function readVersion() {
    try {
      return readFileSync(versionFile, 'utf8')
    } catch {
      return ''
    }
  }

  function rememberVersion() {
    try {
      replaceFile(versionFile, app.getVersion())
    } catch {
      // A read-only profile must not stop the start.
    }
  }

  return { database, backup, recovery, ready }
}
