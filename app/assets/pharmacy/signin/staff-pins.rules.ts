// The PINs that let team members other than the account holder work on this PC. They belong to one workplace on one PC
// and are never synced.
import type { Pins as PinHasher } from '../../cloud/pin.rules.ts'
import type { SafeStorage } from '../../cloud/safe-storage.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { AskPin } from './pin-request.rules.ts'
import type { ActLog, PinPeople, StaffPins } from './pins.rules.ts'
import { rankOf } from './who.rules.ts'

export interface TeamMember {
  id: string
  role: string | null
  /** Not confirmed yet. */
  provisional?: boolean
  owner?: boolean
}

interface StaffPin {
  h: string
  /** yyyy-mm-dd */
  at: string
  /** The manager who approved; empty when it was not established who. */
  by: string
}

interface TableOptions {
  storage: SafeStorage
  /** The account's current workplace; empty for none. */
  workplace: string
  holder: TeamMember
  team: () => TeamMember[]
  /** After every load and save. */
  changed: (ids: string[]) => void
}

export type StaffPinTable = ReturnType<typeof createStaffPins>

export function createStaffPins({ storage, workplace, holder, team, changed }: TableOptions) {
  const key = `tavrel.ph.staffpin.${workplace}`
  let entries = new Map<string, StaffPin>()

  const table = {
    staffPins: () => [...entries.keys()],
    staffHash: (person: string) => entries.get(person)?.h,
    /** Whether the person may be given a PIN here. */
    staffMay(person: string) {
      const member = team().find(({ id }) => id === person)
      if (!member || person === holder.id || member.provisional || member.owner) return false
      return rankOf(member.role) >= 1 && rankOf(member.role) <= rankOf(holder.role)
    },
    /** Whoever may no longer work here is left out, and goes from the storage with the next save. */
    staffLoad() {
      const stored = Object.entries(readTable(storage.read(key)))
      entries = new Map(stored.filter(([id, entry]) => String(entry?.h).startsWith('h1$') && table.staffMay(id)))
      changed(table.staffPins())
    },
    /** Answers whether the storage took it; otherwise everything stays as it was. */
    staffSet(person: string, entry: StaffPin | null) {
      const next = new Map(entries)
      if (entry) next.set(person, entry)
      else next.delete(person)
      if (!storage.write(key, JSON.stringify(Object.fromEntries(next)))) return false
      entries = next
      changed(table.staffPins())
      return true
    },
  }
  return table
}

function readTable(text: string | null): Record<string, StaffPin> {
  try {
    return JSON.parse(text ?? 'null') ?? {}
  } catch {
    return {}
  }
}

interface AccessOptions {
  table: StaffPinTable
  pins: StaffPins
  people: PinPeople
  askPin: (ask: AskPin) => Promise<string | null>
  /** The person types a new PIN twice; null when cancelled. */
  choosePin: (title: Pair) => Promise<string | null>
  hasher: () => Pick<PinHasher, 'later'> | undefined
  /** yyyy-mm-dd */
  today: () => string
  /** Whether a manager is signed in, on a manager's account. */
  isManager: () => boolean
  actLog: ActLog
}

const TEAM: Pair = ['الفريق', 'Team']

/** Lets people work on this PC, and ends it. A manager approves both. */
export function createStaffAccess(options: AccessOptions) {
  const { table, pins, people, askPin, choosePin, hasher, today, isManager, actLog } = options
  return {
    /** Answers whether the person has a PIN now. */
    async staffAdd(person: string) {
      const name = people.person(person)?.name
      if (!name || !table.staffMay(person)) return false
      const [ar, en] = name
      const approver = await askPin({
        need: 'manager',
        note: [
          `السماح لـ ${ar} بالعمل على هذا الجهاز برمز. يوافق مدير برمزه.`,
          `Allow ${en} to work on this PC with a PIN. A manager approves with theirs.`,
        ],
      })
      if (!approver) return false
      // Known for some seconds only, less than it may take to choose a PIN.
      const by = pins.apprAny(approver) ? '' : approver
      const author = pins.apprName(approver)
      const pin = await choosePin([`رمز ${ar}`, `${en}’s PIN`])
      const hash = pin && (await hasher()?.later.make(pin))
      if (!hash || !table.staffSet(person, { h: hash, at: today(), by })) return false
      actLog([`سمح لـ ${ar} بالعمل على هذا الجهاز`, `Allowed ${en} on this PC`], undefined, TEAM, author)
      return true
    },

    async staffRemove(person: string) {
      const isOwnDecision = isManager()
      if (!isOwnDecision && !(await askPin({ need: 'manager' }))) return false
      if (!table.staffSet(person, null)) return false
      const [ar, en] = people.person(person)?.name ?? [person, person]
      if (isOwnDecision) actLog([`أزال ${ar} من هذا الجهاز`, `Removed ${en} from this PC`], undefined, TEAM)
      return true
    },
  }
}
