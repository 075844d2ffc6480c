// The open screens of a workplace page and how they are shown: one alone, or two side by side.

export const MAX = 8
export const RATIO = { least: 25, most: 75, middle: 50 }

export type Side = 0 | 1

export interface WorkspaceState {
  /** In the order of the bar: the pinned screen first, none twice, at most MAX. */
  tabs: string[]
  /** The second is empty unless the view is split. */
  panes: [first: string, second: string | null]
  focus: Side
  /** The first pane's share of the width, in percent. */
  ratio: number
  /** When each tab was last focused, in milliseconds; none for one that was only opened in the background. */
  seen: Partial<Record<string, number>>
  /** In calm mode, the tab that plain navigation made and that the next plain navigation replaces. */
  imp: string | null
}

/** What the workspace asks of its page. */
export interface Surroundings {
  pin: string
  calm: boolean
  /** All screens that the page has. */
  screens(): readonly string[]
  /** Whether the viewer may not open this screen. */
  isDenied(screen: string): boolean
  /** Too narrow for two screens side by side. */
  isNarrow(): boolean
  now(): number
}

export interface Model {
  state: WorkspaceState
  page: Surroundings
  /** Tabs in the order in which they last had the focus, the latest first. */
  recent: string[]
  evicted: Eviction | null
  lastStamp: number
}

/** A tab that made room for another, kept for one undo. */
export interface Eviction {
  screen: string
  position: number
  /** The screen that needed the room. */
  cause: string
}

export const isSplit = ({ panes }: WorkspaceState) => panes[1] !== null

export const focused = ({ panes, focus }: WorkspaceState) => panes[focus] ?? panes[0]

/** The pane that shows the screen, or -1. */
export const paneOf = ({ panes }: WorkspaceState, screen: string) => panes.indexOf(screen) as Side | -1

export const otherSide = (side: Side): Side => (side === 0 ? 1 : 0)

export const isOpenable = (page: Surroundings, screen: string) =>
  page.screens().includes(screen) && !page.isDenied(screen)

/** What a page shows when nothing else is asked for. */
export function homeOf(page: Surroundings) {
  return ['dashboard', page.pin, ...page.screens()].find((screen) => isOpenable(page, screen)) ?? page.pin
}

export function keepRatio(ratio: number) {
  return Math.min(RATIO.most, Math.max(RATIO.least, ratio))
}

/** Makes the screen a tab. Refused when the bar is full and nothing in it can go. */
export function takeTab(model: Model, screen: string): 'present' | 'added' | 'refused' {
  const { tabs } = model.state
  if (tabs.includes(screen)) return 'present'
  if (tabs.length >= MAX && !evict(model, screen)) return 'refused'
  tabs.push(screen)
  return 'added'
}

/** Removes the tab that was focused longest ago, of those that are neither pinned nor shown. */
export function evict(model: Model, cause: string): Eviction | null {
  const { state, page } = model
  const stamp = (screen: string) => state.seen[screen] ?? 0
  const [screen] = state.tabs
    .filter((tab) => tab !== page.pin && paneOf(state, tab) < 0)
    .sort((a, b) => stamp(a) - stamp(b))
  if (!screen) return null
  const position = state.tabs.indexOf(screen)
  state.tabs.splice(position, 1)
  delete state.seen[screen]
  model.evicted = { screen, position, cause }
  return model.evicted
}

/** Brings into line what follows from the tabs and panes; the last step of every change. */
export function settle(model: Model) {
  const { state, page } = model
  if (isSplit(state) && page.isNarrow()) state.panes = [focused(state), null]
  if (!isSplit(state)) state.focus = 0
  if (state.imp && !state.tabs.includes(state.imp)) state.imp = null

  const screen = focused(state)
  const isNew = model.recent[0] !== screen
  model.recent = [screen, ...model.recent.filter((each) => each !== screen && state.tabs.includes(each))]
  if (isNew || !state.seen[screen]) {
    model.lastStamp = Math.max(model.lastStamp + 1, page.now())
    state.seen[screen] = model.lastStamp
  }
  for (const each of Object.keys(state.seen)) if (!state.tabs.includes(each)) delete state.seen[each]
}
