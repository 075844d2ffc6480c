// The PINs that a hand-over takes: the receiver's, and while the drawer's holder is away that of whoever confirms the
// count.
import { num } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { PinRequests } from '../signin/pin-request.rules.ts'
import { VERIFIED } from '../signin/pins.rules.ts'
import type { Notes } from './count.rules.ts'
import type { HandOverOptions, HandOvers } from './hand-over.rules.ts'
import { shortTillName } from './till-devices.rules.ts'

interface AskOptions extends Pick<HandOverOptions, 'people' | 'isWoman' | 'till' | 'view'> {
  handOvers: HandOvers
  askPin: PinRequests['askPin']
}

export type HandOverPins = ReturnType<typeof createHandOverPins>

/** Who confirms a count while the holder is away. */
export type Confirmation = 'holder' | 'witness'

interface AskMore {
  notes?: Notes
  confMode?: Confirmation
  /** What whoever counted saw as expected in the drawer. */
  exp?: number
}

/**
 * Asks for the PINs one after the other and calls handOvers.handover only once all are given.
 * Until then nothing is recorded, so stopping at any question leaves the drawer with its holder.
 */
export function createHandOverPins({ handOvers, people, isWoman, till, view, askPin }: AskOptions) {
  /** Typed their PIN before the drawer was counted. */
  let isKnown: string | undefined

  return {
    // Passing `undefined` forgets the receiver again, so that the PIN is asked for after the
    // count.
    expectReceiver(person: string | undefined) {
      isKnown = person
    },

    /** Answers whether the hand-over was recorded. */
    async handoverAsk(to: string, counted: number, { notes, confMode, exp = view().expected }: AskMore = {}) {
      const { from, isAway } = handOvers.giver()
      // Checked before any question, so that nobody types a PIN for a hand-over that has no giver
      // or no receiver.
      if (!to || !from) return false
      // A PIN typed beforehand serves one attempt only. It is forgotten before the first wait, so
      // if this attempt fails or is called off, the next one asks again. It also counts for that
      // same person alone.
      const wasKnown = isKnown === to
      isKnown = undefined
      if (!wasKnown && !(await askPin(receiverQuestion(to)))) return false

      const witnesses = handOvers.witnesses(from, to)
      // A witness is possible only if somebody qualifies; with an empty list the question goes to
      // the holder instead.
      const isWitnessed = confMode === 'witness' && witnesses.length > 0
      // Three outcomes: `undefined` where no confirmation is needed, because the holder is present
      // or takes their own drawer back; `null` where the question was not answered; otherwise what
      // askPin gives.
      const conf =
        isAway && from !== to
          ? await askPin({
              list: isWitnessed
                ? witnesses.map(({ id }) => ({ id, tag: WITNESS }))
                : [{ id: from, tag: holderTag(from) }],
              ...confirmQuestion(from, to, counted, isWitnessed),
            })
          : undefined
      // Must compare with `null` exactly. A looser test would also stop every hand-over that needs
      // no confirmation.
      if (conf === null) return false
      // A sale in another window would be booked as a difference that nobody saw. The form shows it now.
      if (view().expected !== exp) return false
      // The PINs themselves are not passed on: VERIFIED tells that the questions above have
      // already settled them. `confPin` is sent along even where `conf` is `undefined`.
      return handOvers.handover(to, counted, { pin: VERIFIED, notes, conf, confPin: VERIFIED })
    },
  }

  function receiverQuestion(to: string) {
    const [ar, en] = nameOf(to)
    // Arabic verbs and pronouns follow the receiver's gender; in English only the pronoun does.
    const [takes, own, ownEn] = isWoman(to) ? ['تستلم', 'برمزها هي', 'her'] : ['يستلم', 'برمزه هو', 'his']
    return {
      who: to,
      title: ['رمز المستلم', 'Receiver’s PIN'] as Pair,
      note: [`${takes} ${ar} الجهاز ${own}.`, `${en} takes the device over with ${ownEn} own PIN.`] as Pair,
    }
  }

  // In both cases it is the receiver who counted. What differs is who answers for a difference:
  // nobody when another manager witnesses, the absent holder when they confirm. The text must say
  // so before the PIN is typed.
  function confirmQuestion(
    from: string,
    to: string,
    counted: number,
    isWitnessed: boolean,
  ): { title: Pair; note: Pair } {
    const [short, shortEn] = shortTillName(till())
    const [holder, holderEn] = nameOf(from)
    const [receiver, receiverEn] = nameOf(to)
    const cnt = num(counted)
    if (isWitnessed) {
      return {
        title: [`شاهد على عدّ ${short}`, `Witness the count of ${shortEn}`],
        note: [
          `عدّ ${receiver} ${cnt} في درج ${short} بعهدة ${holder}. يشهد مدير آخر برمزه؛ لا يُحمَّل الفرق على أحد.`,
          `${receiverEn} counted ${cnt} in the drawer of ${shortEn}, held by ${holderEn}. Another manager witnesses it with their PIN; the difference is charged to nobody.`,
        ],
      }
    }
    // Here the wording follows the holder, not the receiver, since it is the holder who confirms.
    const [confirms, charged, his, hisOwn] = isWoman(from)
      ? [`تؤكّد ${holder} العدّ`, 'برمزها ويُحمَّل الفرق عليها', 'her', 'hers']
      : [`يؤكّد ${holder} العدّ`, 'برمزه ويُحمَّل الفرق عليه', 'his', 'his']
    return {
      title: [`تأكيد عدّ ${short}`, `Confirm the count of ${shortEn}`],
      note: [
        `عدّ ${receiver} ${cnt} في درج ${short}. ${confirms} ${charged}.`,
        `${receiverEn} counted ${cnt} in the drawer of ${shortEn}. ${holderEn} confirms the count with ${his} PIN and the difference is ${hisOwn}.`,
      ],
    }
  }

  function holderTag(from: string): Pair {
    return isWoman(from)
      ? ['صاحبة العهدة — يُحمَّل الفرق عليها', 'Holds the drawer — the difference is hers']
      : ['صاحب العهدة — يُحمَّل الفرق عليه', 'Holds the drawer — the difference is theirs']
  }

  function nameOf(person: string): Pair {
    // Somebody who is not among the people is shown by id in both languages, so the questions can
    // still be asked.
    return people.person(person)?.name ?? [person, person]
  }
}

const WITNESS: Pair = ['شاهد — لا يُحمَّل الفرق على أحد', 'Witness — the difference is charged to nobody']
