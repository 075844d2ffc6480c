// Screens in a plain style: few buttons in view, the rest in menus, pop-overs and folds. Adds to `PH` what
// writes their markup.
import { html, ico, type Markup, withAttributes } from '../markup.ts'
import { applyFolds, fold, folded, keepFolds } from './folds.ts'
import { openMenus } from './menus.ts'
import { offer } from './offer.ts'

interface WrapperOptions {
  /** More classes of the wrapper. */
  cls?: string
}

interface MoreOptions extends WrapperOptions {
  /** Ends the menu with "Customise this screen". */
  cust?: boolean
  /** A small button. */
  sm?: boolean
  label?: string
}

declare module './ph.ts' {
  interface PageShell {
    simpleUI: true
    /** A "more" button with its menu; nothing without an entry. */
    more(entries: (Markup | string | false | null | undefined)[], options?: MoreOptions): Markup
    /** A button with a pop-over that stays open while it is used. `[data-dcs-close]` in it closes it. */
    pop(button: Markup, body: Markup, options?: WrapperOptions): Markup
    /** The filters of a list, with the number in force. */
    filt(body: Markup, inForce: number, options?: WrapperOptions): Markup
    /** Whether a fold is closed. */
    folded(key: string): boolean
    /** The head of a fold; the element after it is what folds. */
    fold(key: string, label: unknown, isOpen?: boolean): Markup
    plus(label: unknown, attributes?: Markup): Markup
    /** A small tab strip; its buttons carry `data-NAME`. */
    stabs(name: string, current: unknown, tabs: [value: unknown, label: unknown, count?: unknown][]): Markup
    applyFolds(root?: ParentNode): void
  }
}

export function install() {
  offer({ simpleUI: true, more, pop, filt, folded, fold, plus, stabs, applyFolds })
  keepFolds()
  openMenus()
}

function more(
  entries: (Markup | string | false | null | undefined)[],
  { cust, cls, sm, label = TAV.t('المزيد', 'More') }: MoreOptions = {},
) {
  const given = entries.filter((entry) => entry && String(entry).trim())
  if (!given.length && !cust) return html``
  const customise = html`<button type="button" role="menuitem" data-dcs-cust>${PH.ico('sliders-horizontal')}${TAV.t('تخصيص الشاشة', 'Customise this screen')}</button>`
  const button = html`<button class="btn i ${sm && 's'}" type="button" title="${label}" aria-label="${label}">${ico('ellipsis')}</button>`
  return wrapper(
    button,
    html`<div class="dcs-menu pop menu" role="menu" popover="manual" hidden>${given}${cust && customise}</div>`,
    cls,
  )
}

function pop(button: Markup, body: Markup, { cls }: WrapperOptions = {}) {
  return wrapper(button, html`<div class="dcs-menu dcs-pop pop" popover="manual" hidden>${body}</div>`, cls)
}

function wrapper(button: Markup, menu: Markup, cls = '') {
  const opener = withAttributes(button, html`data-dcs-more aria-haspopup="true" aria-expanded="false"`)
  return html`<span class="dcs-mw ${cls}">${opener}${menu}</span>`
}

function filt(body: Markup, inForce: number, options?: WrapperOptions) {
  const button = html`<button class="btn ${inForce > 0 && 'on'}" type="button">${PH.ico('list-filter')}${TAV.t('تصفية', 'Filter')}${inForce > 0 && html` <span class="n">${inForce}</span>`}</button>`
  return PH.pop(button, body, options)
}

function plus(label: unknown, attributes?: Markup) {
  return html`<button class="btn t dcs-plus" type="button" ${attributes}>+ ${label}</button>`
}

function stabs(name: string, current: unknown, tabs: [value: unknown, label: unknown, count?: unknown][]) {
  return html`<div class="dcs-tabs seg" role="tablist">${tabs.map(([value, label, count]) => {
    const isOn = value === current
    return html`<button type="button" role="tab" class="${isOn && 'active'}" aria-selected="${isOn}" data-${name}="${value}">${label}${Boolean(count) && html` <span class="n">${count}</span>`}</button>`
  })}</div>`
}
