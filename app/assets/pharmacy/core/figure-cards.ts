import { html } from '../../markup.ts'
import { worded } from '../../shell/screens.ts'
import type { Pair } from '../../wording/pair.rules.ts'

/** A text that turns with the language, or the name of a figure. */
type Wording = Pair | string

interface FigureCard {
  label: Wording
  /** The name of the figure. */
  figure: string
  note?: Wording
  /** The right that seeing it needs. */
  cap?: string
  /** In place of the note: a word and the figure that it counts. */
  count?: readonly [ar: string, en: string, figure: string]
}

/** Cards whose figures the page keeps up to date. */
export function figureCards(cards: FigureCard[]) {
  return html`<div class="grid">${cards.map(
    ({ label, figure, note, count, cap }) => html`<div class="card stat" ${cap && html`data-cap="${cap}"`}>
      <span class="l">${shown(label)}</span>
      <b class="v" data-b="${figure}"></b>
      <span class="s">${count ? html`<span>${worded([count[0], count[1]])} ${shown(count[2])}</span>` : note && shown(note)}</span>
    </div>`,
  )}</div>`
}

/** Quieter figures: one card, parted by lines. */
export function figureCells(cells: Pick<FigureCard, 'label' | 'figure'>[]) {
  return html`<div class="card cells">${cells.map(
    ({ label, figure }) => html`<div><span class="l">${shown(label)}</span><b class="v" data-b="${figure}"></b></div>`,
  )}</div>`
}

const shown = (text: Wording) => (typeof text === 'string' ? html`<span data-b="${text}"></span>` : worded(text))
