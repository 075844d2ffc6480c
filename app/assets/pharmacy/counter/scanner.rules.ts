// Tells a barcode scanner from a person: it types many digits faster than anybody can, then Enter.
import { latinDigits } from '../../wording/numbers.rules.ts'

/** In milliseconds, between two digits. */
const FASTEST_TYPING = 40
/** The shortest barcodes on packs have eight digits. */
const SHORTEST = 8

export function createScanner() {
  let code = ''
  let last = Number.NEGATIVE_INFINITY

  return {
    /** Answers the barcode once it is complete. */
    read(key: string, time: number) {
      const isFast = time - last < FASTEST_TYPING
      last = time
      const digit = latinDigits(key)
      if (/^\d$/.test(digit)) code = isFast ? code + digit : digit
      else {
        const scanned = key === 'Enter' && isFast && code.length >= SHORTEST ? code : undefined
        code = ''
        return scanned
      }
    },
    /** The key just read may be the first of a barcode. */
    isFirst: () => code.length === 1,
  }
}
