// The open sales, one tab each.
import { draw } from '../../draw.ts'
import { html, ico } from '../../markup.ts'
import { WALK_IN } from '../customers/customers.rules.ts'
import { markOf } from './marks.ts'
import { counter } from './model.ts'
import { lineCount, type Sale } from './sale.rules.ts'

/**
 * The buttons carry positions in PH.sales, and closing a sale moves the later ones down by one, so
 * the strip has to be drawn again whenever that list changes.
 */
export function renderTabs() {
  const label = TAV.t('بيع جديد', 'New sale')
  const tabs = PH.$('#saleTabs') as Element
  tabs.ariaLabel = TAV.t('البيوع المفتوحة', 'Open sales')
  // Where the tabs are switched off, they show for as long as a sale waits in one.
  tabs.classList.toggle(
    'held',
    PH.sales.some((sale) => sale !== PH.sale() && lineCount(sale) > 0),
  )
  // The button for a new sale stays even with four open, since parking can still land in an empty
  // one.
  draw(
    tabs,
    html`${PH.sales.map(tab)}
      <button class="btn q i" type="button" data-key="new" data-act="park" aria-label="${label}" title="${label}">${ico('plus')}</button>`,
  )
}

function tab(sale: Sale, index: number) {
  const isCurrent = sale === PH.sale()
  const name = nameOf(sale)
  const lines = lineCount(sale)
  const title = `${TAV.t('بيع', 'Sale')} ${index + 1}`
  const close = TAV.t('إغلاق', 'Close')
  // Count and close button exclude each other, because canClose wants a sale without lines.
  return html`<span class="sale-tab" data-key="${markOf(sale)}">
    <button class="tab ${isCurrent && 'active'}" type="button" aria-current="${isCurrent}" data-sale="${index}"
      title="${title} · ${name}${lines > 0 && ` · ${PH.count(lines, 'line')}`}"><span class="nw">${title}</span> <span class="who el">${name}</span>${lines > 0 && html` <span class="count">${lines}</span>`}</button>
    ${counter.canClose(sale) && html`<button class="btn q i s" type="button" data-sale-x="${index}" aria-label="${close}" title="${close}">${ico('x')}</button>`}
  </span>`
}

/** Several customers without a file are told apart by what they buy. */
function nameOf({ pid, lines, other }: Sale) {
  // Only the first line names a walk-in sale: calcium followed by cetirizine gives calcium.
  const row = pid === WALK_IN && PH.DB.drug(lines[0]?.id ?? '')
  // Without a row, a walk-in sale goes by its first unlisted item; an empty one falls through to
  // the customer's name.
  return row ? PH.bname(row) : (pid === WALK_IN && other[0]?.name) || PH.customerName(pid)
}
