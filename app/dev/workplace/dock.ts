// A counter whose eight panels are arranged by hand.
import type { Dock, DockPanel } from '../../assets/dock/dock.ts'
import { draw } from '../../assets/draw.ts'
import { html, ico, ltr, type Markup } from '../../assets/markup.ts'
import type { Pair } from '../../assets/wording/pair.rules.ts'

/**
 * The dock wants an element and a function for the name. Here the name is a pair of wordings and
 * the element is left out, because the sections don't exist yet when this table is built; install
 * supplies both.
 */
interface Panel extends Omit<DockPanel, 'el' | 'name'> {
  name: Pair
  icon: Parameters<typeof ico>[0]
  body(): Markup
}

const lines: [item: Pair, note: Pair, amount: number, price: number][] = [
  [['وارفارين 5 ملغ', 'Warfarin 5 mg'], ['أقراص · 28 قرصاً', 'Tablets · 28'], 1, 6500],
  [['إيبوبروفين 400 ملغ', 'Ibuprofen 400 mg'], ['أقراص · 20 قرصاً', 'Tablets · 20'], 1, 3000],
  [['أوميبرازول 20 ملغ', 'Omeprazole 20 mg'], ['كبسول · 14 كبسولة', 'Capsules · 14'], 2, 4250],
  [['فيتامين د3 5000 وحدة', 'Vitamin D3 5000 IU'], ['كبسول · 30 كبسولة', 'Capsules · 30'], 1, 7750],
]
/**
 * Worked out once from the fixed lines: 6,500 + 3,000 + 2 × 4,250 + 7,750 = 25,750.
 */
const total = lines.reduce((sum, [, , amount, price]) => sum + amount * price, 0)

/**
 * The panels that safety holds while they have no place of their own. stock shares their sizes
 * through the object below but is not one of them.
 */
const tabs = ['ix', 'who', 'food', 'edu']
const tab = { stack: true, spill: true, min: { w: 260, h: 170 }, pref: { w: 320, h: 260 } }

/**
 * The keys are the panel ids used everywhere else: in data-counter, in the layouts and in the
 * lookups by id. Renaming one means changing it in those places too. Each body is a function,
 * called at every render, so its texts follow the language.
 */
const panels: Record<string, Panel> = {
  sale: { name: ['البيع', 'Sale'], icon: 'shopping-basket', min: { w: 360, h: 300 }, body: basket },
  pay: {
    name: ['الدفع', 'Payment'],
    icon: 'wallet',
    // Both cases ask for the same width; outside a column the panel may be taller and gets a
    // greatest width of 520.
    size: ({ col }) => (col ? { w: 272, h: 172 } : { w: 272, h: 320, maxW: 520 }),
    pref: { w: 300, h: 200 },
    body: payment,
  },
  safety: {
    name: ['السلامة الدوائية', 'Medication safety'],
    icon: 'shield-alert',
    ...tab,
    holds: true,
    body: safety,
  },
  ix: {
    name: ['التداخلات', 'Interactions'],
    icon: 'triangle-alert',
    ...tab,
    // Written by hand to match the two notes in the body below; change them together.
    badge: () => html`<span class="badge high">2</span>`,
    body: () =>
      notes([
        ['وارفارين + إيبوبروفين', 'Warfarin + ibuprofen', 'يزيد خطر النزف.', 'Higher risk of bleeding.'],
        ['وارفارين + أوميبرازول', 'Warfarin + omeprazole', 'تأثير طفيف على السيولة.', 'A slight effect on clotting.'],
      ]),
  },
  who: {
    name: ['الموانع', 'Conditions'],
    icon: 'users',
    ...tab,
    body: () => notes([['قرحة المعدة', 'Stomach ulcer', 'تجنّب إيبوبروفين.', 'Avoid ibuprofen.']]),
  },
  food: {
    name: ['الطعام', 'Food'],
    icon: 'clock',
    ...tab,
    body: () => notes([['وارفارين', 'Warfarin', 'كمية ثابتة من الخضار الورقية.', 'Keep leafy vegetables steady.']]),
  },
  edu: {
    name: ['التعليمات', 'Instructions'],
    icon: 'info',
    ...tab,
    body: () => notes([['أوميبرازول', 'Omeprazole', 'قبل الفطور بنصف ساعة.', 'Half an hour before breakfast.']]),
  },
  stock: {
    name: ['البدائل', 'Alternatives'],
    icon: 'package',
    ...tab,
    body: () =>
      notes([
        ['باراسيتامول 500 ملغ', 'Paracetamol 500 mg', '42 علبة · 1,250 د.ع', '42 packs · IQD 1,250'],
        ['سيليكوكسيب 200 ملغ', 'Celecoxib 200 mg', '6 علب · 9,500 د.ع', '6 packs · IQD 9,500'],
      ]),
  },
}

