// The frame that the screens of a workplace page stand in: side bar, top bar, content area.
import { initialOf } from '../cloud/account.rules.ts'
import type {} from '../cloud/boot.ts'
import type {} from '../cloud/release.ts'
import { elements } from '../draw.ts'
import type {} from '../lock/lock.ts'
import { html, ico, type Markup, mark } from '../markup.ts'
import type { Pair } from '../wording/pair.rules.ts'
import { on } from './dispatch.ts'
import { lockAccount } from './lock-account.ts'

/**
 * The texts that differ from page to page; everything else in the frame is the same.
 */
export interface Frame {
  /** The workplace. */
  name: Pair
  /**
   * Without a person the foot of the side bar holds only the tools. Without a role the name stands
   * alone.
   */
  person?: { name: Pair; role?: Pair }
}

/** Buttons without a text of their own, in the language of the page. */
const labels: [selector: string, ar: string, en: string][] = [
  ['.top [data-menu]', 'القائمة', 'Menu'],
  ['.top [data-mini]', 'الشريط الجانبي', 'Sidebar'],
  ['.side-tools [data-lang]', 'English', 'العربية'],
  ['.side-tools [data-theme-toggle]', 'داكن / فاتح', 'Dark / light'],
  ['.side-nav', 'القائمة', 'Menu'],
]

/**
 * Puts the frame ahead of whatever the body holds already, with the navigation, `wsHost`, `wsCtl`
 * and the content area left empty for others to fill. Call it once per page: a second call would
 * throw in `on`, which refuses a second action for the same selector.
 */
export function addFrame({ name, person }: Frame) {
  document.body.prepend(
    elements(html`<div class="shell">
      <aside class="side">
        <div class="brand">${mark()}${bilingual(name)}</div>
        <nav class="side-nav"></nav>
        <div class="side-foot">
          <div class="side-tools">
            <span class="sp"></span>
            <button class="btn q i s" type="button" data-lang>${ico('languages')}</button>
            <button class="btn q i s" type="button" data-theme-toggle>${ico('moon')}${ico('sun')}</button>
          </div>
          ${person && userPart(person)}
        </div>
      </aside>
      <div class="main">
        <header class="top">
          <button class="btn q i" type="button" data-menu>${ico('panel-left')}</button>
          <button class="btn q i" type="button" data-mini>${ico('panel-left')}</button>
          <div class="ws" id="wsHost"></div>
          <div id="wsCtl" hidden></div>
          <span class="sp"></span>
        </header>
        <main class="content"></main>
      </div>
    </div>`),
  )
  on({ actions: [['[data-lock-account]', lockAccount]] })
  // No label is written here, so the frame has to be added before the `langchange` that is to name
  // its buttons.
  document.addEventListener('langchange', wordLabels)
}

/**
 * The user button and its menu, drawn once from the account as it is at that moment. The last
 * entry depends on it: an offline account can be locked, another account leads to
 * `start.html?switch=1`, and no account leads to `index.html`.
 */
function userPart({ name, role }: NonNullable<Frame['person']>) {
  const account = globalThis.TAVACCOUNT
  // Without an account the lock module alone is enough; with one, `TAVPIN.has()` must hold too.
  // Since this is read only at drawing, a later change doesn't add or remove the entry.
  const canLock = globalThis.TAVLOCK && (!account || TAVPIN.has())
  // Each language gets the initial of its own wording, so the avatar changes with the name beside
  // it.
  const initials: Pair = [initialOf(name[0]), initialOf(name[1])]
  return html`<div class="dcs-mw">
    <button class="user" type="button" id="userBtn" data-dcs-more aria-haspopup="menu" aria-expanded="false" aria-controls="userMenu">
      ${bilingual(initials, html`class="av" aria-hidden="true"`)}
      <span class="who"><b>${bilingual(name)}</b>${role && html`<small>${bilingual(role)}</small>`}</span>
      ${ico('chevron-down')}
    </button>
    <div class="dcs-menu pop menu" id="userMenu" role="menu" popover="manual" hidden>
      ${canLock && html`<button type="button" role="menuitem" data-lock-now>${ico('lock')}${bilingual(['قفل الجهاز', 'Lock'])}</button>`}
      <button type="button" role="menuitem" data-lang>${ico('languages')}<span data-lang-label></span></button>
      <button type="button" role="menuitem" data-theme-toggle>${ico('moon')}${ico('sun')}${bilingual(['داكن / فاتح', 'Dark / light'])}</button>
      <hr>
      ${
        account?.offline
          ? html`<button type="button" role="menuitem" data-lock-account>${ico('lock')}${bilingual(['قفل الحساب', 'Lock account'])}</button>`
          : html`<a role="menuitem" href="${account ? 'start.html?switch=1' : 'index.html'}">${ico('log-out')}${bilingual(['تبديل الحساب', 'Switch account'])}</a>`
      }
    </div>
  </div>`
}

/**
 * Names the first element that each selector finds and skips those that the page lacks. Only
 * buttons get a tooltip as well; the navigation gets just its spoken name.
 */
function wordLabels() {
  for (const [selector, ar, en] of labels) {
    const element = document.querySelector<HTMLElement>(selector)
    if (!element) continue
    element.ariaLabel = TAV.t(ar, en)
    if (element.matches('button')) element.title = element.ariaLabel
  }
}

/**
 * The Arabic wording is the text at first. Both wordings stay on the element, so the language can
 * change without drawing it again.
 */
function bilingual([ar, en]: Pair, attributes?: Markup) {
  return html`<span ${attributes} data-ar="${ar}" data-en="${en}">${ar}</span>`
}
