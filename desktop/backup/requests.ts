// What pages ask of the backups. The shell decides who may, chooses every path in the system's own dialogs, and asks
// the person before anything is replaced or removed.
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { app, BrowserWindow, dialog, shell, type WebContents } from 'electron'
import { ask, CANCEL, type Confirmation, confirm, type Wording } from '../ask.ts'
import type { BackupAnswer } from '../bridge/calls/backup.ts'
import { part, text } from '../bridge/calls/text.ts'
import { contract } from '../bridge/contract.ts'
import type { ShellBridge } from '../bridge/shell.ts'
import { messageOf } from '../data/faults.ts'
import type { DataPlace } from '../data/place.ts'
import type { Offline } from '../offline/offline.ts'
import { type Language, say, sayTime } from '../wording.ts'
import type { Backup } from './backup.ts'
import { EXT } from './container.ts'
import type { Copy } from './copy.ts'
import { refuse } from './faults.ts'
import { offered } from './offered.rules.ts'

/**
 * `place` and `language` are functions, so each request sees the value of its own moment.
 */
interface BackupRequestOptions {
  backup: Backup
  place: () => DataPlace
  offline: Pick<Offline, 'present' | 'handle'>
  language: () => Language
  restart: () => void
  note: (line: string) => void
}

/** By then the page has its answer. */
const RESTART_AFTER = 300
/**
 * Has no `error`, unlike a refusal, so a page can tell that the person only changed their mind.
 */
const CANCELLED = { ok: false, cancelled: true }

/**
 * Every request but the status runs through `alone`. Most also go through `forManager`; the
 * restores don't, because a PC without a workplace has nobody with that right and must still be
 * able to restore.
 */
