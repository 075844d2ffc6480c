// Shift closes of all PCs, and the managers' approvals of those that didn't count right.
import type { ListUnit, MapUnit } from '../../cloud/live/unit.rules.ts'
import { money } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { BranchRecord, ClosedShift } from '../branches/branch-record.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import { greaterFirst } from '../counter/numbers.rules.ts'
import type { Writers } from '../identity/writers.rules.ts'
import type { Who } from '../signin/who.rules.ts'
import type { SessionModel } from './session.rules.ts'

export interface CloseOptions {
  clock: Pick<PharmacyClock, 'real' | 'iso' | 'hm'>
  branch: Pick<BranchRecord, 'zNew'>
  writers: Pick<Writers, 'isMgr' | 'isMgrUid' | 'mayName'>
  who: Pick<Who, 'isManagerHere' | 'whoName'>
  session: Pick<SessionModel, 'SES' | 'actLog'>
  /** Tells the other PCs at once. */
  publish: () => void
  tell: (sentence: Pair) => void
}

/** A manager's approval of a difference. */
export interface CloseApproval {
  /** Person id. */
  by: string
  /**
   * The approver's name on the day of the approval, in the first language of the pair.
   */
  n?: string
  /** Day and time. */
  d: string
  t?: string
}

/** Also of a manager who has left the pharmacy since. */
export function approverOf({ by, n }: CloseApproval, { whoName }: Pick<Who, 'whoName'>): Pair {
  const name = whoName(by)
  // An unknown person's name comes back as the id itself. The name kept with the approval then
  // stands for both languages.
  return n && name[0] === by ? [n, n] : name
}

export type Closes = ReturnType<typeof createCloses>

const ASK_MANAGER: Pair = ['اطلب من المدير أن يفعل هذا على حاسوبه', 'Ask the manager to do this on their PC']

export function createCloses(options: CloseOptions) {
  const { clock, branch, writers, who, session } = options
  // Keyed by `zKey`. Without a prototype, a key can't hit an inherited member and pass for an
  // approval.
  const approvals: Record<string, CloseApproval> = Object.create(null)

  function closes() {
    branch.zNew ??= []
    return branch.zNew
  }

  /** Names a close on every PC. */
  function zKey(close: ClosedShift) {
    // Asking for the key also dates a close that has no date yet. The date then stays, so the key
    // is the same on later days.
    if (clock.real) close.d ||= clock.iso
    // Missing parts keep their place as empty text. A close of Noor's on D1 gives
    // "z|D1|2026-11-09|08:00 – 15:00|noor". The amounts are not in it, so a corrected count keeps
    // its key and its approval.
    return [close.kind || 'z', close.dev, close.d, close.hrs, close.who].map((part) => part ?? '').join('|')
  }

  // A recorded `mg` decides, even when the person's role has changed since. Roles are asked just
  // when it is missing.
  const isManagers = ({ mg, op, who: holder }: ClosedShift) =>
    mg === undefined ? writers.isMgr(op || holder || '') : !!mg
  const zOk = (close: ClosedShift) => approvals[zKey(close)]

  /** Whether a manager must still approve its difference. */
  function zNeeds(close: ClosedShift | undefined) {
    return clock.real && !!close?.who && close.cnt !== close.exp && !isManagers(close) && !zOk(close)
  }

  const zok: MapUnit<CloseApproval> = {
    map: () => approvals,
    cold: 0,
    mgr: true,
    dels: false,
    shape: { by: 's', d: 's', 'n?': 's' },
  }
  const zrec: ListUnit<ClosedShift> = {
    arr: closes,
    key: zKey,
    cold: 0,
    dels: false,
    shape: { day: 'p', hrs: 's', by: 'p', sales: 'n', exp: 'n', cnt: 'n' },

    fix(close, _current, _key, { live, wu }) {
      // A record can't make its writer a manager: the claim is dropped on arrival, so a difference
      // still waits for approval.
      if (live && close.mg && wu && !writers.isMgrUid(wu)) close.mg = 0
    },

    ok(close, current, _key, writer) {
      if (!writer || !clock.real) return true
      if (close.who && !writers.mayName(writer, close.who)) return 'the close names someone who did not write it'
      // Just the two amounts count as a change. A close that isn't known here yet has nothing to
      // differ from and passes.
      const isChanged = !!current && (close.cnt !== current.cnt || close.exp !== current.exp)
      return !isChanged || writers.isMgrUid(writer) || 'a recorded close does not change'
    },

    stamp(close, published) {
      // Fixes the holder's role before the first publishing. A close that went out without the
      // mark is left as it is.
      if (clock.real && close.mg === undefined && !published) close.mg = isManagers(close) ? 1 : 0
    },

    add(close) {
      if (clock.real && close.d !== clock.iso) close.today = 0
      closes().unshift(close)
      // A late arrival may have ended before others that are already here, so putting it first
      // isn't enough. Closes with equal ends and hours keep the newest arrival first, as the sort
      // is stable.
      if (clock.real) closes().sort((a, b) => greaterFirst(closedAt(a), closedAt(b)))
    },
  }

  return {
    zKey,
    zOk,
    zNeeds,
    zPending: () => closes().filter(zNeeds),

    zApprove(close: ClosedShift) {
      // A close that needs nothing is refused silently, which also stops a second approval from
      // being logged. A missing manager is told about.
      if (!zNeeds(close)) return false
      const by = session.SES.who
      if (!by || !who.isManagerHere()) {
        options.tell(ASK_MANAGER)
        return false
      }
      approvals[zKey(close)] = { by, n: who.whoName(by)[0], d: clock.iso, t: clock.hm() }
      const difference = close.cnt - close.exp
      session.actLog(
        ['اعتمد فرق إغلاق وردية', 'Approved a shift-close difference'],
        [`${close.day[0]} · ${money(difference, 'ar')}`, `${close.day[1]} · ${money(difference, 'en')}`],
      )
      // Comes after the approval is stored and logged, so that both are there to be sent.
      options.publish()
      return true
    },

    units: { zok, zrec },
  }
}

/** The hours begin with a day when the shift was opened on an earlier one: its end comes first. */
const closedAt = ({ d = '', hrs }: ClosedShift) => `${d} ${hrs.slice(-5)} ${hrs}`
