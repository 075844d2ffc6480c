// Decides for every table of the shown screens whether it stands as a table or as cards, and lays it out.
import { layCards, removeCards } from './cards.ts'
import { changesOf } from './changes.ts'
import { fit, markLong } from './fit.ts'
import { asMode, type Mode, modeFrom, showsCards } from './layout.rules.ts'
import { lookOf, measure } from './measure.ts'
import { isEligible, isLedger, lastHead, shownTables, tableKey } from './read.ts'
import { updateSidePane } from './side-pane.ts'
import { toggleOf } from './tools.ts'

/** A column may ask for this much at most before cards take over, in px. */
const ENOUGH = 180

/** The page's address may set the layout of all tables. */
export const addressMode = () =>
  location.search ? asMode(new URLSearchParams(location.search).get('tblmode')?.toLowerCase()) : undefined

/**
 * An empty answer means that nothing usable is saved, and `modeFrom` then passes on to the next
 * source.
 */
export const savedMode = (key: string): Mode | '' => asMode(PH.ui.get(`t:${key}.mode`)) ?? ''

/**
 * With 'cards' in the address and 'table' saved for this table, the address wins. The setting for
 * all tables counts only when both are missing.
 */
export const modeOf = (key: string) => modeFrom(addressMode(), savedMode(key), PH.ui.get('g.tblmode'))

/**
 * All tables are marked before the first is measured, because reading one width may lay out the
 * whole page. A table that fails is logged and the others still get their turn.
 */
export function layOutTables() {
  const tables = [...shownTables()]
  for (const table of tables) markLong(table)
  for (const table of tables) {
    try {
      if (isEligible(table)) layOut(table)
      else if (table.parentElement?.matches('.cd-on')) leaveCards(table)
    } catch (reason) {
      console.error('cards', reason)
    }
  }
}

function layOut(table: HTMLTableElement) {
  const wrapper = table.parentElement as HTMLElement
  const width = widthOf(wrapper)
  // A wrapper without width is most likely hidden. Its table is left as it was, and the observer
  // asks for another round once the width changes.
  if (!width) return
  const mode = modeOf(tableKey(table))
  // A side pane that takes the room for the table would come and go for ever.
  const card = wrapper.closest('.cd-md')
  const isCards = decide(table, wrapper, card ? widthOf(card) : width, mode)
  wrapper.dataset.cdMode = mode
  wrapper.classList.toggle('cd-on', isCards)
  // The side pane may have changed the room, so the known width is dropped and `fit` below gets
  // one measured afresh.
  if (updateSidePane(table, isCards)) widths.delete(wrapper)
  if (isCards) layCards(table)
  else {
    removeCards(table)
    placeToggle(table)
  }
  // Called for cards as well: `fit` then just notes the state, so that the return to a table
  // counts as a change and gives the columns their widths again.
  fit(table, widthOf(wrapper), isCards)
}

/**
 * For a table that stood as cards and is no longer eligible.
 */
function leaveCards(table: HTMLTableElement) {
  table.parentElement?.classList.remove('cd-on')
  removeCards(table)
}

/**
 * The last automatic decision of each table, with all that it was based on. Measuring is costly,
 * so it is repeated only when that state differs.
 */
const decisions = new WeakMap<HTMLTableElement, { state: string; isCards: boolean }>()

function decide(table: HTMLTableElement, wrapper: HTMLElement, width: number, mode: Mode) {
  if (mode !== 'auto') return mode === 'cards'
  const pane = paneWidth(wrapper)
  const state = [changesOf(table), lookOf(table), width, pane].join()
  const known = decisions.get(table)
  if (known?.state === state) return known.isCards
  const isCards = showsCards(
    mode,
    () => isLedger(table),
    { pane, wrapper: width },
    () => {
      const { natural, table: whole } = measure(table, width)
      // One long column can't force cards by itself: natural widths of 300, 100 and 150 count as
      // 180 + 100 + 150 = 430.
      return { table: whole, need: natural.reduce((sum, each) => sum + Math.min(each, ENOUGH), 0) }
    },
  )
  decisions.set(table, { state, isCards })
  return isCards
}

const widths = new WeakMap<Element, number>()
/**
 * Keeps the known widths current. The first report after `observe` normally repeats the width just
 * stored and is skipped, so it starts no needless round.
 */
const watch = new ResizeObserver((changes) => {
  let isNew = false
  for (const { target, contentRect } of changes) {
    const width = Math.round(contentRect.width)
    if (widths.get(target) === width) continue
    widths.set(target, width)
    isNew = true
  }
  if (isNew) PH.ui.later()
})

/** From the first time on the width is told, not asked. */
function widthOf(element: Element) {
  const known = widths.get(element)
  if (known !== undefined) return known
  const { paddingLeft, paddingRight } = getComputedStyle(element)
  // Taking the padding off gives the content width, the same measure that the observer reports.
  // Otherwise each first report would look like a change.
  const width = Math.round(element.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight))
  widths.set(element, width)
  watch.observe(element)
  return width
}

/**
 * An undefined entry means that the search found no pane, which is why `has` is asked and not
 * `get`.
 */
const panes = new WeakMap<Element, Element | undefined>()

/**
 * The pane is the nearest element, from the wrapper upwards, that is a style container named
 * 'content'. Without one the window's width counts.
 */
function paneWidth(wrapper: Element) {
  if (!panes.has(wrapper)) {
    let pane: Element | null = wrapper
    while (pane && !getComputedStyle(pane).containerName.split(' ').includes('content')) pane = pane.parentElement
    panes.set(wrapper, pane ?? undefined)
  }
  const pane = panes.get(wrapper)
  return pane ? widthOf(pane) : innerWidth
}

/**
 * Appends only when the toggle isn't last yet, so a repeated layout leaves the head untouched.
 */
function placeToggle(table: HTMLTableElement) {
  const last = lastHead(table)
  const toggle = toggleOf(table)
  if (last && last.lastElementChild !== toggle) last.append(toggle)
}
