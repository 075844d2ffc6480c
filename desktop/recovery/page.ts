// The recovery page's own script: shows what is wrong, and asks the shell for what the person chose.
import { showLanguage } from '../../app/assets/language.ts'
import { sayTime } from '../wording.ts'
import type { Action, ActionData, Answer, Copy, Given, RecoveryBridge } from './act.ts'

/**
 * Nothing here creates it: it must exist as a global before a button is pressed.
 */
declare const dvRecovery: RecoveryBridge

const MOST_COPIES = 8

/**
 * The keys are the values of `reason`. One that isn't listed is shown as `error`, so that entry
 * must stay.
 */
const REASONS = {
  busy: [
    'برنامج آخر يمسك ملف البيانات الآن (مكافح فيروسات أو نسخ احتياطي). أغلقه ثم أعد المحاولة. لم يتغيّر شيء.',
    'Another program is holding the data file (antivirus or a backup tool). Close it and try again. Nothing was changed.',
  ],
  damaged: [
    'ملف البيانات متضرّر. لا تتابع العمل قبل الاستعادة من نسخة احتياطية.',
    'The data file is damaged. Restore a backup before you continue.',
  ],
  newer: [
    'هذه البيانات من نسخة أحدث من دورفاني. ثبّت آخر نسخة من البرنامج. لم يتغيّر شيء.',
    'This data was made by a newer version of Dorvani. Install the latest version. Nothing was changed.',
  ],
  disk: [
    'القرص ممتلئ أو للقراءة فقط. أفرغ مساحة ثم أعد المحاولة.',
    'The disk is full or read-only. Free some space and try again.',
  ],
  error: [
    'حدث خطأ عند فتح البيانات. أعد المحاولة، وإن تكرّر فاحفظ ملف الدعم وراسلنا.',
    'Something went wrong while opening the data. Try again; if it happens again, save the support file and contact us.',
  ],
  missing: [
    'ملف البيانات غير موجود على هذا الحاسوب، وتوجد نسخ احتياطية له.',
    'The data file is missing on this PC, and there are backups of it.',
  ],
  key: [
    'مفتاح هذا الجهاز لا يمكن قراءته (حساب ويندوز آخر، أو ملف متضرّر). البيانات لم تتغيّر.',
    'This device’s key cannot be read (another Windows account, or a damaged file). The data was not changed.',
  ],
} as const

/**
 * The keys are the `error` codes of an answer; `storage` also stands for unknown codes and for a
 * call that was rejected.
 */
const ERRORS = {
  code: ['كلمة مرور الاستعادة غير صحيحة', 'Wrong recovery password'],
  damaged: ['الملف متضرّر أو ناقص', 'The file is damaged or incomplete'],
  newer: ['النسخة من إصدار أحدث من البرنامج', 'The backup was made by a newer version'],
  kind: ['هذا ليس ملف نسخة احتياطية من دورفاني', 'This is not a Dorvani backup file'],
  disk: ['لا توجد مساحة كافية على القرص', 'There is not enough disk space'],
  missing: ['النسخة غير موجودة', 'The backup is not there'],
  storage: ['تعذّر إتمام الاستعادة', 'The restore could not be completed'],
} as const

const STILL_THERE = ['ما زالت المشكلة قائمة.', 'The problem is still there.'] as const

type Wording = readonly [ar: string, en: string]

/**
 * The element is filled by `writeDocument`. The script stops here if it is absent or holds no
 * valid JSON.
 */
const given: Given = JSON.parse(find('#given').textContent)
/**
 * The page's whole state: `draw` reads these three, a new situation replaces the first two, and
 * the language button changes the third.
 */
let { reason, copies, language } = given
let patience: ReturnType<typeof setTimeout> | undefined

const error = find('#error')
const busy = find('#busy')
const code = find<HTMLInputElement>('#code')

// Has to stay below the tables and the state above, which it reads at once.
draw()

find('#language').addEventListener('click', () => {
  language = language === 'en' ? 'ar' : 'en'
  showError()
  draw()
})
find('#close').addEventListener('click', () => void dvRecovery.act('quit'))
// One listener on the parent also serves the copy rows, which `draw` replaces each time.
find('main').addEventListener('click', ({ target }) => {
  // The click may land on an element inside the button, so the nearest one with an action is
  // looked up.
  const button = (target as Element).closest<HTMLElement>('[data-act]')
  if (button) void act(button.dataset.act as Action, { id: button.dataset.id })
})
find('form').addEventListener('submit', (event) => {
  // Without this the browser would submit the form itself and leave the page.
  event.preventDefault()
  void act('file', { code: code.value })
})

