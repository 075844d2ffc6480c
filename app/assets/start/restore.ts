// A copy of an offline workplace comes back, or a backup file. The shell asks for the file, checks it and starts again.
import { offered } from '../../../desktop/backup/offered.rules.ts'
import type { BackupAnswer } from '../../../desktop/bridge/calls/backup.ts'
import type { Bridge } from '../../../desktop/bridge/contract.ts'
import type {} from '../cloud/desktop.ts'
import { draw } from '../draw.ts'
import { html, ltr } from '../markup.ts'
import { worded } from '../worded.ts'
import type { Pair } from '../wording/pair.rules.ts'
import { onSubmit, run } from './busy.ts'
import { client } from './client.ts'
import { addSteps } from './column.ts'
import { onButton } from './controls.ts'
import { message, row } from './pieces.ts'
import { isOffline } from './sign-out.ts'
import { err, say, sec } from './slots.ts'

/**
 * The shell's list is cast to this shape without a check of its fields. Rows without an id are
 * dropped before use, and copyRow copes with a missing place or count.
 */
interface Copy {
  id: string
  mode: string
  /** ms since 1970. */
  at: number
  place?: string
  records?: number
}

/**
 * Keyed by the error code of a failed answer. A code without an entry gives undefined, and err
 * then falls back to its general message.
 */
const REFUSALS: Record<string, Pair> = {
  code: ['كلمة الاسترداد غير صحيحة', 'The recovery password is wrong'],
  damaged: ['الملف تالف', 'The file is damaged'],
  newer: ['النسخة من إصدار أحدث — حدّث البرنامج أولاً', 'This copy is from a newer version — update the app first'],
  denied: ['الاستعادة غير متاحة هنا', 'Restoring is not available here'],
  missing: ['لم تعد هذه النسخة موجودة', 'This copy is no longer there'],
  other: ['هذه النسخة تعود بتسجيل الدخول إلى حسابها', 'This copy comes back by signing in to its account'],
}

/**
 * Without the shell's backup bridge neither the step nor its handlers exist, so the functions
 * below that look up its parts may run only after this got past the check.
 */
export function install() {
  const bridge = globalThis.tavrelDesktop?.backup
  if (!bridge) return
  addSteps(
    html`<form class="st-form" id="fRestore" data-step="restore" novalidate hidden>
      <h1>${worded(['استعادة من نسخة احتياطية', 'Restore from a backup'])}</h1>
      <p id="rbHow"></p>
      <div class="st-rows" id="rbCopies" hidden></div>
      <p id="rbFile" hidden>${worded(['أو من ملف:', 'Or from a file:'])}</p>
      <div class="field">
        <label for="rbCode">${worded(['كلمة الاسترداد', 'Recovery password'])}</label>
        <input class="in" id="rbCode" dir="ltr" maxlength="200" autocomplete="off" spellcheck="false" data-af>
        ${message('code')}
      </div>
      ${message('form')}
      <button class="btn p">${worded(['اختيار الملف', 'Choose the file'])}</button>
    </form>`,
    { restore: () => void paint(bridge) },
  )
  onSubmit('fRestore', async (form) => {
    const input = part('rbCode') as HTMLInputElement
    const code = input.value.trim()
    // Counted after trimming, so " 123 " has three characters and is refused here, without a call
    // to the shell.
    if (code.length < 4) return err(form, 'code', ['اكتب كلمة الاسترداد', 'Type the recovery password'], input)
    const answer = await bridge.restore({ code })
    // A wrong password belongs to the field, which is marked and takes the focus. Other refusals
    // have no field and go to the form's general slot.
    if (answer.error === 'code') err(form, 'code', REFUSALS.code, input)
    else showRefusal(answer)
  })
  // The rows are drawn later by copyRow, so the handler is tied to their attribute and not to
  // elements. The id alone goes to the shell: the password field plays no part here.
  onButton('[data-restore-id]', (button) => {
    const section = sec('restore') as HTMLElement
    void run(section, button, async () => showRefusal(await bridge.restore({ id: button.dataset.restoreId })))
  })
}

