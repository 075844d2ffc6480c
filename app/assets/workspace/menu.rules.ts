// What the menu of a tab and the menu of a side-bar entry offer.
import type { Pair } from '../wording/pair.rules.ts'

export type MenuAction = 'new' | 'side' | 'go' | 'swap' | 'unsplit' | 'close' | 'others'

export interface MenuItem {
  action: MenuAction
  icon: string
  label: Pair
  /**
   * Only the text of the shortcut for display; no key is bound here.
   */
  key?: string
  disabled: boolean
}

export interface MenuState {
  tabs: readonly string[]
  /**
   * A screen in the second place means that the view is split.
   */
  panes: readonly (string | null)[]
  pin: string
  /** Wide enough for two screens side by side. */
  wide: boolean
}

export type MenuKind = 'entry' | 'tab'

/**
 * What makes no sense in the state is left out altogether, as false; what is merely impossible for
 * this screen stays as a disabled item.
 */
export function menuItems(
  kind: MenuKind,
  screen: string,
  { tabs, panes, pin, wide }: MenuState,
): (MenuItem | 'line')[] {
  const split = Boolean(panes[1])
  const side =
    wide && item('side', 'columns-2', ['فتح جنباً إلى جنب', 'Open side by side'], split && panes.includes(screen))
  // The pinned tab can't be closed, and it doesn't count among the others. So "others" needs two
  // tabs when chosen on the pin, but three on another tab: with pos pinned and only stock beside
  // it, stock has nothing else to close.
  const items =
    kind === 'entry'
      ? [
          item('new', 'plus', ['فتح في تبويب جديد', 'Open in a new tab'], tabs.includes(screen), 'Ctrl+Click'),
          side,
          'line' as const,
          item('go', 'arrow-up-left', ['فتح هنا', 'Open here']),
        ]
      : [
          side,
          split && item('swap', 'arrow-left-right', ['تبديل الجهتين', 'Swap sides']),
          split && item('unsplit', 'square', ['إغلاق العرض جنباً إلى جنب', 'Close side by side']),
          (wide || split) && ('line' as const),
          item('close', 'x', ['إغلاق', 'Close'], screen === pin, 'Alt+W'),
          item(
            'others',
            'copy-x',
            ['إغلاق الشاشات الأخرى', 'Close the other screens'],
            tabs.length < (screen === pin ? 2 : 3),
          ),
        ]
  return items.filter((each) => each !== false)
}

function item(action: MenuAction, icon: string, label: Pair, disabled = false, key?: string): MenuItem {
  return { action, icon, label, disabled, ...(key && { key }) }
}
