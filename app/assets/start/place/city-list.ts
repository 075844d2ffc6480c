// The cities offered below the field of the city, which takes any other text as well.
import { draw } from '../../draw.ts'
import { chosenLanguage } from '../../language.ts'
import { html, ico } from '../../markup.ts'
import { half } from '../../wording/pair.rules.ts'
import { norm } from '../../wording/search.rules.ts'
import { citiesLike } from './cities.rules.ts'

/**
 * A manual popover isn't closed by the browser on an outside click or Escape, so runCityList
 * closes it itself. The ids here are the ones it and the ARIA attributes refer to.
 */
export const cityEntry = html`
  <div class="in">
    <input id="plCity" maxlength="80" autocomplete="off" spellcheck="false" data-auto
      role="combobox" aria-expanded="false" aria-controls="plCities" aria-autocomplete="list">
    ${ico('chevron-down')}
  </div>
  <div class="pop st-list" id="plCities" role="listbox" popover="manual"></div>`

/**
 * Ties the field to its list, which must both be in the document already. The handlers share
 * `offered` and `at`: offer() replaces the cities and resets the mark together, so the index
 * always belongs to the cities being shown.
 */
export function runCityList(input: HTMLInputElement) {
  const list = document.getElementById('plCities') as HTMLElement
  /** The offered city that Enter takes; -1 for none. */
  let at = -1
  let offered: string[] = []

  input.addEventListener('input', () => offer(input.value))
  // An empty text matches every city, so a click shows the whole list even when the field is
  // filled.
  input.addEventListener('click', () => (isOpen() ? close() : offer('')))
  input.addEventListener('blur', close)
  input.addEventListener('keydown', onKey)
  // The field keeps the focus.
  list.addEventListener('mousedown', (event) => event.preventDefault())
  list.addEventListener('click', ({ target }) => {
    const option = target instanceof Element && target.closest<HTMLElement>('[role="option"]')
    if (option) take(option.dataset.key ?? '')
  })

  const isOpen = () => list.matches(':popover-open')

  function offer(typed: string) {
    offered = citiesLike(typed).map((city) => half(city, chosenLanguage()))
    at = -1
    if (!offered.length) return close()
    show()
    list.togglePopover(true)
    input.ariaExpanded = 'true'
    // Brings the city that is already in the field into view; nothing happens if the text is no
    // listed city.
    list.querySelector('[aria-selected="true"]')?.scrollIntoView({ block: 'nearest' })
  }

  function show() {
    // Compared in normalised form, so a name typed without its hamza still marks its city.
    const isChosen = (city: string) => norm(city) === norm(input.value)
    draw(
      list,
      html`${offered.map(
        (city, i) =>
          html`<div role="option" id="plCity${i}" data-key="${city}" class="${i === at && 'at'}" aria-selected="${isChosen(city)}">${city}</div>`,
      )}`,
    )
    // The focus stays in the field, so this is how a screen reader learns which option is marked.
    input.setAttribute('aria-activedescendant', at < 0 ? '' : `plCity${at}`)
  }

  function onKey(event: KeyboardEvent) {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (step) {
      if (!isOpen()) offer('')
      // Wraps at both ends. With 20 cities, Down from none gives (-1 + 1 + 20) % 20 = 0 and Down
      // from 19 gives 0 again. Up from none needs its own case, as the formula would give 18
      // instead of 19. An open list is never empty, so the remainder is never taken by zero.
      at = at < 0 && step < 0 ? offered.length - 1 : (at + step + offered.length) % offered.length
      show()
      list.querySelector('.at')?.scrollIntoView({ block: 'nearest' })
    } else if (event.key === 'Enter' && isOpen() && at >= 0) take(offered[at] ?? '')
    else if (event.key === 'Escape' && isOpen()) close()
    else return
    // Reached only for keys used here. Enter on a marked city therefore doesn't submit the form,
    // while Enter with nothing marked still does.
    event.preventDefault()
  }

  function take(city: string) {
    input.value = city
    // Setting the value from code fires no event, so one is sent for other listeners. It also
    // reaches offer() above and opens the list again, which is why close() must come last.
    input.dispatchEvent(new Event('input', { bubbles: true }))
    close()
  }

  function close() {
    list.togglePopover(false)
    input.ariaExpanded = 'false'
    input.removeAttribute('aria-activedescendant')
  }
}
