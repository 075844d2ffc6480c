// The panel beside the basket: whose sale it is, and what it comes to.
import { draw } from '../../draw.ts'
import { html, ico, ltr, type Markup } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import { type Customer, WALK_IN } from '../customers/customers.rules.ts'
import { discountBlock, discountWarning } from './discount.ts'
import { counter } from './model.ts'
import { addPayment, renderPayment } from './payment.ts'
import { openPrescription } from './prescription.ts'
import type { SaleFigures } from './pricing.rules.ts'
import type { Sale } from './sale.rules.ts'

/**
 * Draws only the empty frame. `renderPay` fills `payWho`, `paySums` and `payDisc`, and the payment
 * module fills `payIn` and `payEnd`, so an id changed here must change there too.
 */
export const panel = () => html`<section class="pay card">
  <div class="pay-c1" id="payWho"></div>
  <div class="pay-c2"><div id="paySums"></div><div id="payDisc"></div></div>
  <div class="pay-c3" id="payIn"></div>
  <div class="pay-c4" id="payEnd"></div>
</section>`

/**
 * Binds the presses by selector, apart from drawing, so that `renderPay` can replace the buttons
 * as often as it likes without binding them again.
 */
export function addPanel() {
  addPayment()
  on({
    actions: [
      ['[data-act="scope-home"]', () => PH.setScope(PH.HERE)],
      ['[data-tier]', ({ dataset }) => setTier(dataset.tier as Sale['tier'])],
    ],
  })
}

/**
 * Redraws the whole panel from the current sale, with figures calculated anew instead of kept. The
 * payment part works out its own figures, so it needs nothing handed over.
 */
export function renderPay() {
  const sale = PH.sale()
  draw(PH.$('#payWho') as Element, html`${from()}${fields(sale)}${facts(sale)}`)
  draw(PH.$('#paySums') as Element, sums(sale, PH.calc()))
  draw(PH.$('#payDisc') as Element, html`${discountBlock()}`)
  renderPayment()
}

/**
 * Names the branch that is sold from. The hint appears when another scope is on view; the button
 * back appears in it only if `ORG` allows the viewer this branch, so without `ORG` the hint stands
 * alone.
 */
function from() {
  const here = PH.brName(PH.HERE)
  const isElsewhere = PH.scope !== PH.HERE
  const mayReturn = ORG?.allows(ORG.viewer(), `u:${PH.HERE}`)
  return html`<div class="from" data-key="from">${ico('store')}<span class="el">${TAV.t('البيع من: ', 'Selling from: ')}${here}</span>
      <span class="badge">${TAV.t('هذا الجهاز', 'This till')}</span></div>
    ${
      isElsewhere &&
      html`<div class="alert info long" data-key="scope">${ico('info')}<div><p>${scopeHint(here)}</p>
      ${mayReturn && html`<button class="btn s" type="button" data-act="scope-home">${TAV.t('العودة إلى ', 'Back to ')}${PH.brShort(PH.HERE)}</button>`}</div></div>`
    }`
}

const scopeHint = (here: string) =>
  TAV.t(
    `نطاق العرض الآن «${PH.scopeName()}». نقطة البيع في هذا الجهاز تبيع دائماً من مخزون ${here} وتُسجَّل في ورديته.`,
    `The view is set to “${PH.scopeName()}”. The counter on this till always sells from ${here}’s stock and into its shift.`,
  )

/**
 * Both buttons carry the same action, so a press on the prescription opens the customer dialog as
 * well. The prescription is shown without its first three characters, or as a dash when none is
 * open.
 */
function fields({ pid }: Sale) {
  const field = (label: string, value: unknown, key?: string) =>
    html`<button class="pf" type="button" data-act="cust"><small>${label}${key && html`<kbd>${key}</kbd>`}</small><b class="el">${value}</b></button>`
  return html`<div class="pfs" data-key="fields">
    ${field(TAV.t('الزبون', 'Customer'), PH.customerName(pid), PH.posKeys().cust)}
    ${field(TAV.t('الوصفة', 'Prescription'), ltr(openPrescription(pid)?.slice(3) ?? '—'))}
  </div>`
}

/**
 * The cast holds only for an id that has a record, so callers rule out the walk-in customer first.
 */
const customerOf = (pid: string) => PH.PATIENTS[pid] as Customer

/** What to know about the customer before handing anything over. */
function facts({ pid }: Sale) {
  if (pid === WALK_IN) return
  const { allergies, meds, omeds = [], debt } = customerOf(pid)
  const outside = TAV.t('من خارج الصيدلية', 'Not sold here')
  const badges: Markup[] = [
    ...allergies.map(
      (allergy) => html`<span class="badge danger">${TAV.t('حساسية: ', 'Allergy: ')}${PH.alTxt(allergy)}</span>`,
    ),
    ...meds.flatMap((id) => {
      // An id without a row in the medicine list gives an empty array, which `flatMap` drops, so
      // no blank badge is drawn.
      const row = PH.DB.drug(id)
      return row ? [html`<span class="badge">${PH.pn(row)}</span>`] : []
    }),
    ...omeds.map(({ n, id }) => html`<span class="badge line" title="${outside}">${PH.T(n) || id}</span>`),
    ...(debt > 0 ? [html`<span class="badge warn">${TAV.t('دين', 'Debt')} ${PH.num(debt)}</span>`] : []),
  ]
  return badges.length > 0 && html`<div class="facts" id="custInfo" data-key="facts">${badges}</div>`
}

