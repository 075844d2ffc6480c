// Closing a shift: the count is recorded, a float stays in the drawer and the rest goes to the safe.
import { num } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { drawerOf, safeOf } from '../book/accounts.rules.ts'
import type { Book } from '../book/book.rules.ts'
import type { NewEntry } from '../book/entry.rules.ts'
import type { ClosedShift } from '../branches/branch-record.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import {
  applyCount,
  type Counted,
  type CountOptions,
  countRecord,
  differenceRows,
  drawerWords,
  type RecordOptions,
} from './count.rules.ts'
import type { SessionModel } from './session.rules.ts'
import type { ShiftFigures } from './shift-figures.rules.ts'

export interface CloseShiftOptions extends CountOptions, RecordOptions {
  clock: Pick<PharmacyClock, 'real' | 'iso' | 'hm' | 'day'>
  session: Pick<SessionModel, 'shSegs' | 'sesLog'>
  /** This PC's till: its short name and its shift. */
  till: { name: Pair; shift: ShiftFigures }
  here: string
  book: Pick<Book, 'bal' | 'n'>
  /** The morning's shift of the same day was closed before. */
  isEvening: boolean
}

export interface Closing extends Counted {
  shift: Counted['shift'] & { since: string }
  /** What is to stay in the drawer. */
  float: number
  /** What the card terminal says; null when nobody looked. */
  cardCnt: number | null
}

export type ClosingRecord = ClosedShift & { keep: number; dep: number; safeAfter: number }

/** The smallest banknote: what goes to the safe is made of whole ones. */
const STEP = 250

/** What stays in the drawer, and what goes to the safe. */
export function splitCount(cnt: number, float: number) {
  const dep = Math.floor((cnt - Math.min(float, cnt)) / STEP) * STEP
  return { keep: cnt - dep, dep }
}

/** Answers the record, or why the cash book refuses the close: the shift then stays open. */
export function closeShift(
  closing: Closing,
  options: CloseShiftOptions,
): { refused: string } | { record: ClosingRecord } {
  const { till, session } = options
  const plan = planClose(closing, options)
  const refused = applyCount(plan, options)
  if (refused) return { refused }
  till.shift.open = false
  const { cnt, exp } = plan.record
  session.sesLog('close', cnt, cnt - exp)
  return plan
}

function planClose({ float, cardCnt, ...counted }: Closing, options: CloseShiftOptions) {
  const { till, here, book } = options
  const { dev } = counted.shift
  const { keep, dep } = splitCount(counted.cnt, float)
  const common = countRecord(counted, options)
  const [name, nameEn] = till.name
  const own: NewEntry = { dev, by: counted.name, zc: 1 }
  const rows = differenceRows(dev, common, {
    ...own,
    note: [`فرق عدّ إغلاق الوردية · ${name}`, `Shift-close count difference · ${nameEn}`],
  })
  if (dep) {
    const note: Pair = [
      `إيداع إغلاق الوردية · ${name} — يبقى في الدرج ${num(keep)}`,
      `Shift-close deposit · ${nameEn} — ${num(keep)} stays in the drawer`,
    ]
    rows.push({ ...own, amt: dep, from: drawerOf(dev), to: safeOf(here), kind: 'deposit', note })
  }
  const record: ClosingRecord = {
    ...common,
    ...{ day: dayOf(options), hrs: hoursOf(counted.shift.since, options), kind: 'close', cardCnt },
    ...{ keep, dep, safeAfter: book.bal(safeOf(here)) + dep, bookN: book.n + rows.length, br: here },
  }
  return { record, rows }
}

function dayOf({ clock, isEvening }: CloseShiftOptions): Pair {
  const [day, dayEn] = clock.day.short
  return isEvening ? [`${day} · مسائية`, `${dayEn} · evening`] : [`${day} · الوردية`, `${dayEn} · shift`]
}

/** A shift may have been opened on an earlier day. */
function hoursOf(since: string, { clock, till }: CloseShiftOptions) {
  const { od } = till.shift
  const [, month, day] = clock.real && od && od !== clock.iso ? od.split('-') : []
  return `${day ? `${day}/${month} ` : ''}${since} – ${clock.hm()}`
}

/** What the person at the till is told. */
export function closedWords(record: ClosingRecord): Pair {
  const { cnt, exp, keep, dep, safeAfter } = record
  const parts: Pair[] = [['أُغلقت الوردية وحُفظ تقرير الإغلاق', 'Shift closed and the closing report saved']]
  if (cnt !== exp) parts.push(drawerWords(record))
  const [stays, staysEn] = [`يبقى في الدرج ${num(keep)}`, `${num(keep)} stays in the drawer`]
  parts.push(
    dep
      ? [
          `أُودع ${num(dep)} في الخزنة (فيها الآن ${num(safeAfter)})، ${stays}`,
          `${num(dep)} deposited in the safe (now ${num(safeAfter)}), ${staysEn}`,
        ]
      : [stays, staysEn],
  )
  return [parts.map(([ar]) => ar).join(' — '), parts.map(([, en]) => en).join(' — ')]
}
