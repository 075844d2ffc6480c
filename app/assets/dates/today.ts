import type {} from '../cloud/boot.ts'
import type {} from '../cloud/release.ts'
import { SAMPLE_DAY, startOfDay } from '../wording/dates.rules.ts'

/** The day that the page lives in. A page shell that knows it says so. */
export function today() {
  const { today } = (globalThis.PH ?? {}) as { today?(): Date }
  return startOfDay(today?.() ?? (globalThis.TAVACCOUNT ? new Date(TAVTIME.now()) : SAMPLE_DAY))
}
