// What a count of the drawer comes to: how the expected amount came about, and what is missing or too much.
import { html, ico, ltr, type Markup } from '../../markup.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { DrawerLine } from '../book/drawer-lines.rules.ts'
import type {} from '../core/ph.ts'
import type { TillView } from './shift-views.rules.ts'

/**
 * What one drawing of the outcome needs. The form builds it anew at each redraw, so
 * `shift.expected` is the amount as of now and may differ from the one at the check.
 */
export interface Outcome {
  shift: TillView
  cnt: number
  /** What the card terminal says; null when nobody looked, and nothing where it isn't asked. */
  terminal?: number | null
  /** Money moved since the check. */
  hasChanged: boolean
}

/**
 * The difference is the count less what is expected now: 602,000 against 601,500 is a surplus of
 * 500. A hand-over passes no `terminal` and gets no card line, whereas null still gets one, hence
 * the test against undefined alone.
 */
export const outcome = ({ shift, cnt, terminal, hasChanged }: Outcome) => html`
  <div class="lines" data-key="lines" tabindex="-1">${linesOf(shift)}</div>
  <div class="expected" data-key="expected"><span>${TAV.t('المتوقع في الدرج', 'Expected in the drawer')}</span><b class="num">${PH.num(shift.expected)}</b></div>
  ${
    hasChanged &&
    html`<p class="msg warn" data-key="changed">${ico('circle-alert')}${TAV.t('تغيّر المتوقع منذ المطابقة — راجع الفرق', 'The expected amount has changed since the check — look at the difference')}</p>`
  }
  ${differenceLine(cnt - shift.expected)}
  ${terminal !== undefined && cardLine(terminal, shift.card - shift.retCard)}`

/**
 * Puts a true minus sign in place of the hyphen, and keeps the figure left to right within Arabic
 * text.
 */
const line = (label: unknown, amount: number) =>
  html`<div><span>${label}</span><span class="num">${ltr(PH.num(amount).replace('-', '−'))}</span></div>`

/**
 * Takes the lines from the drawer's statement where there is one, otherwise builds them from the
 * totals of the shift.
 */
function linesOf(shift: TillView) {
  const statement = PH.drawerLines(shift.dev)
  const opening = TAV.t('رصيد الافتتاح', 'Opening balance')
  if (statement) {
    // The direction carries the sign: 1,500 that isn't `in` shows as −1,500.
    return html`${line(opening, statement.open)}${statement.lines.map((each) =>
      line(labelOf(each), each.dir === 'in' ? each.amt : -each.amt),
    )}`
  }
  const { coll, out, ret, adj, fl } = shift
  // `out` and `ret` are held as positive totals and negated here. `adj` and `fl` share a line, so
  // if they cancel out, that line is dropped like any other zero.
  const others: [label: Pair, amount: number][] = [
    [['تسديدات ديون نقداً', 'Debts collected in cash'], coll],
    [['مصاريف من الدرج', 'Paid out of the drawer'], -out],
    [['مردود للزبائن نقداً', 'Refunded to customers in cash'], -ret],
    [['إيداع وسحب يدوي', 'Cash put in / taken out'], adj + fl],
  ]
  const isEvening = !!PH.shv(PH.HERE).am
  // Opening and cash sales stand even at zero; the other lines appear only with an amount.
  return html`${line(isEvening ? TAV.t('المعدود عند استلام الوردية', 'Counted at the hand-over') : opening, shift.opening)}
    ${line(TAV.t('المبيعات النقدية', 'Cash sales'), shift.cash)}
    ${others.map(([label, amount]) => amount !== 0 && line(PH.T(label), amount))}`
}

/**
 * A sale tells its number of invoices, even a single one; other kinds tell their movements only
 * from two on.
 */
function labelOf({ kind, label, n, inv }: DrawerLine) {
  if (kind === 'sale') return inv ? `${label} · ${PH.count(inv, 'invoice')}` : label
  return n > 1 ? `${label} · ${PH.count(n, 'movement')}` : label
}

/**
 * The words say which way it goes, so the amount is shown without a sign: 601,500 counted against
 * 608,500 expected reads as a shortage of 7,000.
 */
function differenceLine(difference: number): Markup {
  if (!difference) {
    return html`<div class="difference ok" data-key="difference"><span>${TAV.t('الدرج مطابق تماماً', 'The drawer matches exactly')}</span></div>`
  }
  const [look, text] =
    difference < 0
      ? ['danger', TAV.t('عجز في الدرج', 'Drawer shortage')]
      : ['info', TAV.t('زيادة في الدرج', 'Drawer surplus')]
  return html`<div class="difference ${look}" data-key="difference"><span>${text}</span>${largeAmount(Math.abs(difference))}</div>`
}

/** The currency stands where the language has it. */
export function largeAmount(amount: number) {
  const [currency, sum] = [html`<span class="cur">${TAV.cur[TAV.lang]}</span>`, PH.num(amount)]
  return html`<b>${TAV.lang === 'ar' ? html`${sum} ${currency}` : html`${currency} ${sum}`}</b>`
}

/**
 * `taken` is card sales less card refunds. Null means the field was left blank, so nothing is
 * compared; a typed 0 is a real total and is compared.
 */
function cardLine(terminal: number | null, taken: number) {
  const sales = PH.num(taken)
  if (terminal === null) {
    const text = TAV.t(
      'مبيعات البطاقة في الوردية — لم يُدخل مجموع الجهاز',
      'Card sales of the shift — no terminal total entered',
    )
    return html`<div class="terminal" data-key="terminal"><span>${text}</span><span class="num">${sales}</span></div>`
  }
  const difference = terminal - taken
  if (!difference) {
    const text = TAV.t('جهاز البطاقة مطابق لمبيعات البطاقة', 'The card terminal matches card sales')
    return html`<div class="terminal ok" data-key="terminal">${ico('circle-check')}<span>${text}</span><span class="num">${sales}</span></div>`
  }
  const text =
    difference < 0
      ? TAV.t(`جهاز البطاقة أقل من مبيعات البطاقة (${sales})`, `The terminal is under card sales (${sales})`)
      : TAV.t(`جهاز البطاقة أكثر من مبيعات البطاقة (${sales})`, `The terminal is over card sales (${sales})`)
  // The sentence names the sales, the figure beside it the gap: 45,000 on the terminal against
  // 50,000 taken shows 5,000.
  return html`<div class="terminal off" data-key="terminal">${ico('circle-alert')}<span>${text}</span><span class="num">${PH.num(Math.abs(difference))}</span></div>`
}
