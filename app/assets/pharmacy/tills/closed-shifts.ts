// The closed shifts: what was expected in each drawer, what was counted, and who answers for the difference.
import { draw } from '../../draw.ts'
import { html, ico, ltr } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import { named, worded } from '../../shell/screens.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { ClosedShift } from '../branches/branch-record.rules.ts'
import { growingList } from '../core/growing-list.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import {
  type ClosedShifts,
  type CloseLine,
  createClosedShifts,
  differenceOf,
  type ListedClose,
  type Outcome,
  outcomeOf,
} from './closed-shifts.rules.ts'
import { approverOf } from './closes.rules.ts'

/** Beside the movements. The others are on the tab. */
const LATEST = 20

/**
 * The names serve the filter buttons and the badges alike. `ok` also stands as the result of a
 * stretch that ended with a count on another till.
 */
const NAMES: Record<Outcome | 'all', Pair> = {
  all: ['الكل', 'All'],
  ok: ['مطابق', 'Exact'],
  short: ['عجز', 'Short'],
  over: ['زيادة', 'Over'],
}

const SEARCH: Pair = ['يوم أو اسم أو جهاز…', 'Day, name or device…']

/**
 * Set by `addClosedShifts`, which must run before `renderDash` or `drawList`, as both ask it for
 * sums. The two templates below can be built without it.
 */
let closed: ClosedShifts
/**
 * Kept as a function and asked at each drawing of an approval, so the button follows who is signed
 * in at that moment.
 */
let isManagerHere: () => boolean
let outcome: Outcome | 'all' = 'all'
/**
 * What the last `drawList` let through. The growing list takes its rows from here, and `showClose`
 * looks up a shift's place in it.
 */
let found: ListedClose[] = []

/**
 * Gives the frame with empty holders: `renderDash` fills the figures, `drawList` the filter
 * buttons and the table. The search field is in none of the redrawn parts, so typing isn't
 * disturbed by the redraw that it causes. The eight columns must match the cells of `closeRows`
 * and the `colspan` of the empty row.
 */
export const closedShiftsPanel = () => html`
  <div class="figs" id="histStats"></div>
  <div class="fbar"><label class="in search">${ico('search')}<input id="histQ" type="search" autocomplete="off" dir="auto"
      placeholder="${PH.T(SEARCH)}" data-ar-ph="${SEARCH[0]}" data-en-ph="${SEARCH[1]}"></label><div class="seg" id="histF"></div></div>
  <div class="tbl-wrap" id="histList"><table class="tbl" data-cd="off"><thead><tr>
    <th>${worded(['الوردية', 'Shift'])}</th><th>${worded(['الجهاز', 'Device'])}</th><th>${worded(['صاحبها', 'By'])}</th>
    <th class="num">${worded(['المبيعات (د.ع)', 'Sales (IQD)'])}</th><th class="num">${worded(['المتوقع', 'Expected'])}</th>
    <th class="num">${worded(['المعدود', 'Counted'])}</th><th>${worded(['النتيجة', 'Result'])}</th><th></th></tr></thead>
    <tbody id="histBody"></tbody></table></div>`

export const latestCloses = () => html`
  <header class="card-h"><h2>${worded(['الورديات المغلقة', 'Closed shifts'])}</h2> <small>${worded(['المعدود والفرق', 'Counted and difference'])}</small>
    <button class="btn q s" type="button" data-tabgo="cash:hist">${worded(['الكل', 'All'])}${ico('chevron-right')}</button></header>
  <div class="latest" id="histLatest"></div>`

export function addClosedShifts({ clock, dayParts, devices, who }: Model) {
  closed = createClosedShifts({ clock, dayParts, devices, who })
  isManagerHere = who.isManagerHere
  on({
    typing: [['#histQ', drawList]],
    actions: [
      [
        '[data-histf]',
        ({ dataset }) => {
          // The value comes from the buttons that `drawList` writes, which carry just the four
          // known outcomes.
          outcome = dataset.histf as typeof outcome
          drawList()
        },
      ],
      ['[data-z-appr]', ({ dataset }) => approve(closeOf(dataset.zAppr))],
      ['[data-z-print]', (button) => void print(button)],
      ['[data-z-show]', ({ dataset }) => showClose(dataset.zShow)],
    ],
  })
}

