/*
 * Brings the arrange buttons of one dock in line with its state: locked, too narrow or being
 * arranged. The first of these that holds gives the title. Buttons that name another dock are
 * passed over, so docks on one page don't disturb each other.
 */
import type { Dock } from './instance.ts'

/** The buttons that arrange a dock: hidden where it cannot be arranged, and in the customise drawer, dimmed with the reason. */
export function showButtons(dock: Dock) {
  const isLocked = dock.isLocked()
  const isNarrow = dock.tier() === 2
  const isArranging = dock.editing()
  const title = isLocked
    ? TAV.t('ترتيب اللوحات مقفل من المدير', 'The panel layout is locked by the manager')
    : isNarrow
      ? TAV.t('النافذة ضيقة جداً لترتيب اللوحات', 'The window is too narrow to arrange the panels')
      : isArranging
        ? TAV.t('إنهاء ترتيب اللوحات', 'Finish arranging the panels')
        : TAV.t('ترتيب اللوحات: اسحب وغيّر الأحجام', 'Arrange the panels: drag and resize')

  for (const button of document.querySelectorAll<HTMLButtonElement>('[data-dock-arrange]')) {
    if (button.dataset.dockArrange !== dock.name) continue
    button.title = title
    button.classList.toggle('on', isArranging)
    button.setAttribute('aria-pressed', String(isArranging))
    button.removeAttribute('aria-disabled')
    if (!button.closest('#cuDrawer')) {
      button.hidden = isLocked || isNarrow
      continue
    }
    button.disabled = isLocked || isNarrow
    const why = button.closest('.cu-row')?.querySelector<HTMLElement>('[data-dk-why]')
    if (!why) continue
    // Only a narrow window is explained in the drawer: the reason is hidden when the dock is
    // locked, and emptied whenever it is hidden.
    why.hidden = isLocked || !isNarrow
    why.textContent = why.hidden ? '' : title
  }
}
