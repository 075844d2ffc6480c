// The account holder's first PIN for this screen: an offline pharmacy starts without one, and the first question for it
// lets the holder choose it.
import type { AskPin, ChoosePin } from './pin-request.rules.ts'
import type { PinPeople, StaffPins } from './pins.rules.ts'

interface FirstPinOptions {
  holder: string
  hasPin: () => boolean
  pins: Pick<StaffPins, 'managers' | 'approved'>
  people: Pick<PinPeople, 'usersHere' | 'current'>
  choosePin: (ask: ChoosePin) => Promise<string | null>
  askPin: (ask: AskPin) => Promise<string | null>
  /** Answers whether the PIN was stored; the person has been told. */
  keep: (pin: string) => Promise<boolean>
}

export function createFirstPin({ holder, hasPin, pins, people, choosePin, askPin, keep }: FirstPinOptions) {
  return {
    /** For the PIN pad: answers in its place while the question concerns a holder without a PIN. */
    pinGate: (ask: AskPin) => (hasPin() || !concernsHolder(ask) ? undefined : answer(ask)),

    /**
     * Takes over the lock of a holder who couldn't come back: at the lock it is too late to choose a PIN. Whoever locks by
     * hand chooses it first.
     */
    lockGate(person: string, isAuto: boolean, lock: () => void) {
      if (person !== holder || hasPin()) return false
      if (!isAuto) void choose().then((isKept) => isKept && lock())
      return true
    },

    /** For whoever wants the PC to lock by itself. Answers whether the holder has a PIN now. */
    ensurePin: async () => hasPin() || choose(),
  }

  /** Answers whether the holder has a PIN now. */
  async function choose() {
    const pin = await choosePin({
      who: holder,
      title: ['اختر رمز الدخول', 'Choose your PIN'],
      note: [
        'رمز من 4 أرقام لفتح القفل وموافقات المدير. أدخله مرتين.',
        'A 4-digit PIN for unlocking and manager approvals. Enter it twice.',
      ],
    })
    return pin !== null && (await keep(pin))
  }

  async function answer(ask: AskPin) {
    const isKept = await choose()
    // Somebody else may answer, too.
    if (!asksHolderAlone(ask)) return askPin({ ...ask, gated: true })
    if (!isKept) return null
    pins.approved(holder)
    return holder
  }

  function concernsHolder({ who, list, need }: AskPin) {
    if (who) return who === holder
    if (list) return list.some(({ id }) => id === holder)
    return need === 'manager' && pins.managers().some(({ id }) => id === holder)
  }

  function asksHolderAlone({ who, list, need }: AskPin) {
    if (who) return true
    if (list) return list.every(({ id }) => id === holder)
    return need === 'manager' && people.current() === holder
  }
}
