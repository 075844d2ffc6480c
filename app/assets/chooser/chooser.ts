// Where this device stands and who works on it: the way into the sample workplaces in an ordinary browser.
import { initialOf } from '../cloud/account.rules.ts'
import { safeStorage as storage } from '../cloud/safe-storage.ts'
import { html, ico, type Markup } from '../markup.ts'
import { people, type SamplePerson, type SamplePersonId } from '../sample/people.ts'
import { showTheme, turnTheme } from '../theme.ts'
import type { Pair } from '../wording/pair.rules.ts'
import { type Place, placeOf, places, type Row, rowsOf } from './places.ts'

/** One row of the list: a place or a person. */
interface Choice {
  picture: Markup
  name: Pair
  note: Pair
  choose(): void
}

/**
 * Undefined until a place is chosen, and again once it is given up; draw() then lists the places
 * instead of who works there.
 */
let device: Place | undefined
/**
 * What the list shows, in the same order. The number in a button's data-choice is an index into
 * it, so draw() replaces both together.
 */
let choices: Choice[] = []

export function install() {
  device = placeOf(storage.read('tavrel.device'))
  // The toolkit fires this once at the start, when it knows the language.
  document.addEventListener('langchange', draw)
  document.addEventListener('keydown', moveFocus)
  document.addEventListener('click', ({ target }) => {
    if (!(target instanceof Element)) return
    const row = target.closest<HTMLElement>('[data-choice]')
    if (row) choices[Number(row.dataset.choice)]?.choose()
    if (target.closest('#change')) changePlace()
    if (target.closest('[data-theme-toggle]')) turnTheme('tavrel.theme')
  })
  // Browsers send this event to the other open pages of the same origin, not to the page that
  // wrote the value.
  window.addEventListener('storage', ({ key, newValue }) => {
    if (key === 'tavrel.lang' && newValue && newValue !== TAV.lang) TAV.setLang(newValue)
    if (key === 'tavrel.theme') showTheme(newValue === 'dark')
  })
}

function draw() {
  const { activeElement } = document
  // Taken before the rows are replaced, since the focused button is removed with them. It is -1
  // when the focus is not on a row.
  const focused = rows().indexOf(activeElement as HTMLElement)
  choices = device ? rowsOf(device, storage.read('tavrel.last')).map(personChoice) : places.map(placeChoice)
  find('#who').hidden = !device
  find('#here').hidden = !device
  find('#here-name').textContent = device ? TAV.t(...device.name) : ''
  find('#where').hidden = Boolean(device)
  find('#choices').innerHTML = String(html`${choices.map(choiceRow)}`)
  // Enter opens the first row at once, unless the focus is at work elsewhere on the page.
  if (focused >= 0 || activeElement === document.body) rows()[Math.max(focused, 0)]?.focus()
}

function choiceRow({ picture, name, note }: Choice, place: number) {
  return html`<button type="button" class="chooser-row" data-choice="${place}">
    ${picture}
    <span class="two"><b>${TAV.t(...name)}</b><small>${TAV.t(...note)}</small></span>
    <kbd>Enter</kbd>${ico('chevron-right')}
  </button>`
}

function placeChoice(place: Place): Choice {
  return {
    picture: html`<span class="av">${ico(place.icon)}</span>`,
    name: place.name,
    note: place.type,
    choose() {
      storage.write('tavrel.device', JSON.stringify({ unit: place.kind }))
      moveTo(place)
    },
  }
}

/**
 * A row without a person, such as the waiting-room screen, opens its page at once. A person's row
 * asks for the PIN first and goes on only through signIn().
 */
function personChoice(row: Row): Choice {
  if (!('person' in row)) {
    const { name, icon, role, opens } = row
    return {
      picture: html`<span class="av">${ico(icon)}</span>`,
      name,
      note: role,
      choose: () => location.assign(opens),
    }
  }
  const { person, role, opens } = row
  const { n: name }: SamplePerson = people[person]
  return {
    picture: html`<span class="av">${initialOf(TAV.t(...name))}</span>`,
    name,
    note: role,
    choose: () => askPin(person, () => signIn(person, opens)),
  }
}

/** Only the person in charge of the place may say that the device stands elsewhere. */
function changePlace() {
  if (!device) return
  const forget = () => {
    storage.write('tavrel.device', null)
    moveTo(undefined)
  }
  askPin(device.manager, forget, TAV.t('تغيير مكان هذا الجهاز', 'Change where this device is'))
}

function askPin(id: SamplePersonId, onOk: () => void, why?: string) {
  const { n, pin } = people[id]
  TAVLOCK.pin({ who: { n }, why, check: (typed) => typed === pin, onOk })
}

function signIn(person: SamplePersonId, page: string) {
  TAVLOCK.clearAll()
  try {
    sessionStorage.setItem('tavrel.signed', person)
  } catch {} // the page then asks who it is
  // Read back by draw(), so that rowsOf() puts this person first the next time.
  storage.write('tavrel.last', person)
  location.assign(page)
}

/**
 * draw() puts the focus back on the same position, which belongs to the old list: choosing the
 * third place would aim at the third person. That is why the first row is focused afterwards.
 */
function moveTo(place: Place | undefined) {
  device = place
  draw()
  rows()[0]?.focus()
}

function moveFocus(event: KeyboardEvent) {
  if (document.querySelector('.mpin')) return
  const all = rows()
  const at = all.indexOf(document.activeElement as HTMLElement)
  // Positions may run one past either end and are wrapped below. With four rows, ArrowDown on the
  // last gives 4, and 4 % 4 is 0; ArrowUp on the first gives -1, which at() reads as the last.
  // With no row focused, at is -1, so ArrowDown goes to the first row and ArrowUp to the last.
  const to = { ArrowDown: at + 1, ArrowUp: Math.max(at, 0) - 1, Home: 0, End: -1 }[event.key]
  if (to === undefined) return
  event.preventDefault()
  all.at(to % all.length)?.focus()
}

function find(selector: string) {
  const element = document.querySelector<HTMLElement>(selector)
  if (!element) throw new Error(`the page has no ${selector}`)
  return element
}

/**
 * Looked up anew at each call, because draw() replaces the buttons.
 */
const rows = () => [...document.querySelectorAll<HTMLElement>('[data-choice]')]
