// The account's workplaces; and a workplace of a kind that this build doesn't open yet.
import type { Place } from '../cloud/account.rules.ts'
import { draw } from '../draw.ts'
import { html } from '../markup.ts'
import { worded } from '../worded.ts'
import type { Pair } from '../wording/pair.rules.ts'
import { run } from './busy.ts'
import { addSteps, go, show, state } from './column.ts'
import { onButton } from './controls.ts'
import { link } from './fields.ts'
import { via } from './moves.rules.ts'
import { openPlace } from './opening.ts'
import { message, row } from './pieces.ts'
import { iconOf, lineOf, loginShown } from './places.rules.ts'
import { isOffline, nameSignOut } from './sign-out.ts'
import { err, say, sec } from './slots.ts'

/**
 * Adds both steps with their painters. The headings, names and rows stay empty in the markup,
 * because the painters fill them from the state each time a step shows.
 */
export function install() {
  addSteps(
    html`
    <section class="st-form" data-step="account" hidden>
      <h1><bdi id="acName"></bdi></h1>
      <p id="acLogin" dir="ltr"></p>
      <div class="st-rows" id="acList"></div>
      ${message('form')}
      <div class="st-links">
        <button class="btn q" type="button" data-signout></button>
        ${link(['مغادرة مكان العمل على هذا الحاسوب', 'Leave the workplace on this PC'], html`id="acLeave" data-local-leave hidden`)}
      </div>
    </section>
    <section class="st-form" data-step="soon" hidden>
      <h1 id="snTitle"></h1>
      <p id="snText"></p>
      ${message('form')}
      <button class="btn p" id="snSwitch" type="button" data-af>${worded(['اختيار مكان آخر', 'Choose another place'])}</button>
      <div class="st-links"><button class="btn q" type="button" data-signout></button></div>
    </section>`,
    { account: paintAccount, soon: paintSoon },
  )
  // Clicks are matched by selector at the document, so rows that `paintAccount` draws later are
  // covered without a listener of their own. The history is set first, since it decides whether
  // Back is offered.
  onButton('[data-open]', ({ dataset }) => {
    state.hist = via('account')
    openPlace(dataset.open ?? '')
  })
  onButton('[data-add]', () => go('who', { role: '' }))
  // Acts even while the busy lock is held.
  onButton('#snSwitch', chooseAnother, { anyTime: true })
  onButton('[data-local-leave]', leave)
}

/**
 * Without an account in the state the defaults apply, and the step paints empty instead of
 * throwing. With name “A” and login “b” the heading is A and the line below is b; without a name
 * the heading is b and the line is hidden, so the login never stands there twice.
 */
function paintAccount() {
  const { name = '', login = '', email = '', places = [] } = state.acct ?? {}
  const shown = loginShown(login || email)
  part('acName').textContent = name || shown
  part('acLogin').textContent = name && shown
  part('acLogin').hidden = !name || !shown
  nameSignOut(sec('account'))
  // Leaving is offered only to an offline account that has a workplace to leave.
  part('acLeave').hidden = !isOffline() || !places.length
  draw(part('acList'), html`${places.map(placeRow)}${!isOffline() && addRow(places.length === 0)}`)
}

/**
 * The first row carries `data-af` and so takes the focus when the step shows. The id in
 * `data-open` is what the click handler hands to `openPlace`.
 */
function placeRow(place: Place, index: number) {
  return row({
    icon: iconOf(place),
    title: html`<bdi>${place.name}</bdi>`,
    line: worded(lineOf(place, TAVRELEASE.opens(place))),
    attributes: html`data-open="${place.id}" ${index === 0 && 'data-af'}`,
  })
}

/** An offline account holds one workplace. */
function addRow(isFirst: boolean) {
  // Takes the focus mark only when there are no workplaces; otherwise the first of them has it.
  const title = worded(['إضافة مكان عمل', 'Add a workplace'])
  return row({ icon: 'plus', title, leads: false, attributes: html`data-add ${isFirst && 'data-af'}` })
}

/**
 * Any kind but `lab` gets the clinic's title, also when the state holds no place.
 */
function paintSoon() {
  const { kind, name = '' } = state.place ?? {}
  const title: Pair =
    kind === 'lab'
      ? ['تطبيق المختبر قريباً', 'The lab app is coming soon']
      : ['تطبيق العيادة قريباً', 'The clinic app is coming soon']
  say(part('snTitle'), title)
  say(part('snText'), [
    `هذه النسخة من دورفاني للصيدليات. بيانات «${name}» محفوظة كما هي ولم يتغيّر منها شيء.`,
    `This release of Dorvani is for pharmacies. The data of “${name}” is kept as it is; nothing in it was changed.`,
  ])
  nameSignOut(sec('soon'))
  // An offline account has no other place to switch to.
  part('snSwitch').hidden = isOffline()
}

/**
 * With two workplaces or more the list is worth showing. With one, that is the one which can't be
 * opened, so the way leads on to adding another.
 */
function chooseAnother() {
  if ((state.acct?.places.length ?? 0) > 1) show('account')
  else go('who', { role: '' })
}

/** The shell asks twice, keeps a copy of everything and starts again without the account. */
function leave(button: HTMLButtonElement) {
  // The step that shows now, so that the message lands in a form the user can see.
  const section = sec(state.step) as HTMLElement
  void run(section, button, async () => {
    const answer = await globalThis.tavrelDesktop?.offlineLeave()
    // Calling the dialog off is no failure and stays silent. Without the desktop shell the answer
    // is undefined, which counts as a failure and shows the message.
    if (!answer?.ok && !answer?.cancelled) err(section, 'form')
  })
}

/**
 * The cast hides null: a misspelt id fails only where the element is used.
 */
const part = (id: string) => document.getElementById(id) as HTMLElement
