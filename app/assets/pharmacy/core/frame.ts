// What stands around the pharmacy's screens: the groups of the side bar, and the state of the day in the top bar.
import { initialOf } from '../../cloud/account.rules.ts'
import { draw, elements } from '../../draw.ts'
import { html, ico } from '../../markup.ts'
import type {} from '../../org/org.ts'
import { on } from '../../shell/dispatch.ts'
import { worded } from '../../shell/screens.ts'
import type {} from './ph.ts'

/** A group without a screen stays out of sight. */
export function addSurroundings() {
  PH.addNavGroup('stock', 'package', ['المخزون والشراء', 'Stock & buying'])
  PH.addNavGroup('money', 'wallet', ['المال', 'Money'])
  PH.addNavGroup('admin', 'settings', ['الإدارة', 'Administration'])
  PH.$('.top')?.append(
    elements(html`
      ${PH.DEMO && html`<button class="tchip" type="button" id="branchChip"></button>`}
      <span class="tchip">${worded(['اليوم', 'Today'])} <b data-b="salesN"></b></span>
      <button class="tchip" type="button" id="shiftChip"></button>`),
  )
  PH.$('#userMenu hr')?.before(
    elements(
      html`<button type="button" role="menuitem" data-shm="users">${ico('users')}${worded(['تبديل المستخدم', 'Change user'])}</button>`,
    ),
  )
  // The frame has worded the signed-in person's initial for both languages.
  for (const word of ['data-ar', 'data-en']) PH.$('#userBtn .av')?.removeAttribute(word)
  on({ actions: [['[data-shm="users"]', () => PH.changeUser()]] })
  PH.extra.push(drawUser, () => {
    const change = PH.$('#userMenu [data-shm="users"]')
    if (change) change.hidden = worksAlone()
  })
}

/** Whoever works on this PC alone has nobody to change with. */
export const worksAlone = () => PH.usersHere().length < 2

/** Whose view shows: of whoever works on this PC, unless they look at it as somebody else. */
export function drawUser() {
  const user = PH.$('#userBtn')
  const viewer = ORG?.person(ORG.viewer())
  if (!user || !viewer) return
  const name = PH.T(viewer.name)
  const role = ORG?.topRole(viewer.id)
  draw(PH.$('.av', user) as Element, html`${initialOf(name)}`)
  draw(PH.$('.who', user) as Element, html`<b>${name}</b><small>${PH.roleText(role)}</small>`)
}
