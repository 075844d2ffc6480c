// The receipt of a sale, shown to be printed again, and the printing on the receipt printer's roll.
import { draw, elements } from '../../draw.ts'
import { html, ico, type Markup } from '../../markup.ts'
import { dialogHead } from '../../shell/dialog-head.ts'
import { on } from '../../shell/dispatch.ts'
import { offer } from '../../shell/offer.ts'
import { worded } from '../../shell/screens.ts'
import type {} from '../core/ph.ts'
import type { Invoice } from './invoice.rules.ts'
import { type ClosingRecord, createReceipts, type Receipts } from './receipt.rules.ts'

declare module '../../shell/ph.ts' {
  interface PageShell {
    /** Shows the receipt of an invoice of today by its number. */
    reprint(no: string): void
    /** Prints the report of a closed shift. Answers whether it was printed. */
    zPrint(record: ClosingRecord): Promise<boolean>
  }
}

const ROLL_MM = 80
/** The longest page that a print may have. A longer receipt goes on over the next one. */
const LONGEST_MM = 300
const PX_PER_MM = 96 / 25.4

let receipts: Receipts
let shown: Invoice | undefined

export function addReceipt() {
  receipts = createReceipts({
    clock: PH.CLK,
    language: () => TAV.lang,
    items: PH,
    head: () => PHID.head(PH.brName(PH.HERE)),
    invWho: PH.invWho,
    whoName: PH.whoName,
    tillName(id) {
      const name = PH.devName(id)
      return name === '—' ? undefined : name
    },
    closes: PH,
  })
  offer({ reprint, zPrint: (record) => printRoll(receipts.closingReport(record)) })
  PH.addDialog(html`<dialog class="dlg" id="dlg-last" data-cap="sales" aria-labelledby="lastTitle">
    ${dialogHead('lastTitle', ['آخر إيصال', 'Last receipt'])}
    <div class="dlg-b" id="lastPaper"></div>
    <div class="dlg-f">
      <button class="btn" type="button" data-close>${worded(['إغلاق', 'Close'])}</button>
      <button class="btn p" type="button" data-act="last-print" autofocus>${ico('printer')}${worded(['طباعة', 'Print'])}</button>
    </div>
  </dialog>`)
  on({
    actions: [
      ['[data-act="last"]', () => openLast()],
      ['[data-act="last-print"]', (button) => void printShown(button as HTMLButtonElement)],
    ],
  })
  document.addEventListener('langchange', drawShown)
}

function reprint(no: string) {
  const invoice = [...PH.INVOICES, ...PH.olderInv(PH.HERE)].find((each) => each.no === no)
  if (invoice) openLast(invoice)
  else TAV.toast(TAV.t('الفاتورة غير متاحة على هذا الجهاز', 'The invoice is unavailable on this device'), 'info')
}

/** Shows a receipt; without an invoice the newest of today. */
function openLast(invoice = PH.INVOICES[0]) {
  if (!invoice) {
    TAV.toast(TAV.t('لا إيصال سابق في هذه الوردية', 'No earlier receipt in this shift'), 'info')
    return
  }
  shown = invoice
  drawShown()
  PH.openDlg('last')
}

function drawShown() {
  if (shown) draw(PH.$('#lastPaper') as Element, receipts.receiptHTML(shown))
}

async function printShown(button: HTMLButtonElement) {
  if (!shown) return
  button.disabled = true
  try {
    if (await printRoll(receipts.receiptHTML(shown))) PH.closeDlg('last')
  } finally {
    button.disabled = false
  }
}

/** The paper is as long as what stands on it. */
async function printRoll(content: Markup) {
  const length = Math.min(LONGEST_MM, Math.ceil(await lengthOf(content)))
  return TAV.printContent(content, { kind: 'receipt', edgeToEdge: true, paper: [ROLL_MM, length] })
}

async function lengthOf(content: Markup) {
  const trial = document.createElement('div')
  trial.className = 'tav-print'
  trial.append(elements(content))
  document.body.append(trial)
  trial.getBoundingClientRect() // laying it out asks for its fonts
  await document.fonts.ready
  const { height } = trial.getBoundingClientRect()
  trial.remove()
  return height / PX_PER_MM
}
