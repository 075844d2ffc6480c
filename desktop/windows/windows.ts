// The application's windows: the main one, and those that its pages open beside it.
import { join } from 'node:path'
import { BrowserWindow, type BrowserWindowConstructorOptions, nativeTheme, screen, shell } from 'electron'
import { contract, inner } from '../bridge/contract.ts'
import type { ShellBridge } from '../bridge/shell.ts'
import { ORIGIN, START_PAGE } from '../origin.ts'
import type { Releases } from '../releases.ts'
import type { Run } from '../run.ts'
import { automate } from './automation.ts'
import { createPageHealth } from './health.ts'
import { ourWindows } from './ours.ts'
import { keepState, readState } from './place.ts'
import { answerWindowRequests } from './requests.ts'
import { type Wiring, wire } from './wire.ts'

export interface WindowsOptions {
  run: Run
  /** The profile folder. */
  profile: string
  /** The script that gives pages the bridge. */
  preload: string
  icon?: string
  bridge: ShellBridge
  crash: { watch(window: BrowserWindow): void }
  releases?: Releases
  /** The system's session ends: no orderly quit will come. */
  sessionEnd: () => void
  /** Ends an automation run. */
  quitNow: () => void | Promise<void>
}

/** Call it when the runtime is ready. From then on it answers what pages ask about windows. */
export function createWindows(options: WindowsOptions) {
  const { run, profile, preload, icon, bridge, crash, releases, sessionEnd, quitNow } = options
  let main: BrowserWindow | undefined

  const wiring: Wiring = {
    settings,
    development: !run.installed,
    openOutside: (url) => shell.openExternal(url),
    watchers: [crash.watch, (window) => window.on('session-end', sessionEnd)],
  }
  if (releases) {
    const health = createPageHealth(releases)
    wiring.watchers.push(health.watch)
    bridge.answer(inner.health, health.report)
    bridge.answer(contract.uiNote, (_sender, detail) => typeof detail === 'string' && releases.note(detail))
  }
  answerWindowRequests(bridge, { development: !run.installed, open })

  function openMain() {
    const created = performance.now()
    const file = join(profile, 'window.json')
    const { w, h, max, ...position } = readState(file, screen.getAllDisplays(), screen.getPrimaryDisplay())
    const place = { width: w, height: h, ...position, minWidth: 900, minHeight: 600 }
    const window = open(`${ORIGIN}/${run.flags.page?.replace(/^\//, '') ?? START_PAGE}`, { ...place, show: false })
    main = window
    if (run.automation) {
      automate(window, { flags: run.flags, created, quitNow })
    } else {
      if (max) window.maximize()
      window.once('ready-to-show', () => window.show())
      keepState(window, file)
    }
    window.on('closed', () => {
      main = undefined
      for (const other of ourWindows()) other.close()
    })
  }

  function open(url: string, place: BrowserWindowConstructorOptions) {
    const window = new BrowserWindow({ ...settings(), ...place })
    wire(window, wiring)
    // A page that leads on to another before it has loaded fails its own load. Other failures show in the window.
    window.loadURL(url).catch(() => {})
    return window
  }

  function settings(): BrowserWindowConstructorOptions {
    return {
      title: 'Dorvani',
      ...(icon && { icon }),
      // The pages' own background, so that nothing flashes before they paint.
      backgroundColor: nativeTheme.shouldUseDarkColors ? '#0c110f' : '#e8edeb',
      autoHideMenuBar: true,
      webPreferences: {
        preload,
        contextIsolation: true,
        sandbox: true,
        nodeIntegration: false,
        spellcheck: false,
        v8CacheOptions: 'bypassHeatCheck',
        backgroundThrottling: true,
      },
    }
  }

  return {
    openMain,
    main: () => main,
    /** Brings the main window to the front, or opens it again when it was closed. */
    showMain() {
      if (!main) return openMain()
      if (main.isMinimized()) main.restore()
      main.show()
      main.focus()
    },
  }
}
