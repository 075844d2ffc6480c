// The cash book, for every screen that moves money.
import { offer } from '../../shell/offer.ts'
import type { Model } from '../core/model.ts'
import type { PharmacyBook } from './pharmacy-book.rules.ts'

declare module '../../shell/ph.ts' {
  interface PageShell extends PharmacyBook {}
}

export const install = ({ money }: Model) => offer(money)