export function answerBackup(bridge: Pick<ShellBridge, 'answer'>, options: BackupRequestOptions) {
  const { backup, place, offline, restart, note } = options
  const calls = contract.backup
  let isBusy = false

  /** One action at a time, the leave included. */
  async function alone(act: () => Promise<BackupAnswer>): Promise<BackupAnswer> {
    // A second request is refused, not queued, also while the first one only has a dialog open.
    if (isBusy) return refuse('busy')
    isBusy = true
    // A rejection becomes an answer here, so the flag below is released after a failure too.
    const answer = await act().catch((reason) => {
      note(`backup: ${messageOf(reason)}`)
      return refuse('storage')
    })
    // Nothing may undo what is prepared for the next start.
    isBusy = 'restarting' in answer
    return answer
  }

  // The right is looked up when the action begins. While another action runs, the answer is `busy`
  // whoever asks.
  const forManager = (act: () => Promise<BackupAnswer>) => alone(async () => (place().may ? act() : refuse('denied')))

  // Outside `alone`, so a page can follow the state while an action runs.
  bridge.answer(calls.status, () => {
    const { mode, may } = place()
    if (mode) return may ? { ...backup.status() } : refuse('denied')
    // Without a workplace the page still gets the copies, from which it can restore. The password,
    // the second folder and the fault are blanked.
    const { list, last } = backup.status()
    const nothing = { code: false, folder: null, error: '', busy: false }
    return { ok: true, on: true, auto: true, mode, list, last, ...nothing }
  })
  bridge.answer(calls.now, () =>
    forManager(async () => {
      const made = await backup.run('manual')
      // Awaited, so other actions stay refused until the second copy is done too. What it resolves
      // to doesn't change the answer, which is about the copy just made.
      if (made.ok) await backup.toFolder(true)
      return { ...made }
    }),
  )
  bridge.answer(calls.newCode, () => forManager(async () => ({ ok: true, code: backup.newCode() })))
  bridge.answer(calls.setCode, (page, code, old, how) =>
    forManager(async () => {
      // Only an exact `true` counts. Since it skips the check of the old password, the person has
      // to agree in the shell's own dialog first.
      const lost = part<{ lost: boolean }>(how).lost === true
      if (lost && !(await isSure(page, CHANGE_CODE))) return CANCELLED
      const answer = await backup.setCode(text(code), typeof old === 'string' ? old : null, { lost })
      // The files there open only with the password before, which may be forgotten.
      if (answer.ok) copyToFolder()
      return answer
    }),
  )
  // A page can clear the folder or ask for the dialog, but can't name a path.
  bridge.answer(calls.folder, (page, wish) =>
    forManager(async () => (wish === 'clear' ? { ...(await backup.setFolder(null)) } : chooseFolder(page))),
  )
  bridge.answer(calls.openFolder, (_page, which) =>
    forManager(async () => {
      // Falls back to the first folder when no second one is set.
      const second = which === 'second' ? backup.status().folder?.path : undefined
      // Before the first copy it isn't there yet.
      mkdirSync(backup.folderPath(), { recursive: true })
      // `openPath` resolves to an error text, which is empty on success.
      return { ok: (await shell.openPath(second ?? backup.folderPath())) === '' }
    }),
  )
  bridge.answer(calls.export, (page, password) => forManager(() => exportFile(page, text(password))))
  // A page may send the id alone, or an object with the id and a password.
  bridge.answer(calls.restore, (page, copy) => {
    const { id, code } = part<{ id: string; code: string }>(copy)
    return alone(() => restore(page, { id: typeof copy === 'string' ? copy : text(id), code: text(code) }))
  })
  // The empty id leads `restore` to a file, or to the question of where from when there is no
  // workplace.
  bridge.answer(calls.restoreFile, (page, code) => alone(() => restore(page, { id: '', code: text(code) })))
  bridge.answer(contract.offlineLeave, (page) => alone(() => leave(page)))

  // Without a window for the page, `window` is undefined and the dialogs open without a parent.
  const around = (page: WebContents) => ({
    language: options.language(),
    window: BrowserWindow.fromWebContents(page) ?? undefined,
  })
  const isSure = (page: WebContents, asked: Confirmation) => confirm(asked, around(page))

  async function chooseFolder(page: WebContents) {
    // Files in the second folder open with the recovery password, so there has to be one before a
    // folder is chosen.
    if (!backup.hasCode()) return refuse('code')
    const [path] = await chooseFiles(page, {
      title: ['مجلد النسخة الثانية (فلاشة أو قرص آخر)', 'Folder for the second copy (USB or another disk)'],
      properties: ['openDirectory', 'createDirectory'],
    })
    if (!path) return CANCELLED
    const answer = await backup.setFolder(path)
    if (answer.ok) copyToFolder()
    return { ...answer }
  }

  // Nobody waits for this, and it runs on after `alone` has let go. Its rejection therefore has to
  // be caught here.
  const copyToFolder = () => void backup.toFolder(true).catch((reason) => note(`backup: ${messageOf(reason)}`))

  async function exportFile(page: WebContents, password: string) {
    // An empty password stands for the kept one, so one of the two must exist.
    if (!password && !backup.hasCode()) return refuse('code')
    const { language, window } = around(page)
    // Swedish writes 2026-11-09.
    const day = new Date().toLocaleDateString('sv-SE')
    const question = {
      title: say(language, 'حفظ نسخة احتياطية', 'Save a backup'),
      defaultPath: join(app.getPath('documents'), `Dorvani-${day}.${EXT}`),
      filters: [{ name: 'Dorvani', extensions: [EXT] }],
    }
    const { canceled, filePath } = await (window
      ? dialog.showSaveDialog(window, question)
      : dialog.showSaveDialog(question))
    return canceled || !filePath ? CANCELLED : { ...(await backup.exportTo(filePath, password)) }
  }

  // Settles the source first, then asks, prepares, asks about what the preparation found, and
  // confirms. A preparation that is not confirmed has to be cancelled, which a "no" to a later
  // question does.
  async function restore(page: WebContents, asked: { id: string; code: string }): Promise<BackupAnswer> {
    const here = place()
    if (here.mode && !here.may) return refuse('denied')
    // An id means a kept copy, "" means a file, and undefined means the person cancelled. The
    // tests below have to keep the last two apart, though both are falsy.
    const id = asked.id || (here.mode ? '' : await chooseCopy(page))
    if (id === undefined) return CANCELLED
    const refusal = id ? await checkCopy(page, id) : undefined
    if (refusal) return refusal
    const file = id ? '' : await chooseBackupFile(page)
    if (file === undefined) return CANCELLED
    // A file needs its password from the page; a kept copy goes on without one.
    if (!id && !asked.code) return refuse('code')
    if (!(await isSure(page, RESTORE))) return CANCELLED

    // Only the prepared backup tells which workplace and PC it comes from, so the questions about
    // these can't be asked earlier.
    const found = await backup.prepareRestore(id ? { id } : { file, code: asked.code })
    if (!found.ok) return found
    const questions: Confirmation[] = []
    // From offline w1, both offline w2 and cloud w1 are other places.
    const isOther = found.mode !== here.mode || (here.mode && found.wp !== here.wp)
    // For a kept copy `checkCopy` has already turned other places away, and without a present
    // workplace there is none to leave.
    if (!id && here.mode && isOther) questions.push(otherFile(found, here))
    if (!found.sameDevice) questions.push(OTHER_PC)
    // A file of another workplace from another PC asks twice, and the first "no" ends it.
    for (const question of questions) {
      if (await isSure(page, question)) continue
      backup.cancelRestore()
      return CANCELLED
    }
    const confirmed = await backup.confirmRestore()
    if (!confirmed.ok) return confirmed
    // The answer below has `restarting`, so `alone` goes on refusing during this delay.
    setTimeout(restart, RESTART_AFTER)
    return { ok: true, restarting: true, at: found.at }
  }

  /** On a PC without an account: the id of a kept copy, "" for a file, nothing when the person thinks better of it. */
  async function chooseCopy(page: WebContents) {
    const copies = offered(backup.list(), ({ wp }) => wp)
    // With nothing to offer the question is skipped, and the file dialog comes next.
    if (!copies.length) return ''
    const chosen = await ask({
      ...around(page),
      message: ['من أين تستعيد؟', 'Restore from where?'],
      detail: ['النسخة تُفتح برمزها السري (PIN) كما كانت.', 'A copy opens with its own PIN, as before.'],
      buttons: [['ملف أو فلاشة', 'A file or USB'], ...copies.map(sayCopy), CANCEL],
      defaultId: 0,
    })
    // Button 0 is the file and the copies follow. With two copies, button 2 gives `copies[1]`, and
    // button 3, the cancel, gives `copies[2]`, which is undefined and reads as cancelled.
    return chosen === 0 ? '' : copies[chosen - 1]?.id
  }

  /** Why a copy can't be restored here, now. */
  async function checkCopy(page: WebContents, id: string): Promise<BackupAnswer | undefined> {
    const copy = backup.about(id)
    if (!copy) return refuse('missing')
    const here = place()
    // Without a workplace, a cloud copy is refused and an offline one needs a yes. A copy whose
    // own mode is empty passes without a question.
    if (!here.mode) {
      if (copy.mode === 'cloud') return refuse('other')
      return copy.mode && !(await isSure(page, comeBack(copy, hasMoved(copy)))) ? CANCELLED : undefined
    }
    // A cloud copy has to be of the same person too: one that u1 made in w1 is refused to u2,
    // while an offline copy of w1 passes for both.
    const isHere = copy.mode === here.mode && copy.wp === here.wp && (here.mode === 'offline' || copy.who === here.who)
    if (isHere) return undefined
    // Only explains, with OK as its one button; whatever is pressed, the page gets the refusal.
    await ask({ ...around(page), type: 'warning', ...otherCopy(copy, here), buttons: [['حسناً', 'OK']] })
    return refuse('other')
  }

  // A handoff counts only when it names this copy's workplace; it changes the warning in
  // `comeBack`, not whether the copy may be restored.
  function hasMoved({ wp }: Copy) {
    const handoff = offline.handle('handoff')
    return handoff !== null && 'place' in handoff && handoff.place === wp
  }

  // A cancelled dialog gives an empty list, whose first entry is undefined; `restore` takes that
  // as cancelled.
  const chooseBackupFile = async (page: WebContents) =>
    (
      await chooseFiles(page, {
        title: ['اختيار ملف النسخة الاحتياطية', 'Choose the backup file'],
        filters: [{ name: 'Dorvani', extensions: [EXT] }],
        properties: ['openFile'],
      })
    )[0]

  async function chooseFiles(
    page: WebContents,
    { title, ...question }: Omit<Electron.OpenDialogOptions, 'title'> & { title: Wording },
  ) {
    const { language, window } = around(page)
    const asked = { ...question, title: say(language, ...title) }
    const { canceled, filePaths } = await (window ? dialog.showOpenDialog(window, asked) : dialog.showOpenDialog(asked))
    return canceled ? [] : filePaths
  }

  // Asks before the copy and again after it. A "no" to the second question keeps the new copy and
  // leaves the records where they are.
  async function leave(page: WebContents): Promise<BackupAnswer> {
    if (!offline.present()) return refuse('missing')
    if (!(await isSure(page, LEAVE))) return CANCELLED
    // Without a whole copy nothing is put aside: its refusal goes to the page and the leave ends
    // here.
    const copy = await backup.run('before')
    if (!copy.ok) return copy
    if (!(await isSure(page, LEAVE_NOW))) return CANCELLED
    // The records go at the next start: a page that is open now would write its day back.
    backup.putAside()
    setTimeout(restart, RESTART_AFTER)
    return { ok: true, restarting: true }
  }
}

