// The small figures of the page: an element with `data-b` shows the figure of that name.
import { elements } from '../../draw.ts'
import { esc, html } from '../../markup.ts'
import { fill } from '../../shell/offer.ts'
import type {} from './ph.ts'
import { sharingLists } from './shared-figures.ts'

/** Answers what the figure reads. */
export type FigureText = () => unknown

export const addFigures = (figures: Record<string, FigureText>) => fill(PH.B, figures, 'The figure ')

/** Fills every place of a figure that shows. A hidden view is filled when somebody opens it. */
export function bind() {
  sharingLists(fillFigures)
  for (const place of placesIn('[data-money]:not(input)')) place.textContent = TAV.money(place.dataset.money)
  for (const count of placesIn('.count[data-low]')) {
    count.hidden = count.textContent === '0'
    count.title = TAV.t(`تحت الحد الأدنى — ${PH.scopeName()}`, `Below minimum — ${PH.scopeName()}`)
  }
}

function fillFigures() {
  const known = new Map<string, string>()
  for (const place of placesIn('[data-b]')) {
    const name = place.dataset.b ?? ''
    const text = known.get(name) ?? textOf(name)
    if (text === undefined) continue
    known.set(name, text)
    if (place.textContent !== text) place.replaceChildren(elements(markupOf(place, text)))
    if (place.matches('.task .badge')) place.classList.toggle('zero', text === '0')
  }
}

function markupOf(place: Element, text: string) {
  if (place.matches('.v')) return withQuietCurrency(text)
  if (!place.matches('.parts')) return esc(text)
  return html`${text.split(' · ').map((part, i) => html`<span>${i > 0 && html`<i> · </i>`}${part}</span>`)}`
}

/** Large figures are read by their digits. The blank beside the currency shrinks with it. */
function withQuietCurrency(text: string) {
  const currency = TAV.cur[TAV.lang]
  if (text.startsWith(`${currency} `))
    return html`<span class="cur">${currency} </span>${text.slice(currency.length + 1)}`
  if (!text.endsWith(` ${currency}`)) return esc(text)
  return html`${text.slice(0, -currency.length - 1)}<span class="cur"> ${currency}</span>`
}

const placesIn = (selector: string) => PH.$$(selector).filter((place) => !place.closest('.view:not(.active)'))

/** Nothing for a name that no figure has. */
function textOf(name: string) {
  const figure = PH.B[name]
  if (!figure) return undefined
  try {
    return String(figure() ?? '')
  } catch (reason) {
    console.error(`The figure "${name}" failed`, reason)
    return '—'
  }
}
