// With which screens a page starts, from what was stored and what its address asks for.
import {
  homeOf,
  isOpenable,
  isSplit,
  MAX,
  type Model,
  RATIO,
  type Side,
  type Surroundings,
  settle,
  type WorkspaceState,
} from './state.rules.ts'

export interface Beginning {
  /** As `recordOf` made it. */
  record: string | null
  /** The parameters of the address: lists separated by "," or "|". */
  address: { ws: string | null; split: string | null; ratio: string | null }
  /** The screen that the address names. */
  wanted: string
}

/** Screens are known by other names too. */
type Resolve = (name: string) => string

/**
 * A start in one form, whether the address or the record gave it. Tabs and panes hold resolved,
 * openable names by now; `ratio`, `imp` and `seen` are still as they came, and `createModel`
 * checks them.
 */
interface Source {
  tabs: string[]
  panes: string[]
  focus: Side
  ratio: unknown
  imp?: unknown
  seen?: object
}

export function createModel(page: Surroundings, beginning: Beginning, resolve: Resolve): Model {
  const source = sourceOf(beginning, (names) =>
    listOf(names)
      .map((name) => resolve(name.trim()))
      .filter((screen) => isOpenable(page, screen)),
  )
  const [wanted] = [resolve(beginning.wanted)].filter((screen) => isOpenable(page, screen))
  const state = { seen: {}, imp: null, ...shownAtStart(page, source, wanted) } as WorkspaceState
  // A missing ratio becomes NaN, which fails both comparisons. Out of range means the middle, not
  // the nearest limit: 90 gives 50, not 75.
  const ratio = Number(source?.ratio)
  state.ratio = ratio >= RATIO.least && ratio <= RATIO.most ? ratio : RATIO.middle
  if (page.calm) state.imp = implicitTab(state, page.pin, source?.imp)

  // Stamps decide which tab `evict` drops first, so those of absent tabs and those that aren't
  // positive numbers go. The highest one left becomes `lastStamp`, and `settle` then stamps above
  // it even when the clock is behind.
  const stamps = Object.entries(source?.seen ?? {}).filter(
    ([screen, stamp]) => state.tabs.includes(screen) && Number.isFinite(stamp) && stamp > 0,
  )
  state.seen = Object.fromEntries(stamps)
  const model: Model = {
    state,
    page,
    recent: [],
    evicted: null,
    lastStamp: Math.max(0, ...stamps.map(([, stamp]) => stamp)),
  }
  settle(model)
  return model
}

/** What is stored of the state. */
export function recordOf({ tabs, panes, focus, ratio, imp, seen }: WorkspaceState) {
  return JSON.stringify({ tabs, panes, focus, ratio, ...(imp && { imp }), seen })
}

function sourceOf({ record, address }: Beginning, screensIn: (names: unknown) => string[]): Source | undefined {
  // Tabs or panes in the address replace the record as a whole, its stamps and implicit tab
  // included. A ratio alone only overrides the stored one.
  if (address.ws !== null || address.split !== null) {
    return { tabs: screensIn(address.ws), panes: screensIn(address.split), focus: 0, ratio: address.ratio }
  }
  const stored = parsed(record)
  if (!stored) return undefined
  return {
    tabs: screensIn(stored.tabs),
    panes: screensIn(stored.panes),
    focus: stored.focus === 1 ? 1 : 0,
    ratio: address.ratio ?? stored.ratio,
    imp: stored.imp,
    seen: stored.seen instanceof Object ? stored.seen : undefined,
  }
}

function shownAtStart(page: Surroundings, source: Source | undefined, wanted: string | undefined) {
  let panes = [...new Set(source?.panes)].slice(0, 2)
  // The pin leads and the panes come last, so the cut at MAX can take a pane's tab: with pos, a to
  // h, and h shown, h is the ninth and goes. The next line then drops its pane.
  const tabs = [...new Set([page.pin, ...(source?.tabs ?? []), ...panes])].slice(0, MAX)
  panes = panes.filter((screen) => tabs.includes(screen))
  let focus: Side = panes.length === 2 && source?.focus === 1 ? 1 : 0
  if (panes.length === 2 && page.isNarrow()) {
    // Read before `focus` is reset, or the first pane would win over the focused one.
    panes = [panes[focus] as string]
    focus = 0
  }

  if (wanted && !tabs.includes(wanted)) {
    // The last tab goes that is neither pinned nor shown. Of eight, at least five qualify, so the
    // index isn't -1.
    if (tabs.length === MAX)
      tabs.splice(
        tabs.findLastIndex((tab, i) => i > 0 && !panes.includes(tab)),
        1,
      )
    tabs.push(wanted)
  }
  if (!panes.length) {
    // `tabs[1]` skips the pin, which may be denied. The home screen is asked for when the pin is
    // the only tab, so adding it can't pass MAX.
    const first = wanted ?? tabs[1] ?? homeOf(page)
    if (!tabs.includes(first)) tabs.push(first)
    panes = [first]
  } else if (wanted) {
    if (panes.includes(wanted)) focus = panes.indexOf(wanted) as Side
    else panes[focus] = wanted
  }
  return { tabs, panes: [panes[0] as string, panes[1] ?? null], focus }
}

function implicitTab(state: WorkspaceState, pin: string, stored: unknown) {
  const others = state.tabs.filter((tab) => tab !== pin)
  if (others.includes(stored as string)) return stored as string
  return others.length === 1 && !isSplit(state) ? (others[0] as string) : null
}

function listOf(names: unknown): string[] {
  const list = typeof names === 'string' ? names.split(/[,|]/) : Array.isArray(names) ? names : []
  return list.filter((name) => typeof name === 'string')
}

function parsed(record: string | null): Record<string, unknown> | undefined {
  try {
    const value = JSON.parse(record ?? 'null')
    // An array passes too; its `tabs` and `panes` are undefined, which `listOf` turns into empty
    // lists.
    return value instanceof Object ? value : undefined
  } catch {
    return undefined
  }
}
