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
  /** Waits for an open window whose address holds the text; "data:" is the recovery page. */
  page(address?: string): Promise<Page>
  /** Lets go of the pages known so far: a page that crashed can only be seen again through a new connection. */
  lookAgain(): Promise<void>
  /** Waits until the application ends to start again, and goes on with the new run. */
  restarted(): Promise<void>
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
  let isRestarted = false
  void ended.then(() => (over = !isRestarted))
  let browser: Promise<Browser> | undefined
  /** What the browser's port file said, and what it said in the run before. */
  let known = ''
  let outdated = ''

  async function attach() {
    for (;;) {
      const found = existsSync(port) ? readFileSync(port, 'utf8') : ''
      if (found.includes('\n') && found !== outdated) {
        known = found
        return chromium.connectOverCDP(`http://127.0.0.1:${found.split('\n')[0]}`)
      }
      if (over) throw new Error(`the application ended:\n${output}`)
      await sleep(20)
    }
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
        const found = pages.find(
          (page) => /^(https:\/\/app\.|data:text\/html;)/.test(page.url()) && page.url().includes(address),
        )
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
    async restarted() {
      isRestarted = true
      await ended
      over = false
      outdated = known
      browser = undefined
    },
    async stop({ keep = false } = {}) {
      // A run that the application started itself is known by its windows only.
      if (isRestarted && !over) await closeWindows()
      else if (!over) child.kill('SIGTERM')
      await ended
      await browser?.then((attached) => attached.close()).catch(() => {})
      if (!keep) rmSync(data, { recursive: true, force: true, maxRetries: 10 })
    },
  }

  async function closeWindows() {
    over = true
    const attached = await (browser ?? attach())
    for (const page of attached.contexts().flatMap((context) => context.pages())) await page.close()
    while (existsSync(join(profile, 'running.txt'))) await sleep(20)
  }

  test.after(() => application.stop())
  return application
}

export const newData = () => mkdtempSync(join(tmpdir(), 'dorvani-'))
