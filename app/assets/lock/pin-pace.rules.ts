// Tells a typed PIN from a scanned barcode, whose digits run on.
import type { Timers } from '../cloud/pace.rules.ts'

/** In milliseconds: the next digit of a scanner comes sooner. */
export const PIN_PAUSE = 150
/** What follows a barcode sooner still belongs to it: cheap scanners rest in the middle. */
export const SCAN_REST = 400

/** Tests a PIN once its fourth digit is the last. */
export function createPinPace({ after }: Pick<Timers, 'after'>, test: () => void) {
  let cancel = () => {}
  let isScan = false
  return {
    /** How many digits stand there now. Answers whether they may be a PIN; those of a scan never are, up to its last. */
    mayBePin(digits: number) {
      cancel()
      if (digits > 4) isScan = true
      if (isScan) cancel = after(SCAN_REST, () => (isScan = false))
      else if (digits === 4) cancel = after(PIN_PAUSE, test)
      return !isScan
    },
  }
}
