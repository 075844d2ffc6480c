// Tells a barcode scanner from a person: it types many digits in one go, then Enter.
import { latinDigits } from '../../wording/numbers.rules.ts'

/** In milliseconds, between two keys. Cheap scanners need up to 90. */
const SLOWEST_SCANNER = 150
const FASTEST_TYPING = 40
/** The shortest barcodes on packs have eight digits. */
const SHORTEST = 8

export function createScanner() {
  let code = ''
  let last = Number.NEGATIVE_INFINITY

  return {
    /** Answers the barcode once it is complete. Where people type long numbers, only what nobody types as fast is one. */
    read(key: string, time: number, { amongLongNumbers = false } = {}) {
      const isFast = time - last <= (amongLongNumbers ? FASTEST_TYPING : SLOWEST_SCANNER)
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
