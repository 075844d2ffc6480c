// The list of the counter's keys, in which each action can get another one.
import { draw } from '../../draw.ts'
import { html, ltr } from '../../markup.ts'
import { dialogHead } from '../../shell/dialog-head.ts'
import { on } from '../../shell/dispatch.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { KEY_ACTIONS, type KeyAction, keyActions } from './keys.rules.ts'
import { onKey } from './keys.ts'

/**
 * Rows for keys that can't be changed here. They are drawn after the actions as plain caps, and
 * marked as fixed only while editing. They are only text: a row binds nothing, so it must be kept
 * in step with the code that listens for its key.
 */
const FIXED: [key: string, label: Pair][] = [
  ['Enter', ['إضافة أول نتيجة بحث', 'Add the first result']],
  ['+', ['زيادة كمية آخر صنف', 'More of the last item']],
  ['−', ['تقليل كمية آخر صنف', 'Less of the last item']],
  ['Ctrl+Z', ['تراجع عن آخر تغيير في السلة', 'Undo the last cart change']],
  ['Ctrl+L', ['ملصقات الجرعة', 'Dosage labels']],
  ['F10', ['السلامة الدوائية', 'Medication safety']],
  ['Esc', ['إغلاق / رجوع', 'Close / go back']],
  ['F1', ['هذه القائمة', 'This list']],
]

/**
 * Shared by the handlers below, which set this state and then call drawKeys to show it.
 */
let isEditing = false
/** The action that waits for its new key. */
let awaited: KeyAction | undefined
/**
 * Why the last pressed key was turned down, in the user's language; empty when there is nothing to
 * tell.
 */
let refusal = ''
/**
 * Read from the address once, and used up by the first opening; editKeys sets it again for a later
 * one.
 */
let opensInEdit = new URLSearchParams(location.search).get('keys') === 'edit'

export function addKeysDialog() {
  PH.addDialog(html`<dialog class="dlg" id="dlg-keys" aria-labelledby="keysTitle">
    ${dialogHead('keysTitle', ['اختصارات لوحة المفاتيح', 'Keyboard shortcuts'])}
    <div class="dlg-b"><ul class="keys" id="keysList"></ul></div>
    <div class="dlg-f"><span id="keysSay" role="status"></span><div class="row" id="keysActs"></div></div>
  </dialog>`)
  // Comes before the dialog shows, so the list is already drawn in the right mode when it appears.
  // Editing also needs the right to customise, even when the address asks for it.
  PH.dlg('keys')?.addEventListener('beforetoggle', (event) => {
    if ((event as ToggleEvent).newState === 'open') edit(opensInEdit && PH.can('custom'))
    else awaited = undefined
    // Counts for one opening only, so that F1 later shows the plain list.
    opensInEdit = false
  })
  on({
    actions: [
      ['[data-keys-edit]', ({ dataset }) => edit(dataset.keysEdit === '1')],
      ['[data-keys-usual]', useUsual],
      ['[data-cu-keys]', editKeys],
      ['[data-key-of]', ({ dataset }) => wait(dataset.keyOf as KeyAction)],
    ],
  })
  onKey({ keys: () => PH.openDlg('keys') })
  // Listens on the window in the capture phase, ahead of the document's listeners, so that a key
  // being assigned can't also run its present action.
  addEventListener('keydown', capture, true)
  document.addEventListener('uichange', drawKeys)
  PH.extra.push(drawKeys)
}

function editKeys() {
  // Must be set before the dialog opens, since the beforetoggle listener reads it then.
  opensInEdit = true
  PH.openDlg('keys')
}

function edit(on: boolean) {
  isEditing = on
  awaited = undefined
  refusal = ''
  drawKeys()
}

function wait(action: KeyAction) {
  // A second click on the same button stops the waiting.
  awaited = awaited === action ? undefined : action
  refusal = ''
  drawKeys()
}