/**
 * Read afresh at each use, so that a close that has arrived or a changed choice of branches shows
 * at the next drawing.
 */
const all = (): ListedClose[] => PH.scRows('hist')

/** The sample's history has no dates of its own. */
const keyOf = ({ v, br }: ListedClose) => `${br} ${v.day[1]} ${PH.zKey(v)}`

/**
 * Nothing comes back when the key is missing or its close is no longer among the rows in view, so
 * callers must allow for that.
 */
const closeOf = (key: string | undefined) => all().find((close) => keyOf(close) === key)?.v

/**
 * `zApprove` answers false when no approval is needed or nobody here may give it, and tells the
 * person about the latter itself. The redraw and the message therefore follow a recorded approval
 * alone.
 */
function approve(close: ClosedShift | undefined) {
  if (!close || !PH.zApprove(close)) return
  PH.renderAll()
  TAV.toast(TAV.t('سُجّلت الموافقة على الفرق', 'The difference was approved'))
}

/** A second press doesn't print it twice. */
async function print(button: HTMLElement) {
  const close = closeOf(button.dataset.zPrint)
  if (!close || button.ariaBusy) return
  // The mark is set before the wait, so a second press during printing ends at the check above.
  button.ariaBusy = 'true'
  if (PH.DEMO) TAV.toast(TAV.t('جارٍ طباعة تقرير الإغلاق…', 'Printing the closing report…'))
  try {
    await PH.zPrint(close)
  } finally {
    // Cleared also when printing fails; otherwise the button would ignore further presses.
    button.ariaBusy = null
  }
}

/** Leads from the latest shifts to the same one on the tab. */
function showClose(key: string | undefined) {
  ;(PH.$('#histQ') as HTMLInputElement).value = ''
  // The search and the filter are emptied before drawing, as either could hide the shift that was
  // asked for.
  outcome = 'all'
  PH.setTab('cash', 'hist')
  drawList()
  // The place counts closes, not table rows, since one close may take several rows. The list draws
  // closes up to a limit, so it must first reach this place before the row can be looked up.
  const place = found.findIndex((close) => keyOf(close) === key)
  if (place < 0) return
  list.reach(place)
  // Keys hold spaces, bars and free text, so they are compared as values instead of being put into
  // a selector. Just the first row of a close has `data-close`.
  const row = PH.$$('#histBody > tr').find((each) => each.dataset.close === key)
  row?.scrollIntoView({ block: 'center' })
  // The row takes focus thanks to its `tabindex`. Without `preventScroll` the focus could move the
  // page away from the centred row.
  row?.focus({ preventScroll: true })
}

/**
 * The figures cover all closes in view, whatever is typed or filtered below them. `drawList` comes
 * last and refreshes the table from the same rows.
 */
export function renderDash() {
  const closes = all()
  const { n, sales, short, over, missing, surplus } = closed.sumUp(closes)
  const t = TAV.t
  const figure = (label: string, value: string, note: string, look?: string | false) =>
    html`<div><span class="l">${label}</span><b class="v ${look}">${value}</b><small>${note}</small></div>`
  const days = PH.DEMO
    ? t('اليوم واليومان السابقان', 'Today and the two days before')
    : t('كل الورديات المسجّلة', 'All recorded shifts')
  draw(
    PH.$('#histStats') as Element,
    html`${figure(t('ورديات مغلقة', 'Closed shifts'), PH.num(n), days)}
      ${figure(t('مبيعاتها', 'Their sales'), PH.num(sales), t('نقد وبطاقة وآجل', 'Cash, card and credit'))}
      ${figure(t('عجز عند العدّ', 'Short at the count'), PH.num(missing), PH.count(short, 'shift'), short > 0 && 'low')}
      ${figure(t('زيادة عند العدّ', 'Over at the count'), PH.num(surplus), PH.count(over, 'shift'))}`,
  )
  const none = html`<div class="empty">${NONE()}</div>`
  draw(PH.$('#histLatest') as Element, html`${closes.length ? closes.slice(0, LATEST).map(latestRow) : none}`)
  drawList()
}

