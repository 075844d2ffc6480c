// How the current sale is paid: the type, what was received, what that leaves, and the button that completes the sale.
import { draw } from '../../draw.ts'
import { html, ico } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import { NOTES, PAY, type PaymentKind } from '../core/constants.rules.ts'
import { WALK_IN } from '../customers/customers.rules.ts'
import { tellRefusedDiscount } from './discount.ts'
import { finalize } from './finish.ts'
import { onKey } from './keys.ts'
import { counter } from './model.ts'
import { type Due, dueOf, type PadKey, padAmount, payDifference, typedAmount } from './payment.rules.ts'
import { askOverLimit, paymentHint } from './payment-hint.ts'
import type { Safety } from './safety.rules.ts'
import { safety } from './safety.ts'
import type { Sale } from './sale.rules.ts'
import { say } from './say.ts'
import { searchField, tellUnsold } from './search.ts'

/**
 * Looked up on each use, because drawing can replace the field, and a payment that needs no amount
 * has none.
 */
const field = () => PH.$<HTMLInputElement>('#pRec')

export function addPayment() {
  on({
    typing: [['#pRec', type]],
    actions: [
      ['#payType [data-pt]', ({ dataset }) => choose(dataset.pt as PaymentKind)],
      ['[data-bn]', ({ dataset }) => receive((PH.sale().pay.rec ?? 0) + Number(dataset.bn))],
      ['[data-np]', ({ dataset }) => receive(padAmount(PH.sale().pay.rec, dataset.np as PadKey))],
      ['[data-rec]', ({ dataset }) => receive(dataset.rec === 'exact' ? PH.calc().total : null)],
      ['[data-lim-pay]', takeDifference],
      ['[data-lim-ok]', () => void askOverLimit().then(focusAmount)],
      ['#payOk', complete],
    ],
  })
  onKey({
    pay: () => {
      counter.nextPay()
      drawAnew()
    },
    // A key that is held down repeats; only its first press may complete the sale.
    done: ({ repeat }) => repeat || complete(),
  })
  // Before the search, which empties itself as it adds an item.
  document.addEventListener('keydown', readKey, true)
  // Any move of the focus to another element ends the special case of `led`, so returning to the
  // amount by hand counts as intended.
  document.addEventListener('focusin', ({ target }) => {
    if (target !== led) led = undefined
  })
}

/**
 * Each of the two answers whether it had something to tell, and either one stops the sale here.
 * The button, the shortcut and Enter all pass through this check.
 */
function complete() {
  if (!tellUnsold() && !tellRefusedDiscount()) finalize()
}

/** The amount field that Enter led to, as long as it has the focus. */
let led: HTMLElement | null | undefined

/** Enter in the empty search leads on to the amount, and there completes the sale. */
function readKey(event: KeyboardEvent) {
  const { key, target, repeat, isComposing } = event
  // Enter may also just confirm a word in an input method, and a held key must not run through
  // search and amount in one go.
  if (isComposing || repeat) return
  if (key === 'Escape' && target === field()) return searchField().focus()
  if (key !== 'Enter') return
  if (target === field()) enterAmount()
  else if (target === searchField() && !searchField().value) {
    focusAmount()
    // Set after the focus has moved, because the `focusin` listener would clear it again on the
    // way.
    led = field()
  } else return
  event.preventDefault() // the press would reach what has the focus now
}

/** An empty amount means exact cash, but not for who pressed Enter once too often after a medicine's name. */
function enterAmount() {
  // Enter in the empty search leads here; a second Enter with nothing typed goes back to the
  // search and names the key that completes. With 25,000 typed, or with the field reached by a
  // click, Enter completes at once.
  if (!led || led !== field() || field()?.value) return complete()
  searchField().focus()
  const { done } = PH.posKeys()
  say([`${done} يُتمّ البيع`, `${done} completes the sale`])
}

/**
 * Does nothing where the payment has no amount field. Selecting the content lets the next digit
 * replace it.
 */