/**
 * The part that a present place, a kept copy and a prepared file have in common, so one wording
 * serves all three.
 */
type Placed = { mode: DataPlace['mode']; name?: string }

/** A text in each language. */
const inBoth = (write: (language: Language) => string): Wording => [write('ar'), write('en')]

/**
 * Any mode but `cloud` reads as an offline account, and a missing or empty name gets a general
 * word: "One (offline account)", or "a workplace (cloud account)".
 */
function sayPlace({ mode, name }: Placed): Wording {
  const [ar, en] = mode === 'cloud' ? ['حساب سحابي', 'cloud account'] : ['حساب محلي', 'offline account']
  return [`${name || 'مكان عمل'} (${ar})`, `${name || 'a workplace'} (${en})`]
}

/**
 * The place, then the time, each in the language of its text. Serves as a button in `chooseCopy`
 * and as a line in `compare`.
 */
const sayCopy = (copy: Placed & { at: number }) =>
  inBoth((language) => `${say(language, ...sayPlace(copy))} · ${sayTime(language, copy.at)}`)

/** The copy or file, the present place, and what follows from their difference. */
function compare([ar, en]: Wording, copy: Placed & { at: number }, here: Placed, advice: Wording) {
  return inBoth((language) =>
    [
      `${say(language, ar, en)}: ${say(language, ...sayCopy(copy))}`,
      `${say(language, 'الآن', 'Now')}: ${say(language, ...sayPlace(here))}`,
      '',
      say(language, ...advice),
    ].join('\n'),
  )
}

