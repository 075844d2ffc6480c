// The days as reports ask for them.
import { offer } from '../../shell/offer.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import type { DayRecords } from './day-records.rules.ts'
import type { createPeriods } from './periods.rules.ts'

declare module '../../shell/ph.ts' {
  interface PageShell extends ReturnType<typeof createPeriods> {
    /** The sample pharmacy has no day records yet. */
    L?: DayRecords
  }
}

export function install({ records, periods }: Model) {
  offer(periods)
  if (records) offer({ L: records })
}
