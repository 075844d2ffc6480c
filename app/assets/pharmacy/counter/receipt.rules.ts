// What a customer's receipt says, and the report of a closed shift. Both are printed on an 80 mm roll.
import { html, ltr, type Markup } from '../../markup.ts'
import { money, num } from '../../wording/numbers.rules.ts'
import { half, type Language, type Pair } from '../../wording/pair.rules.ts'
import type { ClosedShift } from '../branches/branch-record.rules.ts'
import type { Branches } from '../branches/branches.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import { PAY } from '../core/constants.rules.ts'
import type { Who } from '../signin/who.rules.ts'
import type { Items } from '../stock/items.rules.ts'
import { approverOf, type Closes } from '../tills/closes.rules.ts'
import type { Invoice, SoldRecord } from './invoice.rules.ts'

/**
 * Language, head and names come in as functions, and the clock is an object that is read again for
 * each receipt, so one set of receipts follows later changes of language.
 */
export interface ReceiptOptions {
  clock: Pick<PharmacyClock, 'real' | 'iso' | 'hm'>
  language: () => Language
  items: Pick<Items, 'DB' | 'bname'>
  /** The pharmacy's name and what stands below it. */
  head: () => Markup
  invWho: Branches['invWho']
  whoName: Who['whoName']
  /** Nothing for a till that isn't known. */
  tillName: (id: string) => string | undefined
  /** Managers' approvals of differences. */
  closes: Pick<Closes, 'zNeeds' | 'zOk'>
}

/**
 * Both halves are unknown so that a row can hold plain text as well as markup.
 */
type Row = [label: unknown, value: unknown]

export type Receipts = ReturnType<typeof createReceipts>

export function createReceipts(options: ReceiptOptions) {
  const { clock, language, items, head } = options
  const t = (ar: string, en: string) => half([ar, en], language())
  const T = (pair: Pair) => half(pair, language())

  function day({ d, sold }: Invoice) {
    // A real clock gives a date such as 2026-03-05 as 05/03/2026. The invoice's own date goes
    // first, then the sold record's, and today's date only when neither has one.
    return clock.real ? ltr((d ?? sold?.d ?? clock.iso).split('-').reverse().join('/')) : t('اليوم', 'Today')
  }

  function seller({ op, who, dev }: Invoice) {
    // A pair in `who` names the customer.
    const person = op ?? (typeof who === 'string' ? who : undefined)
    // With nobody known this answers undefined, and facts then leaves out the whole row.
    if (!person) return
    const till = dev && options.tillName(dev)
    return html`${T(options.whoName(person))}${till && html` · ${till}`}`
  }

  // Rows that may be missing are spread from a list that is empty without them, so no blank row is
  // printed. `satisfies Row` keeps each one a pair for the type checker. An invoice without a time
  // gets the hour at which the receipt is drawn; planSale stores none unless the clock is real.
  function facts(invoice: Invoice): Row[] {
    const { no, was, time } = invoice
    const servedBy = seller(invoice)
    return [
      [t('الفاتورة', 'Invoice'), ltr(no)],
      ...(was?.length ? [[t('رقمها السابق', 'Earlier number'), ltr(was.join(' · '))] satisfies Row] : []),
      [t('التاريخ', 'Date'), html`${day(invoice)} ${ltr(time || clock.hm())}`],
      [t('الزبون', 'Customer'), options.invWho(invoice)],
      ...(servedBy ? [[t('البائع', 'Served by'), servedBy] satisfies Row] : []),
    ]
  }

  // `g` is the price of the whole line before any discount, which receiptHTML takes off in a row
  // of its own. An item that the drug list doesn't know is printed by its id. Note the order of
  // the arguments to line: the price comes before the quantity.
  function lines({ lines, other }: SoldRecord) {
    const listed = lines.map(({ id, q, unit, g }) => {
      const row = items.DB.drug(id)
      const name = row ? html`${items.bname(row)} ${row.str[language()]}` : id
      return line(html`${name}${unit === 'strip' && t(' — شريط', ' — strip')}`, g, q)
    })
    return html`${listed}${other.map(({ name, q, g }) => line(name, g, q))}`
  }

  function payment(invoice: Invoice): Row[] {
    const { pay, total, rec, tier, sold } = invoice
    const rows: Row[] = [[t('الدفع', 'Payment'), T([PAY[pay][0], PAY[pay][1]])]]
    // The exact sum, or none recorded, adds no rows. With a total of 7000 and 10000 received, the
    // rows say 10000 received and 3000 change.
    if (rec && rec > total) {
      rows.push([t('المستلم', 'Received'), amount(rec)], [t('الباقي', 'Change'), amount(rec - total)])
    }
    // The invoice's own tier wins, and the sold record's is used only when the invoice has none.
    if ((tier ?? sold?.tier) === 'w') rows.push([t('السعر', 'Price'), t('جملة', 'Wholesale')])
    return rows
  }

  // A pending approval is told before a given one is looked for. When neither applies the falsy
  // answer is passed on, and closingReport then prints no footer.
  function approval(close: ClosedShift) {
    if (options.closes.zNeeds(close)) return t('بانتظار موافقة مدير', 'Needs a manager’s approval')
    const given = options.closes.zOk(close)
    return given && `${t('وافق', 'Approved by')} ${T(approverOf(given, options))}`
  }

  return {
    receiptHTML(invoice: Invoice): Markup {
      const { sold, total, note } = invoice
      // A subtotal of 10000 with a total of 9000 gives 1000, printed as −1000. Without a sold
      // record, or with a subtotal of zero, the discount is 0 and the receipt shows the number of
      // items in place of the lines.
      const discount = sold?.sub ? sold.sub - total : 0
      return html`<article class="paper roll">
        <header>${head()}</header>
        <section class="solid">${rows(facts(invoice))}</section>
        <section>${
          sold?.sub ? lines(sold) : row([t('الأصناف', 'Items'), amount(invoice.items)])
        }${discount !== 0 && row([t('الخصم', 'Discount'), amount(-discount)])}</section>
        <section class="solid">
          <div class="total"><span>${t('الإجمالي', 'Total')}</span><b>${sum(total, language())}</b></div>
          ${rows(payment(invoice))}
        </section>
        ${note && html`<section><p>${t('ملاحظة: ', 'Note: ')}<bdi>${note}</bdi></p></section>`}
        <footer>${t('نتمنى لكم الشفاء', 'We wish you good health')}</footer>
      </article>`
    },

    // The difference is what was counted less what was expected: 248000 counted against 250000 is
    // −2000, so the row reads “Short” with −2000.
    closingReport(close: ClosingRecord): Markup {
      const { day, hrs, by, sales, card, exp, cnt, keep, dep } = close
      const difference = cnt - exp
      const approved = approval(close)
      // The sign is chosen here and the figure printed from its absolute value, so the two can't
      // disagree. An exact count shows 0 without a sign.
      const [label, sign] =
        difference === 0
          ? [t('مطابق', 'Exact'), '']
          : difference < 0
            ? [t('عجز', 'Short'), '−']
            : [t('زيادة', 'Over'), '+']
      return html`<article class="paper roll">
        <header>${head()}<br>${t('تقرير إغلاق وردية', 'Shift closing report')}</header>
        <section class="solid">${rows([
          [t('اليوم', 'Day'), T(day)],
          [t('الوقت', 'Time'), ltr(hrs)],
          [t('أغلقها', 'Closed by'), T(by)],
        ])}</section>
        <section>${rows([
          [t('المبيعات', 'Sales'), amount(sales)],
          ...(card ? [[t('منها بطاقة', 'Of which card'), amount(card)] satisfies Row] : []),
          [t('المتوقع في الدرج', 'Expected in the drawer'), amount(exp)],
          [t('المعدود', 'Counted'), amount(cnt)],
          [html`<b>${label}</b>`, html`<b>${ltr(sign + num(Math.abs(difference)))}</b>`],
        ])}</section>
        ${
          keep !== undefined &&
          html`<section>${rows([
            [t('يبقى في الدرج', 'Stays in the drawer'), amount(keep)],
            [t('إلى الخزنة', 'To the safe'), amount(dep ?? 0)],
          ])}</section>`
        }
        ${approved && html`<footer>${approved}</footer>`}
      </article>`
    },
  }
}