/**
 * A function, so that the sentence is worded in the language in use at each drawing.
 */
const NONE = () => html`<b>${TAV.t('لا ورديات مغلقة بعد', 'No closed shifts yet')}</b>`

function drawList() {
  const closes = all()
  const counts = closed.sumUp(closes)
  const typed = (PH.$('#histQ') as HTMLInputElement).value
  // Must be set before `list.draw`, whose callback reads it. The counts above come from all
  // closes, so the numbers on the filter buttons stay the same while one is chosen or something is
  // typed.
  found = closed.find(closes, typed, outcome)
  draw(
    PH.$('#histF') as Element,
    html`${(['all', 'ok', 'short', 'over'] as const).map(
      (each) => html`<button type="button" class="${each === outcome && 'active'}" data-histf="${each}"
        aria-pressed="${each === outcome}">${PH.T(NAMES[each])} <span class="n">${PH.num(each === 'all' ? counts.n : counts[each])}</span></button>`,
    )}`,
  )
  // Joins what decides which closes are looked for: the text, the outcome and the branches. A new
  // close alone leaves it unchanged.
  list.draw([typed, outcome, PH.scope, ...PH.scIds()].join())
}

/**
 * `most` limits closes, not rows, so the stretches of one close are not cut apart. The full number
 * found is returned, also when fewer were drawn. The element is looked up when needed, as the
 * panel need not exist yet when this line runs.
 */
const list = growingList(
  () => PH.$('#histList') as Element,
  (most) => {
    const none = html`<tr data-key="none"><td colspan="8"><div class="empty">${NONE()}</div></td></tr>`
    draw(PH.$('#histBody') as Element, html`${found.length ? found.slice(0, most).flatMap(closeRows) : none}`)
    return found.length
  },
)

/** One for each stretch of work. */
function closeRows(close: ListedClose) {
  const { v, br } = close
  const key = keyOf(close)
  const lines = closed.linesOf(close)
  const day = html`<b>${PH.scope === 'all' && `${PH.brShort(br)} · `}${PH.T(v.day)}</b>`
  return lines.map((line, place) => {
    const { from, to, tills, by, sales, isCounted } = line
    const isLast = place === lines.length - 1
    // A close with a single line has no times of its own there, so the hours of its record are
    // shown.
    const hours = from && to ? PH.span(from, to) : hoursText(v.hrs)
    // The place makes the key of each row unique within its close. The day stands on the first
    // row, the people and the print button on the last; with one line, both are the same row.
    return html`<tr data-key="${key} ${place}" ${place === 0 && html`data-close="${key}" tabindex="-1"`} class="${!isLast && 'joined'}">
      <td class="two">${place === 0 && day}<small>${hours}</small></td>
      <td>${tills.map(PH.T).join(TAV.t('، ', ', '))}</td>
      <td class="two"><span>${PH.T(by)}</span>${isLast && peopleOf(v)}</td>
      <td class="num">${PH.num(sales)}</td>
      <td class="num">${isCounted ? PH.num(v.exp) : '—'}</td><td class="num">${isCounted ? html`<b>${PH.num(v.cnt)}</b>` : '—'}</td>
      <td>${resultOf(line, v, key)}</td>
      <td>${isLast && html`<button class="btn q i s" type="button" data-z-print="${key}" ${named(['طباعة تقرير الإغلاق', 'Print the closing report'])}>${ico('printer')}</button>`}</td></tr>`
  })
}

/** Two times stand as they are, whatever the language. */
const hoursText = (hrs: string) => (/\d\d:\d\d.+\d\d:\d\d/.test(hrs) ? ltr(hrs) : hrs)

function peopleOf({ cntBy, to }: ClosedShift) {
  const name = (person: typeof to) => PH.T(PH.whoName(person))
  return html`${cntBy && html`<small>${TAV.t('عدّه', 'Counted by')} ${name(cntBy)}</small>`}
    ${to && html`<small>${TAV.t('سلّم إلى', 'handed to')} ${name(to)}</small>`}`
}

