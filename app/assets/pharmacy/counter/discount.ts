// The discount of the current sale: typed as a percent or an amount, or one of the ready ones. Above
// the limit of the seller's role a manager approves it.
import { html, ico, ltr, type Markup } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { approvals } from './approvals.ts'
import {
  chosenUnit,
  convertDiscount,
  type DiscountUnit,
  discountPresets,
  isNeither,
  type Preset,
  typedDiscount,
  unitOf,
} from './discount.rules.ts'
import { onKey } from './keys.ts'
import { counter } from './model.ts'
import { isAboveSale } from './pricing.rules.ts'
import { type Discount, lineCount, type Sale } from './sale.rules.ts'
import { say } from './say.ts'
import { searchField } from './search.ts'

/** The sale whose discount is being typed: all of that is undone in one step. */
let typing: Sale | undefined

/** What was typed last is no discount: the sale for which it was meant, and why. */
let refused: { sale: Sale; why: Pair } | undefined

export function addDiscount() {
  on({
    typing: [['#dVal', type]],
    actions: [
      ['[data-du]', ({ dataset }) => changeUnit(dataset.du as DiscountUnit)],
      ['[data-dpre]', ({ dataset }) => choose(dataset.dpre ?? '')],
      ['#dClear', () => set({ type: 'pct', v: 0 })],
      ['[data-disc-cap]', applyLimit],
      ['[data-disc-ok]', () => void askManager()],
      ['[data-act="discount"]', openDiscount],
    ],
  })
  onKey({ discount: openDiscount })
  // Enter and Escape both keep what was typed and go back to the search. Moving the focus also
  // runs the `focusout` handler below, which ends the typing.
  document.addEventListener('keydown', (event) => {
    if (!isDiscountField(event.target) || !['Enter', 'Escape'].includes(event.key)) return
    event.preventDefault()
    searchField().focus()
  })
  // Leaving the field closes the undo step, so the next typing takes a snapshot of its own. A
  // percentage that is too high is told only now, since 150 may be the way to 1500.
  document.addEventListener('focusout', ({ target }) => {
    if (!isDiscountField(target)) return
    typing = undefined
    say(refused?.why)
  })
}

const isDiscountField = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof Element && target.matches('#dVal')

const NO_DISCOUNT: Pair = ['لم يُعطَ خصم: النسبة حتى 100%', 'No discount was given: a percentage goes up to 100%']
const NOT_WHOLE: Pair = ['اكتب الخصم رقماً صحيحاً دون كسور', 'Type the discount as a whole number']

/** The sale is about to complete without the discount that somebody typed: says so once, and answers whether it did. */
export function tellRefusedDiscount() {
  // With nothing refused this compares `undefined` to the sale and answers false. A refusal that
  // belongs to another sale doesn't hold this one up either.
  if (refused?.sale !== PH.sale()) return false
  say(refused.why)
  // Forgotten once told, so a second try to complete the sale isn't stopped for the same text.
  refused = undefined
  searchField().focus()
  return true
}

const isOffered = () => PH.can('sales') && PH.ui.on('pos', 'bits', 'disc')

/** Two blocks for `draw`, so that the ready discounts follow while somebody types in the field. */
export function discountBlock() {
  if (!isOffered()) return
  return html`${entry()}${readyDiscounts()}`
}

/**
 * Draws the field from the sale's stored discount. A rounding has no typed figure, so the field
 * stays empty and its placeholder shows the dinars it comes to.
 */