function useUsual() {
  awaited = undefined
  refusal = ''
  // With nothing stored, currentKeys falls back to the usual key for every action. The message
  // shows only if the setting was accepted.
  if (PH.ui.set('pos.keys', {})) {
    TAV.toast(TAV.t('عادت اختصارات نقطة البيع إلى الافتراضي', 'The counter’s shortcuts are back to default'))
  }
  drawKeys()
}

/** Takes the new key before anything else on the page hears it. */
function capture(event: KeyboardEvent) {
  // A modifier alone is let through and the waiting goes on: for Ctrl+K the press of Ctrl is
  // passed over and the press of K, with ctrlKey set, is taken.
  if (!awaited || !PH.dlg('keys')?.open || /^(Control|Alt|AltGraph|Shift|Meta)$/.test(event.key)) return
  event.preventDefault()
  // Together with preventDefault this keeps Escape from closing the dialog and F5 from reloading
  // the page while a key is awaited.
  event.stopImmediatePropagation()
  // A key held down is still swallowed, but judged only once.
  if (event.repeat) return
  const action = awaited
  // Escape gives up without a refusal. After a refusal the action keeps waiting, so another key
  // can be pressed at once: F3 for the search is refused while the discount has it, and F6 can
  // follow if it is free.
  refusal = event.key === 'Escape' ? '' : PH.setPosKey(action, PH.keyName(event))
  if (!refusal) awaited = undefined
  drawKeys()
  PH.$(`#keysList [data-key-of="${action}"]`)?.focus()
}

function drawKeys() {
  const list = PH.$('#keysList')
  // Also runs on page-wide redraws, when the list may not be there.
  if (!list) return
  const keys = PH.posKeys()
  // Decides whether Defaults can be pressed and whether the footer says that keys were changed.
  const isChanged = keyActions.some((action) => keys[action] !== KEY_ACTIONS[action].usual)
  draw(
    list,
    html`${keyActions.map((action) => {
      const label = PH.T(KEY_ACTIONS[action].label)
      return row(action, label, isEditing ? keyButton(action, label, keys[action]) : cap(keys[action]))
    })}${FIXED.map(([key, label]) => row(key, PH.T(label), cap(key), isEditing))}`,
  )
  const hint = TAV.t(
    'اضغط مفتاح الإجراء ثم المفتاح الجديد: من F2 إلى F9، أو Ctrl / Alt مع حرف.',
    'Click an action’s key, then press the new one: F2 to F9, or Ctrl / Alt with a letter.',
  )
  const state = isChanged ? TAV.t('اختصارات معدّلة على هذا التخطيط', 'Keys changed in this layout') : ''
  // One line serves three texts: a refusal goes before the editing hint, and outside editing the
  // line tells whether keys differ from the usual ones.
  const say = PH.$('#keysSay') as HTMLElement
  say.classList.toggle('bad', Boolean(refusal))
  draw(say, html`${refusal || (isEditing ? hint : state)}`)
  draw(
    PH.$('#keysActs') as HTMLElement,
    isEditing
      ? html`<button class="btn" type="button" data-keys-usual data-cap="custom" ${!isChanged && html`disabled`}>${TAV.t('الافتراضي', 'Defaults')}</button>
          <button class="btn p" type="button" data-keys-edit="0">${TAV.t('تم', 'Done')}</button>`
      : html`<button class="btn" type="button" data-keys-edit="1" data-cap="custom">${TAV.t('تعديل الاختصارات', 'Edit shortcuts')}</button>`,
  )
}

const row = (id: string, label: string, key: unknown, isFixed = false) =>
  html`<li class="${isFixed && 'fixed'}" data-key="${id}"><span>${label}</span>${key}</li>`

const cap = (key: string) => html`<kbd>${ltr(key)}</kbd>`

function keyButton(action: KeyAction, label: string, key: string) {
  const waits = awaited === action
  return html`<button class="btn s" type="button" data-key-of="${action}" data-cap="custom" aria-pressed="${waits}"
    aria-label="${TAV.t('غيّر مفتاح: ', 'Change the key of: ')}${label}">${waits ? TAV.t('اضغط المفتاح…', 'Press the key…') : ltr(key)}</button>`
}