/**
 * Optional amounts decide which rows are printed. A `card` of 0 leaves its row out, while a `keep`
 * of 0 still prints the section, because only undefined hides it.
 */
export type ClosingRecord = ClosedShift & {
  /** Taken by card. */
  card?: number
  /** What stays in the drawer, and what went to the safe. */
  keep?: number
  /**
   * When `keep` is given without this, the report prints 0 for the safe.
   */
  dep?: number
}

/**
 * These helpers are constants below their users, which works because they are called only after
 * the module has loaded.
 */
const rows = (list: Row[]) => html`${list.map(row)}`

const row = ([label, value]: Row) => html`<div><span>${label}</span><span>${value}</span></div>`

/**
 * The unit price is worked out from the line's price, so a line of 3 for 4500 reads 3 × 1500. `q`
 * must not be zero. The `bdi` keeps a name in the other writing direction from reordering the text
 * around it.
 */
function line(name: unknown, gross: number, q: number) {
  return html`<div class="item"><span><bdi>${name}</bdi> <small>${ltr(`${num(q)} × ${num(gross / q)}`)}</small></span><span>${amount(gross)}</span></div>`
}

/**
 * Swaps the hyphen for a true minus sign, as in the closing report's difference.
 */
const amount = (value: number) => ltr(num(value).replace('-', '−'))

/** The figure is louder than its currency. */
function sum(total: number, language: Language) {
  // The text is cut at the figure, and what is left on either side is the currency. This needs
  // money to write the number exactly as num does; otherwise the split finds nothing and the whole
  // text lands in `before`.
  const text = money(total, language)
  const figure = num(total)
  const [before, after] = text.split(figure)
  return html`<small>${before}</small>${figure}<small>${after}</small>`
}
