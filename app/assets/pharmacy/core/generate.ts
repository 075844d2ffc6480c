// Makes pharmacies of any size with as many invoices as wanted, for benchmarks and trials. The same seed always makes
// the same pharmacy.
import type { DrugRow, Words } from '../../drugs/row.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { Invoice, SoldLine } from '../counter/invoice.rules.ts'
import { type Customer, WALK_IN } from '../customers/customers.rules.ts'
import { inStoreBarcode } from '../stock/barcode.ts'
import type { Batch, StockRecord } from '../stock/stock-record.rules.ts'
import { type CategoryKey, r250 } from './constants.rules.ts'

/**
 * `stock` is keyed by the ids of `drugs`. The keys of `customers` serve as `pid` on invoices.
 */
export interface GeneratedPharmacy {
  drugs: DrugRow[]
  stock: Record<string, StockRecord>
  customers: Record<string, Customer>
}

/**
 * All draws come from one dice in a fixed order, so one draw more or less changes whatever is
 * drawn after it. There is one customer for every five items, rounded up: 15,000 items bring 3,000
 * customers.
 */
export function generatePharmacy(size: number, seed = 1): GeneratedPharmacy {
  const dice = createDice(seed)
  const drugs: DrugRow[] = []
  const stock: Record<string, StockRecord> = {}
  for (let number = 1; number <= size; number++) {
    const id = `item${number}`
    const [en, ar, category, ...strengths] = dice.pick(SUBSTANCES)
    const [formAr, formEn, units] = dice.pick(FORMS)
    const brand = makeName(dice)
    const strength = dice.pick(strengths)
    // The row's own price and stock stay 0; the drawn price and the batches go into the stock
    // record under the same id.
    drugs.push({
      id,
      ar,
      en,
      brand: brand[1],
      price: 0,
      stock: 0,
      rx: dice.chance(0.5),
      str: { ar: `${strength} ملغ`, en: `${strength} mg` },
      form: { ar: formAr, en: formEn },
      cls: NO_WORDS,
      sig: NO_WORDS,
      dur: NO_WORDS,
    })
    stock[id] = makeStock(dice, number, brand[0], category, units)
  }
  return { drugs, stock, customers: makeCustomers(dice, Math.ceil(size / 5)) }
}

/** The invoices of the days before a day, newest day first. One day at a time, since a year of them fills memory. */
export function* generateDays(
  { drugs, stock, customers }: GeneratedPharmacy,
  { before, days = 365, perDay = 80, seed = 1 }: { before: Date; days?: number; perDay?: number; seed?: number },
): Generator<{ iso: string; invoices: Invoice[] }> {
  // A fresh dice, so the invoices don't depend on how many draws the pharmacy took. There must be
  // at least one item, since a line reads the id of a picked drug.
  const dice = createDice(seed)
  const pids = Object.keys(customers)
  for (let back = 1; back <= days; back++) {
    // Local year, month and day are put into a UTC date, so `toISOString` can't slip to a
    // neighbouring day in any time zone. Day 0 or below rolls back into the month before.
    const date = new Date(Date.UTC(before.getFullYear(), before.getMonth(), before.getDate() - back))
    const iso = date.toISOString().slice(0, 10)
    const invoices = Array.from({ length: perDay }, (_, place) => {
      // Counts down, so the latest invoice of the day comes first.
      const number = perDay - place
      // Spreads the day over 15 hours from 08:00. With 80 invoices, number 1 falls at 08:11 and
      // number 80 at 22:48.
      const minute = 8 * 60 + Math.floor((number / (perDay + 1)) * 15 * 60)
      // On the 9th, 80 a day give the serials 0641 to 0720, so days of one month don't overlap.
      return makeInvoice(dice, {
        // Numbers start again each month.
        no: `INV-${iso.slice(2, 4)}${iso.slice(5, 7)}-${String((date.getUTCDate() - 1) * perDay + number).padStart(4, '0')}`,
        iso,
        time: `${two(Math.floor(minute / 60))}:${two(minute % 60)}`,
        pid: dice.chance(0.3) ? dice.pick(pids) : WALK_IN,
        lines: Array.from({ length: dice.whole(1, 5) }, () => makeLine(dice, dice.pick(drugs).id, stock)),
      })
    })
    yield { iso, invoices }
  }
}

type Dice = ReturnType<typeof createDice>

/**
 * A linear congruential generator with 32 bits of state. `Math.imul` keeps the low 32 bits of the
 * product and `>>> 0` makes the sum unsigned, so `next` is at least 0 and below 1. Seed 1 first
 * gives about 0.236, which picks index 5 of 23 substances.
 */
