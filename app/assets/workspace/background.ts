import { screenOf, type Workspace } from './workspace.ts'

const ENTRY = '.side .nav-item[data-go], .ws-rf-i'

/** Ctrl, Meta or the middle button on a side-bar entry, or on one of the rail's fly-out, opens a tab behind. */
export function openInBackground(ws: Workspace) {
  const entryAt = ({ target }: Event) => (target instanceof Element ? target.closest<HTMLElement>(ENTRY) : null)
  const open = (event: Event) => {
    const entry = entryAt(event)
    if (!entry) return
    event.preventDefault()
    event.stopPropagation()
    ws.openBg(screenOf(entry.dataset.go ?? ''))
  }
  // On the way down, before the toolkit opens the screen here.
  document.addEventListener('click', (click) => (click.ctrlKey || click.metaKey) && open(click), true)
  document.addEventListener('auxclick', (click) => click.button === 1 && open(click), true)
  document.addEventListener('mousedown', (press) => {
    if (press.button === 1 && entryAt(press)) press.preventDefault() // the browser would begin to scroll
  })
}
