// Who works on this PC: one record of its day, from the first opening of the drawer to its close.
import type { Pair } from '../../wording/pair.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import type { SoldRecord } from '../counter/invoice.rules.ts'
import { HERE_SCOPE, type Organisation, rankOf, type TeamEntry, type Who } from '../signin/who.rules.ts'
import type { DayParts, History } from './day-parts.rules.ts'
import type { ActivityRow, Session, SessionEntry, SessionEntrySales, StoredSession } from './session-record.rules.ts'
import { shortTillName, type TillDevices } from './till-devices.rules.ts'
import { HERE, type Tills } from './tills.rules.ts'

export type * from './session-record.rules.ts'

export interface SessionOptions {
  clock: Pick<PharmacyClock, 'real' | 'iso' | 'hm'>
  tills: Pick<Tills, 'shift'>
  devices: TillDevices
  dayParts: DayParts
  who: Who
  /** The account holder, or the sample's owner. */
  holder: string
  /** Today's sales made on this PC. */
  soldHere: () => readonly SoldRecord[]
  history?: () => History | undefined
  team?: () => readonly TeamEntry[] | undefined
  organisation?: () => Organisation | undefined
  /** The activity log that the page starts with, newest first. */
  log?: ActivityRow[]
  /** The account's user id, which its rows carry. */
  account?: string
  pins?: SessionPins
}

export interface SessionPins {
  /** Reads this PC's staff PINs again. */
  reload(): void
  /** Whether the person may work on this PC with a PIN of their own. */
  hasStaffPin(person: string): boolean
  holderHasPin(): boolean
  /** The person became the current user without typing a PIN. */
  signedIn(person: string): void
}

export type SessionModel = ReturnType<typeof createSession>

const OWNER = 'fenra'
const SHIFTS: Pair = ['الورديات', 'Shifts']
/** Five minutes before the time at which the sample's clock stands. */
const SAMPLE_SWITCH = '20:25'

