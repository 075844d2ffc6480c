// The dialog that sells something by name and price, outside the stock.
import { addForm } from '../../forms/form.ts'
import { html } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import { worded } from '../../shell/screens.ts'
import { counter } from './model.ts'
import { clearSearch, searchField } from './search.ts'
import { readUnlisted } from './unlisted.rules.ts'

/**
 * Registers the form and the button that opens it, which the search shows when it finds nothing.
 * The ready check, the sum and the sale all go through `readUnlisted`, so the amount shown is the
 * amount sold.
 */
export function addUnlistedDialog() {
  const open = addForm('xitem', () => {
    // What was searched for in vain is the name.
    const searched = searchField().value.trim().slice(0, 60)
    return {
      title: ['صنف غير مدرج', 'Unlisted item'],
      fields: {
        name: { kind: 'text', id: 'xiName', label: ['الاسم', 'Name'], value: searched, required: true, length: 60 },
        price: { kind: 'money', id: 'xiPrice', label: ['السعر', 'Price'], required: true, length: 10 },
        q: { kind: 'whole', id: 'xiQty', label: ['الكمية', 'Quantity'], value: 1, length: 5 },
      },
      body: ({ name, price, q }) =>
        html`${name}<div class="pair">${price}${q}</div><p class="msg">${worded(NO_STOCK)}</p>`,
      focus: searched ? 'price' : 'name',
      isReady: (typed) => readUnlisted(typed, PH.DEMO).isValid,
      sum(typed) {
        // In the sample 1,100 × 2 shows 2,000, and the label tells why it isn't 2,200.
        const { item, isValid, isRounded } = readUnlisted(typed, PH.DEMO)
        if (!isValid) return html``
        const label = isRounded
          ? TAV.t('يُقرَّب السعر إلى أقرب 250', 'The price is rounded to the nearest 250')
          : TAV.t('الإجمالي', 'Total')
        return html`<span>${label}</span><b>${TAV.money(item.price * item.q)}</b>`
      },
      cancel: false,
      submit: ['إضافة إلى البيع', 'Add to the sale'],
      submitId: 'xiOk',
      cap: 'sales',
      act(typed) {
        // The item as read, not as typed: its price may be rounded, and its quantity is at least
        // 1.
        counter.addUnlisted(readUnlisted(typed, PH.DEMO).item)
        // A text left in the search would be reported by `tellUnsold` as not in the basket.
        clearSearch(true)
      },
      redraw: PH.renderPOS,
    }
  })
  // Wrapped, as an action is called with the pressed element, which `open` shouldn't get.
  on({ actions: [['[data-act="other"]', () => open()]] })
}

const NO_STOCK = [
  'يُباع بالاسم والسعر، لا يدخل في أرصدة المخزون، ويظهر في التقارير ضمن «أصناف أخرى».',
  'Sold by name and price. It does not move the stock counts; reports show it under “other items”.',
] as const
