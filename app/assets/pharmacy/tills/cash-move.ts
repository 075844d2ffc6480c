// The dialog that moves cash between this PC's drawer and the branch's safe.
import { addForm } from '../../forms/form.ts'
import { html } from '../../markup.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import { moveCash, NO_SHIFT } from './cash-move.rules.ts'
import { shortTillName } from './till-devices.rules.ts'

/**
 * A warning only: the movement can still be recorded, since `moveCash` lets the drawer go below
 * zero.
 */
const BELOW_ZERO: Pair = [
  'تنبيه: رصيد الدرج المتوقع بعد العملية سالب',
  'Warning: negative expected drawer balance after this transaction',
]

/**
 * Registers the form under 'move', the name the button on the cash screen asks for. The fields
 * only collect; the decision whether a movement may be made lies in `moveCash`.
 */
export function addCashMove({ devices }: Model) {
  addForm('move', () => {
    const [ar, en] = shortTillName(devices.here())
    const isOpen = PH.shift.open
    return {
      title: [`إيداع أو سحب نقدي — درج ${ar}`, `Cash in / out — the drawer of ${en}`],
      fields: {
        way: {
          kind: 'choice',
          id: 'mType',
          label: ['الحركة', 'Movement'],
          value: 'in',
          options: [
            ['in', ['إيداع', 'Put cash in']],
            ['out', ['سحب', 'Take cash out']],
          ],
        },
        amount: {
          kind: 'money',
          id: 'mAmt',
          label: ['المبلغ', 'Amount'],
          required: isOpen ? ['أدخل المبلغ', 'Enter the amount'] : NO_SHIFT,
        },
        note: { kind: 'text', id: 'mNote', label: ['ملاحظة', 'Note'], length: 200 },
      },
      focus: 'amount',
      // An amount not yet typed counts as 0, so the line then shows the present expected cash.
      // With 601,500 expected, taking out 700,000 gives −98,500 and the warning appears in place
      // of the sum.
      sum({ way, amount }) {
        const after = PH.devShift().expected + (way === 'in' ? 1 : -1) * (amount || 0)
        if (after < 0) return html`<span class="short">${PH.T(BELOW_ZERO)}</span>`
        return html`${TAV.t(`درج ${ar} بعد الحركة`, `The drawer of ${en} after this`)} <b>${PH.money(after)}</b>`
      },
      submit: ['تسجيل', 'Record'],
      submitId: 'mOk',
      cap: 'sales',
      // Reads `PH.shift.open` again instead of using `isOpen` from above, because the shift may
      // have been closed while the dialog stood open. Publishing is not waited for, and is skipped
      // where `fast` is absent.
      act: ({ way, amount, note }) =>
        moveCash(
          { way: way === 'out' ? 'out' : 'in', amount, note },
          {
            ...{ book: PH.book, branch: PH.HERE, isOpen: PH.shift.open, publish: () => void PH.live.fast?.() },
            failed: (reason) => console.error('book', reason),
          },
        ),
    }
  })
}