function entry() {
  const sale = PH.sale()
  const { want } = PH.calc()
  const { type, v } = sale.disc
  const isEmpty = !lineCount(sale)
  const off = isEmpty && html`disabled`
  // The unit in force, not the chosen one: 250 typed under percent lights the dinars button.
  const unit = unitOf(sale.disc)
  const label = labelOf(unit)
  const clear = TAV.t('إزالة الخصم', 'Remove the discount')
  const unitButton = (each: DiscountUnit, name: unknown) =>
    html`<button type="button" class="${each === unit && 'active'}" aria-pressed="${each === unit}" data-du="${each}" ${off}>${name}</button>`
  return html`<div class="disc" data-key="disc">
    <div class="in">
      <label for="dVal">${TAV.t('خصم', 'Discount')}</label>
      <input id="dVal" dir="ltr" inputmode="numeric" autocomplete="off" maxlength="11" ${unit === 'amt' && html`data-money`} aria-label="${label}" title="${label}"
        placeholder="${type === 'round' && want ? PH.num(want) : '0'}" value="${type === 'round' || !v ? '' : PH.num(v)}" ${off}>
      <button class="btn q i s" type="button" id="dClear" aria-label="${clear}" title="${clear}" ${!v && html`disabled`}>${ico('x')}</button>
      <kbd>${PH.posKeys().discount}</kbd>
    </div>
    <div class="seg" id="dUnit" role="group" aria-label="${TAV.t('وحدة الخصم', 'Discount unit')}">${unitButton('pct', '%')}${unitButton('amt', TAV.cur[TAV.lang])}</div>
  </div>`
}

const labelOf = (unit: DiscountUnit) =>
  `${TAV.t('خصم البيع', 'Sale discount')}${unit === 'pct' ? ' %' : ''} · ${TAV.t('حدّك', 'your limit')} ${PH.discountCap()}%`

function readyDiscounts() {
  const sale = PH.sale()
  const { sub, offer, redeem } = PH.calc()
  // The base is the same `sub - offer` by which `changeUnit` converts, so both count percentages
  // from one amount.
  const presets = discountPresets({ base: sub - offer, redeem }, sale.disc, !lineCount(sale))
  return html`<div class="disc-ready" data-key="disc-ready">${presets.map(chip)}</div>`
}

/**
 * The button carries its discount as a code such as `round:1000`, which `choose` splits again at
 * the colon.
 */
function chip({ type, v, total, isOpen, isActive }: Preset) {
  const round = TAV.t('تقريب', 'Round')
  const title = `${type === 'round' ? `${round} ${PH.num(v)} · ` : ''}${TAV.t('الإجمالي', 'Total')} ${TAV.money(total)}`
  return html`<button type="button" class="chip ${type} ${isActive && 'active'}" data-dpre="${type}:${v}" aria-pressed="${isActive}"
    title="${title}" ${!isOpen && html`disabled`}>${type === 'pct' ? ltr(`${v}%`) : html`<span class="sr">${round} </span>${PH.num(v)}`}</button>`
}

/** Why less than the asked discount is given, with the ways out; nothing when all of it is. */
export function discountWarning() {
  // The order of the checks decides which way out is offered: first a discount above the whole
  // sale, then one that breaks an item's minimum price, and last the limit of the role.
  const figures = PH.calc()
  const { want, cap, itemCap, overCap, discOk } = figures
  if (isAboveSale(PH.sale(), figures)) {
    const text = TAV.t('الخصم أكثر من قيمة البيع', 'The discount is more than the sale comes to')
    const remove = TAV.t('إزالة الخصم', 'Remove the discount')
    return warning(text, html`<button class="btn s" type="button" data-dpre="pct:0">${remove}</button>`)
  }
  const limit = html`<button class="btn s" type="button" data-disc-cap>${TAV.t('تطبيق الحد', 'Apply the limit')}</button>`
  // No approval button here: a manager's consent answers the role's limit, not an item's minimum
  // price.
  if (want > itemCap) {
    const text = TAV.t(
      'الخصم المطلوب ينزل بأحد الأصناف عن أقل سعر بعد الخصم',
      'The requested discount drops an item below its minimum price',
    )
    return warning(text, limit)
  }
  if (!overCap || discOk) return
  const [asked, percent, most] = [PH.num(want), ltr(`${PH.discountCap()}%`), PH.num(cap)]
  const text = TAV.t(
    html`الخصم المطلوب ${asked} فوق حد دورك ${percent} أي ${most}`,
    html`The discount asked, ${asked}, is above your role’s limit of ${percent} (${most})`,
  )
  const approval = html`<button class="btn s" type="button" data-disc-ok>${TAV.t('موافقة مدير', 'Manager approval')}</button>`
  return warning(text, html`${approval}${limit}`)
}

const warning = (text: unknown, buttons: Markup) =>
  html`<div class="alert warn long" role="status" data-key="disc-warning">${ico('triangle-alert')}<div><p>${text}</p><div class="row">${buttons}</div></div></div>`

