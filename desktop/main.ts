// The shell: the one process that owns the profile, the data and the windows.
// This file is its start and its end, in order; each service stands in a file of its own.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { app, BrowserWindow, ipcMain, Menu, protocol, session } from 'electron'
import { ask, tellError } from './ask.ts'
import { contract, inner } from './bridge/contract.ts'
import { createBridge } from './bridge/shell.ts'
import { clearStaleCaches, pageFilesIdentity } from './caches.ts'
import { createCrashGuard } from './crash.ts'
import { openData } from './data.ts'
import { reloadOnSave } from './live.ts'
import { createErrorLog } from './log/log.ts'
import { createClinical } from './pages/clinical.ts'
import { type Configuration, connections, readCloud, readLiveConfiguration } from './pages/cloud.ts'
import { createPageServer } from './pages/server.ts'
import { guardSession } from './pages/session.ts'
import { answerPdf } from './papers/pdf.ts'
import { answerPrinting } from './printing/printing.ts'
import { type Applied, applyPending } from './recovery/restore.ts'
import { hasRefusedSwitch, profileFolder, readRun } from './run.ts'
import { createRunningMark } from './running.ts'
import { ourWindows } from './windows/ours.ts'
import { createWindows } from './windows/windows.ts'
import type { Language } from './wording.ts'

const here = import.meta.dirname
const run = readRun(process.argv, app.isPackaged)
const profile = profileFolder(app.getPath('appData'), run.flags)
app.setPath('userData', profile)
const staged = run.installed || run.flags.staged
const pageFiles = join(here, staged ? '../staged' : '../app')

/** The language of the shell's own messages. */
let language: Language = 'ar'
/** Whether the first main window has been made. */
let up = false
let windows: ReturnType<typeof createWindows> | undefined
let data: ReturnType<typeof openData> | undefined
/** What the last run prepared: a restore, or a start with nothing. */
let prepared: Applied | null = null

const log = createErrorLog({
  folder: () => join(profile, 'logs'),
  words: () => JSON.parse(readFileSync(join(here, 'words.json'), 'utf8')),
  programFiles: () => readdirSync(here),
})
log.console()

const running = createRunningMark(profile)
const crash = createCrashGuard({
  app,
  ask,
  tellError,
  log: log.write,
  lang: () => language,
  quiet: run.automation,
  started: () => up,
  restart: relaunch,
  after: () => {
    // A failure this early finds no pages, and no session to flush.
    if (!data) return
    data.database.settle()
    flushPages()
  },
})

protocol.registerSchemesAsPrivileged([
  {
    scheme: 'tavrel',
    privileges: {
      standard: true,
      secure: true,
      supportFetchAPI: true,
      corsEnabled: true,
      codeCache: true,
      stream: true,
    },
  },
])

const configuration = liveConfiguration()
if (run.installed && hasRefusedSwitch(process.argv)) app.exit(0)
else if (configuration && 'refused' in configuration) {
  console.log(`RUN-ERROR cloud.config.json: ${configuration.refused}`)
  app.exit(2)
} else if (app.requestSingleInstanceLock()) {
  prepared = applyPending(profile, note)
  crash.guardStart(app.whenReady().then(() => start(configuration)))
} else if (run.automation || run.flags.profile) {
  console.log('RUN-ERROR this profile is already running')
  app.exit(3)
} else app.quit()

async function start(configuration?: Configuration) {
  const cloud = readCloud(pageFiles, configuration)
  const serve = createPageServer({
    root: pageFiles,
    immutable: run.installed,
    configuration,
    connect: connections(cloud, run.installed),
    clinical: createClinical({ installed: run.installed }),
  })
  protocol.handle('tavrel', serve)
  if (run.installed) Menu.setApplicationMenu(null)
  if (process.platform === 'win32') app.setAppUserModelId('app.tavrel.desktop')
  const { cutOff } = guardSession(session.defaultSession, { cloud, offline: run.flags.offline })

  const bridge = createBridge([contract, inner], {
    ipc: ipcMain,
    pages: () => ourWindows().map((window) => window.webContents),
    failed: (channel, reason) => log.write('shell', new Error(`${channel}: ${reason}`, { cause: reason })),
  })
  bridge.answer(contract.dev, () => !run.installed)
  if (cutOff && !run.installed) bridge.answer(contract.testOffline, (_page, on) => cutOff(on === true))
  answerPrinting(bridge, {
    profile,
    open: (settings) => new BrowserWindow(settings),
    language: () => language,
    note,
  })

  data = openData({
    run,
    profile,
    prepared,
    bridge,
    log,
    note,
    language: { get: () => language, set: (chosen) => (language = chosen) },
    started: () => up,
    window: () => windows?.main(),
    flushPages,
    restart() {
      data?.backup.stop()
      relaunch()
    },
  })
  if (run.flags.live && !run.flags.noReload) reloadOnSave(pageFiles)
  answerPdf(bridge, { folder: app.getPath('temp'), note })
  windows = createWindows({
    run,
    profile,
    preload: join(here, 'preload.cjs'),
    bridge,
    crash,
    sessionEnd,
    quitNow,
  })

  try {
    await clearStaleCaches(profile, pageFilesIdentity(app.getVersion(), pageFiles), session.defaultSession)
  } catch (reason) {
    note(`the caches were not cleared: ${reason}`)
  }
  if (!(await data.ready(running))) return
  windows.openMain()
  up = true
  if (!run.automation) data.backup.start()
}

app.on('second-instance', () => {
  // The windows behind an open recovery page stay hidden.
  if (up && !data?.recovery.isOpen()) windows?.showMain()
  else data?.recovery.focus()
})

// Before the first window, whatever else was open decides how the start goes on.
app.on('window-all-closed', () => {
  if (up) app.quit()
})

// The pages are closed by now: nothing they write comes after this.
app.on('will-quit', () => orderly(copyAtQuit, endRun))

/** The end of an automation run. */
function quitNow() {
  orderly(endRun)
  app.exit(0)
}

let sessionEnded = false

/** The system is logging off or shutting down: the normal end will not come. */
function sessionEnd() {
  if (sessionEnded) return
  sessionEnded = true
  orderly(flushPages, endRun)
}

function copyAtQuit() {
  if (up && !run.automation) data?.backup.atQuit()
}

function endRun() {
  // A database that could not be closed, or a run that never showed its window, keeps the mark of an unclean end.
  const closed = data?.database.close() ?? true
  if (up && closed) running.end()
}

/** Runs every step, also when one before it fails. */
function orderly(...steps: (() => void)[]) {
  for (const step of steps) {
    try {
      step()
    } catch (reason) {
      log.write('shell', reason)
    }
  }
}

/** A line of the shell's own in the error log. */
function note(line: string) {
  log.write('note', line)
  if (!run.installed) console.log(`[shell] ${line}`)
}

function flushPages() {
  session.defaultSession.flushStorageData()
}

function relaunch() {
  app.relaunch()
  app.quit()
}

/** With --live the pages talk to the cloud that a file beside the shell names. */
function liveConfiguration() {
  return run.flags.live && !run.flags.staged ? readLiveConfiguration(join(here, 'cloud.config.json')) : undefined
}