function focusAmount() {
  field()?.focus()
  field()?.select()
}

export function renderPayment() {
  draw(PH.$('#payIn') as Element, inputs())
  updPay()
}

/** The amount was not typed: the field shows it, even while it has the focus. */
function drawAnew() {
  // Read before drawing, since the fresh field is no longer the focused one. If the new payment
  // type has no amount, the focus goes to the search, so that typing still lands somewhere.
  const hadFocus = document.activeElement === field()
  draw(PH.$('#payIn') as Element, inputs(), { fresh: true })
  PH.renderPay()
  if (hadFocus) (field() ?? searchField()).focus()
}

function inputs() {
  const sale = PH.sale()
  const { pay } = sale
  const shown = PH.payOn()
  // The type that the sale already has stays listed even when it is no longer offered, so the
  // switch can show it as active. With a single type there is nothing to switch.
  const types = (Object.keys(PAY) as PaymentKind[]).filter((kind) => shown.includes(kind) || kind === pay.type)
  const label = TAV.t('الدفع', 'Payment')
  return html`${
    types.length > 1 &&
    html`<div class="seg" id="payType" data-key="type" role="group" aria-label="${label}" title="${label} (${PH.posKeys().pay})">${types.map(
      (kind) =>
        html`<button type="button" class="${kind === pay.type && 'active'}" aria-pressed="${kind === pay.type}" data-pt="${kind}">${TAV.t(PAY[kind][0], PAY[kind][1])}</button>`,
    )}</div>`
  }${amountLabel(sale) && amount(sale)}`
}

/** Nothing when the payment needs no amount. */
function amountLabel({ pay: { type }, pid, org, emp }: Sale) {
  // The missing label has two uses: no amount field is drawn, as for a card, and on credit it
  // means that nobody is known who would owe the rest.
  if (type === 'cash') return TAV.t('النقد المستلم', 'Cash received')
  if (type === 'mixed') return TAV.t('الجزء النقدي', 'Cash part')
  if (type === 'credit' && (pid !== WALK_IN || org || emp)) return TAV.t('المدفوع الآن', 'Paid now')
}

/**
 * Null shows an empty field and 0 shows a 0, as they mean different things. The cash placeholder
 * is the total, because an empty cash amount counts as exact; elsewhere empty counts as 0.
 */
function amount(sale: Sale) {
  const { type, rec } = sale.pay
  const clear = TAV.t('مسح', 'Clear')
  const placeholder = type === 'cash' ? PH.num(PH.calc().total) : '0'
  return html`<div class="field" data-key="amount"><label for="pRec">${amountLabel(sale)}</label>
      <div class="in received"><input id="pRec" dir="ltr" inputmode="numeric" maxlength="10" autocomplete="off" data-money
        placeholder="${placeholder}" value="${rec === null ? '' : PH.num(rec)}">
        <button class="btn q i s" type="button" data-rec="clear" aria-label="${clear}" title="${clear}">${ico('x')}</button></div></div>
    ${type !== 'credit' && PH.ui.on('pos', 'bits', 'notes') && banknotes()}
    ${PH.ui.on('pos', 'bits', 'numpad') && numberPad()}`
}

/**
 * Notes add up, while "Exact" replaces the amount: two presses on 25,000 make 50,000, and "Exact"
 * then sets it to the total.
 */
const banknotes = () =>
  html`<div class="notes" data-key="notes">${NOTES.map(
    (note) => html`<button class="btn" type="button" data-bn="${note}">${PH.num(note)}</button>`,
  )}<button class="btn t" type="button" data-rec="exact" title="${TAV.t('المبلغ بالضبط', 'Exact amount')}">${TAV.t('بالضبط', 'Exact')}</button></div>`

/**
 * The keys reach `padAmount` as text, so "00" appends two digits in one press. The delete key is
 * drawn separately, after these.
 */
const PAD = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '00', '0']

