// Makes the page follow the workspace's state.
import { createBar } from './bar.ts'
import { showEviction } from './notice.ts'
import { createSides } from './sides.ts'
import { focused, isSplit, type Model, settle } from './state.rules.ts'
import { createViews } from './views.ts'
import type { Workspace } from './workspace.ts'

export interface Frame {
  shell: HTMLElement
  top: HTMLElement
  content: HTMLElement
  /** Where the tabs stand. */
  host: HTMLElement
}

/** Below this width two screens need the room of the side bar. */
export const needsRail = matchMedia('(width < 1500px)')

export function createShow({ shell, top, content, host }: Frame, model: Model, ws: Workspace) {
  const { state, page } = model
  const bar = createBar(host, ws)
  const sides = createSides(content, ws)
  const showViews = createViews(content)
  let announced: string | undefined
  /** Newly shown, and not yet told to the page. */
  let fresh: string[] = []
  let evicted = model.evicted
  // What the address names may be a screen with its tabs: the toolkit opens them when the document is ready.
  let addressed = focused(state)

  return { show, sync, showRatio: sides.showRatio }

  /** `quiet` tells the page nothing yet. */
  function show(redraw: 'bar' | 'marks', { quiet = false } = {}) {
    settle(model)
    const screen = focused(state)
    fresh.push(...showViews(state))
    markFrame()
    if (redraw === 'bar') bar.draw()
    bar.mark()
    sides.draw()
    markSideBar(screen)
    if (addressed !== screen) writeAddress(screen)
    addressed = screen
    ws.save()
    if (model.evicted && model.evicted !== evicted && !page.calm) showEviction(model.evicted.screen, ws.undo)
    evicted = model.evicted
    if (!quiet) announce()
    bar.reveal(redraw === 'bar')
  }

  function sync() {
    bar.sync()
    sides.sync()
  }

  function markFrame() {
    const hasRail = isSplit(state) && needsRail.matches
    if (shell.matches('.ws-rail') !== hasRail) {
      shell.classList.toggle('ws-rail', hasRail)
      PH.applyMini()
    }
    const isSingle = !isSplit(state) && state.tabs.every((tab) => tab === page.pin || tab === state.imp)
    top.classList.toggle('ws-calm-one', page.calm && isSingle)
  }

  /** The focused screen comes last, so that the page takes it as the current one. */
  function announce() {
    const others = fresh.filter((screen) => screen !== focused(state) && state.panes.includes(screen))
    fresh = []
    for (const screen of others) sayShown(screen)
    const screen = focused(state)
    if (screen === announced && !others.length) return
    announced = screen
    sayShown(screen)
  }
}

export function writeAddress(screen: string) {
  if (location.hash !== `#${screen}`) history.replaceState(history.state, '', `#${screen}`)
}

const sayShown = (screen: string) => document.dispatchEvent(new CustomEvent('viewchange', { detail: screen }))

function markSideBar(screen: string) {
  const entry = screen === 'report' ? 'reports' : screen
  for (const item of PH.$$('.nav-item[data-go]')) item.classList.toggle('active', item.dataset.go === entry)
  PH.$('.side')?.classList.remove('open')
}
