// What the pharmacy sells: a drug row of the page's list and the stock record with the same id.

import type { DrugList } from '../../drugs/drug-list.rules.ts'
import type { DrugRow } from '../../drugs/row.rules.ts'
import { html, ltr, type Markup } from '../../markup.ts'
import { MONTHS } from '../../wording/dates.rules.ts'
import { half, type Language } from '../../wording/pair.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import { pharmacyRows } from './drug-rows.rules.ts'
import { createReceiving } from './receiving.rules.ts'
import { type Batch, isDeleted, type StockRecord } from './stock-record.rules.ts'

export type { DrugRow } from '../../drugs/row.rules.ts'
export type { Batch, BatchRecord, ReceivedStock, StockRecord } from './stock-record.rules.ts'

export interface ItemsSetting {
  /** The page's drug list, `TAVDB`. It gets the rows that only pharmacies sell. */
  db: DrugList
  clock: Pick<PharmacyClock, 'real' | 'date' | 'iso' | 'ms'>
  language: () => Language
  /** The sample pharmacy's stock, by drug id. With an account only its trade names are used. */
  sample?: Readonly<Record<string, StockRecord>>
  /** The tag of this page's run, which numbers made here begin with. */
  tag?: () => string | undefined
  /** Told of every batch that was added to an item or took in another cost, so that other devices hear of it. */
  batchChanged?: (id: string, batch: Batch) => void
}

export type Items = ReturnType<typeof createItems>

export function createItems({ db, clock, language, sample = {}, tag, batchChanged }: ItemsSetting) {
  // Ids arrive from other PCs: none may mean a member that every object has.
  const P: Partial<Record<string, StockRecord>> = Object.assign(Object.create(null), !clock.real && copyOf(sample))
  addRows(db, clock.real)
  const thisMonth = clock.iso.slice(0, 7)
  const batches = (id: string) => P[id]?.b ?? []

  /** By expiry month, of which thousands of batches share a few dozen. */
  const days = new Map<string, number>()

  /** Whole days from today to the last day of the expiry month. */
  function daysLeft(exp: string) {
    const known = days.get(exp)
    if (known !== undefined) return known
    const [year = 0, month = 0] = exp.split('-').map(Number)
    const left = Math.round((new Date(year, month, 0).getTime() - clock.date.getTime()) / DAY_MS)
    days.set(exp, left)
    return left
  }

  /** The batches that may be sold, in selling order. */
  function live(item: StockRecord | undefined) {
    return (item?.b ?? [])
      .filter((batch) => batch.q > 0 && !batch.hold && batch.exp >= thisMonth)
      .sort((a, b) => (a.exp < b.exp ? -1 : a.exp > b.exp ? 1 : 0))
  }

  /** What the counter may still take of each live batch: what was sold beyond the records comes off the first ones. */
  function available(item: StockRecord | undefined) {
    let missing = shortfall(item)
    return live(item).map((batch) => {
      const covered = Math.min(missing, batch.q)
      missing -= covered
      return { batch, units: batch.q - covered }
    })
  }

  /** Units that may be sold; below zero when more was sold than recorded. */
  const stock = (id: string) => unitsOf(P[id])

  function unitsOf(item: StockRecord | undefined) {
    let units = 0
    for (const { q, hold, exp } of item?.b ?? []) if (q < 0 || (!hold && exp >= thisMonth)) units += q
    return units
  }

  const packsOf = (item: StockRecord | undefined) => Math.trunc(unitsOf(item) / (item?.strips || 1)) || 0

  /** The name that the pharmacy gives the item. */
  function bname(row: DrugRow) {
    const item = P[row.id]
    return item?.nameOverride || (language() === 'ar' && item?.bar) || row.brand
  }

  /** Of one pack. A batch is worth what it cost itself, whatever the item costs today. */
  const batCost = (id: string, batch: Batch | undefined) => batch?.cost ?? P[id]?.cost ?? 0

  db.label = bname
  return {
    P,
    DB: db,
    /** The Arabic trade names of the sample pharmacy, by drug id: more names that a search may find. */
    ARN: Object.fromEntries(Object.entries(sample).map(([id, { bar }]) => [id, bar])),
    /** On sale, in the order of the drug list. */
    items: () =>
      db.drugs.filter(({ id }) => {
        const item = P[id]
        return item && !isDeleted(item)
      }),
    daysLeft,
    stock,
    packs: (id: string) => packsOf(P[id]),
    /** Fewer packs than the item should have. Asked of every item at each sale. */
    isLow(id: string) {
      const item = P[id]
      return packsOf(item) < (item?.min ?? 0)
    },
    sellable: (id: string) =>
      available(P[id])
        .filter(({ units }) => units > 0)
        .map(({ batch }) => batch),
    effQ(batch: Batch | undefined, item: StockRecord | undefined) {
      return available(item).find((one) => one.batch === batch)?.units ?? batch?.q ?? 0
    },
    batchFind: (id: string, no: unknown) => batches(id).find((batch) => batch.no === String(no ?? '')),
    batCost,
    /** The stock at cost, in whole dinars. */
    itemValue(id: string) {
      const units = batches(id).reduce((sum, batch) => sum + Math.max(0, batch.q) * batCost(id, batch), 0)
      return Math.round(units / (P[id]?.strips || 1))
    },
    /** What selling all that hasn't expired would bring beyond its cost, in whole dinars. */
    itemProfit(id: string) {
      const { price = 0, strips = 1 } = P[id] ?? {}
      const good = batches(id).filter(({ q, exp }) => q > 0 && exp >= thisMonth)
      return Math.round(good.reduce((sum, batch) => sum + batch.q * (price - batCost(id, batch)), 0) / (strips || 1))
    },
    ...createReceiving({ P, batCost, clock, tag, batchChanged }),

    bname,
    title(row: DrugRow): Markup {
      return html`${bname(row)} <span class="str">${row.str[language()]}</span>`
    },
    expTxt(exp: string, inLanguage: Language = language()) {
      const [year, month] = exp.split('-')
      return `${half(MONTHS[Number(month) - 1], inLanguage)} ${year}`
    },
    locTxt({ loc }: Pick<StockRecord, 'loc'>): Markup {
      const place = PLACES[loc as keyof typeof PLACES]
      return place ? html`${half(place, language())}` : ltr(loc)
    },
    /** In percent; not a finite number where the cost is 0. */
    margin: ({ price, cost }: Pick<StockRecord, 'price' | 'cost'>) => ((price - cost) / cost) * 100,
    itemForm(id: string) {
      const item = P[id]
      const word = db.drug(id)?.form.en
      return { form: item?.dform || dosageForm(word), route: item?.route, unit: item?.unit || word || undefined }
    },
    isCtl: (id: string) => !!P[id]?.ctl || (!clock.real && !!db.drug(id)?.controlled),
    isCold: (id: string) => !!P[id]?.cold || (!clock.real && !!db.drug(id)?.fridge),
  }
}

