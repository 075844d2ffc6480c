// Sales whose entries the cash book misses, as when their PC failed to post them.
import type { Invoice } from '../counter/invoice.rules.ts'
import type { ShiftMarker } from '../tills/till-state.rules.ts'
import { SHARED_TILL } from '../tills/tills.rules.ts'
import { drawerOf } from './accounts.rules.ts'
import { inOrder } from './balances.rules.ts'
import { type BookEntry, isFixed, momentOf } from './entry.rules.ts'
import { type SaleRow, saleRows } from './sale-rows.rules.ts'

/** What the book lacks of each sale. A number that two sales share says nothing until they are renumbered. */
export function missRows(
  invoices: readonly Invoice[],
  entries: readonly BookEntry[],
  isSkipped: (invoice: Invoice) => boolean = () => false,
): { v: Invoice; row: SaleRow }[] {
  const posted = new Map<string, number>()
  for (const { from, ref, kind, amt } of entries) {
    if (from === 'cust' && ref) posted.set(`${kind} ${ref}`, (posted.get(`${kind} ${ref}`) ?? 0) + amt)
  }
  const carriers = new Map<string, number>()
  for (const { no, sold } of invoices) if (sold) carriers.set(no, (carriers.get(no) ?? 0) + 1)
  return invoices
    .filter((invoice) => invoice.sold && carriers.get(invoice.no) === 1 && !isSkipped(invoice))
    .flatMap((v) =>
      expectedRows(v)
        .map((row) => ({ v, row: { ...row, amt: row.amt - (posted.get(`${row.kind} ${row.ref}`) ?? 0) } }))
        .filter(({ row }) => row.amt > 0),
    )
}

function expectedRows({ no, pay, total, sold, emp, dev }: Invoice) {
  const money = { no, pay, total, cashIn: sold?.cashIn ?? 0, emp: sold?.emp ?? emp, org: sold?.org }
  return saleRows(money, drawerOf(dev ?? sold?.dev ?? SHARED_TILL))
}

/** Who made up for the missing cash of an earlier shift: it goes back there. */
export function missWhere(
  sale: { d: string; t?: string | null },
  drawer: string,
  marker: ShiftMarker | null | undefined,
  entries: readonly BookEntry[],
): 'owner' | 'safe' | undefined {
  const moment = momentOf(sale)
  if (!marker || moment >= momentOf(marker)) return
  const evened = entries.filter(
    (entry) =>
      (entry.from === drawer || entry.to === drawer) &&
      !entry.zc &&
      !isFixed(entry.id) &&
      ['contrib', 'xfer', 'deposit'].includes(entry.kind) &&
      momentOf(entry) >= moment,
  )
  return inOrder(evened)[0]?.kind === 'contrib' ? 'owner' : 'safe'
}
