// Where the margins behind the sale prices are set: the organisation's and each branch's.
import { draw } from '../../draw.ts'
import { html, type Markup } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import { num } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { CATS } from '../core/constants.rules.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import { repricingPanel } from './repricing.ts'
import { type MarginSet, PRICES, type PriceKind, reprice, STEPS } from './sale-prices.rules.ts'

/**
 * Set by `addMargins`, which must run before the card is drawn or a handler fires: they all read
 * it.
 */
let model: Model

/**
 * The card is empty at first. `renderPm` fills it, and can do so only once this markup is on the
 * page.
 */
export const marginsPanel = () =>
  html`<div class="margins">${repricingPanel()}<div id="pmCard" class="cu-skip" data-cd="off"></div></div>`

/**
 * The selectors must match the attributes and ids that the markup below writes. `data-pm-org`
 * stands both on the organisation's table and on a branch's switch, and means the same in both:
 * give up the own margins.
 */
export function addMargins(theModel: Model) {
  model = theModel
  on({
    choices: [
      ['[data-pm]', typeMargin],
      ['#pmRound', chooseStep],
    ],
    actions: [
      ['[data-pm-own]', ({ dataset }) => setOwn(dataset.pmOwn ?? '', true)],
      ['[data-pm-org]', ({ dataset }) => setOwn(dataset.pmOrg ?? '', false)],
      ['#pmApply', applyPm],
    ],
  })
}

const isAll = () => PH.scope === 'all'
/**
 * Noted with a change of margins, so that a branch can show who set them last.
 */
const by = () => (isAll() ? 'org' : 'branch')

/**
 * The card is drawn again because one value shows in several places: as a placeholder in other
 * rows, in the notes and in the example price.
 */
function changed() {
  renderPm()
  PH.live?.fast?.()
}

function typeMargin({ dataset, value }: HTMLInputElement) {
  // Takes apart what `table` wrote, for example `org|pain|pack`. A row for all categories has an
  // empty middle part, as in `org||pack`, so there are three parts either way.
  const [scope = '', category = '', kind] = (dataset.pm ?? '').split('|')
  model.prices.setMargin({ scope, category, kind: kind as PriceKind }, value, by())
  changed()
  TAV.toast(TAV.t('حُفظت الهوامش', 'Margins saved'))
}

function chooseStep({ value }: HTMLSelectElement) {
  const { PRICING, ownSet } = model.prices
  // A branch that follows the organisation has no set of its own. Nothing is written then, so the
  // organisation's rounding can't be changed from a branch.
  const set = isAll() ? PRICING.org : ownSet(PH.scope)
  if (set) set.round = Number(value)
  changed()
}

function setOwn(branch: string, isOwn: boolean) {
  if (isOwn) model.prices.ownMargins(branch, 'branch')
  else model.prices.follow(branch)
  changed()
}

function applyPm() {
  // `model.items` holds the stock of the pharmacy that is open here. For another branch only a
  // message appears, and no price is touched.
  if (PH.scope !== PH.HERE) {
    const branch = PH.brShort(PH.scope)
    const said = [
      `حُفظت الهوامش — تُطبَّق على أصناف ${branch} عند فتحها`,
      `Margins saved — they apply to the items of ${branch} when it opens`,
    ] as const
    return TAV.toast(TAV.t(...said))
  }
  // Repricing comes first: it yields the number for the message, and the redraw after it has to
  // show the new prices.
  const count = PH.count(reprice(model.items, model.prices), 'item')
  PH.live?.fast?.()
  PH.renderAll()
  TAV.toast(
    TAV.t(`أُعيد تسعير الأصناف — تغيّر سعر العلبة في ${count}`, `Items repriced — the pack price changed on ${count}`),
  )
}

export function renderPm() {
  const card = PH.$('#pmCard')
  // Without the panel on the page there is no card, and the call does nothing.
  if (card) draw(card, isAll() ? organisation() : oneBranch(PH.scope))
}

/**
 * In the order of `PRICES`: `table` finds a heading by the place of its price kind, so a change to
 * one order needs the same change to the other.
 */
const COLUMNS: readonly Pair[] = [
  ['سعر بيع العلبة', 'Pack sale price'],
  ['سعر بيع المفرد (الشريط)', 'Single (strip) sale price'],
  ['سعر الجملة', 'Wholesale price'],
]

interface Row {
  name: unknown
  note?: unknown
  /** The place of its margins: scope and category. */
  at: string
  /**
   * What the inputs hold. A kind that is missing here leaves its input empty, and the placeholder
   * shows the margin of the wider set instead.
   */
  values?: Partial<Record<PriceKind, number>>
  placeholders?: Partial<Record<PriceKind, number>>
  isOff?: boolean
  action?: Markup
}

/**
 * `at` serves twice: as the key of the row and, with the price kind added, as the address that
 * `typeMargin` reads back. It must hold exactly one bar.
 */
const table = (
  label: string,
  rows: Row[],
) => html`<div class="tbl-wrap"><table class="tbl"><thead><tr><th>${label}</th>${COLUMNS.map((name) => html`<th>${PH.T(name)}</th>`)}</tr></thead>
  <tbody>${rows.map(
    ({ name, note, at, values, placeholders, isOff, action }) =>
      html`<tr data-key="${at}"><td class="two"><b>${name}</b>${note && html`<small>${note}</small>`}${action}</td>${PRICES.map(
        (
          kind,
          place,
        ) => html`<td><div class="in s pm"><input inputmode="decimal" dir="ltr" data-pm="${at}|${kind}" value="${values?.[kind]}" placeholder="${placeholders?.[kind]}"
      aria-label="${name} — ${PH.T(COLUMNS[place])}" ${isOff && 'disabled'}><small>%</small></div></td>`,
      )}</tr>`,
  )}</tbody></table></div>`

