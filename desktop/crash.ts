// What happens when the shell, a page or another process of the runtime fails.
import type { App, BrowserWindow } from 'electron'
import type { ask, tellError } from './ask.ts'
import type { Language } from './wording.ts'

export interface CrashOptions {
  app: Pick<App, 'on' | 'quit' | 'exit'>
  ask: typeof ask
  tellError: typeof tellError
  log: (kind: string, what: unknown) => void
  lang: () => Language
  /** No dialogs. */
  quiet: boolean
  /** Whether the first window has been made. */
  started: () => boolean
  /** Starts the whole application again. */
  restart: () => void
  /** Brings the data to a sound state after interrupted work. */
  after: () => void
  process?: Pick<NodeJS.Process, 'on'>
}

const RELOAD_AFTER = 500
const HUNG_AFTER = 15_000

const RESTART = ['إعادة التشغيل', 'Restart'] as const

export function createCrashGuard(options: CrashOptions) {
  const { app, ask, tellError, log, lang, quiet, started, restart, after } = options
  const mayFail = limiter(10, 60_000)
  let askingRestart = false

  const node = options.process ?? process
  node.on('uncaughtException', failed)
  node.on('unhandledRejection', (reason) => {
    log('promise', reason instanceof Error ? reason : new Error(String(reason)))
  })
  app.on('child-process-gone', (_event, { type, name, reason, exitCode }) => {
    if (reason !== 'clean-exit') log('process', [type, name, reason, exitCode].filter((word) => word != null).join(' '))
  })

  function failed(reason: unknown) {
    log('shell', reason)
    try {
      after()
    } catch (reason) {
      log('shell', reason)
    }
    if (!started()) endStart()
    else if (!mayFail() && !askingRestart && !quiet) askRestart()
  }

  function endStart() {
    try {
      if (quiet) return
      tellError(lang(), [
        'تعذّر تشغيل البرنامج. أعد فتحه، وإن تكرّر فراسل الدعم.',
        'The app could not start. Open it again; if it happens again, contact support.',
      ])
    } finally {
      app.exit(1)
    }
  }

  async function askRestart() {
    askingRestart = true
    try {
      const answer = await ask({
        language: lang(),
        type: 'error',
        message: ['حدثت أخطاء متكررة في البرنامج.', 'The app keeps running into errors.'],
        buttons: [RESTART, ['متابعة', 'Continue']],
        defaultId: 0,
      })
      if (answer === 0) restart()
    } finally {
      askingRestart = false
    }
  }

  /** Brings a window's page back when it ends, and asks about it when it hangs. */
  function watch(window: BrowserWindow) {
    const mayEnd = limiter(3, 120_000)
    let hung = false
    let askingReload = false
    /** The person chose to end the page. */
    let forced = false
    let patience: NodeJS.Timeout | undefined

    window.webContents.on('render-process-gone', (_event, { reason, exitCode }) => {
      if (reason === 'clean-exit' || window.isDestroyed()) return
      log('page', `ended: ${reason} ${exitCode}`)
      recover()
      if (forced || mayEnd()) {
        setTimeout(() => window.isDestroyed() || window.webContents.reload(), RELOAD_AFTER)
      } else if (!quiet) {
        askAfterEnds(window)
      }
      forced = false
    })
    window.on('unresponsive', () => {
      log('page', 'not responding')
      hung = true
      if (!quiet && !askingReload) wait()
    })
    window.on('responsive', recover)
    window.on('closed', recover)

    function recover() {
      hung = false
      clearTimeout(patience)
    }

    function wait() {
      clearTimeout(patience)
      patience = setTimeout(askReload, HUNG_AFTER)
    }

    async function askReload() {
      askingReload = true
      try {
        const answer = await ask({
          language: lang(),
          window,
          type: 'warning',
          message: ['الشاشة لا تستجيب.', 'The screen is not responding.'],
          detail: [
            'إعادة التحميل تُفقد ما لم يُحفظ في هذه الشاشة.',
            'Reloading loses what was not saved on this screen.',
          ],
          buttons: [
            ['انتظار', 'Wait'],
            ['إعادة التحميل', 'Reload'],
          ],
          defaultId: 0,
          cancelId: 0,
        })
        if (window.isDestroyed()) return
        if (answer === 1) {
          forced = true
          window.webContents.forcefullyCrashRenderer()
        } else if (hung) {
          wait() // The runtime reports a hang only once.
        }
      } finally {
        askingReload = false
      }
    }
  }

  async function askAfterEnds(window: BrowserWindow) {
    const answer = await ask({
      language: lang(),
      window,
      type: 'error',
      message: ['توقفت الشاشة أكثر من مرة.', 'The screen stopped more than once.'],
      detail: ['ما حُفظ موجود على هذا الحاسوب. أعد تشغيل البرنامج.', 'What was saved is on this PC. Restart the app.'],
      buttons: [RESTART, ['إغلاق', 'Close']],
      defaultId: 0,
    })
    if (answer === 0) restart()
    else app.quit()
  }

  return {
    watch,
    limiter,
    /** A start that fails in a later step ends the process as well, which would else live on without a window. */
    guardStart(start: Promise<unknown>) {
      start.catch(failed)
    },
  }
}

/** Lets at most so many events pass within so many milliseconds. */
export function limiter(most: number, within: number, now: () => number = Date.now) {
  let passed: number[] = []
  return () => {
    const time = now()
    // Times in the future are from before the clock was set back.
    passed = passed.filter((past) => past <= time && time - past <= within)
    if (passed.length >= most) return false
    passed.push(time)
    return true
  }
}
