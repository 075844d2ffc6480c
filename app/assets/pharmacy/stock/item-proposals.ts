// What the item form proposes while somebody types a medicine or its maker.
import { option } from '../../forms/proposals.ts'
import { rank } from '../../item-search/item-search.rules.ts'
import { html, ico, ltr } from '../../markup.ts'
import { latinDigits, num } from '../../wording/numbers.rules.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import type { MasterRecord } from './sample-master.ts'

/**
 * Caps the medicines from the list and those from the page's own drug rows together. The
 * pharmacy's own items have their own cap of 4, so one proposal holds at most 10 options.
 */
const MOST = 6
const MOST_STOCKED = 4

/** The pharmacy's own item with the barcode, or else what the list of medicines knows of it. */
export function findKnown(
  { newItems, master }: Model,
  code: string,
): { item: string } | { record: MasterRecord } | undefined {
  // An empty code must not reach `takenBy`, which compares for equality and would answer an item
  // whose barcode is empty. `takenBy` passes over deleted items, so the barcode of a deleted one
  // is still looked up in the list of medicines.
  const item = code && newItems.takenBy(code)
  if (item) return { item }
  const record = master.find(({ bc }) => bc === code)
  return record && { record }
}

/** A text of digits is a barcode, which Enter looks up. */
export function proposeItems(model: Model, typed: string) {
  const { items, master, clock } = model
  if (!typed.trim() || /^\d*$/.test(latinDigits(typed).trim())) return html``
  const listed = rank(master, typed, ({ brand, gen, str }) => [brand, ...gen, str])
    .slice(0, MOST)
    .map(({ item }) => item)
  // The pharmacy's own stock and the page's drug rows are searched with a real clock only;
  // otherwise the list of medicines is the single source.
  const stocked = clock.real
    ? PH.searchItems(typed)
        .slice(0, MOST_STOCKED)
        .map(({ item }) => item)
    : []
  const fromList = clock.real ? listedDrugs() : []

  function listedDrugs() {
    // A brand that the list already proposes is left out, so that one medicine doesn't show twice.
    // The match is exact, in spelling and case.
    const names = new Set(listed.map(({ brand }) => brand))
    // A drug with any stock record is left out too, even when that item was deleted.
    const free = items.DB.drugs.filter(({ id, brand }) => !items.P[id] && brand && !names.has(brand))
    // Fills only the places that the list left over: with 4 listed medicines 2 drugs follow, with
    // 6 none.
    return rank(free, typed, PH.itemSearchNames)
      .slice(0, MOST - listed.length)
      .map(({ item }) => item)
  }

  // The value of an option tells whoever handles the choice what was picked: a barcode for an own
  // item or a listed medicine, `drug:` and the id for a drug row. The closing hint needs all three
  // groups to be empty.
  return html`${stocked.map((row) =>
    option(items.P[row.id]?.bc ?? '', PH.title(row), row[TAV.lang], badge('موجود في أصنافك', 'Already in your items')),
  )}${listed.map(({ bc, brand, str, gen, co }) => {
    const details = [PH.T(gen), model.companies.coName(co)].filter(Boolean).join(' · ')
    const more = html`${model.newItems.takenBy(bc) && badge('في أصنافك', 'In your items')}<small>${ltr(bc)}</small>`
    return option(bc, html`<bdi>${brand} ${str}</bdi>`, details, more)
  })}${fromList.map((row) => option(`drug:${row.id}`, html`<bdi>${row.brand} ${row.str.en}</bdi>`, row[TAV.lang]))}${
    !stocked.length &&
    !listed.length &&
    !fromList.length &&
    html`<small>${TAV.t('غير موجود في قاعدة الأدوية — اضغط Enter لإدخاله', 'Not in the medicine database — press Enter to type it in')}</small>`
  }`
}

const badge = (ar: string, en: string) => html`<span class="badge">${TAV.t(ar, en)}</span>`

/**
 * An option's value is the company's id, or `new:` and the trimmed text for a company to be added.
 * That last one is offered only while filtering, and only when `companyNamed` finds no company for
 * the text.
 */
export function proposeCompanies({ companies, items }: Model, typed: string, chosen: string) {
  const { COMPANIES, findCompanies, companyNamed, coName, countryOf } = companies
  const text = typed.trim()
  // A field that still holds the chosen company's name is no search: the whole list shows, so that
  // another can be picked. Case makes no difference.
  const isFiltered = text !== '' && text.toLowerCase() !== coName(chosen).toLowerCase()
  const found = isFiltered ? findCompanies(text) : COMPANIES
  // Counted once for all companies, so that each option needs a lookup instead of a pass over the
  // stock. Deleted items and those without a company don't count.
  const counts = new Map<string, number>()
  for (const item of Object.values(items.P)) {
    if (item?.co && !item.deleted) counts.set(item.co, (counts.get(item.co) ?? 0) + 1)
  }
  // The place in the name pair of the language that the page is not in; the details show that name
  // beside the translated one.
  const other = TAV.lang === 'ar' ? 1 : 0
  return html`<small>${TAV.t('الشركات', 'Companies')} ${num(found.length)}${isFiltered && ` / ${num(COMPANIES.length)}`}</small>${found.map(
    (company) => {
      const count = counts.get(company.id)
      const details = [company.name[other], countryOf(company)].join(' · ')
      return option(
        company.id,
        PH.T(company.name),
        details,
        html`${count && html`<small>${PH.count(count, 'item')}</small>`}${company.id === chosen && ico('check')}`,
      )
    },
  )}${
    isFiltered &&
    !companyNamed(text) &&
    option(`new:${text}`, TAV.t(`إضافة «${text}» شركة جديدة`, `Add “${text}” as a new company`))
  }`
}
