// The page that opens in place of the application when this PC's data or its device key cannot be read.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { BrowserWindow, dialog, type IpcMainInvokeEvent, ipcMain } from 'electron'
import { type Confirmation, confirm } from '../ask.ts'
import type { Backup, RestoreSource } from '../backup/backup.ts'
import type { SavedFile } from '../bridge/calls/paper.ts'
import { part, text } from '../bridge/calls/text.ts'
import type { Language } from '../wording.ts'
import { type Action, type ActionData, type Answer, CHANNEL, type Situation } from './act.ts'
import { writeDocument } from './document.ts'

/** "ok": the problem is gone. "restart": something is prepared that the next start does. */
export type RecoveryResult = 'ok' | 'quit' | 'restart'

/**
 * The part of the backups that this page needs: showing the copies, staging one and making it
 * pending.
 */
export type Backups = Pick<Backup, 'list' | 'prepareRestore' | 'confirmRestore'>

export interface RecoveryOptions {
  /** The folder with the built page and its preload script. */
  folder: string
  /** Looks at the data again and reopens the database: "ok", or the reason why it can't be used. */
  dataState: () => string | Promise<string>
  /** Answers nothing while the device key cannot be read. */
  backups?: () => Backups | undefined
  /**
   * The result is awaited but not looked at, so a failure has to be thrown to reach the page.
   */
  replaceKey: () => unknown
  /** Puts the data aside and prepares an empty start. */
  startEmpty: () => unknown
  saveSupportFile: (language: Language, window: BrowserWindow) => Promise<SavedFile>
  note: (line: string) => void
  /** Whether the system uses a dark theme. */
  dark: () => boolean
}

export type Recovery = ReturnType<typeof createRecovery>

/**
 * Keeps at most one window. The variable is filled by open and emptied when the window closes, so
 * the next open starts afresh.
 */
export function createRecovery(options: RecoveryOptions) {
  let shown: { window: BrowserWindow; result: Promise<RecoveryResult> } | undefined

  return {
    /** Answers when the window has closed. There is never a second one. */
    open(reason: string, language: Language): Promise<RecoveryResult> {
      // While the window is open, a second call gets the same promise, and its own reason and
      // language are not used.
      if (!shown) {
        shown = show(options, reason, language)
        // Both "closed" listeners run before anyone waiting for the result goes on, so isOpen
        // already answers false by then.
        shown.window.once('closed', () => {
          shown = undefined
        })
      }
      return shown.result
    },
    isOpen: () => shown !== undefined,
    focus() {
      if (shown?.window.isMinimized()) shown.window.restore()
      shown?.window.focus()
    },
  }
}

const CANCELLED = { cancelled: true } as const
const NOT_DONE = { error: 'storage' }

/**
 * Actions do not answer the caller of open themselves. They set result and close the window, and
 * the "closed" event hands the result over.
 */