export function createSession(options: SessionOptions) {
  const { clock, who, holder, tills, devices, dayParts, soldHere, pins } = options
  const LOG = options.log ?? []
  const SES: Session = {
    dev: devices.here().id,
    who: holder || OWNER,
    role: 'owner',
    since: clock.real ? '' : '15:00',
    log: [],
  }
  let isSetUp = false

  /** The record, set up from the day's history as soon as that is there. */
  function ses() {
    if (isSetUp || !options.history?.() || !options.team?.()) return SES
    isSetUp = true
    const till = devices.here()
    const user = (typeof till.who === 'string' && till.who) || OWNER
    SES.dev = till.id
    SES.log = entriesOfToday(till.id)
    const last = SES.log.at(-1)
    if (!last) SES.log.push({ who: user, from: tills.shift.since, kind: 'open', seed: 1 })
    else if (last.who !== user) takeOver(last, user)
    SES.who = user
    SES.role = who.roleHere(user) ?? null
    SES.since = SES.log.at(-1)?.from ?? ''
    return SES
  }

  function entriesOfToday(till: string) {
    const morning = dayParts.amOf(HERE)
    const spans = dayParts.spansOf(HERE).filter(({ dev }) => dev === till)
    return spans.map((span, place): SessionEntry => {
      const isHandover = place > 0 && !!morning && span.from === dayParts.cutOf(HERE)
      return {
        who: who.whoId(span.who) ?? '',
        from: span.from,
        ...(span.to && span.to < clock.hm() && { to: span.to }),
        kind: place === 0 ? 'open' : isHandover ? 'handover' : 'switch',
        ...(isHandover && { count: morning.cnt, diff: morning.cnt - morning.exp }),
        s0: span.s,
        n0: span.n,
        seed: 1,
      }
    })
  }

  /** The till's last user of today's history isn't the one on it now. */
  function takeOver(last: SessionEntry, user: string) {
    const at = clock.real ? clock.hm() : SAMPLE_SWITCH
    if (!isCurrent(last)) {
      SES.log.push({ who: user, from: at, kind: 'open' })
      return
    }
    last.to = at
    SES.log.push({ who: user, from: at, kind: 'switch' })
    const [till, tillEn] = shortTillName(devices.here())
    const [previous, previousEn] = who.whoName(last.who)
    const text: Pair = [
      `تبديل المستخدم على ${till} بدل ${previous} — الدرج نفسه`,
      `Switched user on ${tillEn} in place of ${previousEn} — same drawer`,
    ]
    // The sample's log already has rows of the minutes after.
    const place = clock.real ? 0 : LOG.findIndex(([time]) => time <= at)
    LOG.splice(place < 0 ? LOG.length : place, 0, activityRow(at, who.whoName(user), SHIFTS, text))
  }

  function activityRow(time: string, name: Pair, area: Pair, text: Pair): ActivityRow {
    return clock.real ? [time, name, area, text, null, clock.iso, options.account ?? ''] : [time, name, area, text]
  }

  const currentEntry = () => {
    const last = ses().log.at(-1)
    return last && isCurrent(last) ? last : undefined
  }

  function endEntry() {
    const entry = currentEntry()
    if (entry) entry.to = clock.hm()
    return entry
  }

  function withSales(entry: SessionEntry, index: number): SessionEntrySales {
    const sold = soldHere().filter(({ si }) => si === index)
    const s = sold.reduce((sum, { total }) => sum + total, entry.s0 ?? 0)
    return { ...entry, s, n: (entry.n0 ?? 0) + sold.length }
  }

  const meName = () => who.whoName(ses().who || OWNER)
  /** Who answers for money that is booked now: of a locked till, whoever locked it. */
  const signerName = () => who.whoName(ses().who || SES.lockBy || OWNER)

  /** Nobody works here until somebody types a PIN. */
  function lock(lockBy: string | null, lockAt = clock.hm()) {
    Object.assign(SES, { who: null, role: null, lockBy, lockAt })
    devices.here().who = ''
  }

  function signIn(person: string) {
    SES.who = person
    SES.role = who.roleHere(person) ?? null
    SES.lockBy = null
    delete SES.lockAt
    devices.here().who = person
  }

  function resume(stored: StoredSession) {
    ses()
    pins?.reload()
    const hasStaffPin = (person: string) => !!pins?.hasStaffPin(person)
    const log = stored.day === clock.iso && stored.log?.length ? stored.log : undefined
    const takeLog = () => {
      if (!log) return
      SES.log = log
      SES.since = stored.since ?? ''
    }

    if (stored.who && stored.who !== holder) {
      if (log && hasStaffPin(stored.who)) {
        takeLog()
        signIn(stored.who)
        pins?.signedIn(stored.who)
        return
      }
      if (pins?.holderHasPin()) return lock(hasStaffPin(stored.who) ? stored.who : holder)
    }
    const { lockBy } = stored
    if (!stored.who && lockBy && (lockBy === SES.who || hasStaffPin(lockBy)) && pins?.holderHasPin()) {
      takeLog()
      return lock(lockBy, stored.lockAt || undefined)
    }
    const user = stored.who || lockBy || SES.who
    if (!log || !user || user !== SES.who) return
    takeLog()
    signIn(user)
  }

  /** Another window of this PC changed the record, which is one for all of them. */
  function follow(stored: StoredSession) {
    const { who: user = null, lockBy = null, lockAt } = stored
    const person = user ?? lockBy
    if (person && !usersHere().some(({ id }) => id === person)) return resume(stored)
    const { log, since } = ses()
    Object.assign(SES, { log: stored.log ?? log, since: stored.since ?? since })
    if (user) return signIn(user)
    lock(lockBy, lockAt)
  }

  /** The people who may work at this branch on this PC, highest rank first. */
  function usersHere() {
    const organisation = options.organisation?.()
    if (!organisation) return []
    const covering = organisation.assignments.filter(({ scope }) => organisation.covers(scope, HERE_SCOPE))
    return [...new Set(covering.map(({ pid }) => pid))]
      .map((id) => organisation.person(id))
      .filter((person) => !!person)
      .filter(({ name }) => who.teamEntry(name)?.on !== 0 && who.teamEntry(name)?.on !== false)
      .filter(({ id }) => !clock.real || id === holder || pins?.hasStaffPin(id))
      .map(({ id, name }) => ({ id, name, role: who.roleHere(id) ?? '' }))
      .sort((a, b) => rankOf(b.role) - rankOf(a.role))
  }

  return {
    SES,
    LOG,
    ses,
    currentEntry,
    endEntry,
    meName,
    signerName,
    lock,
    usersHere,

    /** A copy, with what was sold during each entry. */
    session() {
      const { dev, who: user, role, since, log } = ses()
      return {
        dev,
        who: user,
        role,
        since,
        log: log.map((entry, i) => (entry.kind === 'close' ? { ...entry } : withSales(entry, i))),
      }
    },

    /** Ends the current entry and notes a count. Answers the ended entry. */
    sesLog(kind: SessionEntry['kind'], count?: number, diff?: number) {
      const ended = endEntry()
      const now = clock.hm()
      const user = SES.who ?? SES.lockBy ?? holder
      SES.log.push({
        who: user,
        from: now,
        to: now,
        kind,
        ...(count !== undefined && { count }),
        ...(diff !== undefined && { diff }),
      })
      return ended
    },

    /** The current user opens a shift with the counted float. */
    startLog(count: number) {
      endEntry()
      const from = clock.hm()
      SES.log.push({ who: SES.who ?? holder, from, kind: 'open', count })
      SES.since = from
    },

    /** Who held the drawer since it was last opened or handed over. */
    shSegs() {
      const { log } = ses()
      const start = log.findLastIndex(({ kind }) => kind === 'open' || kind === 'handover')
      return log
        .map(withSales)
        .slice(Math.max(0, start))
        .filter(({ kind }) => kind !== 'close')
        .map(({ who: user, from, to, s, n, kind }) => ({ who: user, from, to: to || clock.hm(), s, n, kind }))
    },

    lockHolder: () => (ses().who ? null : (SES.lockBy ?? null)),

    actLog(what: string | Pair, detail: string | Pair = '', area: string | Pair = SHIFTS, by: Pair = meName()) {
      const [text, more] = [pairOf(what), pairOf(detail)]
      const joined = (side: 0 | 1) => text[side] + (more[side] && ` — ${more[side]}`)
      LOG.unshift(activityRow(clock.hm(), by, pairOf(area), [joined(0), joined(1)]))
    },

    /** What this PC keeps of the record, so that a page opened again on the same day goes on with it. */
    toStore(): StoredSession {
      const { dev, who: user, role, since, log, lockBy, lockAt } = ses()
      return {
        ...{ dev, who: user, role, since, log, lockBy: lockBy ?? null },
        ...(lockAt && { lockAt }),
        ...(clock.real && { day: clock.iso }),
      }
    },
    resume,
    follow,
  }
}

const isCurrent = ({ to, kind }: SessionEntry) => !to && kind !== 'close'

const pairOf = (text: string | Pair): Pair => (typeof text === 'string' ? [text, text] : text)