/**
 * Stays above the constants that use it: they are built while the module loads, and reading it
 * before this line would throw.
 */
const CONTINUE: Wording = ['متابعة', 'Continue']

/**
 * For `ask`, not `confirm`: it has no button of its own, since there is nothing to agree to.
 */
const otherCopy = (copy: Copy, here: Placed) => ({
  message: ['هذه النسخة ليست لمكان العمل الحالي.', 'This copy is not of the present workplace.'] as const,
  detail: compare(['النسخة', 'Copy'], copy, here, [
    'لاستعادتها سجّل الخروج أولاً (ما لم يُرسل يُرسل عند الخروج)، ثم استعدها من صفحة البداية.',
    'To restore it sign out first (unsent work is sent then), and restore it from the start page.',
  ]),
})

/**
 * Unlike a kept copy of another workplace, such a file may be restored after a yes.
 */
const otherFile = (file: Placed & { at: number }, here: Placed): Confirmation => ({
  message: ['هذا الملف ليس لمكان العمل الحالي.', 'This file is not of the present workplace.'],
  detail: compare(['الملف', 'File'], file, here, [
    'يترك هذا الحاسوب مكان العمل الحالي. ما لم يُرسل يبقى محفوظاً ويُرسل عند تسجيل الدخول إليه من جديد.',
    'This PC leaves the present workplace. Unsent work is kept and is sent when you sign in to it again.',
  ]),
  button: ['استعادة الملف', 'Restore the file'],
})

