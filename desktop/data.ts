// This PC's data: the services around the device database, and what must hold before the first window.
import { join } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { app, BrowserWindow, nativeTheme, safeStorage, session } from 'electron'
import { ask, tellError, type Wording } from './ask.ts'
import { contract } from './bridge/contract.ts'
import type { ShellBridge } from './bridge/shell.ts'
import { checkFile } from './data/check-file.ts'
import { clearPages } from './data/clear-pages.ts'
import { createDatabase } from './data/database.ts'
import { createDeviceKey } from './data/device-key.ts'
import { watchDisk } from './data/disk-watch.ts'
import { createJournal } from './data/journal.ts'
import { readPlace } from './data/place.ts'
import { answerDataRequests } from './data/requests.ts'
import { createStorageState } from './data/storage-state.ts'
import { checkData, type DataState } from './data-check.ts'
import { replaceFile } from './files.ts'
import type { ErrorLog } from './log/log.ts'
import { answerLeaving } from './offline/leave.ts'
import { createOffline } from './offline/offline.ts'
import { answerOffline } from './offline/requests.ts'
import { readIssuers } from './offline/support-code.ts'
import { answerClinicPapers } from './papers/clinic.ts'
import { createRecovery } from './recovery/recovery.ts'
import { type Applied, pendingDone, prepareStartOver, startEmpty } from './recovery/restore.ts'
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

const SYNC_EVERY = 2000
const NOT_RESTORED: Wording = [
  'تعذّرت الاستعادة. بقيت البيانات كما كانت.',
  'The restore could not be done. The data is as it was.',
]
const NOT_STARTED_OVER: Wording = [
  'تعذّرت المغادرة. بقيت البيانات كما كانت.',
  'Leaving was not possible. The data is as it was.',
]

/** What is written reaches the disk before the call that wrote it ends; what is lost is told. */
export function openData(options: DataOptions) {
  const { run, profile, bridge, log, note, language, flushPages, restart } = options
  const prepared = options.prepared?.applied ? options.prepared : null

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
    failed: storage.storageIs,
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
      else storage.storageIs(kind === 'disk' ? 'full' : 'unsaved')
    },
    empty: () => prepared?.fresh === true && !putAside,
    expect: () => hadData || putAside,
    log: console.error,
    sealing,
  })
  const dataState = (): DataState => (deviceKey.readable() ? database.reopen() : 'key')
  const saveSupportFile = createSupportFile({
    bridge,
    profile,
    log,
    database,
    mode: () => readPlace(database).mode,
  })
  const recovery = createRecovery({
    folder: import.meta.dirname,
    dataState,
    replaceKey: deviceKey.replace,
    startEmpty() {
      startEmpty({ profile, database, log: note })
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
    note,
  })
  answerOffline(bridge, offline, note)
  answerLeaving(bridge, {
    offline,
    language: language.get,
    prepare: () => prepareStartOver(profile),
    restart,
    note,
  })
  answerClinicPapers(bridge, { profile, database, safe: safeStorage })
  setInterval(database.sync, SYNC_EVERY).unref()

  /** Whether the application can open: false when it ends, or starts again, without a window. */
  async function ready(mark: RunningMark) {
    if (prepared?.clear && !prepared.forget) await clearAfterRestore(prepared)
    mark.begin()
    const state = await checkData({
      look: () => (deviceKey.readable() ? database.state() : 'key'),
      database,
      checkFile,
      // There are no backups yet, so nothing but the file itself can tell whether it is sound.
      mustRead: true,
      damagedLater: running.damageMet,
      sleep,
    })
    // Only a whole reading may find it sound again: damage deep in the file lets it open.
    if (state === 'damaged') database.condemn('found at the start')
    if (state !== 'ok' && !(await recover(state))) return false

    if (prepared?.fresh) database.kv.set([['shell.fresh', new Date().toISOString()]])
    const renewed = deviceKey.renewId((id) => database.kv.set([['tavrel.cloud.device', id]]) !== undefined)
    if (renewed) note('device id: renewed with the key')
    rememberVersion()
    // Unlike `get`, this never raises.
    language.set(database.kv.all()?.['tavrel.lang'] === 'en' ? 'en' : 'ar')
    if (options.prepared?.applied === false && !run.automation) {
      tellError(language.get(), options.prepared.startOver ? NOT_STARTED_OVER : NOT_RESTORED)
    }
    return true
  }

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

  async function clearAfterRestore({ work, back }: { work: boolean; back: string }) {
    try {
      const open = (settings: Electron.BrowserWindowConstructorOptions) => new BrowserWindow(settings)
      await clearPages({ session: session.defaultSession, open, work, back })
      await session.defaultSession.clearCache()
      pendingDone(profile)
    } catch (reason) {
      note(`backup: the browser storage was not cleared: ${reason instanceof Error ? reason.message : reason}`)
    }
  }

  function rememberVersion() {
    try {
      replaceFile(join(profile, 'last-version.txt'), app.getVersion())
    } catch {
      // A read-only profile must not stop the start.
    }
  }

  return { database, recovery, ready }
}
