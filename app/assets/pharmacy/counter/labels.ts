// The dose labels of a sale: the pharmacist types the directions, the sample pharmacy has its own.
import { draw } from '../../draw.ts'
import { html, ico } from '../../markup.ts'
import { dialogHead } from '../../shell/dialog-head.ts'
import { on } from '../../shell/dispatch.ts'
import { worded } from '../../shell/screens.ts'
import type {} from '../core/ph.ts'
import { dialogsByAddress } from '../core/start.ts'
import type { DrugRow } from '../stock/items.rules.ts'
import { counterListens } from './keys.ts'
import { labelWarnings } from './label-warnings.ts'
import { createLabels, type Labels, LONGEST_DIRECTIONS } from './labels.rules.ts'
import { counter } from './model.ts'
import type { Sale } from './sale.rules.ts'

/**
 * Set by addLabels, which must run before anything here draws or prints.
 */
let labels: Labels
/** The sale whose labels the dialog shows. */
let labelled: Sale | undefined

export function addLabels() {
  labels = createLabels({
    clock: PH.CLK,
    language: () => TAV.lang,
    items: PH,
    customers: { nameOf: PH.customerName },
    batchOf: counter.batchOf,
    pharmacy: PHID.place.name,
    warnings: PH.DEMO ? labelWarnings : {},
  })
  // Lets the dialog be opened by address through the same function, with its check for an empty
  // sale.
  dialogsByAddress.labels = openLabels
  PH.addDialog(html`<dialog class="dlg" id="dlg-labels" data-cap="sales" aria-labelledby="labelsTitle">
    ${dialogHead('labelsTitle', ['ملصقات الجرعات لهذا البيع', 'Dose labels for this sale'])}
    <div class="dlg-b" id="labelsBody"></div>
    <div class="dlg-f">
      <button class="btn" type="button" data-close>${worded(['إغلاق', 'Close'])}</button>
      <button class="btn p" type="button" data-act="labels-print">${ico('printer')}${worded(['طباعة الملصقات', 'Print labels'])}</button>
    </div>
  </dialog>`)
  on({
    actions: [
      ['[data-act="labels"]', openLabels],
      ['[data-act="labels-print"]', () => void print()],
    ],
    typing: [['[data-sig]', ({ dataset, value }) => type(dataset.sig ?? '', value)]],
  })
  document.addEventListener('langchange', drawLabels)
  document.addEventListener('keydown', (event) => {
    // Ctrl+L is among the reserved keys, so no action can be given it and this listener doesn't
    // compete with the one in readKeys. It keeps the same condition: nothing happens under an open
    // dialog.
    if (!counterListens() || PH.keyName(event) !== 'Ctrl+L') return
    event.preventDefault()
    openLabels()
  })
}

function openLabels() {
  const sale = PH.sale()
  if (!sale.lines.length) {
    TAV.toast(TAV.t('أضف صنفاً إلى البيع أولاً', 'Add an item to the sale first'), 'info')
    return
  }
  // Kept for as long as the dialog is used, so that typing and printing stay with this sale. It
  // must be set before drawLabels, which does nothing without it.
  labelled = sale
  drawLabels()
  PH.openDlg('labels')
  const fields = PH.$$<HTMLInputElement>('#labelsBody [data-sig]')
  // The first item still without directions gets the focus, or the first item when all have them.
  const first = fields.find(({ value }) => !value) ?? fields[0]
  if (first) setTimeout(() => first.focus(), 30) // after the dialog has placed the focus
}

function drawLabels() {
  // The language can change before the dialog was ever opened.
  if (!labelled) return
  const body = PH.$('#labelsBody') as Element
  // The sample pharmacy shows finished labels; elsewhere there are fields to type in, built anew
  // so that they show what the sale holds now.
  if (PH.DEMO) draw(body, html`<div class="labels">${labels.sampleLabels(labelled)}</div>`)
  else draw(body, directions(labelled), { fresh: true })
  allowPrint()
}

function directions(sale: Sale) {
  const hint = TAV.t(
    'اكتب طريقة الاستعمال لكل صنف كما وصفها الطبيب. الصنف بلا تعليمات لا يُطبع له ملصق.',
    'Type the directions of each item as the doctor prescribed them. An item with no directions prints no label.',
  )
  const example = TAV.t(
    'مثال: قرص واحد كل 12 ساعة بعد الأكل لمدة 5 أيام',
    'e.g. 1 tablet every 12 hours after food for 5 days',
  )
  return html`<p>${hint}</p>${sale.lines.map((line) => {
    const row = PH.DB.drug(line.id) as DrugRow
    return html`<div class="field">
      <label for="sig-${line.id}">${PH.title(row)} · ${labels.lblQty(line)}</label>
      <input class="in" id="sig-${line.id}" data-sig="${line.id}" value="${labels.lblSig(sale, line)}" dir="auto"
        maxlength="${LONGEST_DIRECTIONS}" placeholder="${example}" autocomplete="off">
    </div>`
  })}`
}

/**
 * Each input goes straight into the sale. The fields aren't redrawn, which leaves the caret alone;
 * only the print button is brought up to date.
 */
function type(id: string, typed: string) {
  if (labelled) labels.setDirections(labelled, id, typed)
  allowPrint()
}

/**
 * The print button and the printing both take their labels from here, so the button is enabled
 * just when there is something to print.
 */
const stickers = (sale: Sale) => (PH.DEMO ? labels.sampleLabels(sale) : labels.typedLabels(sale))

const printButton = () => PH.$('[data-act="labels-print"]') as HTMLButtonElement

function allowPrint() {
  printButton().disabled = !labelled || !stickers(labelled).length
}

async function print() {
  if (!labelled) return
  // Keeps a second click from starting another print while this one is under way.
  printButton().disabled = true
  try {
    const isPrinted = await TAV.printContent(html`${stickers(labelled)}`, {
      ...{ kind: 'label', edgeToEdge: true, paper: [50, 30] },
    })
    // If nothing was printed the dialog stays open, and the user can try again.
    if (isPrinted) PH.closeDlg('labels')
  } finally {
    // Runs after a failure too, and works the button's state out anew instead of simply enabling
    // it.
    allowPrint()
  }
}
