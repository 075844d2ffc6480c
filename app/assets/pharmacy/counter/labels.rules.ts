// Dose labels: a small sticker for each item, with the directions for the patient.
import { html, ltr, type Markup } from '../../markup.ts'
import { half, type Language, type Pair } from '../../wording/pair.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import { type Customers, WALK_IN } from '../customers/customers.rules.ts'
import type { DrugRow, Items } from '../stock/items.rules.ts'
import type { Basket } from './basket.rules.ts'
import { type BasketLine, lblKey, type Sale } from './sale.rules.ts'

/**
 * The language is a function, asked again for each label, so a switch of language needs no new
 * createLabels.
 */
export interface LabelOptions {
  clock: Pick<PharmacyClock, 'dmy'>
  language: () => Language
  items: Pick<Items, 'DB' | 'bname' | 'isCold' | 'expTxt'>
  customers: Pick<Customers, 'nameOf'>
  batchOf: Basket['batchOf']
  pharmacy: Pair
  /** By drug id; of the sample pharmacy only. */
  warnings: Partial<Record<string, Pair>>
}

/**
 * Applied when directions are stored and again when they are read, and also the limit of the input
 * field.
 */
export const LONGEST_DIRECTIONS = 240

export type Labels = ReturnType<typeof createLabels>

export function createLabels({ clock, language, items, customers, batchOf, pharmacy, warnings }: LabelOptions) {
  const t = (ar: string, en: string) => half([ar, en], language())

  /** Typed directions lapse when the sale gets another customer or prescription. */
  const lblSig = (sale: Sale, { sig, sigK }: BasketLine) =>
    sig && sigK === lblKey(sale) ? sig.slice(0, LONGEST_DIRECTIONS) : ''

  const lblQty = ({ q, u }: BasketLine) => `${q} ${u === 'strip' ? t('شريط', 'strip') : t('علبة', 'pack')}`

  const head = () => html`<header><span>${half(pharmacy, language())}</span>${ltr(clock.dmy)}</header>`

  // A known customer's label carries the name, a walk-in's the expiry of the batch that batchOf
  // picks for the line. With no batch that place stays empty.
  function foot({ pid }: Sale, line: BasketLine) {
    const batch = batchOf(line)
    const expiry = batch && `${t('الانتهاء ', 'Exp. ')}${items.expTxt(batch.exp)}`
    const whose = pid === WALK_IN ? expiry : customers.nameOf(pid)
    return html`<footer><span>${whose}</span><span>${t('الكمية', 'Qty')}: ${lblQty(line)}</span></footer>`
  }

  function typedLabel(sale: Sale, line: BasketLine) {
    const row = items.DB.drug(line.id) as DrugRow
    const name = `${items.bname(row)} ${row.str[language()] || row.str.en}`
    // Goes through lblSig rather than the raw text, so that directions typed for another customer
    // can't be printed.
    const directions = lblSig(sale, line).trim()
    const cold = items.isCold(line.id) ? t('يُحفظ في الثلاجة 2–8°م', 'Keep refrigerated 2–8°C') : ''
    // The size goes by name, directions and cold note together, as they share the sticker. A name
    // of 20 letters, directions of 60 and the English cold note of 23 make 103, which gives 's'.
    return html`<article class="paper label ${sizeFor(name + directions + cold)}">
      ${head()}
      <b>${name}</b>
      <p dir="auto">${directions}</p>
      ${cold && html`<p class="cold">${cold}</p>`}
      ${foot(sale, line)}
    </article>`
  }

  // Prints the drug's own directions in both languages, whatever the page's language is, and takes
  // no notice of typed ones.
  function sampleLabel(sale: Sale, line: BasketLine) {
    const row = items.DB.drug(line.id) as DrugRow
    const warning = warnings[line.id]
    return html`<article class="paper label">
      ${head()}
      <b><bdi>${row.brand} ${row.str.en}</bdi> — <bdi>${row.ar}</bdi></b>
      <p dir="rtl">${row.sig.ar}</p>
      <p dir="ltr">${row.sig.en}</p>
      ${warning && html`<p class="more"><bdi>${warning[0]}</bdi> · <bdi>${warning[1]}</bdi></p>`}
      ${foot(sale, line)}
    </article>`
  }

  return {
    lblSig,
    lblQty,

    // Stamps the directions with the sale's present customer and prescription, which lblSig
    // compares later. An id that isn't in the sale changes nothing. Blank text is stored as it is,
    // and typedLabels then leaves the line out.
    setDirections(sale: Sale, id: string, typed: string) {
      const line = sale.lines.find((each) => each.id === id)
      if (line) Object.assign(line, { sig: typed.slice(0, LONGEST_DIRECTIONS), sigK: lblKey(sale) })
    },

    /** Only items with directions get a label. */
    typedLabels: (sale: Sale): Markup[] =>
      sale.lines.filter((line) => lblSig(sale, line).trim()).map((line) => typedLabel(sale, line)),

    sampleLabels: (sale: Sale): Markup[] => sale.lines.map((line) => sampleLabel(sale, line)),
  }
}

/** A long text gets smaller letters: a label that cuts its directions off would be dangerous. */
function sizeFor({ length }: string) {
  // The bounds belong to the larger size: 90 letters are still 'l', 91 are 's', 160 are 's' and
  // 161 are 'xs'.
  return length > 160 ? 'xs' : length > 90 ? 's' : 'l'
}
