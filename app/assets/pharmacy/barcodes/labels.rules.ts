// Labels with an item's name, barcode and price, on sheets of A4.
import { html, type Markup } from '../../markup.ts'
import type { Language } from '../../wording/pair.rules.ts'
import type { Items } from '../stock/items.rules.ts'
import { bars } from './symbology.rules.ts'

interface LabelOptions {
  items: Pick<Items, 'P' | 'DB' | 'bname'>
  language: () => Language
  money: (amount: number) => unknown
}

/** Of 50 × 25 mm, in three columns. */
const ON_A_SHEET = 30

/** What both symbologies can print. */
const PRINTABLE = /^[ -~]{1,64}$/

export function createBarcodeLabels({ items, language, money }: LabelOptions) {
  const { P, DB, bname } = items

  /** Nothing for an item whose barcode can't be printed. */
  function labelOf(id: string): Markup | undefined {
    const item = P[id]
    const code = item?.bc?.trim() ?? ''
    const row = DB.drug(id)
    if (!item || !row || !PRINTABLE.test(code)) return
    return html`<article class="bc-label"><b dir="auto">${bname(row)} ${row.str[language()]}</b>${bars(code)}
      <span dir="ltr">${code}</span>${item.price > 0 && html`<b>${money(item.price)}</b>`}</article>`
  }

  return {
    /** One label for each item that can have one, in the given order. */
    labelsOf: (ids: readonly string[]) => ids.flatMap((id) => labelOf(id) ?? []),

    sheets(labels: readonly Markup[]) {
      const starts = labels.flatMap((_label, place) => (place % ON_A_SHEET ? [] : place))
      return html`${starts.map((start) => html`<section class="bc-sheet">${labels.slice(start, start + ON_A_SHEET)}</section>`)}`
    },
  }
}
