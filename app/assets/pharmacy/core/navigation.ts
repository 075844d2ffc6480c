// Where the pharmacy page goes: its views and tabs, and the branches whose records they show.
import type { TabKey } from '../../shell/ph.ts'
import { areTabsOn, panelOf, showWithSurroundings, tabMembers } from '../../shell/tabs.ts'
import { showRoute } from '../../shell/views.ts'
import { HERE } from '../tills/tills.rules.ts'
import type {} from './ph.ts'

declare global {
  interface DocumentEventMap {
    /** Other branches are shown; holds the new scope. */
    scopechange: CustomEvent<string>
  }
}

declare module '../../shell/ph.ts' {
  interface PageShell {
    /** The branches in view: a branch id, or "all". */
    readonly scope: string
    setScope(id: string, force?: boolean): void
    scopeName(): string
    /** What the organisation's screens call the scope. */
    scopeLabel?(): string
  }
}

let scope = HERE

export const navigationMembers = {
  ...tabMembers,
  setTab,
  syncTabOnly,
  get scope() {
    return scope
  },
  setScope,
  scopeName,
}

/** Only the person whose account runs this PC opens them. */
const ACCOUNT_SCREENS = ['settings', 'account', 'doctors', 'messages', 'wabulk', 'staff', 'team', 'brsettings']

/** Whether the screen is closed while somebody else uses the page. */
export const isForHolder = (screen: string) => Boolean(PH.opNow?.()) && ACCOUNT_SCREENS.includes(screen)

export function routeNavigation() {
  const showView = TAV.go
  TAV.go = (name) => {
    if (isForHolder(name)) {
      TAV.toast(TAV.t('هذه الشاشة لصاحب حساب هذا الجهاز', 'This screen is for the account of this PC'), 'info')
      return false
    }
    const isShown = showRoute(name, showView)
    leaveReceiving()
    PH.syncTabOnly()
    return isShown
  }
}

/** A tab of another view opens there, out of sight; one that stands for others leads to their view. */
function setTab(group: string, name: string) {
  const key: TabKey = `${group}:${name}`
  const [first, ...others] = PH.TAB_ALIAS[key] ?? []
  if (first) {
    for (const each of [first, ...others]) PH.showTab(each)
    const view = panelOf(first)?.closest('.view')
    if (view && !view.matches('.active')) TAV.go(view.id.replace(/^v-/, ''))
  } else showWithSurroundings(key)
  PH.syncTabOnly()
  document.dispatchEvent(new CustomEvent('tabchange', { detail: key }))
}

/** `data-here` needs this branch as the scope, `data-own` this one or all, `data-nothere` tells why buttons are gone. */
function syncTabOnly() {
  const isHere = PH.scope === PH.HERE
  for (const element of PH.$$('[data-tabonly], [data-here], [data-own]')) {
    const { tabonly, here, own } = element.dataset
    element.hidden =
      (tabonly !== undefined && !areTabsOn(tabonly)) ||
      (here !== undefined && !isHere) ||
      (own !== undefined && !isHere && PH.scope !== 'all')
  }
  for (const hint of PH.$$('[data-nothere]')) {
    hint.hidden = isHere
    hint.classList.add('scope-hint')
    hint.textContent = isHere ? '' : scopeHint(hint.dataset.till)
  }
}

function scopeHint(till: string | undefined) {
  const branch = PH.brShort(PH.HERE)
  if (till && areTabsOn(till)) return TAV.t(`هذا التبويب يخصّ جهاز ${branch}`, `This tab is ${branch}’s own till`)
  if (PH.scope === 'all') {
    return TAV.t(`الإجراءات على سجلات ${branch} فقط`, `Actions on ${branch}’s records only`)
  }
  return TAV.t('للعرض فقط', 'View only')
}

function setScope(id: string, force = false) {
  const isOpen = PH.BRANCHES?.some((branch) => id === 'all' || (branch.id === id && branch.on))
  const wanted = isOpen ? id : PH.HERE
  if (wanted === scope && !force) return
  scope = wanted
  leaveReceiving()
  PH.renderAll()
  document.dispatchEvent(new CustomEvent('scopechange', { detail: scope }))
}

function scopeName() {
  const label = PH.scopeLabel?.()
  if (label) return label
  const isUnknown = PH.BRANCHES && !PH.BRANCHES.some(({ id }) => id === scope)
  return scope === 'all' || isUnknown ? TAV.t('كل الفروع', 'All branches') : PH.brName(scope)
}

/** Goods are received by this branch only. */
function leaveReceiving() {
  if (PH.scope !== PH.HERE && PH.tabOn('pur:recv')) PH.setTab('pur', 'inv')
}

/** "shared" for what all branches have in common, "here" for this till's own. */
export function showScopeLabels() {
  for (const element of PH.$$('[data-scope]')) {
    const { scope } = element.dataset
    const name = PH.brName(PH.HERE)
    element.textContent =
      scope === 'shared'
        ? TAV.t('مشترك بين الفروع', 'Shared across branches')
        : scope === 'here'
          ? TAV.t(`${name} · هذا الجهاز`, `${name} · this till`)
          : PH.scopeName()
  }
}