function createDice(seed: number) {
  let state = seed
  function next() {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0
    return state / 2 ** 32
  }
  return {
    next,
    chance: (share: number) => next() < share,
    // Both ends are included: `whole(1, 5)` adds 0 to 4 to 1.
    whole: (from: number, to: number) => from + Math.floor(next() * (to - from + 1)),
    // An empty list gives undefined in spite of the cast.
    pick: <T>(list: readonly T[]) => list[Math.floor(next() * list.length)] as T,
  }
}

function makeStock(dice: Dice, number: number, bar: string, cat: CategoryKey, strips: number): StockRecord {
  // The cube makes cheap items frequent: a draw of 0.5 adds 7,500 to the base of 1,000. Prices run
  // from 1,000 to 61,000 in steps of 250, and the cost below is 65 to 90 percent of them.
  const price = r250(1_000 + dice.next() ** 3 * 60_000)
  // The fields draw in the order in which they stand, so reordering them changes the pharmacy that
  // a seed gives.
  return {
    bar,
    price,
    cost: Math.round(price * (0.65 + dice.next() * 0.25)),
    strips,
    min: dice.whole(2, 20),
    loc: `${dice.pick([...'ABCDEFGHJK'])}-${two(dice.whole(1, 40))}`,
    cat,
    quick: 0,
    rate: dice.whole(0, 30) / 10,
    sup: dice.whole(0, 2),
    onOrder: dice.chance(0.05) ? dice.whole(5, 40) : 0,
    bc: inStoreBarcode(100_000 + number),
    b: Array.from({ length: dice.whole(1, 3) }, (_, place) => makeBatch(dice, place, strips)),
  }
}

/** Some have expired by the sample day. */
function makeBatch(dice: Dice, place: number, strips: number): Batch {
  // 0 becomes 2026-09 and 35 becomes 2029-08. The batch number ends in the batch's place, which
  // keeps the batches of one item apart.
  const month = dice.whole(0, 35)
  return {
    no: `${dice.pick([...'ABCDEFGHJK'])}${dice.whole(1000, 9999)}${place}`,
    exp: `${2026 + Math.floor((month + 8) / 12)}-${two(((month + 8) % 12) + 1)}`,
    q: dice.whole(0, 60) * strips,
  }
}

function makeCustomers(dice: Dice, count: number) {
  const customers: Record<string, Customer> = {}
  for (let number = 1; number <= count; number++) {
    const [first, firstEn] = dice.pick(FIRST_NAMES)
    const [last, lastEn] = makeName(dice)
    // One customer in ten or so owes 250 to 150,000. `old` is drawn only with a debt and is 0
    // otherwise.
    const debt = dice.chance(0.1) ? dice.whole(1, 600) * 250 : 0
    customers[`person${number}`] = {
      ar: `${first} ${last}`,
      en: `${firstEn} ${lastEn}`,
      file: `P-${20_000 + number}`,
      phone: `0770 ${dice.whole(100, 999)} ${dice.whole(1000, 9999)}`,
      age: dice.whole(1, 90),
      meds: [],
      allergies: dice.chance(0.05) ? ['penicillin'] : [],
      points: dice.whole(0, 3000),
      debt,
      old: debt && dice.whole(1, 120),
    }
  }
  return customers
}

/**
 * An id without a stock record yields a line at price and cost 0 instead of failing.
 */
function makeLine(dice: Dice, id: string, stock: Record<string, StockRecord>): SoldLine {
  const { price = 0, cost = 0 } = stock[id] ?? {}
  const packs = dice.whole(1, 2)
  return { id, u: packs, rev: price * packs, cost: cost * packs, q: packs, unit: 'pack', g: price * packs }
}

function makeInvoice(
  dice: Dice,
  { no, iso, time, pid, lines }: { no: string; iso: string; time: string; pid: string; lines: SoldLine[] },
): Invoice {
  const total = lines.reduce((sum, { rev }) => sum + rev, 0)
  // About 65 percent pay cash. Of the rest, three in ten known customers buy on credit; a walk-in
  // never does and takes no second draw. Credit sales leave the customers' drawn debts as they
  // are.
  const pay = dice.chance(0.65) ? 'cash' : pid !== WALK_IN && dice.chance(0.3) ? 'credit' : 'card'
  const sale = { no, pid, pay, total, d: iso, dev: 'D1', who: 'fenra', note: '', tier: 'r' } as const
  // Repeats the shared fields of the sale next to its lines. With no discount, `sub` equals
  // `total`.
  const sold = { ...sale, t: time, si: 0, lines, other: [], sub: total, disc: 0, cashIn: pay === 'cash' ? total : 0 }
  return { ...sale, time, items: lines.length, sold }
}

