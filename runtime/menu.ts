import type { Menu as ElectronMenu } from 'electron'

/** The browser's windows for pages have no menu bar: there is none to replace or take away. */
export const Menu = {
  setApplicationMenu(_menu: ElectronMenu | null) {},
}