/** The copies of offline workplaces on this PC, newest first, as the shell listed them last. */
let copies: Copy[] = []

/** Shows the links to this step where nobody has an account. */
export function offerRestore() {
  // The links start hidden and are shown where three things hold: the shell can restore, no
  // account is cached and no offline account is active.
  const bridge = globalThis.tavrelDesktop?.backup
  if (!bridge || client()?.cached() || isOffline()) return
  for (const link of document.querySelectorAll<HTMLElement>('[data-restore-link]')) link.hidden = false
  // Known before somebody comes to see them, so that they don't push the field away.
  void askForCopies(bridge)
}

async function askForCopies(bridge: Bridge['backup']) {
  // A call that fails counts as an answer without a list. The step then offers the file alone
  // instead of breaking.
  const answer = await bridge.status().catch((): BackupAnswer => ({ ok: false }))
  const list = answer.ok && Array.isArray(answer.list) ? (answer.list as Copy[]) : []
  // A row without an id is left out, because its button would have nothing to send back to the
  // shell.
  copies = offered(
    list.filter(({ id }) => id),
    ({ place }) => place,
  )
}

/**
 * Draws twice: at once with the copies known from the last asking, then again with the fresh list,
 * so that the step is not empty while the shell answers.
 */
async function paint(bridge: Bridge['backup']) {
  paintCopies()
  await askForCopies(bridge)
  paintCopies()
}

/**
 * The list, the words "Or from a file" and the hint change together. With no copies both blocks
 * are hidden and the hint speaks of the file alone.
 */
function paintCopies() {
  draw(part('rbCopies'), html`${copies.map(copyRow)}`)
  part('rbCopies').hidden = part('rbFile').hidden = !copies.length
  say(part('rbHow'), copies.length ? CHOOSE : TYPE)
}

const TYPE: Pair = [
  'اكتب كلمة الاسترداد ثم اختر ملف النسخة (\u200e.dvbackup).',
  'Choose the .dvbackup file after typing its recovery password.',
]
const CHOOSE: Pair = [
  'اختر نسخة محفوظة على هذا الحاسوب (تُفتح برمزها السري)، أو ملفاً مع كلمة استرداده.',
  'Choose a copy kept on this PC (it opens with its own PIN), or a file with its recovery password.',
]

/**
 * A count of 0 is left out just like a missing one. The place's name stands in its own bdi, so
 * that its direction doesn't disturb the text around it.
 */
function copyRow({ id, at, place, records }: Copy) {
  const count = Boolean(records) && html` · ${worded([`${records} سجلّ`, `${records} records`])}`
  return row({
    icon: 'monitor',
    title: place ? html`<bdi>${place}</bdi>` : worded(['نسخة على هذا الحاسوب', 'A copy on this PC']),
    line: html`${ltr(minuteOf(new Date(at)))}${count}`,
    attributes: html`data-restore-id="${id}"`,
  })
}

/**
 * Local time, not UTC. Months count from 0, hence the + 1: 5 March 2024 at 9:07 gives "2024-03-05
 * 09:07".
 */
function minuteOf(time: Date) {
  const two = (value: number) => String(value).padStart(2, '0')
  const day = [time.getFullYear(), two(time.getMonth() + 1), two(time.getDate())].join('-')
  return `${day} ${two(time.getHours())}:${two(time.getMinutes())}`
}

/**
 * Success and a cancelled file dialog stay silent. A failure without a code looks up '' and so
 * ends in the general message too.
 */
function showRefusal({ ok, cancelled, error = '' }: BackupAnswer) {
  if (!ok && !cancelled) err(sec('restore') as HTMLElement, 'form', REFUSALS[error])
}

const part = (id: string) => document.getElementById(id) as HTMLElement
