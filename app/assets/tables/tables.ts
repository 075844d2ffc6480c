// Tables of the workplace pages: people hide and move their columns, and where a table doesn't fit, its rows show as
// cards. Screens only draw their tables; everything here reads them as they stand.
import '../settings/settings.ts'
import { fill, offer } from '../shell/offer.ts'
import { arrangeColumns, settingsChanged, tableInfo } from './arrange.ts'
import { chooseSort } from './card-bar.ts'
import { pressCard } from './cards.ts'
import { noteChanges, WATCHED } from './changes.ts'
import { type ColumnActions, type ColumnMenu, listenToColumnMenu, openColumnMenu } from './column-menu.ts'
import { listenToCopies } from './copies.ts'
import { markLong } from './fit.ts'
import { placeGear, pressGear } from './gear.ts'
import { MODES, type Mode } from './layout.rules.ts'
import { addressMode, layOutTables, modeOf, savedMode } from './layout.ts'
import { need } from './measure.ts'
import { pageRows } from './page-rows.ts'
import { hasOwnColumns, isEligible, isLedger, shownTables, tableKey } from './read.ts'
import { listenToChoices } from './side-pane.ts'

declare module '../settings/settings.ts' {
  interface Settings {
    /** Arranges the tables of the shown screens now. */
    sweep(): void
    colMenu(anchor: HTMLElement, model: () => ColumnMenu, act: ColumnActions): void
    /** What a table is called in the settings, after "t:". */
    tblKey(table: HTMLTableElement): string
  }
}

declare module '../shell/ph.ts' {
  interface PageShell {
    cards: {
      sweep(): void
      eligible(table: HTMLTableElement): boolean
      mode(key: string): Mode
      saved(key: string): Mode | ''
      need(table: HTMLTableElement, cap?: number): number
      ledger(table: HTMLTableElement): boolean
      MODES: readonly Mode[]
    }
    /** How many rows fit on the screen below an element of a list. */
    pageRows(element: Element): number
  }
}

export type { ColumnActions, ColumnMenu }
export { hasOwnColumns, tableInfo }

export function install() {
  fill(PH.ui, { sweep, later, colMenu: openColumnMenu, tblKey: tableKey }, 'PH.ui.')
  offer({
    cards: {
      sweep: layOutTables,
      eligible: isEligible,
      mode: modeOf,
      saved: savedMode,
      need,
      ledger: isLedger,
      MODES,
    },
    pageRows,
  })

  listenToColumnMenu()
  listenToChoices()
  listenToCopies(pressCard)
  // On the way down: a head that holds these buttons may sort when it is pressed.
  addEventListener('click', pressTool, true)
  document.addEventListener('change', ({ target }) => {
    const table = target instanceof HTMLSelectElement && target.matches('.cd-sort') && tableBehind(target)
    if (table) chooseSort(target as HTMLSelectElement, table)
  })
  document.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' && event.key !== ' ') return
    if (!(event.target instanceof Element) || !event.target.matches('.cd-card[role="button"]')) return
    event.preventDefault() // Space would scroll
    if (!event.repeat) pressCard(event.target)
  })

  for (const event of ['uichange', 'rightschange'] as const) {
    document.addEventListener(event, () => {
      settingsChanged()
      later()
    })
  }
  for (const event of ['viewchange', 'langchange'] as const) document.addEventListener(event, later)
  const content = document.querySelector('main.content')
  if (content) pageChanges.observe(content, WATCHED)
  later()
}

const pageChanges = new MutationObserver((changes) => {
  if (noteChanges(changes)) later()
})

let isSweeping = false
let isAsked = false

function later() {
  if (isAsked) return
  isAsked = true
  requestAnimationFrame(() => {
    isAsked = false
    PH.ui.sweep()
  })
}

function sweep() {
  if (isSweeping) return
  isSweeping = true
  noteChanges(pageChanges.takeRecords())
  try {
    for (const table of shownTables()) {
      markLong(table)
      if (!hasOwnColumns(table)) continue
      arrangeColumns(table)
      placeGear(table)
    }
    PH.cards.sweep()
  } finally {
    pageChanges.takeRecords() // its own
    isSweeping = false
  }
}

const tableBehind = (element: Element) =>
  element.closest('.tbl-wrap')?.querySelector<HTMLTableElement>(':scope > table.tbl')

function pressTool(event: Event) {
  if (!(event.target instanceof Element)) return
  const tool = event.target.closest<HTMLElement>('[data-cu-tbl], .cd-tg')
  const table = tool && tableBehind(tool)
  if (!table) return
  event.stopImmediatePropagation()
  const { cdTo } = tool.dataset
  if (!cdTo) return pressGear(table)
  if (addressMode()) TAV.toast(TAV.t('العنوان يحدد التخطيط (tblmode)', 'The address sets the layout (tblmode)'))
  PH.ui.set(`t:${tableKey(table)}.mode`, cdTo)
}
