// Which invoices of other PCs are taken: none that was changed after it was posted, and none with an approval or a
// discount that its writer had no right to give.
import type { Writer } from '../../cloud/live/unit.rules.ts'
import { MAXD } from '../core/constants.rules.ts'
import type { Writers } from '../identity/writers.rules.ts'
import type { Invoice, SoldRecord } from './invoice.rules.ts'

/** Dinars that a discount may be above the limit, since totals are rounded. */
const ROUNDING = 250

/** True, or why the invoice is refused. */
export function checkInvoice(
  invoice: Invoice,
  current: Invoice | null,
  writer: Writer,
  { real, isMgr, isMgrUid, mayName }: Pick<Writers, 'isMgr' | 'isMgrUid' | 'mayName'> & { real: boolean },
): true | string {
  const { sold } = invoice
  if (current?.sold && isChanged(current, invoice)) return 'a posted invoice does not change'
  if (!sold) return true
  const isAbove = isAboveLimit(sold)

  if (real && writer) {
    const isManager = isMgrUid(writer)
    if (sold.who && !mayName(writer, sold.who)) return 'the sale names a cashier who did not write it'
    if ((sold.discBy || sold.limBy) && !isManager && (sold.apprV !== 1 || writer === '?')) {
      return 'an approval without a manager'
    }
    if (isAbove && !isManager && !(sold.discBy && sold.apprV === 1)) {
      return 'a discount above the limit by an account that is not a manager'
    }
  }
  if (real) {
    if (sold.discBy && !isMgr(sold.discBy)) return 'discount approved by someone who is not a manager'
    if (sold.limBy && !isMgr(sold.limBy)) return 'credit approved by someone who is not a manager'
    if (isAbove && !sold.discBy && !isMgr(sold.who)) return 'a discount above the limit without a manager'
  }
  return addsUp(invoice, sold) || 'the lines do not add up to the total'
}

/** Whether only a manager may have given the discount. */
export const isAboveLimit = ({ sub, disc }: Pick<SoldRecord, 'sub' | 'disc'>) =>
  sub > 0 && disc > Math.round((sub * MAXD) / 100) + ROUNDING

function isChanged(posted: Invoice, { total, pay, sold }: Invoice) {
  return total !== posted.total || pay !== posted.pay || sold?.lines.length !== posted.sold?.lines.length
}

function addsUp({ total }: Invoice, sold: SoldRecord) {
  const revenue = [...sold.lines, ...(sold.other ?? [])].reduce((sum, { rev }) => sum + rev, 0)
  return sold.total === total && Math.abs(revenue - total) <= 1
}
