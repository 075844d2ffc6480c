// How the sections of a screen are drawn, in the drawer and on the Appearance page.
import { html, ico, type Markup } from '../markup.ts'
import { type ChoiceSection, type Item, itemsOf, type ListSection, type Section } from './model.ts'
import { pinned } from './side-nav.ts'

/**
 * With neither field set, the list is drawn whole, under its heading and with its arrows where it
 * has an order.
 */
interface ListLook {
  /** Only items that hold this text, and none can be moved then. */
  search?: (text: string) => boolean
  /** Without its heading. */
  bare?: boolean
}

/**
 * Notes and ready-made html are drawn without a setting. The other kinds stand for a path made of
 * screen and key, such as "pos.side". A choice or a flag can name a different path through
 * section.path; what reaches the last line and is no choice is drawn as a flag.
 */
export function drawSection(screen: string, section: Section): Markup {
  if (section.kind === 'note') return html`<p class="msg" data-key="note">${section.text}</p>`
  if (section.kind === 'html') {
    return html`<section class="cu-sec" data-key="${section.title}"><h3>${section.title}</h3>${section.html}</section>`
  }
  if (section.kind === 'list') return drawList(screen, section)
  if (section.kind === 'dock') return drawDock(screen, `${screen}.${section.key}`, section.title)
  const path = section.path ?? `${screen}.${section.key}`
  return section.kind === 'choice' ? drawChoice(path, section) : drawFlag(path, section.title)
}

/** Nothing when a search leaves no item. */
export function drawList(host: string, section: ListSection, { search, bare }: ListLook = {}): Markup {
  // A list can belong to another screen than the one that shows it. Its settings, locks and button
  // names then all go by the owner's name.
  const screen = section.screen ?? host
  const path = `${screen}.${section.key}`
  // The search looks at label and small text together. The empty default keeps the word
  // "undefined" out of what is searched.
  const items = itemsOf(screen, section).filter(({ label, small = '' }) => !search || search(`${label} ${small}`))
  if (!items.length) return html``
  // Without groups all items count as one group, so that only the first and the last lack a step.
  const groupOf = section.group ?? (() => '')
  const rows = items.map((item, place) => {
    const isNeighbour = (other: Item) => groupOf(other.id) === groupOf(item.id)
    // Looks for any item of the same group above and below, not just the adjacent one. With a, b1,
    // c, b2 grouped by first letter, b1 gets [false, true], b2 gets [true, false] and c gets
    // [false, false], so c has no arrows.
    const steps = [items.slice(0, place).some(isNeighbour), items.slice(place + 1).some(isNeighbour)]
    return drawRow(screen, section, item, section.order && !search ? steps : undefined)
  })
  return html`<section class="cu-sec" data-key="${path}">
    ${!bare && html`<h3>${section.title}${section.order && drawLock(path, section.title)}</h3>`}
    <ul class="cu-rows">${rows}</ul>
  </section>`
}

/** `steps`: whether the item can go up and down; nothing in a list without an order. */
function drawRow(screen: string, section: ListSection, item: Item & { on: boolean }, steps?: boolean[]) {
  const { id, label, small, fixed, on } = item
  const path = `${screen}.${section.key}`
  // Row, switch and arrows all carry this name, the arrows with the direction added, as in
  // "pos|bits|notes|-1". Whatever reads these attributes depends on the order of the parts.
  const name = `${screen}|${section.key}|${id}`
  // A lock on the whole list freezes each of its rows, a lock on the item only this one.
  const isFrozen = PH.ui.frozen(path) || PH.ui.frozen(`${path}.${id}`)
  // One possible direction is enough to draw both arrows; the impossible one is disabled.
  const isMovable = steps?.includes(true)
  const move = (direction: -1 | 1, title: string, can?: boolean) =>
    html`<button class="btn q i s" type="button" data-cu-mv="${name}|${direction}" title="${title}"
      aria-label="${title}: ${label}" ${disabled(isFrozen || !can)}>${ico(direction < 0 ? 'chevron-up' : 'chevron-down')}</button>`

  // A condition that fails gives false or undefined here, which html has to leave out of the
  // markup.
  return html`<li class="cu-row${!on && ' off'}" data-cu-row="${name}"${isMovable && !isFrozen && html` draggable="true"`}>
    ${isMovable && !isFrozen && html`<span class="cu-grip">${ico('grip-vertical')}</span>`}
    <span class="cu-label" title="${label}">${label}${small && html` <small>${small}</small>`}</span>
    ${isMovable && [move(-1, TAV.t('لأعلى', 'Up'), steps?.[0]), move(1, TAV.t('لأسفل', 'Down'), steps?.[1])]}
    ${section.pin && !fixed && drawPin(id, label, pinned().includes(id))}
    ${!fixed && drawLock(`${path}.${id}`, label)}
    <button class="sw" type="button" role="switch" aria-checked="${on}" aria-label="${label}" data-cu-sw="${name}"
      ${fixed && html`title="${TAV.t('يظهر دائماً', 'Always shown')}"`} ${disabled(fixed || isFrozen)}></button>
  </li>`
}

