// A drawer passes from one person to another: counted, its difference recorded against whoever answers for it.
import type { Pair } from '../../wording/pair.rules.ts'
import type { NewEntry } from '../book/entry.rules.ts'
import type { Money } from '../book/money.rules.ts'
import type { BranchRecord, ClosedShift } from '../branches/branch-record.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import type { PinPeople, StaffPins, Toast, TypedPin } from '../signin/pins.rules.ts'
import { applyCount, countRecord, differenceRows, type Notes } from './count.rules.ts'
import { type HandOver, handOverWords } from './hand-over-words.rules.ts'
import type { SessionModel } from './session.rules.ts'
import { rebase, type ShiftFigures } from './shift-figures.rules.ts'
import type { TillView } from './shift-views.rules.ts'
import type { TillDevice, TillMove } from './till-devices.rules.ts'

export interface HandOverOptions {
  clock: Pick<PharmacyClock, 'real' | 'iso' | 'hm' | 'day'>
  /** The account's own person. */
  holder: string
  session: Pick<SessionModel, 'ses' | 'endEntry' | 'shSegs' | 'actLog'>
  people: PinPeople
  pins: Pick<StaffPins, 'pinOk' | 'pinFail' | 'managers'>
  isWoman: (person: string) => boolean
  /** This PC's till, its figures, and its shift as it is now. */
  till: () => TillDevice
  shift: ShiftFigures
  view: () => TillView
  /** Expected in the branch's other open drawers. */
  elsewhere: () => number
  moves: Record<string, TillMove>
  branch: Pick<BranchRecord, 'zNew'>
  money: Pick<Money, 'bookWhy' | 'bookRow' | 'bookFail' | 'markShift'>
  /** A line of the organisation's log. */
  orgLog: (text: Pair) => void
  toast: Toast
  /** Makes the person the current user. */
  setWho: (person: string) => void
  /** Tells the page, and the other windows and PCs at once. */
  handedOver: (change: HandOverChange) => void
}

export interface HandOverChange {
  /** The till. */
  dev: string
  /** Person ids. */
  from: string
  to: string
}

export interface HandOverMore {
  /** The receiver's. */
  pin?: TypedPin
  /** Who confirms the count while the giver is away: the giver or a witness. */
  conf?: string
  confPin?: TypedPin
  notes?: Notes
}

export type HandOvers = ReturnType<typeof createHandOvers>

const UNCONFIRMED: Pair = ['عدّ بلا تأكيد صاحب العهدة أو شاهد', 'count with no holder or witness']

export function createHandOvers(options: HandOverOptions) {
  const { clock, session, people, pins, isWoman, money } = options
  const nameOf = (person: string): Pair => people.person(person)?.name ?? [person, person]
  const words = handOverWords({ nameOf, isWoman, till: options.till })

  /** Whose name the drawer stands under, and whether they locked it and left. */
  function giver() {
    const { who, lockBy } = session.ses()
    return { from: who ?? lockBy ?? undefined, isAway: !who }
  }

  /** The managers who can confirm a count that is not theirs. */
  const witnesses = (holder: string | null | undefined, counting: string | null | undefined) =>
    pins.managers().filter(({ id }) => id !== holder && id !== counting)

  /** Answers whether it was recorded; a refusal changes nothing. */
  async function handover(to: string, cnt: number, more: HandOverMore = {}) {
    const { from, isAway } = giver()
    const isHere = people.usersHere().some(({ id }) => id === to)
    if (!isHere || !from || from === to || !options.view().open || !isCount(cnt)) return false
    if (!(await pins.pinOk(to, more.pin))) return false
    const conf = (isAway && more.conf) || null
    if (isAway) {
      const mayConfirm = conf === from || witnesses(from, to).some(({ id }) => id === conf)
      if (!conf || !mayConfirm) {
        pins.pinFail(conf ?? from, UNCONFIRMED)
        return false
      }
      if (!(await pins.pinOk(conf, more.confPin))) return false
    }
    // Another window may have closed or handed over while the PINs were tested.
    const now = giver()
    const view = options.view()
    if (now.from !== from || now.isAway !== isAway || !view.open) return false

    const witness = conf === from ? null : conf
    const charged = witness ? null : from
    record({ from, to, isAway, conf, witness, charged, exp: view.expected, cnt }, view, more.notes)
    return true
  }

  /** From here on nothing waits: all of it is published together. */
  function record(change: HandOver, view: TillView, notes: Notes | undefined) {
    const { from, to, isAway, conf, witness, charged, exp, cnt } = change
    const { dev } = view
    const close: ClosedShift = {
      ...countRecord({ shift: view, cnt, notes, person: from, name: nameOf(from) }, options),
      day: [`${clock.day.short[0]} · تسليم`, `${clock.day.short[1]} · hand-over`],
      hrs: `${view.since} – ${clock.hm()}`,
      kind: 'handover',
      ...{ to, cardCnt: null, cntBy: isAway ? to : null, conf, charged, witness },
    }
    const by = nameOf(isAway ? to : from)
    const rows = differenceRows(dev, close, { by, who: charged ?? undefined, note: words.bookNote(change) })
    applyCount({ record: close, rows: rows.filter(isTaken) }, options)

    money.markShift(dev)
    const { shift, moves } = options
    rebase(shift, cnt + options.elsewhere())
    shift.since = clock.hm()
    // The day of that time: the close names an earlier one.
    if (clock.real) shift.od = clock.iso
    for (const move of Object.values(moves)) move.adj0 = move.adj ?? 0

    session.endEntry()
    session.ses().log.push({
      ...{ who: to, from: clock.hm(), to: null, kind: 'handover', count: cnt, diff: cnt - exp },
      ...{ conf, witness, charged, away: isAway ? 1 : 0 },
    })
    const { what, detail } = words.activity(change)
    session.actLog(what, detail, undefined, by)
    options.orgLog(words.organisation(change))
    options.setWho(to)
    options.toast(words.summary(change))
    options.handedOver({ dev, from, to })
  }

  /** The drawer changes hands also without its difference in the book, which then shows what is missing. */
  function isTaken(row: NewEntry) {
    const reason = money.bookWhy(row)
    if (reason) money.bookFail(row, reason)
    return !reason
  }

  return { giver, witnesses, handover }
}

const isCount = (cnt: number) => Number.isSafeInteger(cnt) && cnt >= 0
