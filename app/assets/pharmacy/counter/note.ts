// The note that is printed on a sale's receipt.
import { html } from '../../markup.ts'
import { dialogHead } from '../../shell/dialog-head.ts'
import { on } from '../../shell/dispatch.ts'
import { worded } from '../../shell/screens.ts'
import { counter } from './model.ts'

const field = () => PH.$('#saleNote') as HTMLInputElement

export function addNote() {
  PH.addDialog(html`<dialog class="dlg" id="dlg-note" aria-labelledby="noteTitle">
    ${dialogHead('noteTitle', ['ملاحظة على البيع', 'Note on the sale'])}
    <div class="dlg-b"><div class="field">
      <label for="saleNote">${worded(['تُطبع على الإيصال وتُحفظ مع الفاتورة', 'Printed on the receipt and kept with the invoice'])}</label>
      <input class="in" id="saleNote" maxlength="120" autocomplete="off" dir="auto">
    </div></div>
    <div class="dlg-f">
      <button class="btn d" type="button" data-act="note-remove">${worded(['حذف الملاحظة', 'Remove the note'])}</button>
      <button class="btn" type="button" data-close>${worded(['إلغاء', 'Cancel'])}</button>
      <button class="btn p" type="button" data-act="note-save">${worded(['حفظ', 'Save'])}</button>
    </div>
  </dialog>`)
  on({
    actions: [
      ['[data-act="note"]', open],
      ['[data-act="note-save"]', () => keep(field().value)],
      ['[data-act="note-remove"]', () => keep('')],
    ],
  })
  field().addEventListener('keydown', (event) => {
    if (event.key === 'Enter' && !event.isComposing) keep(field().value)
  })
}

function open() {
  field().value = PH.sale().note
  const remove = PH.$('[data-act="note-remove"]') as HTMLElement
  remove.hidden = !PH.sale().note
  PH.openDlg('note')
}

function keep(note: string) {
  counter.setNote(note)
  PH.closeDlg('note')
  PH.renderPay()
}
