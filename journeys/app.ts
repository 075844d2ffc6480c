// Starts the real application for a test: the built shell on the stand-in runtime, in a profile of its own.
import { type ChildProcess, spawn } from 'node:child_process'
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestContext } from 'node:test'
import { setTimeout as sleep } from 'node:timers/promises'
import { type Browser, chromium, type Page } from 'playwright-core'

const root = join(import.meta.dirname, '..')

export interface StartOptions {
  flags?: string[]
  env?: Record<string, string>
  /** The folder of application data to use again; a new one when left out. */
  data?: string
  /** The profile's folder in it. */
  profile?: string
}

export interface Application {
  process: ChildProcess
  /** The application data folder; the profile is `Tavrel` in it. */
  data: string
  profile: string
  output(): string
  /** Resolves with the exit code. */
  ended: Promise<number | null>
  /** Waits for an open window whose address holds the text. */
  page(address?: string): Promise<Page>
  /** Lets go of the pages known so far: a page that crashed can only be seen again through a new connection. */
  lookAgain(): Promise<void>
  /** Ends the application the normal way and removes its data, unless told to keep it. */
  stop(options?: { keep?: boolean }): Promise<void>
}

/** Ends with the test that started it. */
export function startApplication(test: Pick<TestContext, 'after'>, options: StartOptions = {}): Application {
  const { flags = [], env = {}, data = newData() } = options
  const profile = join(data, options.profile ?? 'Tavrel')
  const port = join(profile, 'browser/DevToolsActivePort')
  rmSync(port, { force: true })
  const child = spawn(process.execPath, [join(root, 'runtime/run.ts'), join(root, 'build/desktop/main.js'), ...flags], {
    env: { ...process.env, DORVANI_HEADLESS: '1', DORVANI_DEBUG: '1', XDG_CONFIG_HOME: data, APPDATA: data, ...env },
    stdio: ['ignore', 'pipe', 'pipe'],
  })
  let output = ''
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (text) => (output += text))
  const ended = new Promise<number | null>((resolve) => child.on('exit', resolve))
  let over = false
  void ended.then(() => (over = true))
  let browser: Promise<Browser> | undefined

  async function attach() {
    while (!existsSync(port) || !readFileSync(port, 'utf8').includes('\n')) {
      if (over) throw new Error(`the application ended:\n${output}`)
      await sleep(20)
    }
    return chromium.connectOverCDP(`http://127.0.0.1:${readFileSync(port, 'utf8').split('\n')[0]}`)
  }

  const application: Application = {
    process: child,
    data,
    profile,
    output: () => output,
    ended,
    async page(address = '') {
      browser ??= attach()
      const attached = await browser
      for (;;) {
        const pages = attached.contexts().flatMap((context) => context.pages())
        const found = pages.find((page) => /^https:\/\/app\./.test(page.url()) && page.url().includes(address))
        if (found) {
          await found.waitForLoadState()
          return found
        }
        if (over) throw new Error(`the application ended:\n${output}`)
        await sleep(20)
      }
    },
    async lookAgain() {
      await browser?.then((attached) => attached.close())
      browser = undefined
    },
    async stop({ keep = false } = {}) {
      if (!over) child.kill('SIGTERM')
      await ended
      await browser?.then((attached) => attached.close()).catch(() => {})
      if (!keep) rmSync(data, { recursive: true, force: true })
    },
  }
  test.after(() => application.stop())
  return application
}

export const newData = () => mkdtempSync(join(tmpdir(), 'dorvani-'))
