/*
 * Runs the life of the application behind an interface like that of Electron's `app`. The program
 * sets its paths, switches and listeners first, then `start` launches the browser and announces
 * readiness. An ordinary end goes from `quit` through the closing of the windows to `#finish` and
 * `exit`, and listeners can stop it on the way; `exit` itself asks nobody. `#isQuitting` can be
 * taken back after a refusal, while `#isEnding` is final and keeps late events from starting a
 * second end.
 */
import { spawn } from 'node:child_process'
import { EventEmitter } from 'node:events'
import { mkdirSync, readFileSync } from 'node:fs'
import { homedir, tmpdir } from 'node:os'
import { join } from 'node:path'
import { browser, closeBrowser, debugged, headless, startBrowser } from './browser.ts'
import { isRefused } from './events.ts'
import { createInstanceLock } from './lock.ts'
import { watchPages } from './popups.ts'
import { watchRequests } from './requests.ts'
import { readDisplays } from './screen.ts'
import { BrowserWindow, windowEvents } from './window.ts'

const root = join(import.meta.dirname, '..')
const { name, productName = name, version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'))

class App extends EventEmitter {
  readonly name: string = productName
  /** DORVANI_PACKAGED=1 lets tests see what the installed application does. */
  readonly isPackaged = process.env.DORVANI_PACKAGED === '1'
  /** What node must be given to start the program, before the program's own arguments. */
  program: string[] = []

  readonly #ready = Promise.withResolvers<void>()
  /**
   * Read while `app` is created further down, which works because function declarations are
   * hoisted.
   */
  readonly #paths: Record<string, string> = systemPaths()
  #isReady = false
  #isQuitting = false
  #isEnding = false
  #next: string[] | undefined
  #lock: ReturnType<typeof createInstanceLock> | undefined

  readonly #switches = new Map<string, string | undefined>()
  readonly commandLine = {
    appendSwitch: (name: string, value?: string) => void this.#switches.set(name, value),
    hasSwitch: (name: string) =>
      this.#switches.has(name) || process.argv.some((argument) => argument.split('=', 1)[0] === `--${name}`),
  }

  constructor() {
    super()
    windowEvents.on('all-closed', () => this.#allClosed())
    // A window that stays open cancels the quit. Otherwise `quit` would ignore later calls, and
    // closing the last window much later would still end the application.
    windowEvents.on('refused', () => {
      this.#isQuitting = false
    })
  }

  getName = () => this.name
  getVersion = (): string => version
  getAppPath = () => root
  isReady = () => this.#isReady
  whenReady = () => this.#ready.promise

  getPath(name: string): string {
    // `userData` is worked out at each call until it is set, so it follows a changed `appData`:
    // /home/u/.config and the name Till give /home/u/.config/Till.
    const path = this.#paths[name] ?? (name === 'userData' && join(this.getPath('appData'), this.name))
    if (!path) throw new Error(`Failed to get '${name}' path`)
    return path
  }

  setPath(name: string, path: string) {
    this.#paths[name] = path
  }

  /** Windows groups the windows of a browser under the browser's own name. */
  setAppUserModelId(_id: string) {}

  focus() {
    BrowserWindow.getAllWindows()[0]?.focus()
  }

  requestSingleInstanceLock() {
    const folder = this.getPath('userData')
    mkdirSync(folder, { recursive: true })
    // Repeated calls keep the first lock and its folder, so `userData` must be set before. News of
    // a second start waits until the application is ready.
    this.#lock ??= createInstanceLock(folder, (argv, workingDirectory) => {
      void this.whenReady().then(() => this.emit('second-instance', {}, argv, workingDirectory))
    })
    return this.#lock.take(process.argv, process.cwd())
  }

  /** Called when the program's own module has been read: it has registered its schemes and listeners by then. */
  async start() {
    // The program may have ended itself while its module was read; no browser is started then.
    if (this.#isEnding) return
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => this.quit())
    if (debugged && process.platform !== 'win32') process.on('SIGUSR2', endSession)
    const switches = [...this.#switches].map(([name, value]) =>
      value === undefined ? `--${name}` : `--${name}=${value}`,
    )
    // Not awaited, since this promise settles only when the browser ends. `browser` is already set
    // when the call returns, and the lines below need it. A browser killed by a signal has no code
    // and counts as 1.
    void startBrowser(this.getPath('userData'), switches).then(([code]) => this.#browserEnded(code ?? 1))
    watchPages()
    watchRequests()
    if (!headless) await readDisplays(browser)
    // Set before the event, so that listeners see it; they also run before whatever awaits
    // `whenReady`.
    this.#isReady = true
    this.emit('ready', {})
    this.#ready.resolve()
  }

  /** Starts the program again once this run has ended. */
  relaunch({ args = process.argv.slice(1) }: { args?: string[] } = {}) {
    this.#next = args
  }

  /** Windows and listeners may refuse it. */
  quit() {
    if (this.#isQuitting || this.#isEnding || isRefused(this, 'before-quit')) return
    this.#isQuitting = true
    const windows = BrowserWindow.getAllWindows()
    // With windows open, the quit goes on in `#allClosed` after the last one has gone. Without
    // any, that event would not come.
    if (windows.length) for (const window of windows) window.close()
    else this.#finish()
  }

  exit(code = 0) {
    if (this.#isEnding) return
    this.#isEnding = true
    for (const window of BrowserWindow.getAllWindows()) window.destroy()
    this.emit('quit', {}, code)
    void this.#end(code)
  }

  #allClosed() {
    if (this.#isEnding) return
    if (this.#isQuitting) this.#finish()
    else if (!this.emit('window-all-closed')) this.quit()
  }

  #finish() {
    // A refusal here leaves the application running without windows, ready for another `quit`.
    this.#isQuitting = !isRefused(this, 'will-quit')
    if (this.#isQuitting) this.exit()
  }

  async #end(code: number) {
    // The order matters: the browser lets go of its profile before the lock is released, and the
    // lock is free before the next run asks for it.
    await closeBrowser()
    this.#lock?.release()
    if (this.#next) {
      const command = [...process.execArgv, ...this.program, ...this.#next]
      spawn(process.execPath, command, { detached: true, stdio: 'inherit' }).unref()
    }
    process.exit(code)
  }

  #browserEnded(exitCode: number) {
    // The browser's end is expected once `#end` has closed it.
    if (this.#isEnding) return
    console.error(`The browser that shows the windows has ended with code ${exitCode}.`)
    this.emit('child-process-gone', {}, { type: 'Unknown', name: 'Browser', reason: 'crashed', exitCode })
    this.exit(1)
  }
}

export const app = new App()

/** Lets tests see what the shell does when the person logs off from Windows. */
function endSession() {
  for (const window of BrowserWindow.getAllWindows()) {
    isRefused(window, 'query-session-end', { reasons: ['logoff'] })
    isRefused(window, 'session-end', { reasons: ['logoff'] })
  }
}

function systemPaths(): Record<string, string> {
  const home = homedir()
  // Other platforms find no entry here and go on to XDG_CONFIG_HOME, then ~/.config.
  const appData = {
    win32: process.env.APPDATA,
    darwin: join(home, 'Library', 'Application Support'),
  }[process.platform as string]
  return {
    home,
    appData: appData ?? process.env.XDG_CONFIG_HOME ?? join(home, '.config'),
    temp: tmpdir(),
    desktop: join(home, 'Desktop'),
    documents: join(home, 'Documents'),
    exe: process.execPath,
  }
}
