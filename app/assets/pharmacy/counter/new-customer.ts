// A customer's file that is made in the middle of a sale: a name, and a phone if there is one.
import { addForm } from '../../forms/form.ts'
import { html } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import { worded } from '../../shell/screens.ts'
import { newCustomer, setCustomer } from './customer.rules.ts'
import { say } from './say.ts'

/** Answers the function that opens the form with what was searched for. */
export function addNewCustomer() {
  // The button is drawn later, as the form's `more`, so its press is bound by selector; the id
  // must stay the same in both places.
  on({ actions: [['#cBack', back]] })
  return addForm('newcust', (searched?: string) => {
    const isPhone = /^[\d\s+-]+$/.test(searched ?? '')
    return {
      title: ['اختيار الزبون', 'Choose the customer'],
      fields: {
        name: {
          kind: 'text',
          id: 'cName',
          label: ['الاسم', 'Name'],
          value: isPhone ? '' : searched,
          required: ['اكتب اسم الزبون أولاً', 'Enter the customer’s name first'],
          length: 80,
        },
        phone: { kind: 'phone', id: 'cPhone', label: ['الهاتف', 'Phone'], value: isPhone ? searched : '', length: 24 },
      },
      // Either kind of search fills one field and leaves the other to type: "0770 123" arrives as
      // the phone with the focus on the name, "Ali" as the name with the focus on the phone.
      body: ({ name, phone }) => html`<p>${worded(INTENT)}</p>${name}${phone}`,
      focus: searched && !isPhone ? 'phone' : 'name',
      more: html`<button class="btn" type="button" id="cBack">${worded(['رجوع', 'Back'])}</button>`,
      cancel: false,
      submit: ['إنشاء', 'Create'],
      submitId: 'cAdd',
      cap: 'sales',
      // The record is stored under its new id before the sale is given that id, because the panel
      // looks the customer up in `PH.PATIENTS`.
      act({ name, phone }) {
        const { id, file } = PH.nextCustomer('counter')
        PH.PATIENTS[id] = newCustomer(name, phone, file)
        say(setCustomer(PH.sale(), id))
      },
      redraw: PH.renderPOS,
    }
  })
}

/**
 * Leaves without creating anything, since a record is written only on submit.
 */
function back() {
  PH.closeDlg('newcust')
  PH.openDlg('cust')
}

const INTENT = [
  'ملف مريض جديد — يُنشأ ويُختار لهذا البيع',
  'New patient file — created and chosen for this sale',
] as const
