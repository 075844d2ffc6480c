// Tells a barcode scanner from a person: it types many digits in one go, then Enter.
import { latinDigits } from '../../wording/numbers.rules.ts'

/** In milliseconds, between two keys. Cheap scanners need up to 90, and may rest in the middle of a code. */
const SLOWEST_SCANNER = 150
const LONGEST_REST = 400
const FASTEST_TYPING = 40
/** The shortest barcodes on packs have eight digits. */
const SHORTEST = 8
/** No amount has as many: rests don't make it a typed one, as long as the whole was fast. */
const LONG = 12
/** As many digits as packs have. With more, somebody has typed a number just before the scan. */
const ON_PACKS = [8, 12, 13]
const MOST_ON_PACKS = 13
/** Amounts are made of whole notes, which next to no barcode of eight digits is. */
const SMALLEST_NOTE = 250

export function createScanner() {
  let code = ''
  let first = 0
  let last = Number.NEGATIVE_INFINITY
  let slowest = 0
  /** How many digits came before the last rest, and the slowest key since. */
  let before = 0
  let slowestSince = 0
  let isAfterTyping = false
  /** The last key ended a barcode. */
  let hasEnded = false
  let isSecondEnd = false

  function isScanned(amongLongNumbers: boolean, amongAmounts: boolean) {
    if (code.length < SHORTEST) return false
    const isAmount = amongAmounts && code.length < LONG && Number(code) % SMALLEST_NOTE === 0
    if (amongLongNumbers || isAmount) return slowest <= FASTEST_TYPING
    return slowest <= SLOWEST_SCANNER || (code.length >= LONG && (last - first) / code.length <= SLOWEST_SCANNER)
  }

  function dropTyped() {
    isAfterTyping = before > 0 && code.length > MOST_ON_PACKS && ON_PACKS.includes(code.length - before)
    if (!isAfterTyping) return
    code = code.slice(before)
    slowest = slowestSince
  }

  return {
    /** Answers the barcode once it is complete. Where people type long numbers, only what nobody types as fast is one. */
    read(key: string, time: number, { amongLongNumbers = false, amongAmounts = false } = {}) {
      const gap = time - last
      last = time
      isSecondEnd = hasEnded && key === 'Enter' && gap >= 0 && gap <= SLOWEST_SCANNER
      hasEnded = false
      if (gap > LONGEST_REST) code = ''
      slowest = code ? Math.max(slowest, gap) : 0
      const isRest = !code || gap > SLOWEST_SCANNER
      slowestSince = isRest ? 0 : Math.max(slowestSince, gap)
      const digit = latinDigits(key)
      if (/^\d$/.test(digit)) {
        if (!code) first = time
        if (isRest) before = code.length
        code += digit
        return
      }
      dropTyped()
      const scanned = key === 'Enter' && isScanned(amongLongNumbers, amongAmounts) ? code : undefined
      code = ''
      hasEnded = !!scanned
      return scanned
    },
    /** The key just read is the second Enter with which some scanners end a barcode: nobody has pressed it. */
    isSecondEnd: () => isSecondEnd,
    /** The key just read may be the first of a barcode. */
    isFirst: () => code.length === 1,
    /** The same, where digits typed just before may still be counted to it. */
    isAfterRest: () => before > 0 && code.length === before + 1,
    /** The barcode just read began after a rest, behind digits that somebody had typed. */
    isAfterTyping: () => isAfterTyping,
  }
}