function drawChoice(path: string, { title, opts }: ChoiceSection) {
  return html`<section class="cu-sec" data-key="${path}">
    <h3>${title}${drawLock(path, title)}</h3>${drawOptions(path, title, opts)}
  </section>`
}

/** One button for each value of a setting. */
export function drawOptions(path: string, title: string, options: ChoiceSection['opts']) {
  const current = PH.ui.get(path) ?? ''
  // The buttons of a choice share one lock, since the setting has a single path.
  const isFrozen = PH.ui.frozen(path)
  return html`<div class="seg" role="group" aria-label="${title}">${options.map(
    ([value, label]) =>
      html`<button type="button" class="${value === current && 'active'}" aria-pressed="${value === current}"
        data-cu-set="${path}|${value}" ${disabled(isFrozen)}>${label}</button>`,
  )}</div>`
}

/**
 * A flag counts as on unless its value is exactly false, so one that was never set and has no
 * default shows as on.
 */
function drawFlag(path: string, title: string) {
  return html`<div class="cu-row alone" data-key="${path}">
    <span class="cu-label">${title}</span>${drawLock(path, title)}
    <button class="sw" type="button" role="switch" aria-checked="${PH.ui.get(path) !== false}" aria-label="${title}"
      data-cu-flag="${path}" ${disabled(PH.ui.frozen(path))}></button>
  </div>`
}

/** The dock itself keeps the button and the reason up to date. */
function drawDock(screen: string, path: string, title: string) {
  // The lock goes by the path, the arrange button by the screen alone.
  const line = TAV.t('اسحب اللوحات إلى أي مكان وغيّر أحجامها', 'Drag the panels anywhere and resize them')
  return html`<div class="cu-row alone" data-key="${path}">
    <span class="cu-label">${title}<small class="line">${line}</small><small data-dk-why hidden></small></span>${drawLock(path, title)}
    <button class="btn s" type="button" data-dock-arrange="${screen}" ${disabled(PH.ui.frozen(path))}
      >${ico('move')}${TAV.t('ترتيب', 'Arrange')}</button>
  </div>`
}

/**
 * The title names what a press will do, while aria-pressed tells how things stand now. A pin goes
 * by the item's id without its screen, and a frozen row leaves it enabled.
 */
function drawPin(id: string, label: string, isPinned: boolean) {
  const title = isPinned ? TAV.t('إلغاء التثبيت', 'Unpin') : TAV.t('تثبيت أعلى القائمة', 'Pin to the top')
  return html`<button class="btn q i s" type="button" data-cu-pin="${id}" aria-pressed="${isPinned}" title="${title}"
    aria-label="${title}: ${label}">${ico('pin')}</button>`
}

/** The padlock of a path: a button while a role's layout is edited, a mark while it is previewed. */
function drawLock(path: string, label: string) {
  const { role, asUser } = PH.ui.state()
  // Asks for locked and not for frozen, because the padlock must also show a lock that the person
  // may still open. The manager's layout gets none, and a preview shows a mark only on what is
  // locked.
  const isLocked = PH.ui.locked(path)
  if (role === 'manager' || (asUser && !isLocked)) return undefined
  if (asUser) {
    return html`<span class="cu-lock" role="img" title="${TAV.t('قفله المدير', 'Locked by the manager')}"
      aria-label="${TAV.t('قفله المدير', 'Locked by the manager')}">${ico('lock')}</span>`
  }
  const title = isLocked
    ? TAV.t('مقفل لهذا الدور — اضغط لفتحه', 'Locked for this role — click to unlock')
    : TAV.t('قفل لهذا الدور', 'Lock for this role')
  return html`<button class="btn q i s" type="button" data-cu-lock="${path}" aria-pressed="${isLocked}" title="${title}"
    aria-label="${title}: ${label}">${ico(isLocked ? 'lock' : 'lock-open')}</button>`
}

/**
 * Boolean turns an undefined answer, as from an item without "fixed", into a plain false.
 */
export const disabled = (is: unknown) => Boolean(is) && html`disabled`