/**
 * Undefined until create returns, although the type doesn't say so. Code that can run earlier has
 * to test it first, as render and safety do.
 */
let dock: Dock

/**
 * Makes one empty section for each panel. install finds them by data-counter, so this must run
 * first.
 */
export function addCounter() {
  PH.addScreen({
    id: 'pos',
    icon: 'shopping-basket',
    label: ['نقطة البيع', 'Point of sale'],
    html: html`
      <div class="ph"><h1 data-en="Point of sale">نقطة البيع</h1><div class="row">
        <button class="btn" type="button" data-dock-arrange="pos">${ico('move')}<span data-en="Arrange">ترتيب</span></button>
      </div></div>
      <div class="fill" id="counter" style="display: grid; gap: var(--gap); grid-auto-rows: max-content">${Object.keys(panels).map((id) => html`<section class="card" data-counter="${id}" style="overflow: auto"></section>`)}</div>`,
    render,
  })
}

export function install() {
  const element = (id: string) => PH.$<HTMLElement>(`[data-counter="${id}"]`) as HTMLElement
  dock = PH.dock.create({
    host: PH.$<HTMLElement>('#counter') as HTMLElement,
    key: 'pos.dock',
    name: 'pos',
    panels: Object.fromEntries(
      Object.entries(panels).map(([id, panel]) => [id, { ...panel, el: element(id), name: () => PH.T(panel.name) }]),
    ),
    // Builds a new tree at each call, so changes to one layout can't leak into the next. who, food
    // and edu are not in it, and so they first appear as buttons inside safety.
    def: () => ({
      d: 'row',
      k: [
        { p: ['sale'], a: 'sale' },
        {
          d: 'col',
          k: [
            { p: ['safety'], a: 'safety' },
            { p: ['ix', 'stock'], a: 'ix' },
          ],
          s: [1, 1],
        },
        { p: ['pay'], a: 'pay' },
      ],
      s: [1, '300px', '300px'],
    }),
    presets: [
      { id: 'default', name: () => TAV.t('الافتراضي', 'Default'), tree: () => dock.options.def() },
      {
        id: 'bottom',
        name: () => TAV.t('السلامة تحت البيع', 'Safety below sale'),
        tree: () => ({
          d: 'row',
          k: [
            {
              d: 'col',
              k: [
                { p: ['sale'], a: 'sale' },
                { p: ['safety'], a: 'safety' },
              ],
              s: [1, '220px'],
            },
            { p: ['pay'], a: 'pay' },
          ],
          s: [1, '300px'],
        }),
      },
    ],
    tear: { sel: '[data-counter-tab]', id: (button) => button.getAttribute('data-counter-tab') },
    // Gives the tree as it should be once a tab has returned to safety. It returns nothing for a
    // panel that isn't a tab, or when safety itself is not in the tree and could not show the
    // button.
    back(id, tree) {
      if (!tabs.includes(id) || !PH.dock.ids(tree).includes('safety')) return
      // Going through JSON makes a copy, so the tree passed in stays as it was. On the way back
      // the id is filtered out of each p list: for ix, ['ix', 'stock'] becomes ['stock']. tidy
      // then gets the result, as a list may have become empty.
      return PH.dock.tidy(JSON.parse(JSON.stringify(tree), (key, value) => (key === 'p' ? without(value, id) : value)))
    },
    menu: (id) =>
      tabs.includes(id)
        ? [
            {
              label: TAV.t('إعادة إلى السلامة الدوائية', 'Back into Medication safety'),
              icon: 'undo-2',
              // Once the id is out of the tree, safety lists it again at the next render.
              run: () => dock.remove(id),
            },
          ]
        : [],
    // The test covers a change reported while create is still running; the render after create
    // makes up for it.
    onchange: () => dock && render(),
  })
  render()
}

