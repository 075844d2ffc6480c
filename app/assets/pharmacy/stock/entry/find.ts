// What the search of the stock entry offers: the pharmacy's own items first, then medicines that it doesn't have yet.
import { option } from '../../../forms/proposals.ts'
import { type Hit, rank } from '../../../item-search/item-search.rules.ts'
import { html, ltr } from '../../../markup.ts'
import { latinDigits, num } from '../../../wording/numbers.rules.ts'
import type { Model } from '../../core/model.ts'
import type { DrugRow } from '../items.rules.ts'
import type { MasterRecord } from '../sample-master.ts'
import type { EntryRow } from './entry.rules.ts'

const MOST_OWN = 5
/**
 * Master records and drugs share these eight places, so a search offers at most 13 medicines.
 */
const MOST_OTHERS = 8

export type Found = Pick<EntryRow, 'id' | 'name' | 'bc' | 'cat' | 'from' | 'strips'>

/**
 * An empty text is no code, and "500 mg" is none either: digits alone count, after the outer
 * spaces are cut.
 */
export const isCode = (typed: string) => /^\d+$/.test(latinDigits(typed).trim())

export function findMedicines({ items, master, newItems, clock }: Model, typed: string) {
  if (typed.trim().length < 2 || isCode(typed)) return []
  const own = PH.searchItems(typed)
    .slice(0, MOST_OWN)
    .map((hit) => ({ ...hit, group: 'own' as const, key: `own:${hit.item.id}`, found: ownItem(items, hit.item) }))
  // Records with a taken barcode go before the cut to MOST_OTHERS, so they don't use up places.
  const listed = rank(master, typed, ({ brand, gen, str }) => [brand, ...gen, str])
    .filter(({ item }) => !newItems.takenBy(item.bc))
    .map((hit) => ({ ...hit, group: 'list' as const, key: `bc:${hit.item.bc}`, found: fromList(hit.item) }))
  // Drugs stand behind the master records and fill what these leave: after six records there is
  // room for two. Without clock.real none are looked up.
  const drugs = clock.real ? rank(freeDrugs(items), typed, PH.itemSearchNames).map(ofDrug) : []
  const all = [...own, ...[...listed, ...drugs].slice(0, MOST_OTHERS)]
  // The sort is stable, so exact hits keep the order own, master, drugs, and the fuzzy ones follow
  // in the same order. proposeMedicines needs this: it draws a heading wherever the head changes,
  // and mixed hits would repeat headings.
  return all.sort((a, b) => Number(a.fuzzy) - Number(b.fuzzy))
}

const freeDrugs = ({ P, DB }: Model['items']) => DB.drugs.filter(({ id, brand }) => !P[id] && brand)

/**
 * No id is set, which is how the table tells a new item from one in stock; the drug's id travels
 * in from.drug instead.
 */
const ofDrug = (hit: Hit<DrugRow>) => ({
  ...{ ...hit, group: 'list' as const, key: `drug:${hit.item.id}` },
  found: {
    ...{ name: (TAV.lang === 'ar' && PH.ARN[hit.item.id]) || hit.item.brand, bc: '', cat: '' },
    from: {
      ...{ drug: hit.item.id, generic: [hit.item.ar, hit.item.en] as const, strength: hit.item.str.en },
      rx: hit.item.rx,
    },
  } as Found,
})

export const ownItem = ({ P, bname }: Model['items'], row: DrugRow): Found => {
  const { bc = '', cat = '' } = P[row.id] ?? {}
  return { id: row.id, name: bname(row), bc, cat }
}

/**
 * Zero strips become undefined, which the table draws as an empty field with its placeholder and
 * not as 0.
 */
export const fromList = ({ bc, brand, gen, str, unit, co, cat, strips, rx }: MasterRecord): Found => ({
  ...{ name: brand, bc, cat, strips: strips || undefined },
  from: { generic: gen, strength: str, unit, company: co, rx },
})

const HEADS = {
  similar: ['أسماء قريبة — اختر الصنف', 'Similar names — choose an item'],
  own: ['من أصنافك', 'In your items'],
  list: ['من كتالوج الأدوية', 'From the medicine catalog'],
} as const

export function proposeMedicines(model: Model, typed: string) {
  // findMedicines would answer an empty list here too, but then "No match" would show after the
  // first letter or while a barcode is being typed.
  if (typed.trim().length < 2 || isCode(typed)) return html``
  const found = findMedicines(model, typed)
  if (!found.length) {
    return html`<small>${TAV.t('لا نتيجة — اضغط Enter لإضافته صنفاً جديداً', 'No match — press Enter to add it as a new item')}</small>`
  }
  // Being fuzzy outweighs the group: a similar name among the own items stands under "Similar
  // names".
  const headOf = ({ fuzzy, group }: (typeof found)[number]) => HEADS[fuzzy ? 'similar' : group]
  return html`${found.map((hit, place) => {
    const head = headOf(hit)
    const before = found[place - 1]
    const isFirst = !before || headOf(before) !== head
    const { id, name, bc, from } = hit.found
    const row = id && model.items.DB.drug(id)
    const details = row ? row[TAV.lang] : from?.generic && PH.T(from.generic)
    const end = id
      ? html`<small>${TAV.t('المخزون', 'stock')} ${num(PH.packs(id))}</small>`
      : bc && html`<small>${ltr(bc)}</small>`
    return html`${isFirst && html`<small data-key="${head[1]}">${PH.T(head)}</small>`}${option(hit.key, row ? PH.title(row) : html`<bdi>${name} ${from?.strength}</bdi>`, details, end)}`
  })}`
}
