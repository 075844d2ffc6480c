// Staff PINs: whether a PIN is somebody's, how long they wait after wrong ones, and under whose name an approval is
// logged. The pad that asks for them is pin-request.rules.ts.
import type { Pins as PinHasher } from '../../cloud/pin.rules.ts'
import type { SafeStorage } from '../../cloud/safe-storage.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { shortTillName } from '../tills/till-devices.rules.ts'
import { createPinWaits } from './pin-waits.rules.ts'
import { MANAGER_RANK, rankOf } from './who.rules.ts'

export interface PinOptions {
  isSample: boolean
  /** Epoch milliseconds. */
  now: () => number
  storage: SafeStorage
  /** `TAVPIN`, where the page has it. */
  hasher: () => Pick<PinHasher, 'wait' | 'later'> | undefined
  /** The account holder's person id; in a sample workplace its owner's. */
  holder: string
  people: PinPeople
  /** PINs of sample people by person id. Everybody else of a sample workplace gets one made from the id. */
  samplePins?: Record<string, string>
  /** The hash of the PIN that lets a team member work on this PC. */
  staffHash?: (person: string) => string | undefined
  /** This PC's till. */
  till: () => { id: string; name: Pair }
  /** hh:mm */
  time: () => string
  actLog: ActLog
  toast: Toast
}

export interface PinPeople {
  /** Who may work at this branch on this PC, highest rank first. */
  usersHere(): UserHere[]
  /** Anybody of the organisation. */
  person(id: string): { id: string; name: Pair } | null | undefined
  /** Who is signed in on this PC. */
  current(): string | null | undefined
}

export interface UserHere {
  id: string
  name: Pair
  role: string
}

/** Adds a row to the activity log. */
export type ActLog = (what: Pair, detail?: Pair, area?: Pair, who?: Pair) => void
export type Toast = (text: Pair, kind?: 'info') => void

export interface Approval {
  pid: string
  /** Where the PIN was tested: on this pad, or by the server, which names the manager, knows of one only, or names none. */
  how: 'local' | 'server' | 'only' | 'any'
  /** Epoch milliseconds. */
  at: number
}

export type StaffPins = ReturnType<typeof createPins>

/** Passes in place of a PIN that the person typed right earlier in the same flow. */
export const VERIFIED = Symbol('verified PIN')
export type TypedPin = string | typeof VERIFIED | undefined

const WRONG_PIN: Pair = ['رمز خاطئ', 'wrong PIN']
const NO_PIN: Pair = ['بلا رمز', 'no PIN']
const UNKNOWN: Pair = ['غير معروف', 'Unknown']
const SHIFTS: Pair = ['الورديات', 'Shifts']

/** The server's word that some manager approved stands for the approval that follows at once, not for later ones. */
const APPROVAL_LASTS = 15_000

export function createPins(options: PinOptions) {
  const { isSample, now, storage, hasher, holder, people, staffHash, till, time, actLog, toast } = options
  const waits = createPinWaits({ storage, now })
  const refusals: { who: string; dev: string; at: string; why: string }[] = []

  const pins = {
    PINS: { ...options.samplePins } as Record<string, string>,
    lastAppr: undefined as Approval | undefined,

    /** Gives everybody named a PIN to sign in with: for a sample workplace. */
    fillPins(ids: string[]) {
      for (const id of ids) pins.PINS[id] ??= samplePin(id)
    },

    async pinIs(person: string, pin: string): Promise<boolean> {
      if (isSample) return Object.hasOwn(pins.PINS, person) && pins.PINS[person] === pin
      const test = hasher()?.later
      if (person === holder) return (await test?.check(pin)) ?? false
      const hash = staffHash?.(person)
      return hash ? ((await test?.is(pin, hash)) ?? false) : false
    },

    /** The same for a PIN that a flow was given: a wrong one counts and is logged. */
    async pinOk(person: string, pin: TypedPin): Promise<boolean> {
      if (pin === VERIFIED) return true
      if (pins.pinLeft(person)) {
        pins.pinSay(person)
        return false
      }
      if (pin && (await pins.pinIs(person, pin))) {
        pins.pinRight(person)
        return true
      }
      if (pin) pins.pinMiss(person)
      pins.pinFail(person, pin ? WRONG_PIN : NO_PIN)
      return false
    },

    /** Whole seconds before the person's next try. */
    pinLeft(person = holder) {
      if (isSample) return 0
      const own = waits.left(person)
      return person === holder ? Math.max(own, hasher()?.wait() ?? 0) : own
    },
    /** Counts a wrong PIN; answers the seconds to wait after it. */
    pinMiss(person = holder) {
      if (!isSample) waits.miss(person)
      return pins.pinLeft(person)
    },
    pinRight(person = holder) {
      if (!isSample) waits.clear(person)
    },
    /** Wrong PINs in a row since the last wait. */
    pinTry: (person = holder) => waits.tries(person),
    pinSay(person = holder) {
      const seconds = pins.pinLeft(person)
      toast(
        [`محاولات كثيرة برمز خاطئ — انتظر ${seconds} ثانية`, `Too many wrong PINs — wait ${seconds} seconds`],
        'info',
      )
    },

    pinFail(person: string, why = WRONG_PIN) {
      const [ar, en] = nameOf(person)
      const { id, name } = till()
      const [tillAr, tillEn] = shortTillName({ name })
      actLog(
        [`محاولة دخول مرفوضة باسم ${ar}`, `Refused sign-in attempt as ${en}`],
        [`${why[0]} · ${tillAr}`, `${why[1]} · ${tillEn}`],
        SHIFTS,
        UNKNOWN,
      )
      refusals.push({ who: person, dev: id, at: time(), why: why[1] })
    },
    pinLog: () => refusals.map((refusal) => ({ ...refusal })),

    approved(pid: string, how: Approval['how'] = 'local') {
      pins.lastAppr = { pid, how, at: now() }
    },
    /** Whether some manager approved without being named. */
    apprAny(pid: string) {
      const last = pins.lastAppr
      return last?.pid === pid && last.how === 'any' && now() - last.at < APPROVAL_LASTS
    },
    apprName: (pid: string): Pair =>
      pins.apprAny(pid) ? ['مدير (لم يُحدَّد الاسم)', 'A manager (name not established)'] : nameOf(pid),

    managers: () => people.usersHere().filter(({ role }) => rankOf(role) >= MANAGER_RANK),
  }
  return pins

  function nameOf(id: string): Pair {
    return people.person(id)?.name ?? [id, id]
  }
}

/** 1000 to 9999, always the same for a person. */
function samplePin(id: string) {
  let hash = 7
  for (const letter of id) hash = (hash * 31 + (letter.codePointAt(0) ?? 0)) % 1_000_003
  return String(1000 + (hash % 9000))
}
