// The drawer that arranges one screen while the person looks at it.
import { draw, elements } from '../draw.ts'
import { html, ico } from '../markup.ts'
import { allowed } from '../shell/capability.ts'
import { canCustomise, isSimple, NAV, screens, sectionsOf, viewOf } from './model.ts'
import { ownScreens } from './own-screens.ts'
import { drawSection } from './sections.ts'
import { branchChoice, roleChoice } from './who.ts'

/**
 * The screen being arranged; undefined means the drawer is closed, and the handlers below go by
 * that.
 */
let screen: string | undefined
/**
 * Made at the first opening, then only hidden and shown again.
 */
let drawer: HTMLElement | undefined

/**
 * Without a name it opens on the view that the body names. Whoever lacks the custom capability
 * gets nothing.
 */
export function openDrawer(asked = document.body.dataset.view || 'dashboard') {
  if (!allowed('custom')) return
  screen = asked
  drawer ??= addDrawer()
  drawer.hidden = false
  document.body.classList.add('cu-open')
  // Needs the screen set above, and comes before the focus: the select exists only once the head
  // is drawn.
  drawDrawer()
  drawer.querySelector<HTMLElement>('#cuScreen')?.focus()
}

export function closeDrawer() {
  if (!drawer || !screen) return
  screen = undefined
  drawer.hidden = true
  document.body.classList.remove('cu-open')
  // The view may hold several openers; the focus returns to the first one that can be seen.
  const openers = document.querySelectorAll<HTMLElement>('.view.active :is(.cu-btn, [data-dcs-more])')
  ;[...openers].find((opener) => opener.checkVisibility())?.focus()
}

/** A press on a customise button. */
export function toggleDrawer(asked: string, button: HTMLElement) {
  // A second press on the button of the same screen closes the drawer.
  if (screen === asked) return PH.ui.close()
  // From the Appearance page the person is taken to the screen first, to see it while arranging
  // it. The side bar has no view of its own to go to.
  if (button.closest('.cu-page') && asked !== NAV) TAV.go(asked)
  PH.ui.open(asked)
}

export function followDrawer() {
  document.addEventListener('viewchange', ({ detail: view }) => {
    // An open drawer follows the person to another view, but stays when it arranges the side bar
    // or when the page has no such view.
    if (!screen || screen === NAV || screen === view || !viewOf(view)) return
    screen = view
    drawDrawer()
  })
  document.addEventListener('keydown', (event) => {
    // An Escape that another handler has already used up doesn't close the drawer too.
    if (event.key !== 'Escape' || event.defaultPrevented || !screen) return
    // What lies above the drawer closes first; a message only tells something.
    if (!document.querySelector('dialog[open], :popover-open:not(.toast), .cu-pop, select:open')) PH.ui.close()
  })
  document.addEventListener('change', ({ target }) => {
    if (!(target instanceof HTMLSelectElement) || target.id !== 'cuScreen') return
    const chosen = target.value
    if (chosen !== NAV && !PH.shown(chosen)) TAV.go(chosen)
    // Set and drawn here as well, since choosing the side bar or a screen already shown leads to
    // no other view that the drawer could follow.
    screen = chosen
    drawDrawer()
  })
}

/**
 * Draws the three parts from the present settings. While the drawer is closed it does nothing.
 */
export function drawDrawer() {
  if (!drawer || !screen) return
  const [head, body, foot] = drawer.children as unknown as [HTMLElement, HTMLElement, HTMLElement]
  // Read before anything is drawn: the redraw can disable the focused button, and then nothing
  // would tell which item was being moved.
  const moved = (document.activeElement as HTMLElement | null)?.dataset?.cuMv
  const current = screen
  const { role, asUser } = PH.ui.state()
  // Simple pages leave out screens with nothing to arrange, but keep the current one so that the
  // select can show it.
  const choices = screens().filter(([id]) => !isSimple() || id === current || canCustomise(id))
  const close = TAV.t('إغلاق', 'Close')
  drawer.ariaLabel = TAV.t('تخصيص الشاشة', 'Customise the screen')

  draw(
    head,
    html`${ico('sliders-horizontal')}<span>${TAV.t('تخصيص', 'Customise')}</span>
      <select class="in" id="cuScreen" aria-label="${TAV.t('الشاشة', 'Screen')}">${choices.map(
        ([id, label]) => html`<option value="${id}"${id === current && html` selected`}>${label}</option>`,
      )}</select>
      <button class="btn q i" type="button" data-cu-close title="${close}" aria-label="${close}">${ico('x')}</button>`,
  )
  const sections = sectionsOf(current).map((section) => drawSection(current, section))
  draw(
    body,
    html`${
      !isSimple() &&
      html`<div class="cu-for" data-key="for"><span class="lab">${TAV.t('تخطيط لدور', 'Layout for')}</span>
        ${roleChoice()}${branchChoice()}</div>`
    }${
      asUser &&
      role !== 'manager' &&
      html`<p class="alert info" data-key="preview">${ico('lock')}${TAV.t(
        'معاينة تخطيط هذا الدور: العناصر المقفلة لا تتغيّر.',
        'Previewing this role’s layout: locked items cannot be changed.',
      )}</p>`
    }${
      sections.length
        ? sections
        : html`<p class="msg" data-key="none">${TAV.t('لا شيء يُخصَّص في هذه الشاشة.', 'Nothing to customise on this screen.')}</p>`
    }`,
  )
  draw(
    foot,
    html`<button class="btn" type="button" data-cu-reset="${current}" ${!PH.ui.changed(current) && html`disabled`}
        >${ico('rotate-ccw')}${TAV.t('إعادة ضبط هذه الشاشة', 'Reset this screen')}</button>${
          !isSimple() &&
          html`<button class="btn t" type="button" data-go="settings" data-tabgo="set:ui">${TAV.t('كل الإعدادات', 'All settings')}</button>`
        }`,
  )
  // Runs after all three parts are drawn, so a screen's own code finds its controls in place.
  ownScreens[current]?.drawn?.()
  if (moved) keepMoving(drawer, moved)
}

/** At the end of its way an item's button goes out: the focus then stays with the item. */
export function keepMoving(root: Element, moved: string) {
  // A focus that is still inside is left where it is.
  if (root.contains(document.activeElement)) return
  // Cutting the direction leaves the item: nav|items|a|-1 and nav|items|a|1 both give nav|items|a|
  // and so match. At the top only the button for down is still enabled, and it gets the focus.
  const item = moved.replace(/-?1$/, '')
  const buttons = root.querySelectorAll<HTMLButtonElement>('[data-cu-mv]:enabled')
  ;[...buttons].find((button) => button.dataset.cuMv?.replace(/-?1$/, '') === item)?.focus()
}

function addDrawer() {
  // drawDrawer takes the three parts by position, as head, body and foot, so their order matters.
  const markup = html`<aside class="drawer cu-drawer" id="cuDrawer"><div class="dlg-h"></div><div class="dlg-b"></div><div class="dlg-f"></div></aside>`
  document.body.append(elements(markup))
  return document.getElementById('cuDrawer') as HTMLElement
}
