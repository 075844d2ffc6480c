// The pharmacy's settings screen, whose first tab, "General", holds a card of each subject that has settings.
import './settings.css'
import { draw } from '../../draw.ts'
import { html, type Markup } from '../../markup.ts'
import { addSettingsScreen } from '../../settings/settings-screen.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type {} from '../core/ph.ts'

interface Card {
  /** Of its body. */
  id: string
  title: Pair
  /** Made of `settingRow`. */
  rows: () => Markup[]
}

const cards: Card[] = []

/** A subject's card, whether the subject is installed before the screen or after it. */
export function addGeneralCard(card: Card) {
  cards.push(card)
}

export function install() {
  const panel = html`<div class="set-cards" id="setGeneral"></div>`
  addSettingsScreen('admin', ['general', 'store', ['عام', 'General'], panel, 'staff'])
  PH.extra.push(drawCards)
}

function drawCards() {
  const container = PH.$('#setGeneral') as HTMLElement
  draw(
    container,
    html`${cards.map(
      ({ id, title }) => html`<section class="card" data-key="${id}" aria-labelledby="${id}T">
        <div class="card-h"><h2 id="${id}T">${PH.T(title)}</h2></div><div id="${id}"></div>
      </section>`,
    )}`,
  )
  for (const { id, rows } of cards) draw(PH.$(`#${id}`) as HTMLElement, html`${rows()}`)
}
