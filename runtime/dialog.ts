/*
 * Offers message, error, open and save dialogs to the shell. Each first asks whether it is alone:
 * then nothing is shown, and the dialog is noted in the log if there is one. Otherwise the message
 * and file dialogs open a window and resolve with its answer, while the error box blocks the whole
 * process until it is read. The language of the texts made here follows the caller's text.
 */
import type {
  FileFilter,
  MessageBoxOptions,
  MessageBoxReturnValue,
  OpenDialogOptions,
  OpenDialogReturnValue,
  SaveDialogOptions,
  SaveDialogReturnValue,
} from 'electron'
import { app } from './app.ts'
import { answerAlone, isAlone, noteDialog } from './dialog/answers.ts'
import { showAndWait } from './dialog/error.ts'
import { chooseFiles, type FileRequest } from './dialog/files.ts'
import { askFiles } from './dialog/files-page.ts'
import { askMessage } from './dialog/message.ts'
import { openDialog } from './dialog/window.ts'
import type { BrowserWindow } from './window.ts'

type Given<Options> = [options: Options] | [parent: BrowserWindow, options: Options]

/** The system's dialogs, as small windows of our own: a browser opens none for the program that drives it. */
export const dialog = {
  async showMessageBox(...given: Given<MessageBoxOptions>): Promise<MessageBoxReturnValue> {
    const [parent, options] = read(given)
    const { type = 'none', title = app.name, message, detail = '', defaultId = 0 } = options
    const arabic = isArabic(message)
    // An empty list counts like a missing one, so there is at least one button and index 0 exists.
    const buttons = options.buttons?.length ? options.buttons : [arabic ? 'حسنًا' : 'OK']
    // A cancelId from the caller wins, even 0, since only null and undefined fall through.
    const cancelId = options.cancelId ?? findCancel(buttons, defaultId)
    const cancelled = { response: cancelId, checkboxChecked: false }
    if (isAlone()) return answerAlone('showMessageBox', options, cancelled)
    const view = { type, message, detail, buttons, defaultId, cancelId }
    const response = await openDialog({ parent, title, arabic, width: 440 }, (ask) => ask(askMessage, view))
    // No response means that the window closed without a choice. Response 0 is a real answer,
    // which || would lose.
    return { ...cancelled, response: response ?? cancelId }
  },

  /** Comes back only when the message was read, like the system's own. */
  showErrorBox(title: string, content: string) {
    console.error(`${title}: ${content}`)
    if (isAlone()) return noteDialog('showErrorBox', { title, message: content })
    const arabic = isArabic(content)
    // The first line becomes the message and the rest its detail: 'Failed\nDisk full\nTry again'
    // gives 'Failed' and 'Disk full\nTry again'.
    const [message = '', ...more] = content.split('\n')
    const buttons = [arabic ? 'حسنًا' : 'OK']
    showAndWait(title, arabic, { type: 'error', message, detail: more.join('\n'), buttons, defaultId: 0, cancelId: 0 })
  },

  async showOpenDialog(...given: Given<OpenDialogOptions>): Promise<OpenDialogReturnValue> {
    const [parent, options] = read(given)
    if (isAlone()) return answerAlone('showOpenDialog', options, { canceled: true, filePaths: [] })
    const properties = options.properties ?? []
    // Asked for both files and folders, the dialog chooses folders.
    const mode = properties.includes('openDirectory') ? 'folder' : 'open'
    const many = properties.includes('multiSelections')
    const hidden = properties.includes('showHiddenFiles')
    const filePaths = await choose(parent, options, { mode, many, hidden })
    return { canceled: !filePaths.length, filePaths }
  },

  async showSaveDialog(...given: Given<SaveDialogOptions>): Promise<SaveDialogReturnValue> {
    const [parent, options] = read(given)
    if (isAlone()) return answerAlone('showSaveDialog', options, { canceled: true, filePath: '' })
    // Even a single path comes as a list. An empty list leaves '', which counts as cancelled.
    const [filePath = ''] = await choose(parent, options, { mode: 'save', many: false, hidden: false })
    return { canceled: !filePath, filePath }
  },
}

/**
 * The number of arguments tells the two forms apart, so a parent must come first and the options
 * last.
 */
const read = <Options>(given: Given<Options>): [parent: BrowserWindow | undefined, options: Options] =>
  given.length === 2 ? given : [undefined, given[0]]

interface FileOptions {
  title?: string
  defaultPath?: string
  filters?: FileFilter[]
}

function choose(
  parent: BrowserWindow | undefined,
  { title, defaultPath = '', filters = [] }: FileOptions,
  how: Pick<FileRequest, 'mode' | 'many' | 'hidden'>,
) {
  // Without a title, the names of the filters decide the language, and with it the default title.
  const arabic = isArabic(title ?? filters.map(({ name }) => name).join())
  const titles = arabic
    ? { open: 'فتح ملف', folder: 'اختيار مجلد', save: 'حفظ باسم' }
    : { open: 'Open a file', folder: 'Choose a folder', save: 'Save as' }
  // chooseFiles does the work and gets a function that shows a view in this window and waits for
  // the reply. A null reply reaches it as undefined.
  return openDialog({ parent, title: title ?? titles[how.mode], arabic, width: 760, height: 520 }, (ask) =>
    chooseFiles({ ...how, arabic, defaultPath, filters }, async (view) => (await ask(askFiles, view)) ?? undefined),
  )
}

/**
 * One character of this Unicode block is enough, so a mixed text counts as Arabic.
 */
const isArabic = (text: string) => /[\u0600-\u06ff]/.test(text)

/** Closing a message never means the main button, unless it is the only one. */
function findCancel(buttons: string[], defaultId: number) {
  // The whole label must match, in upper or lower case: 'No' does, 'No, thanks' doesn't.
  const named = buttons.findIndex((label) => /^(cancel|no)$/i.test(label))
  if (named >= 0) return named
  // ['Delete', 'Keep'] with default 0 gives 1, and with default 1 gives 0. A single button gives
  // 0.
  return defaultId === 0 && buttons.length > 1 ? 1 : 0
}