const without = (ids: string[], id: string) => ids.filter((each) => each !== id)

/**
 * Serves both the screen and the dock, so it may run before install has made the dock.
 */
function render() {
  for (const [id, { name, icon, body }] of Object.entries(panels)) {
    const element = PH.$<HTMLElement>(`[data-counter="${id}"]`)
    if (!element) continue
    // Hides a panel only when the dock exists, its tier is below 2 and the panel isn't docked.
    // Without a dock, or from tier 2 up, each section stays visible.
    element.hidden = Boolean(dock && dock.tier() < 2 && !dock.docked(id))
    draw(element, html`<div class="card-h dk-title">${ico(icon)}<h2>${PH.T(name)}</h2></div>${body()}`)
  }
}

function basket() {
  // Shows the line's total, not the unit price: 2 × 4,250 gives 8,500.
  const rows = lines.map(
    ([item, note, amount, price]) =>
      html`<tr><td><b>${PH.T(item)}</b><br><small>${PH.T(note)}</small></td><td class="num">${amount}</td><td class="num">${PH.num(amount * price)}</td></tr>`,
  )
  return html`<table class="tbl"><thead><tr><th>${TAV.t('الصنف', 'Item')}</th><th class="num">${TAV.t('الكمية', 'Qty')}</th>
    <th class="num">${TAV.t('الإجمالي', 'Total')}</th></tr></thead><tbody>${rows}</tbody></table>`
}

function payment() {
  return html`<div class="card-b"><dl class="kv"><dt>${TAV.t('الزبون', 'Customer')}</dt><dd><b>${TAV.t('هالة مردان', 'Hala Mardan')}</b></dd>
    <dt>${TAV.t('الوصفة', 'Prescription')}</dt><dd>${ltr('2611-0384')}</dd>
    <dt>${TAV.t('الإجمالي', 'Total')}</dt><dd><b>${PH.money(total)}</b></dd></dl></div>`
}

/** Holds the tabs that have no place of their own. */
function safety() {
  // Without a dock the optional call gives undefined, so all four tabs count as held. Later a tab
  // leaves this list as soon as it stands in the tree, and so is never shown in both places.
  const held = tabs.filter((id) => !dock?.inTree(id))
  const buttons = held.map(
    (id) =>
      html`<button class="chip" type="button" data-counter-tab="${id}">${PH.T(panels[id]?.name as Pair)}</button>`,
  )
  return html`<div class="card-b"><div class="chips">${buttons}</div></div>`
}

/**
 * Takes both languages for each note and chooses when called, so callers wrap it in a function
 * instead of storing its result.
 */
function notes(some: [ar: string, en: string, noteAr: string, noteEn: string][]) {
  return html`<div class="card-b" style="display: grid; gap: .5714rem">${some.map(
    ([ar, en, noteAr, noteEn]) =>
      html`<div class="box"><div><b>${TAV.t(ar, en)}</b><br><small>${TAV.t(noteAr, noteEn)}</small></div></div>`,
  )}</div>`
}
