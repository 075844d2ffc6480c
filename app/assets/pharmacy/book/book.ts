// The cash book, for every screen that moves money.
import { offer } from '../../shell/offer.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import type { Contributions } from './contributions.rules.ts'
import { saleGaps } from './gaps.rules.ts'
import type { PharmacyBook } from './pharmacy-book.rules.ts'

declare module '../../shell/ph.ts' {
  interface PageShell extends PharmacyBook {
    CONTRIB: Contributions['CONTRIB']
  }
}

/**
 * The function pushed here reads tills, invoices and device anew on each call, so gaps follow the
 * state of that moment and not that of the start. The device is the window's tag without its last
 * three characters.
 */
export function install({ money, contributions, clock, markers, days, tills, who }: Model) {
  offer(money)
  offer({ CONTRIB: contributions.CONTRIB })
  PH.bookGaps.push(() =>
    saleGaps({
      ...{ clock, markers, book: money.book, invoices: days.lists().flat(), till: tills.MYTILL },
      device: PH.liveTag?.slice(0, -3) ?? '',
      isOpen: (till) => tills.objOf(till).open,
      sellerOf: ({ who: seller }) => who.whoName(seller),
    }),
  )
}
