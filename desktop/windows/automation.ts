// Runs that look at a page without a person, for development: a screenshot, a script or the load timings.
import { readFile, writeFile } from 'node:fs/promises'
import { setTimeout as wait } from 'node:timers/promises'
import type { BrowserWindow } from 'electron'
import type { Flags } from '../run.ts'

/** Runs in the page. */
const TIMINGS = `(() => {
  const [load] = performance.getEntriesByType('navigation')
  const paint = (name) => Math.round(performance.getEntriesByName(name)[0]?.startTime ?? 0)
  return {
    url: location.pathname + location.search,
    domInteractive: Math.round(load.domInteractive),
    domContentLoaded: Math.round(load.domContentLoadedEventEnd),
    load: Math.round(load.loadEventEnd),
    firstPaint: paint('first-paint'),
    fcp: paint('first-contentful-paint'),
    scripts: performance.getEntriesByType('resource').filter((entry) => entry.initiatorType === 'script').length,
    heapMB: Math.round(performance.memory.usedJSHeapSize / 1048576),
  }
})()`

export interface AutomationOptions {
  flags: Flags
  /** When the window was made, on the clock of `performance`. */
  created: number
  quitNow: () => void | Promise<void>
}

/** Prints what the flags ask of the window's page, and ends the run. */
export function automate(window: BrowserWindow, options: AutomationOptions) {
  const { flags, quitNow } = options
  if (flags.size) setSize(window, flags.size)
  if (flags.shot || flags.eval) {
    printConsole(window, flags.console)
    window.webContents.once('did-finish-load', async () => {
      await wait(flags.shotWait)
      if (flags.eval) await runScript(window, flags.eval)
      if (flags.eval && flags.evalWait) await wait(flags.evalWait)
      if (flags.shot) await takeShot(window, flags.shot)
      await quitNow()
    })
  }
  if (flags.perf) measure(window, options)
}

function setSize(window: BrowserWindow, size: string) {
  const [width, height] = size.split('x').map((part) => Number.parseInt(part, 10))
  window.setContentSize(width || 1440, height || 900)
}

function printConsole(window: BrowserWindow, all: boolean) {
  window.webContents.on('console-message', ({ level, message, sourceId, lineNumber }) => {
    if (!all && level !== 'error') return
    const file = sourceId.split('?', 1)[0]?.split('/').at(-1)
    console.log(`CONSOLE[${level}] ${message} (${file}:${lineNumber})`)
  })
}

async function runScript(window: BrowserWindow, file: string) {
  try {
    const script = await readFile(file, 'utf8')
    // A thrown error loses its message on the way out of the page.
    const { result, error } = await window.webContents.executeJavaScript(`(async () => {
      try {
        return { result: JSON.stringify(await (async () => {${script}
        })()) }
      } catch (reason) {
        return { error: String(reason?.message ?? reason) }
      }
    })()`)
    console.log(error === undefined ? `EVAL ${result}` : `EVAL-ERROR ${error}`)
  } catch (reason) {
    console.log(`EVAL-ERROR ${reason instanceof Error ? reason.message : reason}`)
  }
}

async function takeShot(window: BrowserWindow, file: string) {
  try {
    const image = await window.webContents.capturePage()
    await writeFile(file, image.toPNG())
    console.log(`shot ${file} ${window.webContents.getURL()}`)
  } catch {
    console.log('shot failed')
  }
}

/** A start page may lead on to others: the last one that loads is measured. */
function measure(window: BrowserWindow, { created, quitNow }: AutomationOptions) {
  let timer: NodeJS.Timeout | undefined
  window.webContents.on('did-finish-load', () => {
    const windowToLoadedMs = Math.round(performance.now() - created)
    clearTimeout(timer)
    timer = setTimeout(async () => {
      try {
        const timings = await window.webContents.executeJavaScript(TIMINGS)
        console.log(`PERF ${JSON.stringify({ windowToLoadedMs, ...timings })}`)
      } finally {
        await quitNow()
      }
    }, 900)
  })
}
