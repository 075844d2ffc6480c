// The one open question for a PIN: who is asked, what is typed, how it ends. The pad draws it and passes the keys on.
import type { Timers } from '../../cloud/pace.rules.ts'
import { createPinPace } from '../../lock/pin-pace.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { PinPeople, StaffPins, Toast, UserHere } from './pins.rules.ts'

export interface AskPin {
  /** The person asked. */
  who?: string
  need?: 'manager'
  /** People who may answer, in place of the managers. */
  list?: { id: string; tag?: Pair }[]
  title?: Pair
  note?: Pair
  /** The account's own gate has handed the question back. */
  gated?: boolean
}

export interface PinRequest extends Pick<AskPin, 'need' | 'title' | 'note'> {
  who: string
  candidates: Candidate[]
  digits: string
  /** Wrong PINs typed so far. */
  tries: number
  error?: Pair
  /** Keys rest until the PIN is tested. */
  isTesting: boolean
  /** A new PIN is typed, and then once more. */
  choosing?: 'new' | 'again'
}

/** Somebody types a PIN of their own choice. */
export type ChoosePin = Required<Pick<AskPin, 'who' | 'title' | 'note'>>

export type Candidate = UserHere & { tag?: Pair }

interface RequestOptions {
  isSample: boolean
  pins: StaffPins
  people: PinPeople
  /** Answers elsewhere what concerns the account itself; undefined when it declines. */
  gate?: (ask: AskPin) => Promise<string | null> | undefined
  /** The request opened, changed or, without one, ended. */
  show: (request: PinRequest | undefined) => void
  toast: Toast
  timers: Pick<Timers, 'after'>
}

export type PinRequests = ReturnType<typeof createPinRequests>

const TRIES = 3

const DIFFERENT: Pair = ['الرمزان غير متطابقين — اختر من جديد', 'The two PINs do not match — choose again']

const BARCODE: Pair = [
  'هذا باركود وليس رمزاً: لم يُضف الصنف الممسوح',
  'That was a barcode, not a PIN: the scanned item was not added',
]

export function createPinRequests({ isSample, pins, people, gate, show, toast, timers }: RequestOptions) {
  let open: PinRequest | undefined
  let answer: (given: string | null) => void = () => {}
  /** The new PIN as it was typed first. */
  let chosen = ''
  const pace = createPinPace(timers, () => {
    if (open?.digits.length !== 4) return
    if (open.choosing) choose(open)
    else void tryPin(open)
  })

  return {
    /** Answers the person whose right PIN was typed. */
    async askPin(ask: AskPin): Promise<string | null> {
      const elsewhere = isSample || ask.gated ? undefined : gate?.(ask)
      if (elsewhere) return elsewhere
      end(null)
      const candidates = candidatesFor(ask)
      const who = ask.who ?? firstAsked(ask, candidates)
      if (!who || !people.person(who)) return null
      const { need, title, note } = ask
      return begin({ need, title, note, who, candidates })
    },

    /** Answers the new PIN once it was typed twice alike; null when the pad is closed. */
    async choosePin(ask: ChoosePin): Promise<string | null> {
      end(null)
      return begin({ ...ask, candidates: [], choosing: 'new' })
    },

    /** "0" to "9", "clr" or "del". */
    pinKey(key: string) {
      if (!open || open.isTesting) return
      let { digits } = open
      if (key === 'clr') digits = ''
      else if (key === 'del') digits = digits.slice(0, -1)
      else if (/^[0-9]$/.test(key)) digits += key
      else return
      const mayBePin = pace.mayBePin(digits.length)
      open.digits = mayBePin ? digits : ''
      open.error = mayBePin ? undefined : BARCODE
      show(open)
    },

    /** Another of the candidates answers. */
    pinWho(person: string) {
      if (!open || open.isTesting || !open.candidates.some(({ id }) => id === person)) return
      open.who = person
      open.digits = ''
      open.error = undefined
      show(open)
    },

    pinEnd: () => end(null),
    pinRequest: () => open,
  }

  function begin(request: Omit<PinRequest, 'digits' | 'tries' | 'isTesting'>) {
    open = { ...request, digits: '', tries: 0, isTesting: false }
    const answered = new Promise<string | null>((resolve) => {
      answer = resolve
    })
    show(open)
    return answered
  }

  function candidatesFor({ list, need }: AskPin): Candidate[] {
    if (!list) return need === 'manager' ? pins.managers() : []
    const here = people.usersHere()
    return list.flatMap(({ id, tag }) => here.filter((user) => user.id === id).map((user) => ({ ...user, tag })))
  }

  function firstAsked({ list }: AskPin, candidates: Candidate[]) {
    const current = list ? undefined : candidates.find(({ id }) => id === people.current())
    return (current ?? candidates[0])?.id
  }

  function choose(request: PinRequest) {
    const { digits, choosing } = request
    if (choosing === 'again' && digits === chosen) return end(digits)
    request.digits = ''
    request.choosing = choosing === 'new' ? 'again' : 'new'
    chosen = digits
    if (choosing === 'again') {
      request.tries++
      request.error = DIFFERENT
    }
    show(request)
  }

  /** Ended meanwhile, a request approves nothing more, but its wrong PIN still counts. */
  async function tryPin(request: PinRequest) {
    const { who, digits } = request
    if (pins.pinLeft(who)) return endWaiting(request)
    request.isTesting = true
    const isRight = await pins.pinIs(who, digits).finally(() => {
      request.isTesting = false
    })
    if (isRight) {
      pins.pinRight(who)
      if (request !== open) return
      pins.approved(who)
      return end(who)
    }

    request.tries++
    request.digits = ''
    pins.pinFail(who)
    if (pins.pinMiss(who)) return endWaiting(request)
    if (request !== open) return
    if (isSample && request.tries >= TRIES) {
      end(null)
      return toast([
        'ثلاث محاولات برمز خاطئ — سُجّلت في سجل النشاط',
        'Three wrong PIN attempts — written to the activity log',
      ])
    }
    const attempt = isSample ? request.tries : pins.pinTry(who)
    request.error = [`رمز غير صحيح — المحاولة ${attempt} من 3`, `Wrong PIN — attempt ${attempt} of 3`]
    show(request)
  }

  function endWaiting(request: PinRequest) {
    if (request !== open) return
    end(null)
    pins.pinSay(request.who)
  }

  function end(given: string | null) {
    if (!open) return
    open = undefined
    chosen = ''
    show(undefined)
    answer(given)
  }
}