function draw() {
  say(find('#reason'), word(REASONS, reason, REASONS.error))
  find('[data-act="newkey"]').hidden = reason !== 'key'
  find('[data-act="fresh"]').hidden = reason !== 'missing' && reason !== 'damaged'
  // Absent `copies` means that nothing can restore, so both sections are hidden. An empty list
  // still offers the file, together with the line that there are no copies.
  const canRestore = copies !== undefined && reason !== 'newer' && reason !== 'key'
  find('#copies').hidden = !canRestore
  find('#file').hidden = !canRestore
  find('#none').hidden = Boolean(copies?.length)
  // Replacing the rows keeps a redraw from doubling them. Of 10 copies the first 8 are shown, in
  // the order given.
  find('#copies ul').replaceChildren(...(copies ?? []).slice(0, MOST_COPIES).map(drawCopy))
  // Comes last, because `say` has only stored the words on the elements.
  showLanguage(language)
}

function drawCopy({ id, at, records, mode, place }: Copy) {
  const row = find<HTMLTemplateElement>('#copies template').content.cloneNode(true) as DocumentFragment
  const english = language === 'en'
  const account = {
    cloud: english ? 'cloud account' : 'حساب سحابي',
    offline: english ? 'offline account' : 'حساب محلي',
    '': '',
  }[mode]
  // Digits are grouped the English way in both languages: 12345 becomes "12,345".
  const count = `${records.toLocaleString('en')} ${english ? 'records' : 'سجل'}`
  find('b', row).textContent = sayTime(language, at)
  // A name in the other direction must not turn around what follows it.
  const name = place && `\u2068${place}\u2069`
  // Empty parts are dropped, so a copy without a place or a mode shows its count alone, with no
  // stray dots.
  find('small', row).textContent = [name, account, count].filter(Boolean).join(' · ')
  // The click listener on `main` reads this id back and sends it with the action.
  find('button', row).dataset.id = id
  return row
}

async function act(action: Action, data: ActionData) {
  // Noted before the buttons are disabled, since a disabled button can lose the focus.
  const focused = document.activeElement
  showError()
  setBusy(true)
  // A rejected call becomes an ordinary error answer, so the page is usable again instead of
  // staying busy.
  const answer = await dvRecovery.act(action, { ...data, en: language === 'en' }).catch(() => ({ error: 'storage' }))
  // Without an answer the window is closing.
  if (!answer) return
  // Buttons must be enabled before the focus goes back, as a disabled one can't take it.
  setBusy(false)
  if (focused instanceof HTMLElement) focused.focus()
  showAnswer(answer)
}

function showAnswer(answer: NonNullable<Answer>) {
  // A new situation means that the action didn't solve the problem: the page is redrawn for the
  // reason as it is now, which may differ from the earlier one.
  if ('reason' in answer) {
    reason = answer.reason
    copies = answer.copies
    draw()
    showError(STILL_THERE)
  } else if (!('ok' in answer && answer.ok) && !('cancelled' in answer && answer.cancelled)) {
    // For example, { error: 'code' } says that the password is wrong, and an unlisted code shows
    // the `storage` text. Success and cancelling show nothing.
    showError(word(ERRORS, ('error' in answer && answer.error) || 'storage', ERRORS.storage))
  }
}

function setBusy(isBusy: boolean) {
  // The button inside the template isn't reached by this query, so rows copied from it start
  // enabled.
  for (const button of document.querySelectorAll('button')) button.disabled = isBusy
  // Cancels a pending timer first; otherwise the busy line could appear after the answer has come.
  clearTimeout(patience)
  busy.hidden = true
  // A quick answer shows no busy line, which would only flash.
  if (isBusy) patience = setTimeout(() => (busy.hidden = false), 250)
}

function showError(wording?: Wording) {
  error.hidden = !wording
  if (!wording) return
  say(find('span', error), wording)
  // The words were only stored by `say`, so the language has to be applied again for them to
  // appear.
  showLanguage(language)
  error.scrollIntoView({ block: 'nearest' })
}

/** Gives an element both languages; it shows them when the language is shown next. */
function say(element: HTMLElement, [ar, en]: Wording) {
  // They become `data-ar` and `data-en`, which lets the language change without looking the words
  // up again.
  Object.assign(element.dataset, { ar, en })
}

function word(table: Record<string, Wording>, name: string, otherwise: Wording) {
  // The own-key check keeps a name such as "toString" from finding an inherited member instead of
  // a wording.
  return (Object.hasOwn(table, name) && table[name]) || otherwise
}

function find<Found extends HTMLElement = HTMLElement>(selector: string, root: ParentNode = document) {
  const found = root.querySelector<Found>(selector)
  // Fails at once with the selector's name, so callers needn't check for null.
  if (!found) throw new Error(`the page has no ${selector}`)
  return found
}