/**
 * A category without a margin of its own shows the general one of the same set as its placeholder.
 */
const categoryRows = (scope: string, set: MarginSet, isOff = false): Row[] =>
  Object.entries(CATS).map(([key, name]) => ({
    name: PH.T(name),
    at: `${scope}|${key}`,
    values: set.cats[key],
    placeholders: set,
    isOff,
  }))

function organisation() {
  const { PRICING, ownSet } = model.prices
  const { org } = PRICING
  const t = TAV.t
  // One row for each open branch. The category part of `at` stays empty, since these margins cover
  // all its items. A branch without its own set has empty inputs with the organisation's margins
  // behind them, and no button to go back.
  const branches = model.branches.openBranches().map((branch): Row => {
    const own = ownSet(branch)
    return {
      name: PH.brShort(branch),
      note: own
        ? own.by === 'org'
          ? t('هوامش خاصة — حدّدتها المؤسسة', 'Own margins — set by the organisation')
          : t('هوامش خاصة — حدّدتها الصيدلية', 'Own margins — set by the pharmacy')
        : t('تتبع المؤسسة', 'Follows the organisation'),
      ...{ at: `${branch}|`, values: own, placeholders: org },
      action:
        own &&
        html`<button class="btn t" type="button" data-pm-org="${branch}">${t('العودة إلى هوامش المؤسسة', 'Back to the organisation’s')}</button>`,
    }
  })
  const whole = {
    name: t('المؤسسة', 'The organisation'),
    note: t('الافتراضي لكل صيدلية بلا هوامش خاصة', 'The default for every pharmacy without margins of its own'),
    at: 'org|',
    values: org,
  }
  return html`<h2>${t('هوامش التسعير — المؤسسة وصيدلياتها', 'Pricing margins — the organisation and its pharmacies')}</h2>
    ${table(t('الهامش فوق سعر الشراء', 'Margin over the purchase price'), [whole, ...branches])}
    ${table(t('هوامش المؤسسة حسب الفئة', 'The organisation’s margins by category'), categoryRows('org', org))}
    ${foot(org, 'org')}`
}

function oneBranch(branch: string) {
  const t = TAV.t
  const own = model.prices.ownSet(branch)
  // The set that `setOf` gives for the branch fills the inputs even while it has none of its own;
  // they are then disabled, as is the rounding.
  const set = model.prices.setOf(branch)
  const note = !own
    ? t('قيم المؤسسة — اختر «خاصة» لتغييرها هنا', 'The organisation’s values — choose “own” to change them here')
    : own.by === 'org'
      ? t('آخر تغيير من المؤسسة', 'Last changed by the organisation')
      : t('آخر تغيير من الصيدلية', 'Last changed by the pharmacy')
  const all: Row = { name: t('كل الأصناف', 'All items'), note, at: `${branch}|`, values: set, isOff: !own }
  return html`<div class="row"><h2>${t('هوامش التسعير — ', 'Pricing margins — ')}${PH.brShort(branch)}</h2><span class="sp"></span>
    <div class="seg"><button type="button" class="${!own && 'active'}" aria-pressed="${!own}" data-pm-org="${branch}">${t('تتبع المؤسسة', 'Follow the organisation')}</button>
      <button type="button" class="${own && 'active'}" aria-pressed="${!!own}" data-pm-own="${branch}">${t('خاصة بهذه الصيدلية', 'This pharmacy’s own')}</button></div></div>
    ${table(t('الهامش فوق سعر الشراء', 'Margin over the purchase price'), [all, ...categoryRows(branch, set, !own)])}
    ${foot(set, branch, !own)}`
}

/**
 * The rounding step shows as 250 where the set names none. The button to reprice is left out for
 * the organisation, because `applyPm` works on the items of one pharmacy.
 */
function foot({ round = 250 }: MarginSet, scope: string, isOff = false) {
  const t = TAV.t
  // The example goes through the same calculation as real prices, with the margins of this scope,
  // so it moves with every redraw after a change: a pack bought at 4,000, with 2 strips.
  const { pack, strip, whole } = model.prices.priceFor(4000, 2, 'pain', scope)
  return html`<div class="row"><label class="row nw">${t('تقريب الأسعار إلى أقرب أعلى', 'Round prices up to the nearest')}
      <select class="in s" id="pmRound" ${isOff && 'disabled'}>${STEPS.map((step) => html`<option value="${step}" ${step === round && 'selected'}>${num(step)}</option>`)}</select></label>
    <small>${t('مثال: علبة بسعر شراء 4,000 فيها شريطان ← العلبة', 'Example: a pack bought at 4,000 with 2 strips → pack')} ${num(pack)}${t(' · الشريط ', ' · strip ')}${num(strip)}${t(' · الجملة ', ' · wholesale ')}${num(whole)}</small><span class="sp"></span>
    ${scope !== 'org' && html`<button class="btn" type="button" id="pmApply">${t('إعادة تسعير الأصناف بهذه الهوامش', 'Reprice the items with these margins')}</button>`}</div>`
}
