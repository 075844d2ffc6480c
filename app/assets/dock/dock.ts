// `PH.dock`: panels that people arrange, tile by tile, inside one element of a page.
import type {} from '../settings/settings.ts'
import { offer } from '../shell/offer.ts'
import { Dock, type DockOptions } from './instance.ts'
import { ids, type Tree, tidy } from './tree.rules.ts'

export type { Dock, DockOptions, DockPanel, MenuEntry, Preset } from './instance.ts'

export interface Docks {
  create(options: DockOptions): Dock
  get(name: string): Dock | undefined
  /** Makes an edited tree sound, in place; nothing when no panel is left. */
  tidy(tree: unknown): Tree | undefined
  /** Every panel of a tree, in its order. */
  ids(tree: Tree): string[]
}

declare module '../shell/ph.ts' {
  interface PageShell {
    dock: Docks
  }
}

const docks = new Map<string, Dock>()

export function install() {
  offer({
    dock: {
      create(options) {
        const dock = new Dock(options)
        docks.set(dock.name, dock)
        return dock
      },
      get: (name) => docks.get(name),
      tidy,
      ids,
    },
  })
  document.addEventListener('click', arrange)
}

/** A button anywhere on the page begins or ends the arranging of a dock. */
function arrange(click: MouseEvent) {
  const button = (click.target as Element).closest<HTMLElement>('[data-dock-arrange]')
  const dock = docks.get(button?.dataset.dockArrange ?? '')
  if (!button || !dock) return
  click.preventDefault()
  const isElsewhere = !document.getElementById(`v-${dock.name}`)?.matches('.active')
  const isInDrawer = button.closest('#cuDrawer')
  PH.ui?.close?.()
  if (isInDrawer && isElsewhere) TAV.go(dock.name)
  dock.refresh()
  dock.edit()
}
