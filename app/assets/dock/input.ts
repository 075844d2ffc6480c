// Which pointer, key or page event does what in a dock.
import { beforePaint } from '../before-paint.ts'
import { type Dock, isRtl } from './instance.ts'

export function listen(dock: Dock) {
  const { host, key, tear } = dock.options
  host.addEventListener('pointerdown', (press) => {
    const { act, what, control } = controlOf(press)
    // Edges answer a press at all times, so this test stands before the one for arranging; tabs
    // and torn elements drag only while panels are arranged.
    if (act === 'edge') return dock.edges.press(Number(what), control, press)
    if (!dock.editing()) return
    if (act === 'tab') {
      press.preventDefault()
      return dock.drags.press(what, press, control)
    }
    const torn = tear && (press.target as Element).closest(tear.sel)
    const id = torn && tear.id(torn)
    if (id) dock.drags.press(id, press, torn)
  })
  host.addEventListener('click', (click) => {
    const { act, what, control } = controlOf(click)
    // A control without an action, such as an edge, and a click outside all controls end up
    // closing the menu, unless the click was inside it.
    const run = actions[act]
    if (run) run(dock, what, control)
    else if (!(click.target as Element).closest('.dk-menu')) dock.menu.close()
  })
  host.addEventListener('dblclick', (click) => {
    const { act, what } = controlOf(click)
    if (act === 'edge') dock.edges.reset(Number(what))
  })
  host.addEventListener('keydown', (event) => {
    const { act, what } = controlOf(event)
    if (act === 'edge') dock.edges.key(Number(what), event)
    else if (act === 'item') dock.menu.key(event)
    else if (act === 'tab') keyOnTab(dock, what, event)
  })

  // Before any other part of the page hears them.
  addEventListener('keydown', (event) => dock.editing() && keyWhileArranging(dock, event), { capture: true })
  // This runs in the capture phase, before the host's own listener, so an earlier drag is
  // cancelled before the same press can begin a new one. Menu buttons are left out because closing
  // here would make the click that follows find the menu closed and open it again.
  addEventListener(
    'pointerdown',
    ({ target }) => {
      dock.drags.cancel()
      if (!(target as Element).closest?.('.dk-menu, [data-dk-do^="menu:"]')) dock.menu.close()
    },
    { capture: true },
  )
  addEventListener('pagehide', () => dock.edges.settle())

  document.addEventListener('uichange', (event) => {
    const [screen] = key.split('.')
    const { detail } = event as CustomEvent<unknown>
    if (detail === '*' || detail === 'locks' || detail === screen) dock.follow()
  })
  const followView = beforePaint(() => {
    dock.refresh()
    dock.buttons()
  })
  document.addEventListener('viewchange', () => {
    // Arranging ends once its host is no longer visible, which also cancels a drag, closes the
    // menu and gives back the extra width.
    if (dock.editing() && !host.checkVisibility()) dock.edit(false)
    followView()
  })
  PH.extra.push(() => {
    dock.controls?.forget()
    followView()
  })
  // An observer also reports once when it starts, which brings a first layout pass; the
  // constructor runs none itself.
  new ResizeObserver(() => dock.refresh()).observe(host)
}

/** Each control says in `data-dk-do` what it does, and with what. */
function controlOf({ target }: Event) {
  const control = (target as Element).closest<HTMLElement>('[data-dk-do]')
  // Only the first colon separates, so "tab:a:b" gives the act "tab" and the id "a:b". Outside any
  // control the act is empty and `control` is undefined despite its type, so test `act` before
  // using it.
  const [act = '', ...what] = control?.dataset.dkDo?.split(':') ?? []
  return { act, what: what.join(':'), control: control as HTMLElement }
}

const actions: Partial<Record<string, (dock: Dock, what: string, control: HTMLElement) => void>> = {
  tab: (dock, id) => dock.activate(id),
  menu: (dock, id, button) => dock.menu.toggle(id, button),
  item: (dock, at) => dock.menu.run(Number(at)),
  preset: (dock, id) => void dock.preset(id),
  undo: (dock) => dock.undo(),
  reset: (dock) => void dock.reset(),
  done: (dock) => dock.edit(false),
}

function keyOnTab(dock: Dock, id: string, event: KeyboardEvent) {
  if (dock.editing() && dock.drags.key(id, event)) return event.preventDefault()
  const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key]
  const tabs = dock.laid?.stacks.find(({ p }) => p.includes(id))?.p
  if (!step || !tabs) return
  event.preventDefault()
  // In a right-to-left page the left arrow goes forward. With three tabs, a step back from 0 gives
  // -1, which `at` reads as the last tab; a step on from 2 gives 3 % 3 = 0, the first.
  const at = tabs.indexOf(id) + (isRtl() ? -step : step)
  dock.activate(tabs.at(at % tabs.length) as string)
}

const TEXT = 'textarea, select, [contenteditable], input:not([type="checkbox"], [type="radio"], [type="button"])'

function keyWhileArranging(dock: Dock, event: KeyboardEvent) {
  const { key, code, ctrlKey, metaKey, shiftKey, target } = event
  // The key Z gives another letter on an Arabic keyboard.
  const isUndo = (ctrlKey || metaKey) && !shiftKey && (code === 'KeyZ' || key.toLowerCase() === 'z')
  if (isUndo && !(target as Element).matches?.(TEXT)) dock.undo()
  else if (key === 'Escape' && (dock.drags.cancel() || dock.menu.close())) {
    // Only what was under way ends.
  } else if (key === 'Escape' && !document.querySelector('dialog[open]')) dock.edit(false)
  else return
  // Only keys that were used get here. Stopping them keeps the host's own keydown listener from
  // acting on the same key.
  event.preventDefault()
  event.stopImmediatePropagation()
}