/**
 * Does nothing when the field isn't drawn or is disabled, as it is for a sale without lines, so
 * the key and the button may call it at any time.
 */
function openDiscount() {
  const field = PH.$<HTMLInputElement>('#dVal')
  if (!field || field.disabled) return
  field.focus()
  field.select()
  field.scrollIntoView({ block: 'nearest' })
}

/**
 * Runs on each input. The text is judged by the chosen unit, and the sale is redrawn at once:
 * typing 2, 25, 250 under percent gives 2%, 25% and then 250 dinars.
 */
function type(field: HTMLInputElement) {
  const sale = PH.sale()
  const unit = chosenUnit(sale.disc)
  const typed = typedDiscount(field.value, unit)
  // 150 under percent is typed properly but is no discount: the sale gets 0 and the reason is kept
  // for later. A fraction has no `typed` at all.
  const why = typed ? isNeither(field.value, unit) && NO_DISCOUNT : NOT_WHOLE
  refused = why ? { sale, why } : undefined
  // The sale keeps the discount it had before this text.
  if (!typed) return say(NOT_WHOLE)
  // Only the first accepted input for this sale takes a snapshot, and before the change, so one
  // undo brings back the discount from before the typing.
  if (typing !== sale) counter.snap()
  typing = sale
  change(typed)
  showTyped(field, typed)
}

/** The block of the field waits until the focus has left it: what changes at once is set in place. */
function showTyped(field: HTMLInputElement, typed: Discount) {
  const unit = unitOf(typed)
  field.toggleAttribute('data-money', unit === 'amt')
  PH.moneyInput.fmt(field)
  field.title = field.ariaLabel = labelOf(unit)
  for (const button of PH.$$('#dUnit > button')) {
    const isOn = button.dataset.du === unit
    button.classList.toggle('active', isOn)
    button.ariaPressed = String(isOn)
  }
  const clear = PH.$<HTMLButtonElement>('#dClear')
  if (clear) clear.disabled = !typed.v
}

/**
 * Takes codes like `pct:10` or `round:1000`; `pct:0` comes from the warning's remove button and
 * leaves no discount.
 */
function choose(code: string) {
  const [type, v] = code.split(':')
  set({ type: type as Discount['type'], v: Number(v) })
}

function changeUnit(unit: DiscountUnit) {
  const sale = PH.sale()
  const { want, sub, offer } = PH.calc()
  // Both units must match for there to be nothing to do. After 250 typed under percent the unit in
  // force is dinars but the chosen one is percent, so pressing dinars still goes on and makes
  // dinars the choice. A rounding is always turned into a plain figure.
  if (unit === unitOf(sale.disc) && unit === chosenUnit(sale.disc) && sale.disc.type !== 'round') return
  if (want) return set(convertDiscount(unit, want, sub - offer))
  // With nothing to convert, only the unit is switched, without an undo step, and the field is
  // opened for the number.
  sale.disc = { type: unit, v: 0 }
  PH.renderPOS()
  openDiscount()
}

function applyLimit() {
  const { cap, itemCap } = PH.calc()
  // The same button serves both warnings, so the lower limit counts: with `cap` 2,000 and
  // `itemCap` 1,500 the discount becomes 1,500 dinars.
  set({ type: 'amt', v: Math.min(cap, itemCap) })
}

async function askManager() {
  // Held across the wait, so the consent lands on the sale it was asked for and not on one opened
  // meanwhile.
  const sale = PH.sale()
  const { want, cap } = PH.calc()
  const consent = await approvals.discountOverCap(want, cap, () => PH.sale() === sale)
  if (!consent) return
  // Keeps the amount that was approved beside the consent.
  sale.discOk = { ...consent, amt: want }
  PH.renderPOS()
}

/** In one step of its own. */
function set(discount: Discount) {
  // Ends any typing under way, so that later typing gets its own undo step, and drops a refusal
  // that this discount replaces.
  typing = refused = undefined
  counter.snap()
  change(discount)
}

function change(discount: Discount) {
  // An approval holds for one discount only: any change made here takes it away, even a change to
  // a lower one.
  Object.assign(PH.sale(), { disc: discount, discOk: null })
  PH.renderPOS()
}
