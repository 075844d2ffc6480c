// A medicine that the pages work from, whatever its source.

export interface Words {
  ar: string
  en: string
}

export interface DrugRow {
  /** Unique in the list. */
  id: string
  /** The generic name; a combination joins its ingredients with "/". */
  ar: string
  en: string
  brand: string
  price: number
  stock: number
  /** Sold on prescription only. */
  rx: boolean
  str: Words
  form: Words
  cls: Words
  /** How it is taken, and for how long, unless the prescriber says otherwise. */
  sig: Words
  dur: Words
  /** It has interaction data. */
  ix?: boolean
  /** An allergen key. */
  allergen?: string
  controlled?: boolean
  /** Kept cold. */
  fridge?: boolean
}

/** A row with interaction data. Prices and stock are kept elsewhere. */
export const sampleRow = (row: Omit<DrugRow, 'price' | 'stock' | 'ix'>): DrugRow => ({
  ...row,
  price: 0,
  stock: 0,
  ix: true,
})

export const mg = (amount: number): Words => ({ ar: `${amount} ملغ`, en: `${amount} mg` })

export const days = (number: 5 | 7 | 14 | 30): Words => ({
  ar: `${number} ${number < 11 ? 'أيام' : 'يوماً'}`,
  en: `${number} days`,
})
