// `PH.ws`: the workspace of a page. Up to eight screens are open as tabs, one or two of them shown.
//
// What is open, and what each operation does to it, stands in the rules beside this file. Here the page follows them.
import { safeStorage as storage } from '../cloud/safe-storage.ts'
import { OTHER_SCREEN } from '../shell/capability.ts'
import type {} from '../shell/neighbours.ts'
import { offer } from '../shell/offer.ts'
import type { Pair } from '../wording/pair.rules.ts'
import { openInBackground } from './background.ts'
import { followDrags } from './drag.ts'
import { installFrame } from './frame.ts'
import { watchKeys } from './keys.ts'
import { hideEviction } from './notice.ts'
import { addPicker } from './picker.ts'
import { createShow, type Frame, needsRail, writeAddress } from './show.ts'
import { createModel, recordOf } from './start.rules.ts'
import { focused, keepRatio, MAX, type Side, type WorkspaceState } from './state.rules.ts'
import { addTabMenu } from './tab-menu.ts'
import * as rules from './workspace.rules.ts'

declare module '../shell/ph.ts' {
  interface PageShell {
    /** Absent on pages without a workspace. */
    ws?: Workspace
    /** Shows a screen. Answers false when the page has none by that name, or the viewer may not open it. */
    wsGo?(screen: string): boolean
  }
}

/** Operations answer whether they were done; what a person should know of a refusal they say themselves. */
export interface Workspace {
  readonly state: WorkspaceState
  readonly MAX: number
  /** Renews names, counts and titles. Pages call it after one of them changed. */
  sync(): void
  open(screen: string): boolean
  /** Like `open`, and the tab stays when plain navigation goes on. */
  pick(screen: string): boolean
  /** Makes a screen a tab without showing it. */
  openBg(screen: string): boolean
  openAt(screen: string, position: number): boolean
  /** Shows a screen in this pane, and another one beside it. */
  place(screen: string, side: Side): boolean
  sideBySide(screen: string): boolean
  split(first?: string, second?: string): boolean
  swap(): boolean
  /** Shows one pane's screen alone, that of the focused pane when none is named. */
  unsplit(side?: Side): boolean
  focus(side: Side): boolean
  close(screen: string): boolean
  closeOthers(screen: string): boolean
  /** Closes what the viewer may not open. */
  closeDenied(): boolean
  /** Takes over the order of tabs that were moved by hand. */
  reorder(screens: readonly string[]): boolean
  /** Brings back the tab that made room last. */
  undo(): boolean
  /** The first pane's share of the width, in percent; kept from the next `save` on. */
  resize(ratio: number): void
  save(): void
}

/** Below this width there is no room for two screens side by side. */
export const narrow = matchMedia('(width < 1100px)')

const PIN_STAYS: Pair = ['نقطة البيع تبقى مفتوحة', 'The point of sale stays open']

export function install() {
  const frame = findFrame()
  if (!frame) return
  const model = startModel(frame.content)
  const { state, page } = model
  let isPicking = false

  const ws: Workspace = {
    state,
    MAX,
    sync: () => sync(),
    open: (screen) => TAV.go(screen),
    pick(screen) {
      isPicking = true
      try {
        return TAV.go(screen)
      } finally {
        isPicking = false
      }
    },
    openBg: (screen) => follow(rules.openBg(model, screen)),
    openAt: (screen, position) => follow(rules.openAt(model, screen, position)),
    place: (screen, side) => follow(rules.place(model, screen, side)),
    sideBySide: (screen) => follow(rules.sideBySide(model, screen)),
    split(first, second) {
      if (!first && !second) return ws.sideBySide(focused(state))
      return (!second || ws.place(second, 1)) && (!first || ws.place(first, 0))
    },
    swap: () => follow(rules.swap(model)),
    unsplit: (side) => follow(rules.unsplit(model, side)),
    focus: (side) => follow(rules.focusSide(model, side)),
    close: (screen) => follow(rules.close(model, screen)),
    closeOthers: (screen) => follow(rules.closeOthers(model, screen)),
    closeDenied: () => follow(rules.closeDenied(model)),
    reorder: (screens) => follow(rules.reorder(model, screens)),
    undo() {
      hideEviction()
      return follow(rules.undoEviction(model))
    },
    resize(ratio) {
      state.ratio = keepRatio(ratio)
      showRatio()
    },
    save: () => void storage.put(storageKey(), recordOf(state)),
  }
  const { show, sync, showRatio } = createShow(frame, model, ws)
  offer({ ws, wsGo: (screen) => follow(rules.go(model, screen, { picked: isPicking })) })
  show('bar', { quiet: true })
  followDrags(ws)
  addTabMenu(ws)
  openInBackground(ws)
  addPicker(ws)
  installFrame()

  document.addEventListener('DOMContentLoaded', () => {
    ws.closeDenied()
    show('marks')
    sync()
    globalThis.ORG?.on?.('viewer', ws.closeDenied)
  })
  document.addEventListener('langchange', sync)
  PH.extra.push(sync)
  for (const width of [narrow, needsRail]) width.addEventListener('change', () => show('marks'))
  watchKeys({
    goTo: (position) => state.tabs[position] && TAV.go(state.tabs[position]),
    step: (places) => TAV.go(rules.tabBeside(model, places)),
    closeFocused() {
      const screen = focused(state)
      if (screen === page.pin) TAV.toast(PH.T(PH.wsPinMsg ?? PIN_STAYS))
      else ws.close(screen)
    },
  })

  function follow({ done, redraw, say }: rules.Outcome) {
    if (redraw) show(redraw)
    if (say) TAV.toast(refusals[say](), 'info')
    return done
  }
}

function findFrame(): Frame | undefined {
  const shell = PH.$('.shell')
  const top = PH.$('.top')
  const content = PH.$('.content')
  const host = PH.$('#wsHost')
  const slot = PH.$('#wsCtl')
  if (!shell || !top || !content || !host || !slot) return undefined
  slot.replaceChildren()
  slot.hidden = true
  return { shell, top, content, host }
}

function startModel(content: HTMLElement) {
  const query = new URLSearchParams(location.search)
  const named = location.hash.slice(1)
  const model = createModel(
    {
      pin: PH.wsPin ?? 'pos',
      calm: PH.wsCalm ?? false,
      screens: () => PH.$$('.view[id^="v-"]', content).map((view) => view.id.slice(2)),
      isDenied: (screen) => PH.navDenied?.(screen) ?? false,
      isNarrow: () => narrow.matches,
      now: Date.now,
    },
    {
      record: storage.read(storageKey()),
      address: { ws: query.get('ws'), split: query.get('split'), ratio: query.get('ratio') },
      wanted: named,
    },
    screenOf,
  )
  const screen = focused(model.state)
  if (screenOf(named) !== screen) writeAddress(screen)
  return model
}

const storageKey = () => PH.wsKey ?? 'tavrel.ph.ws'

const refusals = {
  denied: () => PH.T(OTHER_SCREEN),
  'already open': () => TAV.t('الشاشة مفتوحة في تبويب من قبل', 'That screen is already open in a tab'),
  limit: () =>
    TAV.t(
      `الحد الأقصى ${PH.count(MAX, 'screen')} مفتوحة — أغلق واحدة أولاً`,
      `${MAX} screens open at most — close one first`,
    ),
}

/** The screen that a name of the address or of a side-bar entry stands for. */
export const screenOf = (name: string) => (Object.hasOwn(PH.ROUTES, name) && PH.ROUTES[name]?.[0]) || name
