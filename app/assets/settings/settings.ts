// `PH.ui`: the look of the device, and the layout of each screen by role and branch.
import type {} from '../cloud/boot.ts'
import { offer } from '../shell/offer.ts'
import { addAppearance, drawAppearance } from './appearance.ts'
import { addButtons, apply, followTabs } from './apply.ts'
import { readCommands } from './commands.ts'
import { readDrags } from './drag.ts'
import { closeDrawer, drawDrawer, followDrawer, openDrawer } from './drawer.ts'
import { canCustomise, isSimple, type Section } from './model.ts'
import { createSettings, type SettingsStore } from './settings.rules.ts'

/** Other modules of the kit lay further members on `PH.ui`. */
export interface Settings extends SettingsStore {
  /** Opens the drawer that customises a screen: the one shown, when none is named. */
  open(screen?: string): void
  close(): void
  /** Arranges the tables once on the next frame. Laid on by the tables module. */
  later(): void
}

declare module '../shell/ph.ts' {
  interface PageShell {
    ui: Settings
    /** What a page offers to arrange on one of its screens, besides what every screen has. */
    cuSections?(screen: string): Section[]
    /** Whether a screen has anything to arrange; on pages with the simple layout. */
    cuHas?(screen: string): boolean
  }
}

declare global {
  interface DocumentEventMap {
    /**
     * A setting changed. The detail names its screen, which stands for the screen's tables too, or is "locks", or "*"
     * for everything; without one another window has changed the theme.
     */
    uichange: CustomEvent
  }
}

export function install() {
  const key = PH.uiKey ?? 'tavrel.ph.ui'
  const query = new URLSearchParams(location.search)
  const store = createSettings({
    read: () => localStorage.getItem(key),
    write: (text) => localStorage.setItem(key, text),
    changed(what) {
      apply(what)
      document.dispatchEvent(new CustomEvent('uichange', { detail: what }))
      redraw()
    },
    mayUnlock: () => PH.can('custom'),
    refused: () =>
      TAV.toast(TAV.t('هذا العنصر قفله المدير لهذا الدور', 'The manager has locked this item for this role'), 'info'),
    fresh: !globalThis.TAVACCOUNT && query.get('ui') === 'reset',
  })
  offer({ ui: Object.assign(store, { open: openDrawer, close: closeDrawer }) as Settings })
  if (isSimple()) offer({ cuHas: canCustomise })

  addAppearance()
  addButtons()
  apply('*')
  readCommands(redraw)
  readDrags()
  followTabs()
  followDrawer()
  addEventListener('storage', (event) => {
    if (event.key === key || event.key === null) PH.ui.follow()
  })
  document.addEventListener('uichange', ({ detail }) => {
    if (detail === null) redraw() // the theme, from another window
  })
  PH.extra.push(() => {
    addButtons()
    redraw()
    PH.ui.later?.()
  })
  document.addEventListener('viewchange', () => {
    drawAppearance()
    PH.ui.later?.()
  })
  document.addEventListener('DOMContentLoaded', () => {
    apply('*')
    drawAppearance()
    const asked = query.get('cu')
    if (asked) PH.ui.open(asked)
  })
}

function redraw() {
  drawDrawer()
  drawAppearance()
}
