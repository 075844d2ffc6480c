// Leaving the offline workplace on this PC: for a forgotten PIN that nobody can bring back, for instance.
import { BrowserWindow } from 'electron'
import { ask, type Question, type Wording } from '../ask.ts'
import type { BackupAnswer } from '../bridge/calls/backup.ts'
import { contract } from '../bridge/contract.ts'
import type { ShellBridge } from '../bridge/shell.ts'
import type { Language } from '../wording.ts'
import type { Offline } from './offline.ts'

interface LeaveOptions {
  offline: Pick<Offline, 'present'>
  language: () => Language
  /** Makes the next start set all data aside. Open pages would write theirs back now. */
  prepare: () => void
  restart: () => void
  note: (line: string) => void
}

/** After it the page has its answer. */
const RESTART_AFTER = 300

/**
 * Two warnings have to be confirmed before anything changes. Then prepare runs, the page gets its
 * answer and the restart follows. Cancelling at either question leaves the data as it was.
 */
export function answerLeaving(bridge: ShellBridge, { offline, language, prepare, restart, note }: LeaveOptions) {
  // Shared by every page on this bridge: while one call waits at a question, a second gets 'busy'
  // instead of another pair of dialogs.
  let isBusy = false

  bridge.answer(contract.offlineLeave, async (page): Promise<BackupAnswer> => {
    if (isBusy) return { ok: false, error: 'busy' }
    isBusy = true
    try {
      if (!offline.present()) return { ok: false, error: 'missing' }
      const window = BrowserWindow.fromWebContents(page) ?? undefined
      for (const { button, ...question } of [LEAVE, LEAVE_NOW]) {
        const buttons = [button, CANCEL]
        const answer = await ask({ language: language(), window, type: 'warning', ...question, buttons })
        // The answer is a position in buttons: 0 is the confirming one, 1 is CANCEL. Returning
        // here means prepare has not run.
        if (answer !== 0) return { ok: false, cancelled: true }
      }
      prepare()
      // The timer is set after prepare, so a prepare that throws ends in 'storage' with no
      // restart. The delay lets the answer below reach the page before the process ends.
      setTimeout(restart, RESTART_AFTER)
      return { ok: true, restarting: true }
    } catch (reason) {
      note(`offline: ${reason instanceof Error ? reason.message : reason}`)
      return { ok: false, error: 'storage' }
    } finally {
      isBusy = false
    }
  })
}

type Asked = Pick<Question, 'message' | 'detail'> & { button: Wording }

const CANCEL: Wording = ['إلغاء', 'Cancel']
const LEAVE: Asked = {
  message: ['مغادرة مكان العمل على هذا الحاسوب؟', 'Leave the workplace on this PC?'],
  detail: [
    'تُحفظ نسخة كاملة على هذا الحاسوب أولاً، ثم يبدأ البرنامج من جديد بلا حساب. ما لم يصل إلى بقية الأجهزة يبقى في هذه النسخة فقط.',
    'A full copy is kept on this PC first, then the app starts again with no account. Anything that has not reached the other devices stays only in that copy.',
  ],
  button: ['متابعة', 'Continue'],
}
const LEAVE_NOW: Asked = {
  message: ['هل تغادر الآن؟', 'Leave now?'],
  detail: [
    'تُزال سجلات مكان العمل من البرنامج على هذا الحاسوب.',
    'The workplace’s records are removed from the app on this PC.',
  ],
  button: ['مغادرة', 'Leave'],
}
