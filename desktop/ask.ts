// The shell's own message boxes.
import { type BrowserWindow, dialog } from 'electron'
import { type Language, say } from './wording.ts'

export type Wording = readonly [ar: string, en: string]

export interface Question {
  language: Language
  /** The window that the question is about. */
  window?: BrowserWindow
  type?: 'info' | 'question' | 'warning' | 'error'
  message: Wording
  detail?: Wording
  buttons: readonly Wording[]
  /** The button that Enter presses. Left out: the last one. */
  defaultId?: number
  /** The answer when the box is closed. Left out: the last one. */
  cancelId?: number
}

/** A question with one thing to do and a way out. */
export interface Confirmation {
  message: Wording
  detail?: Wording
  button: Wording
}

export const CANCEL: Wording = ['إلغاء', 'Cancel']

/** Whether the person agrees. Enter and Escape both decline. */
export async function confirm({ button, ...question }: Confirmation, where: Pick<Question, 'language' | 'window'>) {
  return (await ask({ ...where, type: 'warning', ...question, buttons: [button, CANCEL] })) === 0
}

/** Answers the place of the chosen button, from 0. */
export async function ask({ language, window, type = 'question', message, detail, buttons, ...ids }: Question) {
  const last = buttons.length - 1
  const box = {
    type,
    title: 'Dorvani',
    message: say(language, ...message),
    detail: detail && say(language, ...detail),
    buttons: buttons.map((button) => say(language, ...button)),
    defaultId: ids.defaultId ?? last,
    cancelId: ids.cancelId ?? last,
    noLink: true,
  }
  // A box that belongs to a hidden window would be hidden with it.
  const shown = window && !window.isDestroyed() && window.isVisible()
  const { response } = await (shown ? dialog.showMessageBox(window, box) : dialog.showMessageBox(box))
  return response
}

/** Says what went wrong, and waits until it was read. Works before the runtime is ready, too. */
export function tellError(language: Language, message: Wording) {
  dialog.showErrorBox('Dorvani', say(language, ...message))
}
