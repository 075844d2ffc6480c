// The dosage forms, pack units and marks that an item may carry.
import { html, type Markup } from '../../markup.ts'
import { half, type Language, type Pair } from '../../wording/pair.rules.ts'
import type { Items } from './items.rules.ts'
import type { StockRecord } from './stock-record.rules.ts'

export interface DosageForm {
  form: string
  /** How it is taken. */
  route?: string
}

/** As an item stores them, with their route and what the page calls them. */
export const DFORMS: readonly (readonly [form: string, route: string, ar: string, en: string])[] = [
  ['Tablet', 'Oral', 'أقراص', 'Tablets'],
  ['Capsule', 'Oral', 'كبسول', 'Capsules'],
  ['Syrup', 'Oral', 'شراب', 'Syrup'],
  ['Oral suspension', 'Oral', 'معلّق فموي', 'Oral suspension'],
  ['Oral drops', 'Oral', 'قطرات فموية', 'Oral drops'],
  ['Oral granules', 'Oral', 'حبيبات أو ظروف فموية', 'Oral granules / sachets'],
  ['Solution for injection', 'Injection', 'حقن', 'Injection'],
  ['Inhalation', 'Inhalation', 'بخّاخ أو استنشاق', 'Inhalation'],
  ['Eye drops', 'Ophthalmic', 'قطرة عين', 'Eye drops'],
  ['Eye ointment', 'Ophthalmic', 'مرهم عين', 'Eye ointment'],
  ['Ear drops', 'Otic', 'قطرة أذن', 'Ear drops'],
  ['Nasal spray', 'Nasal', 'بخّاخ أو قطرة أنف', 'Nasal spray / drops'],
  ['Topical cream', 'Topical', 'كريم جلدي', 'Cream (skin)'],
  ['Topical ointment', 'Topical', 'مرهم جلدي', 'Ointment (skin)'],
  ['Topical gel', 'Topical', 'جل جلدي', 'Gel (skin)'],
  ['Topical lotion', 'Topical', 'لوشن جلدي', 'Lotion (skin)'],
  ['Shampoo', 'Topical', 'شامبو', 'Shampoo'],
  ['Transdermal patch', 'Transdermal', 'لصقة جلدية', 'Skin patch'],
  ['Suppository', 'Rectal', 'تحاميل شرجية', 'Suppositories'],
  ['Enema', 'Rectal', 'حقنة شرجية', 'Enema'],
  ['Vaginal', 'Vaginal', 'مهبلي', 'Vaginal'],
  ['Mouthwash', 'Mouth', 'غسول أو جل فم', 'Mouthwash / mouth gel'],
]

/** What a pack is, by number. */
export const UNITS: readonly Pair[] = [
  ['علبة', 'Pack'],
  ['شريط', 'Strip'],
  ['زجاجة', 'Bottle'],
  ['أنبوب', 'Tube'],
  ['أمبولة', 'Ampoule'],
  ['حقنة', 'Syringe'],
  ['بخّاخ', 'Inhaler'],
  ['قطرات', 'Drops'],
  ['كريم', 'Cream'],
  ['لبوس', 'Suppository'],
]
const [PACK = ['', '']] = UNITS

export const unitOf = (number: number): Pair => UNITS[number] ?? PACK

/** In this order: "Eye drops" are drops, a "Solution for injection" comes in ampoules. */
const UNIT_WORDS: readonly (readonly [words: RegExp, unit: number])[] = [
  [/drop/i, 7],
  [/ampoule|ampul|vial|injection/i, 4],
  [/syringe|\bpens?\b/i, 5],
  [/inhal|spray|aerosol/i, 6],
  [/suppos/i, 9],
  [/cream|ointment|\bgel\b/i, 8],
  [/tube/i, 3],
  [/syrup|suspension|solution|bottle|liquid|elixir/i, 2],
]

/** The number of the unit that the words for a dosage form tell. */
export const unitFor = (words = '') => UNIT_WORDS.find(([pattern]) => pattern.test(words))?.[1] ?? 0

const LONGEST = 120

/** A typed text without what would break markup. */
export const plainText = (text: unknown, longest = LONGEST) =>
  String(text ?? '')
    .replace(/[<>&"']/g, '')
    .trim()
    .slice(0, longest)
    .trim()

/** What a choice of dosage forms names; nothing for "Not set". */
export function formVal(option: string): DosageForm | undefined {
  const [form, route] = option.split('|')
  return form ? { form, ...(route && { route }) } : undefined
}

export const formOption = ({ form, route = '' }: DosageForm) => `${form}|${route}`

const sameForm = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()

/** The entries of a choice of dosage forms. One that the list lacks is offered as it is written. */
export function formChoices({ form = '', route }: Partial<DosageForm> = {}): [value: string, text: Pair][] {
  const isListed = DFORMS.some(([known]) => sameForm(known, form))
  const own = [form, route].filter(Boolean).join(' · ')
  return [
    ['', ['غير محدّد', 'Not set']],
    ...(form && !isListed ? [[formOption({ form, route }), [own, own]] satisfies [string, Pair]] : []),
    ...DFORMS.map(([form, route, ar, en]): [string, Pair] => [formOption({ form, route }), [ar, en]]),
  ]
}

/** The entry that such a choice has for a form. */
export function chosenForm({ form = '', route }: Partial<DosageForm> = {}) {
  const [known, itsRoute] = DFORMS.find(([known]) => sameForm(known, form)) ?? [form, route]
  return form && formOption({ form: known, route: itsRoute })
}

export function itemMarks({ P, DB, isCtl, isCold }: Items, clock: { real: boolean }, language: () => Language) {
  return {
    formOpts(form?: string, route?: string): Markup {
      const chosen = chosenForm({ form, route })
      return html`${formChoices({ form, route }).map(
        ([value, text]) =>
          html`<option value="${value}" ${value === chosen && 'selected'}>${half(text, language())}</option>`,
      )}`
    },
    formVal,
    setItemForm(id: string, chosen?: DosageForm) {
      const item = P[id]
      if (item) setForm(item, chosen)
    },
    setItemFlags(id: string, controlled: boolean, cold: boolean) {
      const item = P[id]
      const row = DB.drug(id)
      if (!item) return
      setFlag(item, 'ctl', controlled, row?.controlled)
      setFlag(item, 'cold', cold, row?.fridge)
      if (!clock.real && row) Object.assign(row, { controlled, fridge: cold })
    },
    itemFlag: (id: string, flag: 'ctl' | 'cold') => (flag === 'ctl' ? isCtl(id) : isCold(id)),
  }
}

export function setForm(item: StockRecord, { form, route }: Partial<DosageForm> = {}) {
  delete item.dform
  delete item.route
  const [dform, by] = [plainText(form), plainText(route)]
  if (!dform) return
  item.dform = dform
  if (by) item.route = by
}

/** "Off" is only written where the item would count as on. */
export function setFlag(item: StockRecord, flag: 'ctl' | 'cold', isOn: boolean, isOnRow = false) {
  if (isOn) item[flag] = 1
  else if (item[flag] || isOnRow) item[flag] = 0
}
