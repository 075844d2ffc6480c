// What a person can do with the open screens. Every operation answers what came of it, and changes nothing when it
// answers `done: false`.
import {
  evict,
  focused,
  homeOf,
  isOpenable,
  isSplit,
  MAX,
  type Model,
  otherSide,
  paneOf,
  type Side,
  settle,
  takeTab,
} from './state.rules.ts'

export interface Outcome {
  done: boolean
  /** What has to be drawn again: the whole bar, or only the marks of what is shown. */
  redraw?: 'bar' | 'marks'
  /** What the person should be told. */
  say?: 'limit' | 'denied' | 'already open'
}

const REFUSED: Outcome = { done: false }
const DENIED: Outcome = { done: false, say: 'denied' }
const FULL: Outcome = { done: false, say: 'limit' }

/**
 * Shows a screen in the focused pane. In calm mode plain navigation reuses one tab; a `picked` screen keeps its own.
 */
export function go(model: Model, screen: string, { picked = false } = {}): Outcome {
  const { state, page } = model
  const refusal = refusalOf(model, screen)
  if (refusal) return refusal
  const shownIn = paneOf(state, screen)
  if (shownIn >= 0) {
    state.focus = shownIn as Side
    return changed(model, 'marks')
  }
  const isImplicit = page.calm && !picked && !state.tabs.includes(screen)
  const replaced = isImplicit ? replaceableTab(model) : -1
  if (replaced >= 0) state.tabs[replaced] = screen
  const taken = takeTab(model, screen)
  if (taken === 'refused') return FULL
  if (isImplicit) state.imp = screen
  else if (picked && state.imp === screen) state.imp = null
  state.panes[state.focus] = screen
  return changed(model, taken === 'added' || replaced >= 0 ? 'bar' : 'marks')
}

/** Makes a screen a tab without showing it. */
export function openBg(model: Model, screen: string): Outcome {
  const refusal = refusalOf(model, screen)
  if (refusal) return refusal
  const taken = takeTab(model, screen)
  if (taken === 'refused') return FULL
  keepTab(model, screen)
  return taken === 'added' ? changed(model, 'bar') : { ...changed(model, 'marks'), say: 'already open' }
}

/** Shows a screen, with its tab at this position of the bar. The pinned tab stays where it is. */
export function openAt(model: Model, screen: string, position: number): Outcome {
  const { state, page } = model
  const refusal = refusalOf(model, screen)
  if (refusal) return refusal
  const { tabs } = state
  const from = tabs.indexOf(screen)
  let to = position
  if (from < 0 && tabs.length >= MAX) {
    const gone = evict(model, screen)
    if (!gone) return FULL
    if (gone.position < to) to--
  }
  if (from >= 0 && from < to) to--
  if (screen !== page.pin) {
    if (from >= 0) tabs.splice(from, 1)
    tabs.splice(Math.max(1, to), 0, screen)
  }
  keepTab(model, screen)
  const shownIn = paneOf(state, screen)
  if (shownIn >= 0) state.focus = shownIn as Side
  else state.panes[state.focus] = screen
  return changed(model, 'bar')
}

/** Shows a screen in this pane, and another beside it. */
export function place(model: Model, screen: string, side: Side): Outcome {
  const { state, page } = model
  if (page.isNarrow()) return REFUSED
  const refusal = refusalOf(model, screen)
  if (refusal) return refusal
  const partner = partnerFor(model, screen, side)
  if (!partner) return REFUSED
  const taken = [takeTab(model, screen), takeTab(model, partner)]
  if (taken.includes('refused')) return FULL
  state.imp = null
  state.panes = side === 0 ? [screen, partner] : [partner, screen]
  state.focus = side
  return changed(model, taken.includes('added') ? 'bar' : 'marks')
}

/** Shows a screen beside the one that is shown. */
export function sideBySide(model: Model, screen: string): Outcome {
  const { state, page } = model
  if (page.isNarrow()) return REFUSED
  if (isSplit(state)) {
    return paneOf(state, screen) >= 0 ? go(model, screen) : place(model, screen, otherSide(state.focus))
  }
  const added = screen === state.panes[0] ? neighbourFor(model, screen) : screen
  return added ? place(model, added, 1) : REFUSED
}

/** Shows one screen alone: that of this pane, or else the focused one. */
export function unsplit(model: Model, side: Side = model.state.focus): Outcome {
  const { state } = model
  if (!isSplit(state)) return REFUSED
  state.panes = [state.panes[side] ?? state.panes[0], null]
  return changed(model, 'marks')
}

/** Exchanges both sides; each screen keeps its width. */
export function swap(model: Model): Outcome {
  const { state } = model
  const [first, second] = state.panes
  if (!second) return REFUSED
  state.panes = [second, first]
  state.focus = otherSide(state.focus)
  state.ratio = 100 - state.ratio
  return changed(model, 'marks')
}

