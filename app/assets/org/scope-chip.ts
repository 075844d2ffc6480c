// The chip of the top bar that names the part of the organisation in view, and the menu that it opens: another part, or
// the view of another person. While that shows, a banner says so.
import './scope-chip.css'
import { draw, elements } from '../draw.ts'
import { html, ico, type Markup } from '../markup.ts'
import { on } from '../shell/dispatch.ts'
import type {} from '../toolkit/toolkit.ts'
import { addPopup, openBelow } from '../workspace/popup.ts'
import type { Organisation } from './org.ts'
import type { HostFigure } from './organisation.rules.ts'
import type { Unit } from './records.rules.ts'
import { type ListedGroup, listPeople, listScopes, mayPreview, rolesOf } from './scopes.rules.ts'

/**
 * `addScopeChip` returns this so that other code can drive the menu.
 */
export interface ScopeMenu {
  /**
   * Starts on the list of scopes with an empty search; `focus` decides whether the search field
   * takes the focus.
   */
  open(focus: boolean): void
  /** The list of people whose view the owner may take. */
  showPeople(): void
}

/**
 * Builds one popup and keeps it for good. The menu's own state is just the text in the search
 * field, `listsPeople` and `shut`; the rest is read from `org` at each draw, so nothing here can
 * disagree with it.
 */