/**
 * Lists how the total comes about. A retail sale with an offer of 500 and a discount of 1,000
 * shows the subtotal, −500 and −1,000 above the total; one without offer, points or discount shows
 * the total alone.
 */
function sums(sale: Sale, figures: SaleFigures) {
  const { sub, offer, offerLabel, redeem, disc, total } = figures
  const isWholesale = sale.tier === 'w'
  const rows: [label: unknown, amount: unknown][] = []
  // A wholesale sale gets its subtotal row even with nothing taken off, because the row's label is
  // what names the price level.
  if (offer || redeem || disc || isWholesale) {
    const label = isWholesale
      ? TAV.t('المجموع الفرعي بسعر الجملة', 'Subtotal at wholesale price')
      : TAV.t('المجموع قبل الخصم', 'Before the discount')
    rows.push([label, PH.num(sub)])
  }
  if (offer) rows.push([PH.T(offerLabel), less(offer)])
  if (redeem) rows.push([TAV.t('صرف نقاط الولاء', 'Loyalty points redeemed'), less(redeem)])
  if (disc) rows.push([discountLabel(sale, figures), less(disc)])
  // The currency is kept apart from the amount because its side depends on the language: after the
  // number in Arabic, before it in English.
  const [currency, amount] = [html`<span class="cur">${TAV.cur[TAV.lang]}</span>`, PH.num(total)]
  return html`${tierSwitch(sale)}
    ${rows.length > 0 && html`<dl class="figures" data-key="figures">${rows.map(([label, value]) => html`<dt>${label}</dt><dd class="num">${value}</dd>`)}</dl>`}
    ${discountWarning()}
    ${sale.note && html`<button class="sale-note" type="button" data-key="note" data-act="note" title="${TAV.t('تعديل الملاحظة', 'Edit the note')}">${ico('file-text')}<span>${sale.note}</span></button>`}
    <div class="grand" data-key="total" data-total="${total}"><span>${TAV.t('الإجمالي', 'Total')}</span><output>${TAV.t(html`${amount} ${currency}`, html`${currency} ${amount}`)}</output></div>`
}

/**
 * Isolated as left-to-right, so that the minus sign stays in front of the number within Arabic
 * text.
 */
const less = (amount: number) => ltr(`−${PH.num(amount)}`)

/**
 * Joins what is known of the discount: 10 percent with an approval that has `any` set reads "Sale
 * discount · 10% · approved by a manager". The approval is named only if the figures count it and
 * the sale still holds it.
 */
function discountLabel({ disc: { type, v }, discOk }: Sale, figures: SaleFigures) {
  const parts: unknown[] = [TAV.t('خصم البيع', 'Sale discount')]
  if (type === 'round') parts.push(`${TAV.t('تقريب ', 'rounded ')}${PH.num(v)}`)
  if (type === 'pct') parts.push(ltr(`${v}%`))
  if (figures.discOk && discOk) {
    const approver = discOk.any ? TAV.t('مدير', 'a manager') : PH.firstName(PH.whoName(discOk.by))
    parts.push(`${TAV.t('بموافقة ', 'approved by ')}${approver}`)
  }
  // The separator goes before each part but the first, so a lone label has none.
  return html`${parts.map((part, i) => html`${i > 0 && ' · '}${part}`)}`
}

/** Offered where wholesale is sold at all, or to leave it. */
function tierSwitch({ tier, org }: Sale) {
  // A sale that is already wholesale keeps the switch even where the setting or the layout would
  // hide it; otherwise it could not be put back to retail. Permission to give discounts is needed
  // in either case.
  const isWanted = PH.ui.on('pos', 'bits', 'tier') && (org || PH.ui.get('g.wholesale') === true)
  if (!PH.can('discount') || (tier !== 'w' && !isWanted)) return
  const buttons = PH.segBtns('tier', tier, [
    ['r', TAV.t('مفرد', 'Retail')],
    ['w', TAV.t('جملة', 'Wholesale')],
  ])
  return html`<div class="tier" data-key="tier" data-cu-bit="tier" data-cu-l="مفتاح سعر الجملة|Wholesale price switch"><span>${TAV.t('السعر', 'Price')}</span><span class="seg s">${buttons}</span></div>`
}

/**
 * The tier is set before drawing, as the quick items and the counter are then drawn from the
 * changed sale.
 */
function setTier(tier: Sale['tier']) {
  counter.setTier(tier)
  PH.renderQuick()
  PH.renderPOS()
}
