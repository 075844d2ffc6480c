// The items that are sold most, one press away.
import { beforePaint } from '../../before-paint.ts'
import { draw } from '../../draw.ts'
import { html, ico } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import type { CategoryKey } from '../core/constants.rules.ts'
import { counter } from './model.ts'
import { take } from './search.ts'

/**
 * The chosen category outlives each redraw; `renderQuick` reads it and may set it back to `all`.
 */
let list: CategoryKey | 'all' = 'all'

/**
 * The markup of `quickBox` must be on the page first, since the observer needs the tiles' element.
 * Call it once: each call adds another listener and observer.
 */
export function addQuick() {
  on({
    actions: [
      ['[data-quick]', ({ dataset }) => take(dataset.quick ?? '')],
      ['[data-quick-by]', ({ dataset }) => scroll(Number(dataset.quickBy))],
      ['[data-act="quick"]', () => PH.ui.toggle('pos', 'parts', 'quick')],
    ],
    choices: [
      [
        '#quickCat',
        ({ value }) => {
          list = value as CategoryKey
          renderQuick()
        },
      ],
    ],
  })
  PH.$('#quickTiles')?.addEventListener('scroll', quickFade, { passive: true })
  // Also runs when the box goes from hidden to shown, as its width then changes from 0.
  new ResizeObserver(quickFade).observe(PH.$('#quickTiles') as Element)
}

/** By most of what shows, so that the last tile stays in sight. */
function scroll(by: number) {
  const tiles = PH.$('#quickTiles') as HTMLElement
  // In Arabic the row runs from right to left and scrolls towards negative values. With 600 pixels
  // in sight, the next button moves by −420 there and by 420 in English.
  const direction = TAV.lang === 'ar' ? -1 : 1
  tiles.scrollBy({ left: by * direction * tiles.clientWidth * 0.7 })
  setTimeout(quickFade, 60)
}

export function renderQuick() {
  const isShown = PH.ui.on('pos', 'parts', 'quick')
  const box = PH.$('#quickBox') as HTMLElement
  box.hidden = !isShown
  PH.$('[data-act="quick"]')?.setAttribute('aria-pressed', String(isShown))
  // While hidden, the old tiles stay as they were; showing the box again has to go through here to
  // refresh them.
  if (!isShown) return
  const quick = PH.items().filter(({ id }) => PH.P[id]?.quick)
  const filled = (Object.keys(PH.CATS) as CategoryKey[]).filter((key) => quick.some(({ id }) => PH.P[id]?.cat === key))
  // The chosen category may have lost its last quick item. This must come before the options and
  // tiles are built, as both read `list`.
  if (list !== 'all' && !filled.includes(list)) list = 'all'
  const option = (value: string, label: string) =>
    html`<option value="${value}" ${value === list && html`selected`}>${label}</option>`
  draw(
    PH.$('#quickLists') as Element,
    html`<select class="in s" id="quickCat" aria-label="${TAV.t('قوائم سريعة', 'Quick lists')}">
      ${option('all', TAV.t('كل القوائم', 'All lists'))}${filled.map((key) => option(key, PH.T(PH.CATS[key])))}</select>`,
  )
  const shown = quick.filter(({ id }) => list === 'all' || PH.P[id]?.cat === list)
  draw(
    PH.$('#quickTiles') as Element,
    html`${shown.map(
      (row) =>
        html`<button class="quick-tile" type="button" data-key="${row.id}" data-quick="${row.id}"><span>${PH.title(row)}</span> <b>${PH.num(counter.packPrice(row.id))}</b></button>`,
    )}`,
  )
  fadeSoon()
}

const fadeSoon = beforePaint(quickFade)

/** Hides tiles that stick out, and shows on which side more of them lie. */
export function quickFade() {
  const tiles = PH.$('#quickTiles') as HTMLElement
  const { left, right, width } = tiles.getBoundingClientRect()
  // A hidden box measures 0, and every comparison below would be meaningless.
  if (!width) return
  // All places are measured before a class changes, so the browser need not lay out the page again
  // for each tile. One pixel of slack absorbs fractions.
  const out = [...tiles.children].map((tile) => {
    const place = tile.getBoundingClientRect()
    return place.left < left - 1 || place.right > right + 1
  })
  ;[...tiles.children].forEach((tile, i) => {
    tile.classList.toggle('out', out[i])
  })
  // `scrollLeft` is negative in a right-to-left row. With 1,000 pixels of tiles, 600 in sight and
  // 397 scrolled, the remaining 3 count as the end.
  const scrolled = Math.abs(tiles.scrollLeft)
  const isMore = { start: scrolled > 4, end: tiles.scrollWidth - tiles.clientWidth - scrolled > 4 }
  for (const side of ['start', 'end'] as const) {
    const arrow = PH.$<HTMLButtonElement>(`[data-quick-by="${side === 'start' ? -1 : 1}"]`)
    if (arrow) arrow.disabled = !isMore[side]
  }
}

export const quickBox = () => html`<div class="quick" id="quickBox">
  <span id="quickLists"></span>
  <button class="btn q i s" type="button" data-quick-by="-1">${ico('chevron-left')}</button>
  <div class="quick-tiles" id="quickTiles"></div>
  <button class="btn q i s" type="button" data-quick-by="1">${ico('chevron-right')}</button>
</div>`
