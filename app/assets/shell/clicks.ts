// What a click on the shell's marks means. All that apply to one click are carried out, in this order.
import { toggleMini } from './side-bar.ts'
import { halvesOf } from './tabs.ts'
import { toggleTheme } from './theme.ts'

export const conventions: [marked: string, act: (element: HTMLElement) => void][] = [
  ['[data-close]', (element) => element.closest('dialog')?.close()],
  ['[data-mini]', toggleMini],
  ['[data-theme-toggle]', toggleTheme],
  ['.nav-group', (group) => group.setAttribute('aria-expanded', String(group.ariaExpanded !== 'true'))],
  ['.tabs[data-tabs] > .tab', (tab) => PH.setTab(tab.parentElement?.dataset.tabs ?? '', tab.dataset.tab ?? '')],
  ['[data-tabgo]', (element) => PH.setTab(...halvesOf(element.dataset.tabgo ?? ''))],
  ['[data-dlg]', (element) => PH.openDlg(element.dataset.dlg ?? '')],
]

/** Clicks on the page. One beside an open dialog closes that dialog and means nothing else. */
export function readPresses(act: (target: Element, click: MouseEvent) => void) {
  let pressed: EventTarget | null = null
  document.addEventListener('pointerdown', ({ target }) => {
    pressed = target
  })
  document.addEventListener('click', (click) => {
    const { target } = click
    if (!(target instanceof Element)) return
    if (!target.matches('dialog.dlg')) return act(target, click)
    // The content fills the dialog, so this click is one beside it, unless a drag out of a field ended there.
    if (pressed === target) (target as HTMLDialogElement).close()
  })
}