const DAY_MS = 86_400_000

const PLACES = { SAFE: ['الخزنة', 'Safe'], FRIDGE: ['ثلاجة 1', 'Fridge 1'] } as const

/** Units sold beyond what was recorded. */
function shortfall(item: StockRecord | undefined) {
  return (item?.b ?? []).reduce((sum, batch) => sum + Math.max(0, -batch.q), 0)
}

/** Two pharmacies of one test must not sell from the same batches. */
function copyOf(sample: Readonly<Record<string, StockRecord>>) {
  return Object.fromEntries(
    Object.entries(sample).map(([id, item]) => [id, { ...item, b: item.b.map((batch) => ({ ...batch })) }]),
  )
}

function addRows(db: DrugList, real: boolean) {
  db.drugs.push(...pharmacyRows().filter(({ id }) => !db.drug(id)))
  if (!real) return
  // Sample directions must not reach a real dose label.
  for (const row of db.drugs) {
    row.sig = { ar: '', en: '' }
    row.dur = { ar: '', en: '' }
  }
}

const PACK_WORDS = ['pack', 'strip', 'bottle', 'tube', 'drops', 'inhaler', 'box', 'piece', 'sachet']

/** The dosage form that the word of a drug row tells; a word for a pack tells none. */
function dosageForm(written: string | undefined) {
  const word = written?.trim().toLowerCase()
  if (!word || PACK_WORDS.includes(word)) return
  if (word === 'ampoule' || word === 'syringe') return 'injection'
  return word === 'cream' || word === 'suppository' ? word : written
}
