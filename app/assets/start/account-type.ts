// Online or offline: the first choice of a new account.
import { html, ico, type Markup } from '../markup.ts'
import { worded } from '../worded.ts'
import type { Pair } from '../wording/pair.rules.ts'
import { client } from './client.ts'
import { addSteps } from './column.ts'

/**
 * Adds the step once, hidden and without a painter; `render` in the column unhides it when the
 * step's name matches. Whether the online tile can be taken is settled here, at install, and isn't
 * asked again.
 */
export function install() {
  const online = client()?.configured === true
  addSteps(html`<section class="st-form" data-step="accountType" hidden>
    <h1>${worded(['اختر نوع الحساب', 'Choose your account type'])}</h1>
    <div class="st-tiles">
      ${tile({
        name: ['حساب عبر الإنترنت', 'Online account'],
        line: ['مزامنة سحابية بين أجهزتك عبر دورفاني.', 'Cloud sync across devices through Dorvani.'],
        picture: CLOUD,
        reason: online ? undefined : client()?.say('config'),
        leads: 'who',
      })}
      ${tile({
        name: ['حساب دون إنترنت', 'Offline account'],
        line: [
          'تبقى بياناتك على هذا الحاسوب أو على شبكتك المحلية.',
          'Your data stays on this computer or on your local network.',
        ],
        picture: COMPUTER,
        leads: 'localCreate',
      })}
    </div>
  </section>`)
}

/**
 * What one tile needs. Its texts come as pairs, since `tile` words them itself.
 */
interface Tile {
  name: Pair
  line: Pair
  picture: Markup
  /** Why it can't be taken. It still takes the focus, so that the reason is read out. */
  reason?: Pair
  /**
   * Name of the step to go to. It ends up in `data-goto`, which the click handler casts to a step
   * name, so the compiler won't catch a misspelt one.
   */
  leads: string
}

function tile({ name, line, picture, reason, leads }: Tile) {
  // A tile with a reason gets no `data-goto`, so no handler takes its click, and no `data-af`, so
  // the step's first focus passes it by. With the online tile closed, focus starts on the offline
  // one.
  const state = reason ? html`aria-disabled="true"` : html`data-goto="${leads}" data-af`
  // The class `mx-r` lets the arrow keys move between tiles, which works because both share one
  // parent.
  return html`<button class="st-tile mx-r" type="button" ${state}>
    <svg viewBox="0 0 96 96" aria-hidden="true">${picture}</svg>
    <span>
      <b>${worded(name)}</b>
      <small>${worded(line)}</small>
      ${reason && html`<em>${ico('cloud-off')}${worded(reason)}</em>`}
    </span>
    ${!reason && html`<kbd>Enter</kbd>`}
  </button>`
}

/**
 * Drawn for the 96 by 96 view box in `tile`, as is the computer below.
 */
const CLOUD = html`
  <path class="pic-ln" fill="#fff" d="M30 68a16 16 0 0 1-2-31.900a21 21 0 0 1 40-3a17.500 17.500 0 0 1 0 34.900z"/>
  <path fill="none" stroke="#0f7a55" stroke-width="6" stroke-linecap="round" stroke-linejoin="round" d="M40 60V43M33 49l7-7l7 7M57 42v17M50 53l7 7l7-7"/>`

const COMPUTER = html`
  <path class="pic-ln" fill="#fdf4cf" d="M36 66h20l3 11H33z"/>
  <rect class="pic-ln" x="14" y="16" width="64" height="50" rx="5" fill="#fdf4cf"/>
  <rect class="pic-ln" x="21" y="23" width="50" height="34" rx="2" fill="#0b4a34"/>
  <path fill="none" stroke="#fff" stroke-width="5" stroke-linecap="round" stroke-linejoin="round" d="M37 40l7 7L56 34"/>
  <path class="pic-ln" fill="none" d="M28 77h36"/>
  <rect class="pic-ln" x="60" y="48" width="26" height="30" rx="5" fill="#2a3354"/>
  <path fill="none" stroke="#fdf4cf" stroke-width="3" d="M68.500 63v-4a4.500 4.500 0 0 1 9 0v4"/>
  <rect x="66" y="62" width="14" height="10" rx="2" fill="#fdf4cf"/>`
