// `PH`: how every screen of a workplace page registers itself and draws. The pharmacy has an implementation of its own,
// the other workplaces share one; what both offer stands here. Kit modules add their members by declaration merging,
// and test whatever is optional for presence.
import type { Markup } from '../markup.ts'
import type { Pair } from '../wording/pair.rules.ts'
import type { shellWording } from '../wording/shell-wording.ts'

declare global {
  var PH: PageShell
}

type Wording = ReturnType<typeof shellWording>

/** The wording that both implementations offer. */
type CommonWording = Pick<
  Wording,
  | '$'
  | '$$'
  | 'esc'
  | 'T'
  | 'ico'
  | 'ltr'
  | 'num'
  | 'money'
  | 'parseN'
  | 'count'
  | 'NOUNS'
  | 'MONTHS'
  | 'when'
  | 'figs'
  | 'segBtns'
>

/** A tab group's name and a tab's name, joined by ":". */
export type TabKey = `${string}:${string}`

export interface PageShell extends CommonWording {
  addScreen(screen: ScreenDefinition): void
  /** A side-bar group that folds. */
  addNavGroup(id: string, icon: string, label: Pair, afterGroup?: string): void
  addTab(group: string, name: string, icon: string, label: Pair, panel: Markup, render?: Render, cap?: string): void
  /** Puts a dialog at the end of the page. */
  addDialog(dialog: Markup): void
  openDlg(name: string): void
  closeDlg(name: string): void
  dlg(name: string): HTMLDialogElement | null
  extra: Render[]
  /** Runs the render jobs of the shown views; the others run when their view is shown. */
  renderAll(full?: boolean): void
  setTab(group: string, name: string): void
  tabOn(tab: TabKey): boolean
  syncTabOnly(): void
  shown(view: string): boolean
  applyMini(): void
  /** Whether the current viewer may do it. */
  can(capability: string): boolean
  /** A view's name to the view that is shown, and the tabs shown with it. */
  ROUTES: Partial<Record<string, [view: string, ...tabs: TabKey[]]>>
  TAB_ALIAS: Partial<Record<TabKey, TabKey[]>>
  TAB_SUB: Partial<Record<TabKey, TabKey>>
  /** This page's own unit. */
  HERE: string

  // What the kit's modules read, set by a page that differs from their defaults.
  wsKey?: string
  wsPin?: string
  wsPinMsg?: Pair
  wsCalm?: boolean
  miniKey?: string
  uiKey?: string
  uiRoles?: [role: string, ar: string, en: string][]
  themeKey?: string
  orgScreen?: string
  /** Whether the viewer may not open this screen. */
  navDenied?(screen: string): boolean
}

export interface ScreenDefinition {
  /** The view's name. */
  id: string
  /** The side-bar group that lists it. */
  group?: string
  /** The screen that it follows in the side bar, when that one stands in no group. */
  after?: string
  icon?: string
  label?: Pair
  html?: Markup
  render?: Render
  /** The right that all of it needs. */
  cap?: string
  /** The number on its side-bar item. */
  count?: () => unknown
}

export type Render = () => void
