// What the counter asks somebody's consent for. Each answers the approver, or null; the sale keeps the consent.
import type { Pair } from '../../wording/pair.rules.ts'
import type { AskPin } from './pin-request.rules.ts'
import type { ActLog, StaffPins, Toast } from './pins.rules.ts'

interface ApprovalOptions {
  pins: Pick<StaffPins, 'apprName' | 'apprAny'>
  askPin: (ask: AskPin) => Promise<string | null>
  /** The name of who is signed in. */
  meName: () => Pair
  /** An amount with its digits grouped. */
  num: (amount: number) => string
  actLog: ActLog
  toast: Toast
}

export interface Consent {
  by: string
  /** It was not established which manager approved. */
  any: boolean
}

const COUNTER: Pair = ['نقطة البيع', 'POS']

export function createApprovals({ pins, askPin, meName, num, actLog, toast }: ApprovalOptions) {
  return {
    /** A purchase that comes off an employee's pay: only that employee can agree. */
    employeePurchase({ id, name, month }: { id: string; name: Pair; month: Pair }, total: number) {
      const tag: Pair = ['يوافق على الخصم من راتبه', 'Agrees to the deduction from pay']
      return askPin({
        list: [{ id, tag }],
        title: ['على حساب موظف', 'On employee account'],
        note: [
          `${name[0]}: ${num(total)} د.ع تُخصم من راتب ${month[0]}.`,
          `${name[1]}: IQD ${num(total)} comes off the ${month[1]} payroll.`,
        ],
      })
    },

    /** A credit sale over the limit of a customer, an organisation or an employee. */
    creditOverLimit([ar, en]: Pair, isCurrent: () => boolean) {
      const note: Pair = [
        `بيع آجل يتجاوز حد ${ar}. يوافق مدير برمزه وتُسجَّل الموافقة باسمه.`,
        `A credit sale over the limit of ${en}. A manager approves with their own PIN; the approval is logged under their name.`,
      ]
      return askManager(
        note,
        isCurrent,
        ['وافق على بيع آجل فوق الحد', 'Approved a credit sale over the limit'],
        [ar, en],
      )
    },

    discountOverCap(wanted: number, cap: number, isCurrent: () => boolean) {
      const [ar, en] = meName()
      const [amount, limit] = [num(wanted), num(cap)]
      const note: Pair = [
        `خصم ${amount} د.ع فوق حد الدور (${limit}). يوافق مدير برمزه.`,
        `A discount of IQD ${amount}, above the role’s limit (${limit}). A manager approves with their own PIN.`,
      ]
      return askManager(
        note,
        isCurrent,
        ['وافق على خصم فوق الحد', 'Approved a discount above the limit'],
        [`${amount} د.ع (الحد ${limit}) · طلبه ${ar}`, `IQD ${amount} (limit ${limit}) · asked by ${en}`],
      )
    },
  }

  /** Nothing is recorded when another sale became the current one meanwhile. */
  async function askManager(note: Pair, isCurrent: () => boolean, what: Pair, detail: Pair): Promise<Consent | null> {
    const by = await askPin({ need: 'manager', note })
    if (!by || !isCurrent()) return null
    const name = pins.apprName(by)
    actLog(what, detail, COUNTER, name)
    toast([`سُجّلت موافقة ${name[0]}`, `Approval recorded: ${name[1]}`])
    return { by, any: pins.apprAny(by) }
  }
}
