// The counter's panels, which a person arranges by hand.
import { beforePaint } from '../../before-paint.ts'
import type { Dock, DockPanel } from '../../dock/dock.ts'
import { elements } from '../../draw.ts'
import { html, ico } from '../../markup.ts'
import { offer } from '../../shell/offer.ts'
import { worded } from '../../shell/screens.ts'
import { type PaySide, payFits, payForm, paySize, saleSize, usualLayout } from './dock.rules.ts'

declare module '../../shell/ph.ts' {
  interface PageShell {
    posDock?: Dock
  }
}

/** The height of what the sale always shows, once it was measured. */
let fixedParts = 254

/**
 * Builds the dock around the sale and payment elements already in the page, and does nothing if
 * either is absent.
 */
export function install() {
  const host = PH.$('#v-pos .ctr')
  const sale = host && PH.$('.pos-main', host)
  const pay = host && PH.$('.pay', host)
  if (!sale || !pay) return
  addArrangeButton()
  const dock = PH.dock.create({
    host,
    key: 'pos.dock',
    name: 'pos',
    panels: { sale: salePanel(sale), pay: payPanel(pay) },
    def: () => usualLayout(paySide()),
    presets: [{ id: 'default', name: () => TAV.t('الافتراضي', 'Default'), tree: () => usualLayout(paySide()) }],
    roomy: () => narrowSideBar(true),
    unroomy: () => narrowSideBar(false),
    onchange: measure,
  })
  offer({ posDock: dock })
  // Measures first, because the sale's least height is worked out from `fixedParts` when its size
  // is asked for.
  const fit = beforePaint(() => {
    measure()
    dock.refresh()
  })
  document.addEventListener('DOMContentLoaded', () => {
    const query = new URLSearchParams(location.search)
    const layout = query.get('dock')
    // A layout named in the address is applied only for those who may customise, and before the
    // first fit.
    if (layout && PH.can('custom')) dock.preset(layout)
    fit()
    if (query.get('arrange') === '1') setTimeout(() => PH.shown('pos') && dock.edit(true))
  })
}

/**
 * `size` reads `fixedParts` at each call, so a later measurement counts without making the panel
 * again.
 */
function salePanel(el: HTMLElement): DockPanel {
  return { el, name: () => TAV.t('البيع', 'Sale'), size: (context) => saleSize(context, fixedParts) }
}

function payPanel(el: HTMLElement): DockPanel {
  return {
    el,
    name: () => TAV.t('الدفع', 'Payment'),
    size: paySize,
    pref: { w: 356, h: 200 },
    fit: payFits,
    form(element, place, context) {
      // Only a payment placed in a column gets a form, such as `wide4` from 960 px. Otherwise the
      // attribute is removed, so no flat layout lingers after a move.
      const form = place && context?.col && payForm(place)
      if (form) element.dataset.dkForm = form
      else delete element.dataset.dkForm
    },
  }
}

const paySide = (): PaySide => (PH.ui?.get('pos.side') === 'start' ? 'start' : 'end')

function measure() {
  const sale = PH.$('#v-pos .pos-main')
  // A hidden sale has width 0; the last good height is then kept.
  if (!sale || sale.offsetWidth < 300) return
  const parts = ['.pos-top', '.pos-find', '.quick', '.chead', '.pos-foot']
  // Starts from 50 px on top of the parts, and a part that isn't there counts as 0. Sums up to 150
  // are ignored.
  const height = parts.reduce((sum, part) => sum + (PH.$(part, sale)?.offsetHeight ?? 0), 50)
  if (height > 150) fixedParts = Math.round(height)
}

/** While the panels are arranged, the side bar leaves them its width. */
function narrowSideBar(on: boolean) {
  const shell = PH.$('.shell')
  // A side bar that is already `mini` is left as it is.
  if (on && shell?.matches('.mini')) return
  shell?.classList.toggle('dk-rail', on)
  PH.applyMini()
}

function addArrangeButton() {
  const bar = PH.$('#v-pos .pos-top')
  // A second call adds no second button.
  if (!bar || PH.$('[data-dock-arrange]', bar)) return
  const button = html`<button class="btn q" type="button" data-dock-arrange="pos" data-cap="custom">${ico('move')}${worded(['ترتيب', 'Arrange'])}</button>`
  const quick = PH.$('[data-act="quick"]', bar)
  if (quick) quick.before(elements(button))
  else bar.append(elements(button))
}