/**
 * Another till's count is asked about first: such a line has `isCounted` false as well and would
 * otherwise be called a quick switch. The badge, the note and the approval belong to the one line
 * that carries the count.
 */
function resultOf({ isCounted, isOther }: CloseLine, close: ClosedShift, key: string) {
  if (isOther) return PH.T(NAMES.ok)
  if (!isCounted) return html`<small>${TAV.t('بلا عدّ — تبديل سريع', 'No count — quick switch')}</small>`
  return html`<div class="result">${badge(close)}${noteOf(close)}${approval(close, key)}</div>`
}

function badge(close: ClosedShift) {
  const difference = differenceOf(close)
  if (!difference) return html`<span>${PH.T(NAMES.ok)}</span>`
  // The sign is written here and the number without one. With 543,500 counted and 544,500 expected
  // the difference is -1,000, shown as a minus and the amount 1,000.
  const amount = `${difference < 0 ? '−' : '+'}${PH.num(Math.abs(difference))}`
  return html`<span class="badge ${difference < 0 ? 'danger' : 'info'}">${PH.T(NAMES[outcomeOf(close)])} ${ltr(amount)}</span>`
}

/** Who answers for the difference. */
function noteOf(close: ClosedShift) {
  const { witness, charged, conf } = close
  if (!differenceOf(close)) return
  // A witness comes before a charge: with both on the record, the note says that nobody was
  // charged. A charge is mentioned just when it was confirmed.
  if (witness) {
    const [ar, en] = PH.whoName(witness)
    return html`<small>${TAV.t(`بشهادة ${ar} — غير محمّل`, `Witnessed by ${en} — not charged`)}</small>`
  }
  if (!charged || !conf) return
  const [ar, en] = PH.whoName(charged)
  return html`<small>${PH.gx(
    charged,
    [`على ${ar} — أكّده برمزه`, `Charged to ${en} — confirmed with his PIN`],
    [`على ${ar} — أكّدته برمزها`, `Charged to ${en} — confirmed with her PIN`],
  )}</small>`
}

function approval(close: ClosedShift, key: string) {
  if (PH.DEMO || !differenceOf(close)) return
  // An approval that was given is looked up before the need for one, because `zNeeds` is false as
  // soon as it exists and the approver's name would not be shown.
  const given = PH.zOk(close)
  if (given) {
    const name = PH.T(approverOf(given, PH))
    return html`<small>${TAV.t('وافق', 'Approved by')} ${name} · ${PH.when(given.d)}</small>`
  }
  if (!PH.zNeeds(close)) return
  // The badge is for everybody, the button for a manager. `zApprove` checks this again on the
  // press.
  return html`<span class="badge warn">${TAV.t('بانتظار موافقة مدير', 'Needs a manager’s approval')}</span>${
    isManagerHere()
      ? html`<button class="btn soft s" type="button" data-z-appr="${key}">${TAV.t('موافقة', 'Approve')}</button>`
      : html`<small>${TAV.t('اطلب من المدير أن يفعل هذا على حاسوبه', 'Ask the manager to do this on their PC')}</small>`
  }`
}

function latestRow(close: ListedClose) {
  const { v, br } = close
  const key = keyOf(close)
  // The latest shifts show approvals that are still awaited; those already given are shown on the
  // tab.
  const needs = !PH.DEMO && PH.zNeeds(v)
  // The approval stands beside the button and not in it, since it may hold a button of its own and
  // buttons can't be nested.
  return html`<div data-key="${key}"><button type="button" data-z-show="${key}">
      <b>${PH.scope === 'all' && `${PH.brShort(br)} · `}${PH.T(v.day)}</b><b class="num">${PH.num(v.cnt)}</b>
      <small>${hoursText(v.hrs)} · ${PH.T(v.by)}</small>${badge(v)}</button>${
        needs && html`<div class="row">${approval(v, key)}</div>`
      }</div>`
}