export function focusSide(model: Model, side: Side): Outcome {
  const { state } = model
  if (!isSplit(state) || state.focus === side) return REFUSED
  state.focus = side
  return changed(model, 'marks')
}

export function close(model: Model, screen: string): Outcome {
  const { state, page } = model
  const position = state.tabs.indexOf(screen)
  if (position < 0 || screen === page.pin) return REFUSED
  state.tabs.splice(position, 1)
  showInstead(model, screen, position)
  return changed(model, 'bar')
}

/** Leaves this screen alone with the pinned one. */
export function closeOthers(model: Model, screen: string): Outcome {
  const { state, page } = model
  if (!state.tabs.includes(screen)) return REFUSED
  const refusal = refusalOf(model, screen)
  if (refusal) return refusal
  state.tabs = state.tabs.filter((tab) => tab === page.pin || tab === screen)
  state.panes = [screen, null]
  return changed(model, 'bar')
}

/** Takes over the order of a bar whose tabs were moved by hand. */
export function reorder(model: Model, tabs: readonly string[]): Outcome {
  const { state, page } = model
  const isSame = tabs.length === state.tabs.length && state.tabs.every((tab) => tabs.includes(tab))
  if (!isSame || tabs[0] !== page.pin) return REFUSED
  state.tabs = [...tabs]
  return changed(model, 'bar')
}

/** Brings the last evicted tab back. In a full bar it takes the place of the screen that it had to make room for. */
export function undoEviction(model: Model): Outcome {
  const { state, page, evicted } = model
  model.evicted = null
  if (!evicted || state.tabs.includes(evicted.screen) || !isOpenable(page, evicted.screen)) return REFUSED
  const { screen, position, cause } = evicted
  if (state.tabs.length >= MAX) {
    const at = state.tabs.indexOf(cause)
    if (at < 0 || cause === page.pin) return REFUSED
    state.tabs.splice(at, 1)
    const shownIn = paneOf(state, cause)
    if (shownIn >= 0) state.panes[shownIn as Side] = screen
  }
  state.tabs.splice(Math.max(1, position), 0, screen)
  return changed(model, 'bar')
}

/** Closes what another viewer may not see. The pinned tab stays, but isn't shown. */
export function closeDenied(model: Model): Outcome {
  const { state, page } = model
  const denied = state.tabs.filter((tab) => page.isDenied(tab))
  if (!denied.some((tab) => tab !== page.pin || paneOf(state, tab) >= 0)) return REFUSED
  for (const screen of denied) {
    const position = state.tabs.indexOf(screen)
    if (screen !== page.pin) state.tabs.splice(position, 1)
    showInstead(model, screen, position)
  }
  return changed(model, 'bar')
}

/** The tab so many places from the focused one, around both ends of the bar. */
export function tabBeside({ state }: Model, places: 1 | -1) {
  const { tabs } = state
  return tabs.at((tabs.indexOf(focused(state)) + places) % tabs.length) as string
}

function changed(model: Model, redraw: 'bar' | 'marks'): Outcome {
  settle(model)
  return { done: true, redraw }
}

function refusalOf({ page }: Model, screen: string): Outcome | undefined {
  if (!page.screens().includes(screen)) return REFUSED
  return page.isDenied(screen) ? DENIED : undefined
}

/** Where the implicit tab stands, unless the other pane shows it. */
function replaceableTab({ state, page }: Model) {
  const { imp, tabs, focus } = state
  const isFree = imp !== null && imp !== page.pin && state.panes[otherSide(focus)] !== imp
  return isFree ? tabs.indexOf(imp) : -1
}

function keepTab({ state }: Model, screen: string) {
  if (state.imp === screen) state.imp = null
}

/** What the other pane shows when the screen goes into this one. */
function partnerFor(model: Model, screen: string, side: Side) {
  const { state } = model
  const beside = state.panes[otherSide(side)]
  if (isSplit(state)) return beside === screen ? state.panes[side] : beside
  return state.panes[0] === screen ? neighbourFor(model, screen) : state.panes[0]
}

/** The screen to show beside the only one shown: the last used, else the next in the bar. */
function neighbourFor({ state, page, recent }: Model, screen: string) {
  return [...recent, ...state.tabs, 'dashboard', page.pin].find((each) => each !== screen && isOpenable(page, each))
}

/** A pane whose screen has left shows the next tab of the bar, else the nearest before it. */
function showInstead(model: Model, screen: string, position: number) {
  const { state, page } = model
  const side = paneOf(state, screen)
  if (side < 0) return
  const other = state.panes[otherSide(side as Side)]
  const candidates = [...state.tabs.slice(position), ...state.tabs.slice(0, position).reverse()]
  const next = candidates.find((tab) => tab !== other && tab !== screen && !page.isDenied(tab))
  if (next) state.panes[side as Side] = next
  else if (other) state.panes = [other, null]
  else {
    const home = homeOf(page)
    takeTab(model, home)
    state.panes = [home, null]
  }
}