function numberPad() {
  const label = TAV.t('حذف رقم', 'Delete a digit')
  return html`<div class="pad" data-key="pad">${PAD.map(
    (key) => html`<button class="btn" type="button" data-np="${key}">${key}</button>`,
  )}<button class="btn" type="button" data-np="del" aria-label="${label}" title="${label}">${ico('delete')}</button></div>`
}

/** Follows each key in the amount field, which stays as it is. */
function updPay() {
  const sale = PH.sale()
  const figures = PH.calc()
  const { total } = figures
  const amount = field()
  // Set on the element directly, as the inputs are not redrawn while someone types in them.
  if (amount && sale.pay.type === 'cash') amount.placeholder = PH.num(total)
  const isNobody = sale.pay.type === 'credit' && !amountLabel(sale)
  const state = safety.check(sale)
  // With nobody to owe, the due line would name a debt without a debtor, so it is left out unless
  // change of the last sale is to be shown. What is owed already is the balance of the limited
  // account, else the customer's debt, else 0.
  draw(
    PH.$('#payEnd') as Element,
    html`${(!isNobody || sale.back) && dueLine(dueOf(sale, total, PH.limitOf(sale)?.bal ?? PH.PATIENTS[sale.pid]?.debt ?? 0))}
      ${completeButton(counter.block(sale, figures), sale, state, total)}${paymentHint(sale, total, isNobody, state.other)}`,
  )
}

function dueLine({ label, amount, isWrong }: Due) {
  const [currency, sum] = [html`<span class="cur">${TAV.cur[TAV.lang]}</span>`, PH.num(amount)]
  return html`<div class="due ${isWrong && 'wrong'}" data-key="due"><span>${PH.T(label)}</span>
    <output>${TAV.t(html`${sum} ${currency}`, html`${currency} ${sum}`)}</output></div>`
}

function completeButton(reason: string, sale: Sale, { state, severe }: Safety, total: number) {
  const isUnchecked = state === 'down'
  // A reason that blocks the sale comes first, so the button never promises a question it can't
  // get to. A severe interaction that was already confirmed for this sale is not announced again.
  const asks = !reason && (isUnchecked || (severe && !safety.sevOk(sale)))
  const title = !asks
    ? reason
    : isUnchecked
      ? TAV.t(
          'لم يُفحص: يُطلب تأكيدك قبل إتمام البيع',
          'Not checked: you will be asked to confirm before the sale completes',
        )
      : TAV.t(
          'تداخل شديد: يُطلب تأكيدك قبل إتمام البيع',
          'Severe interaction: you will be asked to confirm before the sale completes',
        )
  // The title carries the reason, so a disabled button still explains itself; an empty reason
  // leaves it enabled.
  return html`<button class="btn p complete" type="button" id="payOk" data-key="ok" title="${title}" ${reason && html`disabled`}>
    ${asks && ico('shield-alert')}<span>${TAV.t('إتمام البيع', 'Complete sale')}</span><span class="sum">${PH.num(total)}</span><kbd>${PH.posKeys().done}</kbd></button>`
}

/**
 * Stores the number and its validity together and redraws only the end of the panel, so that the
 * text and the cursor stay as they are.
 */
function type({ value }: HTMLInputElement) {
  Object.assign(PH.sale().pay, typedAmount(value))
  updPay()
}

/**
 * The focus comes last, because the amount field may only have appeared with the new type.
 */
function choose(kind: PaymentKind) {
  counter.setPay(kind)
  drawAnew()
  focusAmount()
}

/**
 * Replaces the amount and clears the mark for bad text, which belonged to what was typed before.
 */
function receive(rec: number | null) {
  Object.assign(PH.sale().pay, { rec, bad: false })
  drawAnew()
}

/**
 * Adds the excess to what is paid already, up to the total: 4,000 paid and 2,000 over make 6,000.
 * The focus then goes to the amount, where it can still be changed.
 */
function takeDifference() {
  const { total } = PH.calc()
  receive(payDifference(PH.sale().pay.rec, PH.overLimit(), total))
  focusAmount()
}
