// The recovery page in place of a running application, whose data has turned out to be damaged.
import { app } from 'electron'
import { contract } from '../bridge/contract.ts'
import type { ShellBridge } from '../bridge/shell.ts'
import { limiter } from '../crash.ts'
import type { Database } from '../data/database.ts'
import { ourWindows } from '../windows/ours.ts'
import type { Language } from '../wording.ts'
import type { Recovery } from './recovery.ts'

export interface RunningRecoveryOptions {
  recovery: Recovery
  bridge: Pick<ShellBridge, 'answer'>
  database: Pick<Database, 'condemn'>
  /** Looks at the data again and reopens the database: "ok", or the reason why it can't be used. */
  dataState: () => string
  /** Sets how the shell stands with the disk, and tells the pages. */
  storageIs: (kind: 'damaged') => void
  /** Sets it back to "ok" and tells nobody. */
  storageIsOk: () => void
  language: () => Language
  /** Whether the first main window has been made. */
  started: () => boolean
  /** An automation run: nobody could answer the page. */
  automation: boolean
  restart: () => void
  now?: () => number
}

export function createRunningRecovery(options: RunningRecoveryOptions) {
  const { recovery, bridge, database, dataState, storageIs, storageIsOk, language, started, automation } = options
  const mayOpen = limiter(1, 10 * 60_000, options.now)

  bridge.answer(contract.recovery.open, (sender) => {
    if (automation) return false
    const state = dataState()
    if (state === 'ok') sender.reload()
    else void open(state)
    return true
  })

  /** Answers when the application goes on, ends or starts again. */
  async function open(reason: string) {
    if (recovery.isOpen()) return recovery.focus()
    const hidden = ourWindows().filter((window) => window.isVisible())
    for (;;) {
      const result = recovery.open(reason, language())
      // Nobody may go on working on data that can no longer be kept.
      for (const window of hidden) if (!window.isDestroyed()) window.hide()
      const answer = await result
      if (answer === 'restart') return options.restart()
      reason = dataState()
      if (reason === 'ok') break
      if (answer === 'quit') return app.quit()
    }
    storageIsOk()
    for (const window of hidden) if (!window.isDestroyed()) window.show()
    for (const window of ourWindows()) window.webContents.reload()
  }

  return {
    /** The database is damaged: nothing is read or written until it is repaired. */
    damageMet() {
      database.condemn('met while the app runs')
      storageIs('damaged')
      if (!automation && started() && !recovery.isOpen() && mayOpen()) void open('damaged')
    },
  }
}
