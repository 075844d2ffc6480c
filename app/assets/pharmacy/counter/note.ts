// The note that is printed on a sale's receipt.
import { addForm } from '../../forms/form.ts'
import { html } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import { worded } from '../../shell/screens.ts'
import { counter } from './model.ts'

/**
 * The form is described by a function, so the note is read from the sale when that function runs,
 * not when the handlers are set up.
 */
export function addNote() {
  const open = addForm('note', () => ({
    title: ['ملاحظة على البيع', 'Note on the sale'],
    fields: {
      note: {
        kind: 'text',
        label: ['تُطبع على الإيصال وتُحفظ مع الفاتورة', 'Printed on the receipt and kept with the invoice'],
        value: PH.sale().note,
        length: 120,
      },
    },
    more: html`${PH.sale().note && html`<button class="btn d" type="button" data-act="note-remove">${worded(['حذف الملاحظة', 'Remove the note'])}</button>`}`,
    submit: ['حفظ', 'Save'],
    cap: 'sales',
    act({ note }) {
      counter.setNote(note)
    },
    redraw: PH.renderPay,
  }))
  // The wrapper keeps the pressed element, which handlers are given, from reaching `open` as an
  // argument.
  on({
    actions: [
      ['[data-act="note"]', () => open()],
      ['[data-act="note-remove"]', remove],
    ],
  })
}

/**
 * Goes past the form's submit, so it has to close the dialog and redraw by itself.
 */
function remove() {
  counter.setNote('')
  PH.closeDlg('note')
  PH.renderPay()
}
