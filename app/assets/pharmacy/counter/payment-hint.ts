// Why the current sale can't be paid as it stands, with the ways out.
import { html, ico, type Markup } from '../../markup.ts'
import { approvals } from './approvals.ts'
import { counter } from './model.ts'
import { creditAccount, type Sale } from './sale.rules.ts'

/** `isNobody`: nobody is known who would owe the credit. `unlisted`: the names of items that nothing checked. */
export function paymentHint(sale: Sale, total: number, isNobody: boolean, unlisted: string[]) {
  // One hint is shown at a time, and the order decides which: closed shift, credit limit, nobody
  // to owe, then unchecked items. Without a shift no other remedy would help yet.
  if (!PH.shv(PH.HERE).open) {
    const open = html`<button class="btn s" type="button" data-open-shift>${TAV.t('فتح الوردية', 'Open shift')}</button>`
    return warning(TAV.t('جلسة بيع مطلوبة', 'A sale session is required'), open)
  }
  const over = PH.overLimit(sale, total)
  if (over) return overLimit(sale, over, total)
  if (isNobody) {
    const text = TAV.t(
      'البيع الآجل يحتاج زبوناً مسجّلاً أو جهة أو موظفاً',
      'Credit needs a registered customer, a corporate account or an employee',
    )
    return warning(
      text,
      html`<button class="btn s" type="button" data-act="cust">${TAV.t('اختيار', 'Choose')}</button>`,
    )
  }
  if (unlisted.length) {
    return warning(`${TAV.t('لم يُفحص (غير مدرج): ', 'Not checked (unlisted): ')}${unlisted.join(TAV.t('، ', ', '))}`)
  }
}

/**
 * An approval turns the warning into a plain status without buttons, but the excess stays
 * readable.
 */
function overLimit(sale: Sale, over: number, total: number) {
  const limit = `${TAV.t('حد الآجل ', 'Credit limit ')}${PH.num(PH.limitOf(sale)?.lim)}`
  if (counter.isLimitApproved(sale, total)) {
    const settled = TAV.t('تجاوز بموافقة المدير: ', 'exceeded with the manager’s approval: ')
    return html`<div class="alert ok" role="status" data-key="hint">${ico('check')}<span>${limit} · ${settled}${PH.num(over)}</span></div>`
  }
  // The two buttons are only marked here; their presses are bound with the rest of the payment.
  return warning(
    `${limit} · ${TAV.t('يتجاوزه بـ ', 'over by ')}${PH.num(over)}`,
    html`<button class="btn s" type="button" data-lim-pay>${TAV.t('دفع الفرق', 'Take the difference')}</button>
      <button class="btn s" type="button" data-lim-ok>${TAV.t('موافقة المدير', 'Manager approval')}</button>`,
  )
}

const warning = (text: string, buttons?: Markup) =>
  html`<div class="alert warn long" role="status" data-key="hint">${ico('triangle-alert')}<div><p>${text}</p>${buttons && html`<div class="row">${buttons}</div>`}</div></div>`

/** A manager lets the sale pass its credit limit. */
export async function askOverLimit() {
  // The sale is held on to while the manager is asked, and the callback tells whether it is still
  // the current one.
  const sale = PH.sale()
  const limit = PH.limitOf(sale)
  if (!limit) return
  // Taken before the wait, so that the consent is recorded for the account and excess as they
  // stood when it was asked for, not for what was changed meanwhile.
  const [account, over] = [creditAccount(sale), PH.overLimit(sale)]
  const consent = await approvals.creditOverLimit([limit.name, limit.name], () => PH.sale() === sale)
  if (!consent) return
  counter.approveLimit(sale, account, over, consent)
  PH.renderPay()
}
