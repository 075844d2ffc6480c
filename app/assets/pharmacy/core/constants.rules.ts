// Words and figures that every pharmacy screen shares.
import type { Pair } from '../../wording/pair.rules.ts'

/** Item categories, in the order in which screens list them. */
export const CATS = {
  pain: ['مسكنات', 'Analgesics'],
  abx: ['مضادات حيوية', 'Antibiotics'],
  cardio: ['قلب وضغط', 'Heart & BP'],
  diab: ['سكري', 'Diabetes'],
  gi: ['هضمي', 'Digestive'],
  resp: ['تنفسي وحساسية', 'Respiratory & allergy'],
  supp: ['مكمّلات', 'Supplements'],
} satisfies Record<string, Pair>

export type CategoryKey = keyof typeof CATS

/** Each with the badge colour of its kind. */
export const PAY = {
  cash: ['نقدي', 'Cash', 'ok'],
  card: ['بطاقة', 'Card', 'info'],
  mixed: ['مختلط', 'Mixed', 'violet'],
  credit: ['آجل', 'Credit', 'warn'],
} satisfies Record<string, readonly [ar: string, en: string, tone: string]>

export type PaymentKind = keyof typeof PAY

/** Banknotes, in dinars. */
export const NOTES = [250, 500, 1_000, 5_000, 10_000, 25_000, 50_000]

/** The most percent of discount that staff below a manager's rank may give. */
export const MAXD = 15

/** An item with a lower margin in percent counts as low-margin. */
export const MINM = 10

/** To the nearest 250 dinars, the smallest note; a half step goes up. */
export const r250 = (amount: number) => Math.round(amount / 250) * 250

export const up250 = (amount: number) => Math.ceil(amount / 250) * 250
