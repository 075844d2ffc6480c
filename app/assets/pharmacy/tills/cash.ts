// Shifts and the cash in their drawers.
import './cash.css'
import { draw } from '../../draw.ts'
import { html, ico } from '../../markup.ts'
import { tabbed, worded } from '../../shell/screens.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import { addCashMove } from './cash-move.ts'
import { addClosedShifts, closedShiftsPanel, latestCloses, renderDash } from './closed-shifts.ts'
import { addMovements, movementsPanel, renderMoves } from './movements.ts'

/**
 * Puts the cash screen together: the layout is registered here, while the movements, the closed
 * shifts and the dialog add their own parts. The screen's frame is built once; later drawing only
 * fills it.
 */
export function addCash(model: Model) {
  // Says which panel each tab starts with. The values must equal the `data-panel` names in the
  // markup below, or a tab would have no panel to show.
  Object.assign(PH.TAB_SUB, { 'cash:now': 'cashn:moves', 'cash:hist': 'cashh:z' })
  // `currentShift()` and `closedShiftsPanel()` run here, at registration, so they may not hold
  // figures of the moment: amounts are empty elements found later by their `data-b` name. The
  // shift button is empty as well, and `renderCash` writes its text.
  PH.addScreen({
    id: 'cash',
    group: 'money',
    icon: 'wallet',
    label: ['الصندوق', 'Cash'],
    cap: 'finance',
    html: html`<section class="card fill cash">${tabbed(
      'cash',
      [
        ['now', '', ['الوردية الحالية', 'Current shift'], currentShift()],
        [
          'hist',
          '',
          ['الورديات المغلقة', 'Closed shifts'],
          html`<div class="panel active" data-panel="cashh:z">${closedShiftsPanel()}</div>`,
        ],
      ],
      html`<button class="btn" type="button" data-dlg="move" data-cap="sales" data-here data-tabonly="cash:now">${ico('arrow-up-down')}${worded(['إيداع أو سحب نقدي', 'Cash in / out'])}</button>
        <button class="btn p" type="button" id="cashShift" data-open-shift data-cap="sales" data-here data-tabonly="cash:now"></button>`,
    )}</section>`,
    render: renderCash,
  })
  addMovements()
  addClosedShifts(model)
  // Registers the form that the button's `data-dlg="move"` opens; without it the button would lead
  // nowhere.
  addCashMove(model)
  PH.extra.push(renderMoves, renderDash)
}

/** How the drawer comes to its amount, what moved, and the last counts beside it. */
const currentShift = () => html`
  <div class="alert warn" id="cashClosed">${ico('triangle-alert')}<span>${worded([
    'لا وردية مفتوحة — لا يمكن البيع قبل فتح وردية',
    'No shift is open — nothing can be sold before one is opened',
  ])}</span></div>
  <div class="figs flow">
    ${figure(['رصيد الافتتاح', 'Opening balance'], 'dvOpening', 'dvOpenNote')}
    ${figure('dvInLbl', 'dvCash', 'dvCashNote', '+')}
    ${figure(['المدفوع من الدرج', 'Cash paid out'], 'dvOut', 'dvOutNote', '−')}
    ${figure(['المتوقع في الدرج', 'Expected in the drawer'], 'dvDrawer', 'dvWho', '=')}
  </div>
  <div class="lists"><div class="panel active" data-panel="cashn:moves">${movementsPanel()}</div><aside>${latestCloses()}</aside></div>
  <footer>${(
    [
      [['مبيعات البطاقة', 'Card sales'], 'dvCard'],
      [['مبيعات الآجل', 'Credit sales'], 'dvCredit'],
      [['نقد الخزنة', 'Cash in the safe'], 'safe'],
    ] satisfies [Pair, string][]
  ).map(([label, name]) => html`<span>${worded(label)} <b class="v" data-b="${name}"></b></span>`)}</footer>`

/**
 * A pair is fixed wording, while a string names a `data-b` slot, for a label that changes, as that
 * of the cash taken in does. The signs make the four figures read as a sum: opening + in − out =
 * expected. They are hidden from screen readers, and the first figure has none.
 */
const figure = (label: Pair | string, value: string, note: string, sign?: string) =>
  html`<div>${sign && html`<i aria-hidden="true">${sign}</i>`}<span class="l">${
    typeof label === 'string' ? html`<span data-b="${label}"></span>` : worded(label)
  }</span><b class="v" data-b="${value}"></b><small class="parts" data-b="${note}"></small></div>`

/**
 * The warning is shown only when no shift is open and the person is looking at this PC's own
 * branch: `PH.shift` is this till's, and says nothing about another branch.
 */
function renderCash() {
  const { open } = PH.shift
  ;(PH.$('#cashClosed') as HTMLElement).hidden = open || PH.scope !== PH.HERE
  // `TAV.t` answers in one language, so the text is written at each drawing and follows both the
  // shift and a change of language.
  draw(
    PH.$('#cashShift') as Element,
    html`${open ? TAV.t('إغلاق الوردية', 'Close the shift') : TAV.t('فتح وردية', 'Open shift')}`,
  )
}