export function addScopeChip(org: Organisation, chip: HTMLElement): ScopeMenu {
  const menu = addPopup(html`<div class="pop ws-pop og-menu" id="ogMenu" role="dialog">
    <label class="in">${ico('search')}<input type="search" id="ogMenuQ" autocomplete="off"></label>
    <div id="ogMenuB"></div>
    <div id="ogMenuF"></div>
  </div>`)
  // The cast pairs elements with types by position, so the ids must keep this order. The lookup
  // works only once the popup is in the document, hence after `addPopup`.
  const [field, body, foot] = ['ogMenuQ', 'ogMenuB', 'ogMenuF'].map((id) => document.getElementById(id)) as [
    HTMLInputElement,
    HTMLElement,
    HTMLElement,
  ]
  /** Groups whose units are folded away. */
  const shut = new Set<string>()
  // Picks the list that `drawMenu` shows: people when true, scopes when false.
  let listsPeople = false

  const { show, close } = openBelow(chip, menu, 'dialog')
  chip.addEventListener('click', () => (menu.hidden ? open(true) : close()))
  menu.addEventListener('keydown', readKey)
  // Handlers are bound to selectors, not elements, so rows can be redrawn freely. The exit button
  // of the banner lies outside the menu and still reaches `viewAs` this way.
  on({
    typing: [['#ogMenuQ', drawMenu]],
    actions: [
      ['[data-og="scope"]', ({ dataset }) => pick(dataset.id ?? '')],
      ['[data-og="mx"]', ({ dataset }) => fold(dataset.id ?? '')],
      ['[data-og="asmenu"]', () => turnTo(true)],
      ['[data-og="asback"]', () => turnTo(false)],
      ['[data-og="as"]', ({ dataset }) => viewAs(dataset.id)],
    ],
  })
  // Switching the viewer emits both `viewer` and `scopechange`, so `refresh` must bear being run
  // twice in a row.
  for (const event of ['change', 'scopechange', 'viewer'] as const) org.on(event, refresh)
  document.addEventListener('langchange', refresh)
  refresh()
  return { open, showPeople: () => turnTo(true) }

  function refresh() {
    drawChip()
    // A closed menu may go stale, because `open` draws it again before showing it.
    if (!menu.hidden) drawMenu()
    drawBanner()
  }

  function drawChip() {
    const scope = org.parse(org.scope())
    // A group gets the folder and a unit the icon of its type; `iconOf` falls back to the shop
    // when the unit is null.
    const icon = scope.kind === 'org' ? 'building-2' : scope.kind === 'group' ? 'folder' : iconOf(scope.unit)
    draw(
      chip,
      html`${ico(icon)}<span class="og-full">${org.scopeName()}</span><span class="og-short">${org.scopeShort()}</span>${
        org.previewing() && ico('eye')
      }${ico('chevron-down')}`,
    )
    const preview = TAV.t('معاينة بصلاحيات ', 'previewing the access of ') + org.pname(org.viewer())
    const place = `${org.T(org.org()?.name)} — ${org.scopeName()}`
    chip.title = org.previewing() ? `${place} · ${preview}` : place
    // The label replaces the chip's content for a screen reader, so it has to carry the preview
    // that is otherwise told by the eye icon.
    chip.ariaLabel = chip.title
  }

  function open(focus: boolean) {
    listsPeople = false
    field.value = ''
    drawMenu()
    show()
    // Comes after `show`, since a hidden field can't take the focus.
    if (focus) field.focus()
  }

  function pick(scope: string) {
    // `setScope` checks the scope against what the viewer is offered and changes nothing when it
    // returns false. A row drawn before the access changed thus ends in the notice, with the menu
    // still open.
    if (org.setScope(scope)) close()
    else TAV.toast(TAV.t('هذا النطاق خارج صلاحيات هذا الدور', 'That scope is outside this role’s access'), 'info')
  }

  function fold(group: string) {
    // `delete` answers whether the id was there. The first click on g2 finds nothing to delete and
    // adds it, which folds the group; the second deletes it and unfolds the group.
    if (!shut.delete(group)) shut.add(group)
    drawMenu()
  }

  function turnTo(people: boolean) {
    listsPeople = people
    field.value = ''
    drawMenu()
    // The button that was pressed is gone after the redraw, so the focus moves to the field
    // instead of getting lost.
    field.focus()
  }

  /** The signed-in person's id ends the preview. */
  function viewAs(person: string | undefined) {
    // Read before `close` hides the menu, which could change the active element.
    const isFromBanner = !menu.contains(document.activeElement)
    close()
    org.viewAs(person)
    // Ending the preview removes the banner together with the button that had the focus.
    if (isFromBanner) chip.focus()
  }

  function readKey(event: KeyboardEvent) {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (event.key === 'Escape') close()
    else if (step) {
      // Only rows that choose something take part; the fold buttons and the footer are left to the
      // Tab key.
      const rows = [...body.querySelectorAll<HTMLElement>('[data-og="scope"], [data-og="as"]')]
      const at = rows.indexOf(document.activeElement as HTMLElement)
      // With 5 rows, down from the last gives 5 % 5 = 0, the first; up from the first gives -1,
      // which `at` reads as the last. From the search field `at` is -1, so down reaches row 0.
      // Without rows nothing is focused.
      rows.at((at + step) % rows.length)?.focus()
    } else return
    // Reached only for the handled keys, so that typing in the field keeps working while arrows
    // neither scroll nor move the cursor.
    event.preventDefault()
  }

  function drawMenu() {
    menu.ariaLabel = TAV.t('نطاق العرض', 'Perspective')
    field.placeholder = listsPeople
      ? TAV.t('بحث باسم الشخص أو الدور…', 'Search a person or role…')
      : TAV.t('بحث عن وحدة أو مجموعة…', 'Search a unit or group…')
    // The label around the field holds only an icon, so the field needs a name of its own.
    field.ariaLabel = field.placeholder
    const rows = listsPeople ? people() : scopes()
    // The text for no results serves the scopes here; `people` returns its block even when nobody
    // matches, to keep the way back.
    draw(body, rows.length ? html`${rows}` : html`<p class="sm">${TAV.t('لا نتائج', 'No results')}</p>`)
    draw(foot, viewerLine())
  }

  function scopes(): Markup[] {
    const { whole, groups, others } = listScopes(org, field.value)
    // The label of the figures belongs in one heading: that of the whole organisation if the
    // viewer may see it, else the groups', else the last block's.
    const figures = org.host.statLabel?.()
    const everything = html`<div class="menu" data-key="org">${head(TAV.t('نطاق العرض', 'Perspective'), figures)}
      ${whole && scopeRow('org', ico('building-2'), org.scopeName('org'), org.countsTxt(whole), org.host.orgStat?.())}</div>`
    // Asked of the access and not of `whole`, which is also undefined when the search doesn't
    // match the organisation.
    const seesAll = org.scopesFor(org.viewer()).includes('org')
    const title = seesAll ? TAV.t('خارج المجموعات', 'Not in a group') : TAV.t('وحداتي', 'My units')
    return [
      ...(whole ? [everything] : []),
      ...(groups.length
        ? [html`<div class="menu" data-key="groups">${head(TAV.t('المجموعات', 'Groups'), !seesAll && figures)}</div>`]
        : []),
      ...groups.map(groupBlock),
      ...(others.length
        ? [
            html`<div class="menu" data-key="others">${head(title, !seesAll && !groups.length && figures)}${others.map(unitRow)}</div>`,
          ]
        : []),
    ]
  }

  function groupBlock({ group, units, found }: ListedGroup) {
    // A search unfolds every listed group so that no match stays hidden. `shut` is left as it is
    // and applies again once the field is empty.
    const isOpen = field.value.trim() !== '' || !shut.has(group.id)
    const manager = group.mgr && org.pname(group.mgr)
    // Counts all units that the viewer may see in the group, not just those found, so the numbers
    // hold still during a search.
    const details = [manager, org.countsTxt(units)].filter(Boolean).join(' · ')
    const name = TAV.t('إظهار الوحدات', 'Show units')
    return html`<div class="menu og-group" data-key="${group.id}">
      <button class="og-fold" type="button" data-og="mx" data-id="${group.id}" aria-expanded="${isOpen}" aria-label="${name}" title="${name}">${ico('chevron-down')}</button>
      ${scopeRow(`g:${group.id}`, undefined, org.T(group.name), details, org.host.groupStat?.(group))}
      ${isOpen && found.map(unitRow)}
    </div>`
  }

  function unitRow(unit: Unit) {
    // The id alone isn't enough, since the organisation in view may be another than that of the
    // home.
    const isHere = unit.id === org.home().unit && org.atHome()
    const here = isHere && html` <span class="badge">${org.host.hereLabel?.() ?? TAV.t('هنا', 'Here')}</span>`
    const figure = unit.type === org.home().type ? org.host.unitStat?.(unit) : null
    return scopeRow(`u:${unit.id}`, ico(iconOf(unit)), html`${org.T(unit.name)}${here}`, '', figure)
  }

  // `scope` is "org", "g:" with a group's id or "u:" with a unit's id; it travels through
  // `data-id` and `pick` to `setScope` unchanged.
  function scopeRow(
    scope: string,
    icon: Markup | undefined,
    name: unknown,
    details: string,
    figure?: HostFigure | null,
  ) {
    const isChosen = scope === org.scope()
    // The test against undefined lets a figure of 0 show, while a missing or null figure leaves no
    // cell.
    return html`<button class="${isChosen && 'on'}" type="button" data-og="scope" data-id="${scope}" aria-current="${isChosen}">
      ${icon}<span class="og-name"><b>${name}</b>${details && html`<small>${details}</small>`}</span>
      ${figure?.v !== undefined && html`<span class="end num" title="${figure?.t ?? figure?.l}">${figure?.m ?? figure?.v}</span>`}
    </button>`
  }

  function people(): Markup[] {
    const rows = listPeople(org, field.value).map(({ person, roles }) => {
      // The mark follows the viewer and "(you)" follows `org.me`, so in a preview they can stand
      // on different rows.
      const isChosen = person.id === org.viewer()
      const isMe = person.id === org.me
      return html`<button class="${isChosen && 'on'}" type="button" data-og="as" data-id="${person.id}" aria-current="${isChosen}">
        ${ico(isMe ? 'user-round-check' : 'user-round')}
        <span class="og-name"><b>${org.T(person.name)}${isMe && TAV.t(' (أنت)', ' (you)')}</b><small>${roles.join(TAV.t('، ', ', '))}</small></span>
      </button>`
    })
    const back = html`<button class="btn q s" type="button" data-og="asback">${TAV.t('رجوع', 'Back')}</button>`
    const title = head(TAV.t('معاينة بصلاحيات', 'Preview with the access of'), back)
    return [
      html`<div class="menu" data-key="people">${title}${rows.length ? rows : html`<p class="sm">${TAV.t('لا نتائج', 'No results')}</p>`}</div>`,
    ]
  }

  function viewerLine() {
    const isPreview = org.previewing()
    const role = org.topRole(org.viewer())
    const who = [org.pname(org.viewer()), role && org.T(org.ROLES[role].n)].filter(Boolean).join(' · ')
    const text = isPreview ? TAV.t('تعرض الآن كـ', 'Now viewing as') : TAV.t('تعرض بصفتك', 'Viewing as yourself')
    // Carries the id of `signedIn`, not `org.me`: after a colleague signs in, leaving a preview
    // returns to the colleague's view.
    const exit = html`<button class="btn s" type="button" data-og="as" data-id="${org.signedIn()}">${TAV.t('خروج', 'Exit')}</button>`
    const preview = html`<button class="btn s" type="button" data-og="asmenu">${TAV.t('معاينة بصلاحيات شخص آخر', 'Preview another person’s access')}</button>`
    return html`<div class="og-who">${ico('eye')}<span class="og-name"><small>${text}</small><b>${who}</b></span></div>
      ${isPreview ? exit : mayPreview(org) && !listsPeople && preview}`
  }

  function drawBanner() {
    const banner = document.getElementById('ogAs')
    if (!org.previewing()) {
      document.body.removeAttribute('data-og-as')
      return banner?.remove()
    }
    document.body.dataset.ogAs = '1'
    // Created empty once and then reused, so that the status region exists before its text
    // changes.
    if (!banner) document.body.prepend(elements(html`<div class="alert info" id="ogAs" role="status"></div>`))
    const name = html`<b>${org.pname(org.viewer())}</b>`
    const roles = rolesOf(org, org.viewer()).join(TAV.t('، ', ', '))
    const text =
      TAV.lang === 'ar'
        ? html`معاينة: ترى ما يراه ${name} — ${roles}`
        : html`Preview: you see what ${name} sees — ${roles}`
    // Looked up again because `banner` is still null when the element was only just added.
    draw(
      document.getElementById('ogAs') as Element,
      html`${ico('eye')}<span>${text}</span>
        <button class="btn s" type="button" data-og="as" data-id="${org.signedIn()}">${ico('x')}${TAV.t('إنهاء المعاينة', 'Exit preview')}</button>`,
    )
  }

  function iconOf(unit: Unit | null) {
    return unit ? org.TYPES[unit.type].ic : 'store'
  }
}

/**
 * A false or missing `end` drops the span, so callers can pass a condition joined with &&.
 */
const head = (title: string, end?: unknown) =>
  html`<div class="og-head"><span>${title}</span>${end && html`<span class="end">${end}</span>`}</div>`
