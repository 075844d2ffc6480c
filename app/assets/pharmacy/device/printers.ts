// The card on which this PC's printers are chosen, one for each kind of paper. The shell remembers them, and every
// drawing reads them again.
import type { PaperKind, PrinterChoice } from '../../../../desktop/bridge/calls/paper.ts'
import type { Bridge } from '../../../../desktop/bridge/contract.ts'
import { draw } from '../../draw.ts'
import { html } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import type {} from '../../toolkit/toolkit.ts'
import type { Pair } from '../../wording/pair.rules.ts'

type Printer = { name: string; label: string }

/**
 * The order here is the order of the rows, and each kind is also the key under which its choice is
 * remembered.
 */
const KINDS: [kind: PaperKind, label: Pair][] = [
  ['receipt', ['الإيصالات', 'Receipts']],
  ['label', ['ملصقات الجرعات', 'Dose labels']],
  ['a4', ['التقارير والباركود (A4)', 'Reports and barcodes (A4)']],
]

/** The element is drawn into whenever somebody comes to see it. */
export function addPrinters(printers: Bridge['printers'], card: HTMLElement) {
  // Numbers the drawings so that a slow, older one can't overwrite a newer one.
  let latest = 0
  on({
    actions: [['[data-printer-test]', (button) => void test(button as HTMLButtonElement)]],
    choices: [
      ['[data-printer]', (field) => void save(field, field.dataset.printer)],
      ['[data-printer-silent]', (field) => void save(field, field.dataset.printerSilent)],
    ],
  })
  // Printers are listed only while the tab is in view; the events below also fire for other
  // screens.
  const show = () => {
    if (PH.shown('settings') && PH.tabOn('set:device')) void drawCard()
  }
  for (const event of ['viewchange', 'langchange'] as const) document.addEventListener(event, show)
  // Catches the panel being shown or hidden through its class. The card must already sit inside a
  // .panel, since observing null throws.
  new MutationObserver(show).observe(card.closest('.panel') as Element, { attributeFilter: ['class'] })

  async function drawCard() {
    const turn = ++latest
    const [list, remembered] = await Promise.all([printers.list(), printers.get()])
    // If drawing 2 starts while drawing 1 still waits, 1 no longer equals latest and is dropped. A
    // failed read leaves the card as it was, hidden if it was never drawn.
    if (turn !== latest || !list.ok || !remembered.ok) return
    const rows = KINDS.map(([kind, label]) => rowOf(kind, label, list.printers ?? [], remembered.kinds?.[kind]))
    draw(card, html`<div class="card-h" data-key="head"><h2>${TAV.t('الطابعات', 'Printers')}</h2></div>${rows}`)
    card.hidden = false
  }

  // Either field saves the whole row, so ticking the box sends the printer's name along. Office
  // with the box unticked becomes name Office, silent false and one copy; an empty name sends null
  // and clears the choice.
  async function save(changed: HTMLInputElement | HTMLSelectElement, kind = '') {
    const row = changed.closest('.dev-row') as HTMLElement
    const name = row.querySelector<HTMLSelectElement>('[data-printer]')?.value
    const silent = row.querySelector<HTMLInputElement>('[data-printer-silent]')?.checked ?? false
    // Disabling blocks a second change during the save but can drop the keyboard focus, so the
    // focus is put back afterwards.
    changed.disabled = true
    const { ok } = await printers.set(kind as PaperKind, name ? { name, silent, copies: 1 } : null)
    if (ok) TAV.toast(TAV.t('حُفظت الطابعة', 'Printer saved'))
    else TAV.toast(TAV.t('تعذّر حفظ اختيار الطابعة', 'The printer choice could not be saved'), 'info')
    changed.disabled = false
    changed.focus({ preventScroll: true })
    // Also runs after a failure, so the row returns to what is really remembered.
    await drawCard()
  }

  async function test(button: HTMLButtonElement) {
    button.disabled = true
    const { ok } = await printers.test(button.dataset.printerTest as PaperKind)
    button.disabled = false
    button.focus({ preventScroll: true })
    if (!ok) TAV.toast(TAV.t('لم تُطبع صفحة التجربة', 'The test page was not printed'), 'info')
  }
}

/**
 * Draws one row from the connected printers and the remembered choice. A remembered printer that
 * isn't connected is put first in the options under its own name; otherwise the list would show
 * "Ask each time" although a choice exists. The test button needs a choice that is connected.
 */
function rowOf(kind: PaperKind, label: Pair, there: Printer[], choice: PrinterChoice | undefined) {
  const name = PH.T(label)
  const isThere = there.some((printer) => printer.name === choice?.name)
  const options = choice && !isThere ? [{ name: choice.name, label: choice.name }, ...there] : there
  return html`<div class="dev-row" data-key="${kind}" role="group" aria-label="${name}">
    <div><b>${name}</b><small>${noteOf(choice, isThere)}</small></div>
    <select class="in" data-printer="${kind}" aria-label="${name}">
      <option value="">${TAV.t('يُسأل كل مرة', 'Ask each time')}</option>
      ${options.map(
        (printer) =>
          html`<option value="${printer.name}" ${printer.name === choice?.name && html`selected`}>${printer.label}</option>`,
      )}
    </select>
    <label class="check"><input class="ck" type="checkbox" data-printer-silent="${kind}"
      ${choice?.silent && html`checked`} ${!choice && html`disabled`}>${TAV.t('بلا نافذة', 'No window')}</label>
    ${isThere && html`<button class="btn" type="button" data-printer-test="${kind}">${TAV.t('تجربة', 'Test')}</button>`}
  </div>`
}

/**
 * The missing printer comes first, because a silent choice would otherwise claim to print at once
 * on a printer that isn't there.
 */
function noteOf(choice: PrinterChoice | undefined, isThere: boolean) {
  if (choice && !isThere) return TAV.t('الطابعة المحفوظة غير موصولة', 'The saved printer is not connected')
  return choice?.silent
    ? TAV.t('تُطبع مباشرة', 'Printed at once')
    : TAV.t('تُفتح نافذة الطباعة', 'The print window opens')
}
