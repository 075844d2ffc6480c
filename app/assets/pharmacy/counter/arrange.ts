// How a person arranges the counter: its parts, items, buttons and columns.
import { ownScreens } from '../../settings/own-screens.ts'
import { counterSections } from './arrange-sections.ts'
import type { KeyAction } from './keys.rules.ts'

/** In their usual order. */
export const PARTS = { top: '.pos-top', find: '.pos-find', quick: '#quickBox', cart: '.cartc', foot: '.pos-foot' }

/** One cannot sell without these. */
export const ALWAYS = ['find', 'cart']

export const ACTIONS = {
  ret: '[data-dlg="ret"]',
  hold: '[data-act="park"]',
  labels: '[data-act="labels"]',
  clear: '[data-act="clear"]',
}

/** The key caps that are not drawn with their part. */
const CAPS: Partial<Record<KeyAction, string>> = {
  search: '.pos-find > .in > kbd',
  hold: '.pos-foot [data-act="park"] > kbd',
  ret: '.pos-foot [data-dlg="ret"] > kbd',
}

/** Basket columns that can be hidden. */
const COLUMNS = ['n', 'batch', 'unit', 'price']
/** Items that are drawn again and again, and so are hidden by a mark on what holds them. */
const ITEMS = ['cats', 'cust', 'held']

export function arrangeCounter() {
  ownScreens.pos = {
    title: () => TAV.t('نقطة البيع', 'Counter'),
    sections: counterSections,
    apply,
    buttonPlace: () => PH.$('#v-pos .pos-top'),
    drawn: () => PH.dock?.get('pos')?.buttons(),
  }
}

function apply() {
  const view = PH.$('#v-pos')
  const counter = view && PH.$('.ctr', view)
  if (!counter) return
  arrangeParts(counter)
  for (const [id, selector] of Object.entries(ACTIONS)) {
    PH.$(`.pos-foot ${selector}`, counter)?.classList.toggle('cu-off', !PH.ui.on('pos', 'acts', id))
  }
  for (const { id, element } of extraButtons()) element.classList.toggle('cu-off', !PH.ui.on('pos', 'acts', id))
  for (const id of ITEMS) counter.classList.toggle(`cu-no-${id}`, !PH.ui.on('pos', 'bits', id))
  for (const id of COLUMNS) PH.$('.cartc', counter)?.classList.toggle(`cu-no-${id}`, !PH.ui.on('pos', 'cols', id))

  counter.dataset.cuSide = String(PH.ui.get('pos.side'))
  counter.dataset.cuTile = String(PH.ui.get('pos.tile'))
  counter.dataset.cuRows = String(PH.ui.get('pos.rows'))
  const density = PH.ui.get('pos.density')
  view.classList.toggle('cu-compact', density === 'compact')
  view.classList.toggle('cu-comfy', density === 'comfortable')
  PH.renderQuick()
  PH.renderPOS()
  showKeys(counter)
}

/** The safety line always comes right before the basket. */
function arrangeParts(counter: HTMLElement) {
  const { o: order, off } = PH.ui.list('pos', 'parts', Object.keys(PARTS))
  order.forEach((id, place) => {
    const part = PH.$(PARTS[id as keyof typeof PARTS], counter)
    if (!part) return
    part.style.order = String(2 * place + 2)
    part.classList.toggle('cu-off', off[id] === true && !ALWAYS.includes(id))
  })
  const line = PH.$('#safetyStrip', counter)
  if (line) line.style.order = String(2 * order.indexOf('cart') + 1)
}

function showKeys(counter: HTMLElement) {
  const keys = PH.posKeys()
  for (const [action, selector] of Object.entries(CAPS)) {
    const cap = PH.$(selector, counter)
    if (cap) cap.textContent = keys[action as KeyAction]
  }
}

interface Extra {
  id: string
  label: string
  element: HTMLElement
}

/** The other buttons below the basket, each once. */
export function extraButtons() {
  const known = Object.values(ACTIONS).join()
  const buttons = PH.$$('#v-pos .pos-foot :is([data-act], [data-dlg])').filter((button) => !button.matches(known))
  const extras = new Map<string, Extra>()
  for (const element of buttons) {
    const id = `x-${element.dataset.act ?? element.dataset.dlg}`
    const label = labelOf(element)
    if (label && !extras.has(id)) extras.set(id, { id, label, element })
  }
  return [...extras.values()]
}

function labelOf(element: HTMLElement) {
  const [ar = '', en = ar] = element.dataset.cuL?.split('|') ?? []
  return TAV.t(ar, en) || (element.querySelector('span') ?? element).textContent?.trim() || ''
}
