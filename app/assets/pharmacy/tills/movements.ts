// What went into and out of the drawers, on the cash screen.
import { draw } from '../../draw.ts'
import { html, ico } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import { worded } from '../../shell/screens.ts'
import type { DrawerLines } from '../book/drawer-lines.rules.ts'
import { growingList } from '../core/growing-list.ts'
import type {} from '../core/ph.ts'
import { statements } from './drawer-figures.ts'
import {
  findMovements,
  GROUPS,
  groupsIn,
  type MoveGroup,
  type Movement,
  movementsOf,
  typeName,
} from './movements.rules.ts'

/**
 * The user's choice, kept outside the page's elements because find builds the select anew each
 * time.
 */
let group: MoveGroup | undefined

/**
 * Only the frame: the select and the rows are empty until renderMoves fills them, which needs this
 * markup on the page.
 */
export const movementsPanel = () => html`
  <div class="fbar"><label class="in search">${ico('search')}<input id="movesQ" type="search" autocomplete="off" dir="auto"
      placeholder="${TAV.t('بيان أو اسم…', 'Note or name…')}" data-ar-ph="بيان أو اسم…" data-en-ph="Note or name…"></label><span id="movesF"></span></div>
  <div class="tbl-wrap" id="movesList"><table class="tbl cu-skip" data-cd="off"><thead><tr>
    <th>${worded(['الوقت', 'Time'])}</th><th>${worded(['النوع', 'Type'])}</th><th>${worded(['البيان', 'Note'])}</th>
    <th>${worded(['سجّله', 'By'])}</th><th class="num">${worded(['المبلغ (د.ع)', 'Amount (IQD)'])}</th></tr></thead>
    <tbody id="movesRows"></tbody></table></div>`

/**
 * Listens by selector, so it also serves a search field and a select that are drawn later.
 */
export function addMovements() {
  on({
    typing: [['#movesQ', find]],
    choices: [
      [
        '#movesF select',
        ({ value }) => {
          // The option for all movements has an empty value, which becomes undefined here.
          group = (value || undefined) as MoveGroup | undefined
          find()
        },
      ],
    ],
  })
  // The toggle event doesn't bubble, so it is caught on the way down, which is what the true at
  // the end asks for.
  document.addEventListener(
    'toggle',
    ({ target }) => {
      const count = PH.dlg('shiftClose')
      // The class follows the dialog's state both ways: set while the count is open, removed when
      // it closes.
      if (count && target === count) PH.$('#movesList')?.classList.toggle('untold', count.open)
    },
    true,
  )
}

/**
 * These three are filled by renderMoves and find, and read by the drawing functions below. Typing
 * filters all again without reading the drawers anew.
 */
let all: Movement[] = []
let found: Movement[] = []
let hasSeveral = false

/**
 * Draws at most as many rows as it is told to and answers with how many there are in total, so the
 * list can tell whether more remain.
 */
const list = growingList(
  () => PH.$('#movesList') as Element,
  (most) => {
    const none = html`<tr data-key="none"><td colspan="5"><div class="empty"><b>${TAV.t('لا حركات مطابقة', 'No matching movements')}</b></div></td></tr>`
    draw(PH.$('#movesRows') as Element, html`${found.length ? found.slice(0, most).map(movementRow) : none}`)
    return found.length
  },
)

/** Also the drawers whose shift was closed today: somebody may look for what the count missed. */
function drawersOfToday() {
  // While PH.dvShown is set, the closed tills are left out and the statements stand alone.
  const closed = PH.dvShown ? [] : PH.devRows().filter(({ open }) => !open)
  const isOfToday = ({ rows }: DrawerLines) => rows.some(({ d }) => d === PH.CLK.iso)
  const left = closed.map(({ dev }) => PH.drawerLines(dev)).filter((statement) => !!statement)
  return [...(statements() ?? []), ...left.filter(isOfToday)]
}

/**
 * Run this when the drawers or the scope change; for a key in the search, find is enough.
 */
export function renderMoves() {
  const drawers = drawersOfToday()
  // Decides whether each row names its till, so it has to be set before find draws them.
  hasSeveral = drawers.length > 1
  all = movementsOf(drawers.map((statement) => [statement, PH.devShift(statement.dev)]))
  find()
}

/** What a key in the search asks for. */
function find() {
  const groups = groupsIn(all)
  // A group that no longer holds anything counts as not chosen, or the list would be empty with no
  // option to show why. The choice itself is kept: with refunds chosen, a scope without any shows
  // everything, and one that has some is narrowed again.
  const chosen = groups.some((each) => each.group === group) ? group : undefined
  const typed = (PH.$('#movesQ') as HTMLInputElement).value
  found = findMovements(all, { typed, group: chosen, language: TAV.lang })
  draw(
    PH.$('#movesF') as Element,
    html`<select class="in ${chosen && 'on'}" aria-label="${TAV.t('النوع', 'Type')}">
      <option value="">${TAV.t('كل الحركات', 'All movements')} (${PH.num(all.length)})</option>
      ${groups.map((each) => html`<option value="${each.group}" ${each.group === chosen && 'selected'}>${PH.T(GROUPS[each.group].name)} (${PH.num(each.n)})</option>`)}</select>`,
  )
  // Joins what was asked for into one value: it changes with the search text, the group in effect
  // or the scope, but not merely because a movement was added.
  list.draw([typed, chosen, PH.scope, ...PH.scIds()].join())
}

function movementRow({ id, time, type, note, amt, by, till, br }: Movement) {
  const name = PH.T(typeName(type))
  return html`<tr data-key="${id}"><td>${PH.ltr(time || '—')}${PH.scope === 'all' && html`<small>${PH.brShort(br)}</small>`}</td>
    <td>${type === 'diff' ? html`<span class="badge warn">${name}</span>` : name}${hasSeveral && html`<small>${PH.devName(till)}</small>`}</td>
    <td><b>${PH.T(note)}</b></td><td>${PH.T(by)}</td><td class="num"><b>${signed(amt)}</b></td></tr>`
}

/**
 * For display only: writes a true minus sign before the formatted amount, so -1,000 reads −1,000.
 * Positive amounts get no sign.
 */
const signed = (amount: number) => (amount < 0 ? `−${PH.num(-amount)}` : PH.num(amount))
