// The list of what is wrong, the records that the server refused, and what can be done with them.
import { draw } from '../../draw.ts'
import { html, ico, ltr } from '../../markup.ts'
import { dialogHead } from '../../shell/dialog-head.ts'
import { on } from '../../shell/dispatch.ts'
import { saveFile } from '../../toolkit/save-file.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { AccountBoot } from '../boot.ts'
import type { RefusedItem } from '../refused.rules.ts'
import { FILE, writeProblems } from './file.rules.ts'
import type { Problem } from './list.rules.ts'
import { nameOf, partsOf } from './names.rules.ts'

export const TITLE: Pair = ['مشاكل المزامنة', 'Sync problems']

/**
 * The most refused records that the details show. Sending again, removing and saving still work on
 * the whole list.
 */
const SHOWN = 100
/** How long the button that removes the list waits to be pressed again. */
const SURE_WITHIN = 5000
const ICONS = { danger: 'triangle-alert', warn: 'circle-alert', info: 'info' } as const

/** Answers how to draw the dialog while it is open. `changed` hears of everything that was done in it. */
export function addProblemsDialog(boot: AccountBoot, changed: () => void) {
  // Set before changed is called, because the drawing function does nothing while this is false.
  let isOpen = false
  /** The button has been pressed once. */
  let unsure: ReturnType<typeof setTimeout> | undefined

  PH.addDialog(html`<dialog class="dlg m" id="dlg-tavprob" aria-labelledby="tavProbTitle">
    ${dialogHead('tavProbTitle', TITLE)}
    <div class="dlg-b problems"></div>
    <div class="dlg-f"></div>
  </dialog>`)
  const dialog = PH.dlg('tavprob') as HTMLDialogElement
  const [body, foot] = ['.dlg-b', '.dlg-f'].map((part) => dialog.querySelector(part)) as [Element, Element]
  // Opening and closing both forget a first press, so a removal that was half confirmed never
  // waits in a closed dialog. Only opening asks for a drawing.
  dialog.addEventListener('beforetoggle', (event) => {
    isOpen = (event as ToggleEvent).newState === 'open'
    forgetPress()
    if (isOpen) changed()
  })
  on({
    actions: [
      ['[data-problems-retry]', retry],
      ['[data-problems-drop]', drop],
      ['[data-problems-save]', save],
    ],
  })

  return (problems: Problem[]) => {
    if (!isOpen) return
    const refused = boot.badList()
    // Whether the details are unfolded is read from the page before it is drawn anew, so that a
    // redraw does not fold them.
    draw(body, html`${linesOf(problems)}${refused.length > 0 && detailsOf(refused, isUnfolded())}`)
    draw(foot, buttonsFor(problems, refused))
  }

  function isUnfolded() {
    // Without refused records there is no details element, which counts as folded.
    return body.querySelector('details')?.open === true
  }

  function buttonsFor(problems: Problem[], refused: RefusedItem[]) {
    const { manager, owner } = globalThis.TAVACCOUNT ?? {}
    // Only a manager or owner may remove records; where no account is known, nobody may.
    const mayDrop = refused.length > 0 && (manager || owner)
    // These are the kinds whose records the saved file can hold. A full disk or a wrong clock has
    // none to save.
    const canSave = problems.some(({ k }) => ['bad', 'net', 'aside'].includes(k))
    // One record that is not a network record is enough. With network records alone, the button
    // closes the dialog instead.
    const canRetry = refused.some(isRecord)
    return html`
      ${mayDrop && html`<button class="btn ${unsure ? 'ds' : 'd'}" type="button" data-problems-drop data-nocap>${unsure ? TAV.t('تأكيد الحذف من القائمة', 'Confirm: remove from the list') : TAV.t('حذف من القائمة', 'Remove from the list')}</button>`}
      ${canSave && html`<button class="btn" type="button" data-problems-save data-nocap>${TAV.t('حفظ نسخة', 'Save a copy')}</button>`}
      ${
        canRetry
          ? html`<button class="btn p" type="button" data-problems-retry data-nocap>${TAV.t('إعادة الإرسال', 'Send again')}</button>`
          : html`<button class="btn" type="button" data-close>${TAV.t('إغلاق', 'Close')}</button>`
      }`
  }

  function retry() {
    const records = boot.badList().filter(isRecord)
    // The ids go over in one call, and a false answer leads to a message. Which one depends on
    // whether this window is the one that sends.
    const areTaken = boot.badRetry(...records.map(({ id }) => id))
    changed()
    if (!areTaken) TAV.toast(boot.leader ? TAV.t(...NOT_KEPT) : TAV.t(...OTHER_WINDOW), 'info')
  }

  // The first press only arms the button, and the second removes the whole list, network records
  // included. A click's detail counts quick clicks in a row, so the 2 of a double click is ignored
  // once armed, while a press by keyboard has 0 and passes.
  function drop(_button: HTMLElement, event: Event) {
    // The second half of a double click is no second thought.
    if (unsure && (event as MouseEvent).detail > 1) return
    if (unsure) {
      forgetPress()
      boot.badDrop(...boot.badList().map(({ id }) => id))
    } else {
      // When the time is up, the button must also be drawn again, or it would go on asking for a
      // confirmation that no longer counts.
      unsure = setTimeout(() => {
        unsure = undefined
        changed()
      }, SURE_WITHIN)
    }
    changed()
  }

  // Clearing the variable matters as much as stopping the timer, since it decides both the
  // button's wording and what the next press does.
  function forgetPress() {
    clearTimeout(unsure)
    unsure = undefined
  }

  function save() {
    // Where no live layers are running, the file is still written, with nothing set aside in it.
    const layers = globalThis.TAVLIVE?.layers ?? []
    const text = writeProblems({ place: boot.place.id, now: new Date(), refused: boot.badList(), layers })
    saveFile(FILE, new Blob([text], { type: 'application/json' }))
  }
}