/** A name that nobody has, in both scripts. */
function makeName(dice: Dice): Pair {
  // Syllables may repeat, and 16 of them in three places make 4,096 names, so large pharmacies
  // contain namesakes that only their ids tell apart.
  const parts = Array.from({ length: 3 }, () => dice.pick(SYLLABLES))
  const en = parts.map(([, latin]) => latin).join('')
  return [parts.map(([arabic]) => arabic).join(''), en.charAt(0).toUpperCase() + en.slice(1)]
}

const two = (number: number) => String(number).padStart(2, '0')

/**
 * One object shared by all rows: changing it through one row would change every other.
 */
const NO_WORDS: Words = { ar: '', en: '' }

const SYLLABLES: readonly Pair[] = [
  ['بار', 'bar'],
  ['دو', 'do'],
  ['زيل', 'zil'],
  ['فين', 'vin'],
  ['كور', 'kor'],
  ['لا', 'la'],
  ['مير', 'mir'],
  ['نو', 'no'],
  ['را', 'ra'],
  ['سيم', 'sim'],
  ['تال', 'tal'],
  ['يون', 'yon'],
  ['هيل', 'hil'],
  ['غار', 'gar'],
  ['شان', 'shan'],
  ['وي', 'wi'],
]

const FIRST_NAMES: readonly Pair[] = [
  ['علي', 'Ali'],
  ['زينب', 'Zainab'],
  ['حسن', 'Hassan'],
  ['نور', 'Noor'],
  ['مصطفى', 'Mustafa'],
  ['فاطمة', 'Fatima'],
  ['أحمد', 'Ahmed'],
  ['مريم', 'Maryam'],
]

/**
 * The units become the item's `strips`, and batch quantities are multiples of them. Tablets stand
 * twice, once for each size.
 */
const FORMS: readonly [ar: string, en: string, units: number][] = [
  ['أقراص', 'Tablets', 3],
  ['أقراص', 'Tablets', 2],
  ['كبسول', 'Capsules', 2],
  ['شراب', 'Syrup', 1],
  ['كريم', 'Cream', 1],
  ['فيال', 'Vial', 1],
]

/**
 * Each entry needs at least one strength, or the pick finds none. Adding an entry changes what a
 * given seed produces.
 */
const SUBSTANCES: readonly [en: string, ar: string, category: CategoryKey, ...strengths: number[]][] = [
  ['Amlodipine', 'أملوديبين', 'cardio', 5, 10],
  ['Atorvastatin', 'أتورفاستاتين', 'cardio', 10, 20, 40],
  ['Bisoprolol', 'بيسوبرولول', 'cardio', 2.5, 5, 10],
  ['Losartan', 'لوسارتان', 'cardio', 50, 100],
  ['Furosemide', 'فوروسيميد', 'cardio', 20, 40],
  ['Azithromycin', 'أزيثروميسين', 'abx', 250, 500],
  ['Cefixime', 'سيفيكسيم', 'abx', 200, 400],
  ['Doxycycline', 'دوكسيسيكلين', 'abx', 100],
  ['Metronidazole', 'ميترونيدازول', 'abx', 250, 500],
  ['Diclofenac', 'ديكلوفيناك', 'pain', 50, 75, 100],
  ['Naproxen', 'نابروكسين', 'pain', 250, 500],
  ['Ketoprofen', 'كيتوبروفين', 'pain', 50, 100],
  ['Gliclazide', 'غليكلازيد', 'diab', 30, 60, 80],
  ['Sitagliptin', 'سيتاغليبتين', 'diab', 50, 100],
  ['Glimepiride', 'غليميبيريد', 'diab', 1, 2, 4],
  ['Esomeprazole', 'إيزوميبرازول', 'gi', 20, 40],
  ['Domperidone', 'دومبيريدون', 'gi', 10],
  ['Loperamide', 'لوبيراميد', 'gi', 2],
  ['Montelukast', 'مونتيلوكاست', 'resp', 4, 5, 10],
  ['Loratadine', 'لوراتادين', 'resp', 10],
  ['Ascorbic acid', 'حمض الأسكوربيك', 'supp', 500, 1000],
  ['Folic acid', 'حمض الفوليك', 'supp', 1, 5],
  ['Zinc sulfate', 'كبريتات الزنك', 'supp', 20, 50],
]