function show(options: RecoveryOptions, reason: string, language: Language) {
  const { folder, dataState, backups, replaceKey, startEmpty, saveSupportFile, note } = options
  const dark = options.dark()
  // Stays as it is when the person closes the window without choosing an action.
  let result: RecoveryResult = 'quit'

  // The page has no Node and reaches the shell through its preload script alone. A partition
  // without the prefix "persist:" lives in memory, so its session leaves nothing on the disk.
  const window = new BrowserWindow({
    width: 660,
    height: 720,
    minWidth: 480,
    minHeight: 480,
    show: false,
    title: 'Dorvani',
    backgroundColor: dark ? '#131916' : '#f4f7f6',
    autoHideMenuBar: true,
    webPreferences: {
      preload: join(folder, 'recovery-preload.cjs'),
      partition: 'dorvani-recovery',
      contextIsolation: true,
      sandbox: true,
      nodeIntegration: false,
      spellcheck: false,
    },
  })
  const { webContents } = window
  // Shown once the page has been drawn, so no blank window appears first.
  window.once('ready-to-show', () => window.show())
  webContents.setWindowOpenHandler(() => ({ action: 'deny' }))
  // Stops navigation that starts in the page; loadURL below does not raise this event.
  webContents.on('will-navigate', (event) => event.preventDefault())
  // Electron throws when a channel gets a second handler. That there is one window at a time, and
  // that closing it removes the handler, keeps this from happening.
  ipcMain.handle(CHANNEL, answer)
  const closed = new Promise<RecoveryResult>((resolve) => {
    window.once('closed', () => {
      ipcMain.removeHandler(CHANNEL)
      resolve(result)
    })
  })

  const page = readFileSync(join(folder, 'recovery.html'), 'utf8')
  // The first situation is written into the page itself, so it can show the reason and the copies
  // without asking for them.
  const document = writeDocument(page, { ...situation(reason), language }, dark)
  // Base64 of the UTF-8 bytes carries the Arabic text through the address unchanged. Closing the
  // window during loading can also reject, and that is not noted.
  window.loadURL(`data:text/html;charset=utf-8;base64,${Buffer.from(document).toString('base64')}`).catch((reason) => {
    if (!window.isDestroyed()) note(`recovery: ${reason}`)
  })
  return { window, result: closed }

  async function answer(event: IpcMainInvokeEvent, action: Action, data: unknown): Promise<Answer> {
    // Only the top frame of this window is answered, as its parent is null. If the frame is
    // already gone, the expression gives undefined, which is not null, so that is denied as well.
    if (event.sender !== webContents || event.senderFrame?.parent !== null) return { error: 'denied' }
    try {
      // Awaited here so that a rejected action reaches the catch; the page then gets a plain
      // "storage" and the log gets the message.
      return await act(action, part<ActionData>(data))
    } catch (reason) {
      note(`recovery: ${reason instanceof Error ? reason.message : reason}`)
      return NOT_DONE
    }
  }

  async function act(action: Action, { id, code, en }: ActionData): Promise<Answer> {
    // Nothing but true itself gives English; a missing or odd value gives Arabic.
    const language = en === true ? 'en' : 'ar'
    switch (action) {
      case 'quit':
        return close('quit')
      case 'retry':
        return lookAgain()
      case 'logs':
        return saveSupportFile(language, window)
      case 'newkey':
        if (!(await confirm(NEW_KEY, { language, window }))) return CANCELLED
        await replaceKey()
        // A new key alone does not close the page. The data is looked at again, and if it still
        // cannot be used, the page gets the new reason and the copies now within reach.
        return lookAgain()
      case 'fresh':
        // Both questions need a yes before anything is touched; the first no ends it.
        for (const question of [START_EMPTY, REALLY_EMPTY]) {
          if (!(await confirm(question, { language, window }))) return CANCELLED
        }
        await startEmpty()
        return close('restart')
      case 'restore':
        return restore(language, { id: text(id) })
      case 'file': {
        const file = await chooseFile(language)
        return file ? restore(language, { file, code: text(code) }) : CANCELLED
      }
      default:
        // The type of action does not bind what arrives at run time, so an unknown name ends here
        // and is answered as an error.
        throw new Error('unknown action')
    }
  }

  function close(how: RecoveryResult) {
    // Set before the window closes, because the "closed" listener reads it.
    result = how
    window.close()
    return undefined
  }

  async function lookAgain() {
    const state = await dataState()
    return state === 'ok' ? close('ok') : situation(state)
  }

  /** A new device key can bring the copies within reach. */
  function situation(reason: string): Situation {
    return { reason, copies: copies() }
  }

  function copies() {
    const reached = backups?.()
    try {
      // The page can tell two cases apart: undefined when there are no backups to ask, and an
      // empty list when there are none or listing them failed.
      return reached?.list().map(({ id, at, records, mode, name }) => ({ id, at, records, mode, place: name }))
    } catch (reason) {
      note(`recovery: ${reason}`)
      return []
    }
  }

  async function restore(language: Language, from: RestoreSource): Promise<Answer> {
    const reached = backups?.()
    if (!reached) return NOT_DONE
    if (!(await confirm(RESTORE, { language, window }))) return CANCELLED
    const prepared = await reached.prepareRestore(from)
    // A refusal from staging is passed on as it is: a wrong password gives { error: 'code' }, and
    // the window stays open for another try.
    const answer = prepared.ok ? await reached.confirmRestore() : prepared
    return answer.ok ? close('restart') : { error: answer.error }
  }

  async function chooseFile(language: Language) {
    const { filePaths } = await dialog.showOpenDialog(window, {
      title: language === 'en' ? 'Choose the file' : 'اختيار الملف',
      filters: [{ name: 'Dorvani', extensions: ['dvbackup'] }],
      properties: ['openFile'],
    })
    // Undefined when the dialog was cancelled, as the list is then empty.
    return filePaths[0]
  }
}

/**
 * Each pair has the Arabic text first and the English second.
 */
const NEW_KEY: Confirmation = {
  message: ['إنشاء مفتاح جديد لهذا الجهاز؟', 'Make a new key for this device?'],
  detail: ['يُحفظ ملف المفتاح القديم جانباً.', 'The old key file is kept aside.'],
  button: ['إنشاء مفتاح جديد', 'Make a new key'],
}
const START_EMPTY: Confirmation = {
  message: ['البدء ببيانات فارغة؟', 'Start with empty data?'],
  detail: [
    'لن تظهر سجلات هذا الحاسوب في البرنامج. يُحفظ الملف والنسخ جانباً على هذا الحاسوب، ويبقى ما لم يُرسل ليُرسل بعد تسجيل الدخول.',
    'The records on this PC will not be in the app. The file and the backups are kept aside on this PC; unsent work is kept and sent after signing in.',
  ],
  button: ['بدء ببيانات فارغة', 'Start empty'],
}
/**
 * Has to stand below START_EMPTY, whose button it reads while the module loads.
 */
const REALLY_EMPTY: Confirmation = {
  message: ['هل أنت متأكد؟ الاستعادة من نسخة أفضل عادةً.', 'Sure? Restoring a backup is usually better.'],
  button: START_EMPTY.button,
}
const RESTORE: Confirmation = {
  message: ['استعادة هذه النسخة؟', 'Restore this backup?'],
  detail: [
    'يُحفظ ما على هذا الحاسوب الآن جانباً، ثم يُفتح البرنامج من جديد.',
    'What is on this PC now is kept aside, and the app starts again.',
  ],
  button: ['استعادة', 'Restore'],
}
