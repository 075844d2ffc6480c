// Cash between this PC's drawer and the branch's safe: one movement and its entry in the cash book, or neither.
import type { Answer } from '../../forms/answer.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { safeOf } from '../book/accounts.rules.ts'
import type { Book } from '../book/book.rules.ts'
import type { NewTillMove } from '../book/till-move.rules.ts'

export interface CashMove {
  /**
   * Seen from the drawer: 'in' takes cash out of the safe, 'out' puts it there.
   */
  way: 'in' | 'out'
  amount: number
  note: string
}

export interface CashMoveOptions {
  /**
   * `till` refuses by throwing; what it returns is ignored.
   */
  book: Pick<Book, 'bal' | 'name'> & { till(move: NewTillMove): unknown }
  branch: string
  isOpen: boolean
  /** Tells the other windows and PCs at once. */
  publish: () => void
  failed: (reason: unknown) => void
}

export const NO_SHIFT: Pair = ['افتح وردية أولاً', 'Open a shift first']

/**
 * Answers nothing when the movement is recorded. A refusal carries `field` only when another
 * amount would help.
 */
export function moveCash({ way, amount, note }: CashMove, options: CashMoveOptions): Answer<'amount'> {
  const { book, branch, isOpen, publish, failed } = options
  const safe = safeOf(branch)
  if (!isOpen) return { refusal: NO_SHIFT }
  // Only the safe is checked, and its whole balance may be taken: 20,000 from a safe of 20,000
  // passes. Taking cash out is not held against the drawer, which may go below zero.
  if (way === 'in' && amount > book.bal(safe)) {
    const [name, nameEn] = book.name(safe)
    return { refusal: [`المبلغ أكبر من رصيد ${name}`, `More than the ${nameEn} holds`], field: 'amount' }
  }
  try {
    book.till({ amt: amount, dir: way, kind: 'xfer', other: safe, note: noteOf(way, note.trim()) })
  } catch (reason) {
    failed(reason)
    const why = reason instanceof Error ? reason.message : String(reason)
    return {
      refusal: [
        `لم يُسجَّل الحركة — رفض الدفتر القيد: ${why}`,
        `The movement was not recorded — the book refused the entry: ${why}`,
      ],
    }
  }
  // Reached only once the book has taken the entry, and outside the `try`: an error while
  // publishing must not be told as a movement that was not recorded.
  publish()
}

function noteOf(way: CashMove['way'], typed: string): Pair {
  return way === 'out'
    ? [`${typed || 'سحب نقدي'} — إلى الخزنة`, `${typed || 'Cash taken out'} — to the safe`]
    : [`${typed || 'إيداع نقدي'} — من الخزنة`, `${typed || 'Cash put in'} — from the safe`]
}
