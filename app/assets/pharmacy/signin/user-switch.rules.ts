// Who works on this PC: one person at a time, answerable for its drawer, signed in with a PIN.
import type { Pair } from '../../wording/pair.rules.ts'
import type { Session } from '../tills/session-record.rules.ts'
import { shortTillName, type TillDevice } from '../tills/till-devices.rules.ts'
import type { ActLog, PinPeople, StaffPins, Toast, TypedPin } from './pins.rules.ts'
import { ROLE_NAMES } from './who.rules.ts'

interface SwitchOptions {
  isSample: boolean
  /** The session record, set up when it wasn't. */
  ses: () => Session
  /** Ends the running entry of the session's log. */
  endEntry: () => unknown
  pins: Pick<StaffPins, 'pinOk'>
  people: PinPeople
  isShiftOpen: () => boolean
  /** This PC's till. */
  till: () => TillDevice
  /** The other tills of this branch. */
  otherTills: () => TillDevice[]
  /** Keeps that a till was left locked, its drawer held by the person. */
  keepLocked: (till: TillDevice, person: string, at: string) => void
  /** hh:mm */
  time: () => string
  quickRoles: () => string[]
  isWoman: (person: string) => boolean
  actLog: ActLog
  /** A line of the organisation's log, of the kind "device". */
  orgLog: (text: Pair) => void
  toast: Toast
  /** Somebody became the current user: attendance, the organisation's viewer and the page follow. */
  signedIn: (person: string) => void
}

export type UserSwitch = ReturnType<typeof createUserSwitch>

export function createUserSwitch(options: SwitchOptions) {
  const { isSample, ses, endEntry, pins, people, isShiftOpen, till, time, actLog, orgLog, toast } = options
  const nameOf = (person: string): Pair => people.person(person)?.name ?? [person, person]
  const userHere = (person: string) => people.usersHere().find(({ id }) => id === person)

  const userSwitch = {
    /** Answers whether the person became the current user. */
    async switchUser(person: string, pin: TypedPin, { quiet = false } = {}) {
      const user = userHere(person)
      if (!user || ses().who === person || !(await pins.pinOk(person, pin))) return false
      const session = ses()
      const before = session.who ?? session.lockBy
      const isBack = !session.who && session.lockBy === person
      if (isShiftOpen()) {
        endEntry()
        session.log.push({ who: person, from: time(), to: null, kind: 'switch', back: isBack ? 1 : 0 })
      }

      const { name } = till()
      const [ar, en] = shortTillName({ name })
      if (isBack) actLog([`فتح قفل ${ar}`, `Unlocked ${en}`], undefined, undefined, user.name)
      else actLog([`تبديل المستخدم على ${ar}`, `Switched user on ${en}`], inPlaceOf(before), undefined, user.name)
      orgLog([
        `${options.isWoman(person) ? 'سجّلت' : 'سجّل'} ${user.name[0]} الدخول على «${name[0]}»`,
        `${user.name[1]} signed in on “${name[1]}”`,
      ])
      userSwitch.setWho(person)
      if (!quiet) {
        const role = ROLE_NAMES[user.role] ?? ['', '']
        toast([`المستخدم الحالي: ${user.name[0]} · ${role[0]}`, `Current user: ${user.name[1]} · ${role[1]}`])
      }
      return true
    },

    /** Makes the person the current user, unasked. */
    setWho(person: string) {
      const elsewhere = userSwitch.otherTillOf(person)
      if (elsewhere) lockOther(elsewhere, person)
      const session = ses()
      Object.assign(session, { who: person, role: userHere(person)?.role ?? null, since: time(), lockBy: null })
      // The other windows forget it too: kept here alone, they would tell their record back.
      delete session.lockAt
      till().who = person
      options.signedIn(person)
    },

    /** Where else the person works now. Only a sample workplace knows of other tills. */
    otherTillOf: (person: string) => (isSample ? options.otherTills().find(({ who }) => who === person) : undefined),

    /** Whether the PIN alone signs the person in, with no question about the drawer. */
    needsNoChoice(person: string) {
      const { who, lockBy } = ses()
      return !isShiftOpen() || (!who && lockBy === person)
    },

    maySwitchQuickly: (person: string) => options.quickRoles().includes(userHere(person)?.role ?? ''),
  }
  return userSwitch

  function inPlaceOf(before: string | null | undefined): Pair {
    if (!before) return ['الدرج نفسه', 'same drawer']
    const [ar, en] = nameOf(before)
    return [`بدل ${ar} — الدرج نفسه`, `in place of ${en} — same drawer`]
  }

  function lockOther(other: TillDevice, person: string) {
    const [ar, en] = nameOf(person)
    const [tillAr, tillEn] = shortTillName(other)
    options.keepLocked(other, person, time())
    other.who = null
    actLog([`قُفل ${tillAr}`, `${tillEn} locked`], [`درجه بعهدة ${ar}`, `its drawer stays with ${en}`], undefined, [
      ar,
      en,
    ])
    orgLog([`قُفل «${other.name[0]}» ودرجه بعهدة ${ar}`, `“${other.name[1]}” locked, its drawer held by ${en}`])
  }
}