const OTHER_WINDOW: Pair = [
  'نافذة أخرى لمكان العمل هي التي ترسل. أعد الإرسال منها.',
  'Another window of this workplace does the sending. Send them again there.',
]
const NOT_KEPT: Pair = ['تعذّرت إعادة إرسال بعض السجلات', 'Some records could not be sent again']

/** Network records are never sent again. */
const isRecord = ({ why }: RefusedItem) => why !== 'net'

/**
 * The key is the problem's kind, which occurs at most once in what listProblems answers.
 */
function linesOf(problems: Problem[]) {
  if (!problems.length)
    return html`<p class="empty">${ico('circle-check')}<b>${TAV.t('لا مشاكل', 'No problems')}</b></p>`
  return problems.map(
    ({ k, sev, text, help }) => html`<div class="alert long ${sev}" data-key="${k}">${ico(ICONS[sev])}
      <div><b>${TAV.t(...text)}</b><p>${TAV.t(...help)}</p></div></div>`,
  )
}

function detailsOf(refused: RefusedItem[], isOpen: boolean) {
  // Takes the end of the list and turns it round: of 250 records, the 250th comes first and the
  // 151st last.
  const newest = refused.slice(-SHOWN).reverse()
  return html`<details ${isOpen && html`open`} data-key="details">
    <summary>${ico('chevron-down')}${TAV.t('التفاصيل', 'Details')}</summary>
    <ul>${newest.map(({ id, e: [, , time] }) => {
      const [what, ...key] = partsOf(id)
      return html`<li><b>${TAV.t(...nameOf(what))}</b><small>${ltr(`${key.at(-1) ?? ''} · ${timeOf(time)}`)}</small></li>`
    })}</ul>
  </details>`
}

/**
 * A record without a time, which is 0, gets an empty text instead of a date in 1970.
 */
const timeOf = (time: number) => (time ? `${TAVTIME.day(time)} ${TAVTIME.hm(time)}` : '')