/**
 * `hasMoved` chooses the detail: a workplace that has since gone to a cloud account comes back
 * apart from it, which the person has to know before agreeing.
 */
function comeBack(copy: Copy, hasMoved: boolean): Confirmation {
  const [ar, en] = sayPlace(copy)
  const detail: Wording = hasMoved
    ? [
        'انتقل مكان العمل هذا إلى حساب سحابي بعد هذه النسخة: تعود بياناته القديمة كحساب محلي منفصل لا يعمل مع الحساب السحابي.',
        'This workplace moved to a cloud account after this copy: its old data comes back as a separate offline account that does not work with the cloud one.',
      ]
    : ['تعود كما كانت في ذلك الوقت، مقفلة برمزها السري.', 'It comes back as it was then, locked with its PIN.']
  return {
    message: [`استعادة ${ar}؟`, `Restore ${en}?`],
    detail: inBoth((language) => `${sayTime(language, copy.at)}\n${say(language, ...detail)}`),
    button: CONTINUE,
  }
}

/**
 * Asked for copies and files alike, before the backup is prepared.
 */
const RESTORE: Confirmation = {
  message: ['استعادة هذه النسخة؟', 'Restore this backup?'],
  detail: [
    'يُحفظ ما على هذا الحاسوب الآن جانباً، ثم يُفتح البرنامج من جديد ببيانات النسخة.',
    'What is on this PC now is kept aside, and the app starts again with the data of the backup.',
  ],
  button: ['استعادة', 'Restore'],
}
/**
 * Asked after the preparation, and also for a kept copy when that reports another device.
 */
const OTHER_PC: Confirmation = {
  message: ['هذه النسخة من حاسوب آخر.', 'This backup was made on another PC.'],
  detail: [
    'يصبح هذا الحاسوب جهازاً جديداً: الحساب السحابي يسجّل الدخول عليه من جديد. لا تتابع العمل بالبيانات نفسها على الحاسوب القديم دون ربط الحاسوبين.',
    'This PC becomes a new device: a cloud account has to sign in on it again. Do not go on working with the same data on the old PC unless you pair the two.',
  ],
  button: CONTINUE,
}
/**
 * Shown when the page says that the old password is lost; a change with the old one goes on
 * without it.
 */
const CHANGE_CODE: Confirmation = {
  message: ['تغيير كلمة مرور الاستعادة دون القديمة؟', 'Change the recovery password without the old one?'],
  detail: [
    'الملفات السابقة لا تُفتح إلا بكلمة المرور التي حُفظت بها.',
    'Earlier files open only with the password they were made with.',
  ],
  button: ['تغيير', 'Change'],
}
const LEAVE: Confirmation = {
  message: ['مغادرة مكان العمل على هذا الحاسوب؟', 'Leave the workplace on this PC?'],
  detail: [
    'تُحفظ نسخة كاملة على هذا الحاسوب أولاً، ثم يبدأ البرنامج من جديد بلا حساب. ما لم يصل إلى بقية الأجهزة يبقى في هذه النسخة فقط.',
    'A full copy is kept on this PC first, then the app starts again with no account. Anything that has not reached the other devices stays only in that copy.',
  ],
  button: CONTINUE,
}
/**
 * Its message holds only after `run` has answered ok, so it can't be merged with the first
 * question.
 */
const LEAVE_NOW: Confirmation = {
  message: ['تم حفظ النسخة. هل تغادر الآن؟', 'The copy was saved. Leave now?'],
  detail: [
    'تُزال سجلات مكان العمل من البرنامج على هذا الحاسوب.',
    'The workplace’s records are removed from the app on this PC.',
  ],
  button: ['مغادرة', 'Leave'],
}
