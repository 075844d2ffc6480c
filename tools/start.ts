// Opens the application. Flags after `npm start --` go to the shell.
//
//   npm start                        the application
//   npm start -- --page=lab.html     another page first, for who is signed in
//   npm start -- --shot=/tmp/a.png   a screenshot, then the end
//   npm run web                      the pages in an ordinary browser, without the shell
import { spawn } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { readRun } from '../desktop/run.ts'
import { requireChromium } from '../runtime/chromium.ts'
import { buildPages, buildShell, watchPages } from './build.ts'
import { serveWeb } from './web.ts'

const root = join(import.meta.dirname, '..')
const given = process.argv.slice(2)
const run = readRun(given, false)
const hasDisplay = process.platform !== 'linux' || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY)

if (given.includes('--web')) await web()
else if (!hasDisplay && !run.automation && !process.env.DORVANI_HEADLESS) {
  console.log('This machine has no display, so the pages open in an ordinary browser, without the desktop application.')
  await web()
} else await desktop()

async function web() {
  await buildPages('app')
  await watchPages()
  const address = await serveWeb(join(root, 'build/app'))
  console.log(`The sample workplaces are at ${address}index.html (Ctrl+C ends it)`)
}

async function desktop() {
  await Promise.all([buildShell(), buildPages('app'), run.flags.staged && buildPages('staged')])
  const electron = electronProgram()
  console.log(electron ? 'Running on Electron' : 'Running on Node and Chromium (Electron is not installed)')
  const [program, ...first] = electron
    ? [electron, root]
    : [process.execPath, join(root, 'runtime/run.ts'), join(root, 'build/desktop/main.js')]
  const environment = electron ? process.env : { ...process.env, DORVANI_BROWSER: chromium() }
  const shell = spawn(program, [...first, ...given], { stdio: 'inherit', env: environment })
  if (run.flags.live) await watchPages()
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    // Windows tells the shell itself of Ctrl+C; `kill` would end it there at once.
    process.on(signal, () => process.platform !== 'win32' && shell.kill(signal))
  }
  shell.on('exit', (code) => process.exit(code ?? 1))
}

/** Electron's own program, when `npm run electron` has fetched it. */
function electronProgram() {
  const folder = join(root, 'node_modules/electron')
  const named = join(folder, 'path.txt')
  const program = existsSync(named) && join(folder, 'dist', readFileSync(named, 'utf8').trim())
  return program && existsSync(program) ? program : undefined
}

function chromium() {
  try {
    return requireChromium()
  } catch (reason) {
    console.error(reason instanceof Error ? reason.message : reason)
    process.exit(1)
  }
}
