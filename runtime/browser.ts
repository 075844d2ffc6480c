// The one browser process that shows all windows.
import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import type { Readable, Writable } from 'node:stream'
import { knownSchemes } from './addresses.ts'
import { type Cdp, connect } from './cdp.ts'
import { requireChromium } from './chromium.ts'
import { makeProfile } from './profile.ts'
import { screenSwitch } from './screen.ts'

/** Whether the windows stay invisible: there is no screen, or DORVANI_HEADLESS=1 asks for it. */
export const headless = process.env.DORVANI_HEADLESS === '1' || (process.platform === 'linux' && !process.env.DISPLAY)

/** Lets tests attach to the browser beside the runtime; its port stands in DevToolsActivePort of its profile. */
export const debugged = process.env.DORVANI_DEBUG === '1'

/** Where a window waits until it is shown. */
export const OFF_SCREEN = -30_000

/** Milliseconds that the browser has for its own end. */
const PATIENCE = 5000

/** The browser's own end of the protocol, and that of one of its pages. Only there once the app is ready. */
export let browser: Cdp
export let pageOf: (sessionId: string) => Cdp

let child: ChildProcess
let program = ''
let profileSwitch = ''

/** Starts the browser on a profile in this folder. It takes commands at once. */
export function startBrowser(userData: string, switches: string[]) {
  const profile = join(userData, 'browser')
  makeProfile(profile)
  program = requireChromium()
  profileSwitch = `--user-data-dir=${profile}`
  child = spawn(
    program,
    [profileSwitch, '--no-startup-window', '--remote-debugging-pipe', ...ownSwitches(), ...switches],
    {
      stdio: ['ignore', 'ignore', 'ignore', 'pipe', 'pipe'],
      // Ctrl+C in a terminal is for the shell, which closes the browser in its own order.
      detached: process.platform !== 'win32',
    },
  )
  const ends = connect(child.stdio[3] as Writable, child.stdio[4] as Readable)
  browser = ends.browser
  pageOf = ends.page
  return once(child, 'exit') as Promise<[code: number | null, signal: string | null]>
}

/** Opens a window without a browser's tabs and address bar, which only a further start of the browser can. */
export function openAppWindow(url: string) {
  spawn(program, [profileSwitch, ...sandboxSwitches(), `--app=${url}`], { stdio: 'ignore' })
}

/** Closes the browser, which writes what it still holds to the disk. */
export async function closeBrowser() {
  if (!child || child.exitCode !== null || child.signalCode !== null) return
  const ended = once(child, 'exit')
  browser.tell('Browser.close')
  const timer = setTimeout(() => child.kill('SIGKILL'), PATIENCE)
  await ended
  clearTimeout(timer)
}

function ownSwitches() {
  const unknownHosts = [...knownSchemes].map((scheme) => `MAP *.${scheme} ~NOTFOUND`)
  return [
    ...sandboxSwitches(),
    '--no-first-run',
    '--no-default-browser-check',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-default-apps',
    '--disable-sync',
    '--disable-quic',
    '--disable-popup-blocking',
    '--password-store=basic',
    '--use-mock-keychain',
    // Page storage reaches the disk within a second, not five.
    '--enable-aggressive-domstorage-flushing',
    `--disable-features=${UNWANTED.join()}`,
    `--host-resolver-rules=${unknownHosts.join(', ')}`,
    ...(headless
      ? ['--headless=new', '--disable-gpu', screenSwitch()]
      : // In this mode the browser takes no keys for itself, such as Ctrl+T.
        ['--force-app-mode', `--window-position=${OFF_SCREEN},${OFF_SCREEN}`]),
    ...(debugged ? ['--remote-debugging-port=0'] : []),
  ]
}

/** What a browser has beyond Electron, or what would be in our way. */
const UNWANTED = [
  'BackForwardCache',
  'LocalNetworkAccessChecks',
  'MediaRouter',
  'OptimizationHints',
  // Cuts a page off from us before its last event.
  'RenderDocument',
  'SpareRendererForSitePerProcess',
  'WebUIOmniboxAimPopup',
  'WebUIOmniboxPopup',
]

/** The browser's sandbox refuses to work for root. The other switch keeps the browser from warning about this one. */
export function sandboxSwitches() {
  return process.getuid?.() === 0 ? ['--no-sandbox', '--test-type'] : []
}
