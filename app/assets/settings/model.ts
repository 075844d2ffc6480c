// What a person can arrange on each screen. The drawer and the Appearance page are drawn from it.
import type { Markup } from '../markup.ts'
import { screenOf, views } from './look.ts'
import { ownScreens } from './own-screens.ts'
import { linksInPage, type NavLink, navLinks } from './side-nav.ts'
import { hasTables, tableSections } from './table-sections.ts'
import { tabBarOf, tabsOf } from './tabs.ts'

export type Section = ListSection | ChoiceSection | FlagSection | DockSection | HtmlSection | NoteSection

/** Items that are switched on or off, and moved when they have an order. */
export interface ListSection {
  kind: 'list'
  /** The setting's name on its screen. */
  key: string
  /** When the setting belongs to something else than the section's screen, such as a table. */
  screen?: string
  title: string
  ids: Item[]
  order?: boolean
  /** Every item there is, when the list doesn't show them all. */
  all?: string[]
  /** Items can be pinned at the top. */
  pin?: boolean
  /** Items only move among those of their group. */
  group?(id: string): unknown
  /** The columns of a table, whose settings end when their number changes. */
  columns?: number
}

export interface Item {
  id: string
  label: string
  /** A quiet second label. */
  small?: string
  /** Always shown. */
  fixed?: boolean
}

export interface ChoiceSection {
  kind: 'choice'
  /** The setting's name on its screen, or else its whole path. */
  key?: string
  path?: string
  title: string
  opts: [value: string, label: string][]
}

export interface FlagSection {
  kind: 'flag'
  key?: string
  path?: string
  title: string
}

/** The button that arranges the panels of the screen's dock. */
export interface DockSection {
  kind: 'dock'
  key: string
  title: string
}

/** The page's own controls, which it handles itself. */
export interface HtmlSection {
  kind: 'html'
  title: string
  html: Markup
}

export interface NoteSection {
  kind: 'note'
  text: string
}

export const NAV = 'nav'

/** The pages with few buttons in view offer only what a screen itself has to arrange. */
export const isSimple = () => 'simpleUI' in PH

export function sectionsOf(screen: string): Section[] {
  if (screen === NAV) return navSections()
  const view = viewOf(screen)
  if (!view) return []
  const own = ownScreens[screen]
  if (own) return own.sections()
  return [
    ...(PH.cuSections?.(screen) ?? []),
    ...tabSections(view),
    ...(isSimple() ? [] : viewSections(screen, view)),
    ...tableSections(view),
  ]
}

/** Whether the screen has anything to arrange. On simple pages nothing else is offered. */
export function canCustomise(screen: string) {
  const view = viewOf(screen)
  if (!view) return screen === NAV
  return Boolean(PH.cuSections?.(screen).length || tabBarOf(view) || hasTables(view))
}

/** The screens of the side bar, and last the side bar itself. */
export function screens(): [screen: string, label: string][] {
  const links = linksInPage().map((link): [string, string] => [link.dataset.go ?? '', textOf(link)])
  return [...links.filter(([id]) => viewOf(id)), [NAV, navName()]]
}

export const navName = () => TAV.t('القائمة الجانبية', 'Sidebar')

/** Finds the list that a row belongs to. */
export function listOf(screen: string, key: string) {
  const host = screen.replace(/^t:/, '').split('/', 1)[0] ?? ''
  return sectionsOf(host).find(
    (section): section is ListSection =>
      section.kind === 'list' && section.key === key && (section.screen ?? host) === screen,
  )
}

export const knownItems = ({ all, ids }: ListSection) => all ?? ids.map(({ id }) => id)

/** The items in their order, each with its switch. */
export function itemsOf(screen: string, section: ListSection) {
  const { key, ids, order, columns } = section
  const isOutdated = columns !== undefined && PH.ui.get(`${screen}.n`) !== columns
  if (isOutdated) return ids.map((item) => ({ ...item, on: true }))
  const { o, off } = PH.ui.list(screen, key, knownItems(section))
  const sorted = order ? ids.toSorted((a, b) => o.indexOf(a.id) - o.indexOf(b.id)) : ids
  return sorted.map((item) => ({ ...item, on: item.fixed || !off[item.id] }))
}

export const viewOf = (screen: string) => views().find((view) => screenOf(view) === screen)

function navSections(): Section[] {
  const links = navLinks()
  const groups = new Map(links.map((link) => [link.id, link.group ?? link.id]))
  const list: ListSection = {
    kind: 'list',
    key: 'items',
    title: TAV.t('روابط القائمة الجانبية', 'Sidebar links'),
    ids: links.map((link) => ({
      id: link.id,
      label: textOf(link.element),
      small: groupName(link),
      fixed: link.fixed,
    })),
    order: true,
    pin: true,
    group: (id) => groups.get(id),
  }
  const note = TAV.t(
    'هذا ترتيب للقائمة لا صلاحية: ما يمنعه الدور لا يظهر مهما كان الترتيب، وما تخفيه هنا يبقى متاحاً بعنوانه. الصلاحيات في المؤسسة › الأدوار والصلاحيات.',
    'This arranges the list; it is not access: what a role is denied never shows whatever the layout, and what you hide here still opens by its address. Access is set in Organisation › Roles & access.',
  )
  return isSimple() ? [list] : [list, { kind: 'note', text: note }]
}

function tabSections(view: HTMLElement): Section[] {
  const bar = tabBarOf(view)
  if (!bar) return []
  const tabs = new Map(tabsOf(bar.element).map((tab) => [tab.dataset.tab, tab]))
  return [
    {
      kind: 'list',
      key: 'tabs',
      title: TAV.t('التبويبات وترتيبها', 'Tabs, in order'),
      ids: bar.ids.flatMap((id) => {
        const tab = tabs.get(id)
        return tab ? { id, label: textOf(tab), fixed: id === bar.home } : []
      }),
      all: bar.ids,
      order: true,
    },
  ]
}

function viewSections(screen: string, view: HTMLElement): Section[] {
  const sections: Section[] = []
  if (view.querySelector('.card.stat')) {
    sections.push({
      kind: 'flag',
      key: 'figs',
      title: TAV.t('صف الأرقام أعلى الشاشة', 'Figures row at the top'),
    })
  }
  if (screen === 'offers') {
    const title = TAV.t('طبقات الولاء (أساسي / فضي / ذهبي)', 'Loyalty tiers (basic / silver / gold)')
    sections.push({ kind: 'flag', key: 'tiers', title })
  }
  sections.push({
    kind: 'choice',
    key: 'density',
    title: TAV.t('الكثافة', 'Density'),
    opts: [
      ['', TAV.t('حسب الإعداد العام', 'As the general setting')],
      ['comfortable', TAV.t('مريح', 'Comfortable')],
      ['compact', TAV.t('مضغوط', 'Compact')],
    ],
  })
  return sections
}

/** What a link or a tab is called, without its number. */
function textOf(element: Element) {
  const copy = element.cloneNode(true) as Element
  for (const badge of copy.querySelectorAll('.count, .n, .badge, svg')) badge.remove()
  return copy.textContent?.trim() ?? ''
}

function groupName({ home, group }: NavLink) {
  const heading = group && home.previousElementSibling
  return heading ? textOf(heading) : undefined
}
