// How a hand-over is told: in the cash book, in the logs and to whoever took the drawer.
import { num } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { drawerWords } from './count.rules.ts'
import { shortTillName, type TillDevice } from './till-devices.rules.ts'

/** Who took part, and what was counted. */
export interface HandOver {
  /** Person ids. */
  from: string
  to: string
  /**
   * Decides the wording throughout: a holder who is present hands the drawer over, while from one
   * who is away it is taken after the lock.
   */
  isAway: boolean
  conf: string | null
  /**
   * When set, it outranks the holder in the texts: the difference is then told as charged to
   * nobody.
   */
  witness: string | null
  /** Who answers for the difference. */
  charged: string | null
  /** Cash expected and counted. */
  exp: number
  cnt: number
}

interface WordOptions {
  nameOf: (person: string) => Pair
  isWoman: (person: string) => boolean
  /**
   * A function, so the till's name is read anew for each text instead of being fixed when the
   * words are created.
   */
  till: () => TillDevice
}

export function handOverWords({ nameOf, isWoman, till: here }: WordOptions) {
  return { bookNote, activity, organisation, summary }

  // Three cases: a plain hand-over between two people present, a count that a manager witnessed,
  // and one that the absent holder confirmed. Only the last two say who bears the difference.
  function bookNote({ from, to, isAway, witness }: HandOver): Pair {
    const [till, tillEn] = shortTillName(here())
    const [giver, giverEn] = nameOf(from)
    const [receiver, receiverEn] = nameOf(to)
    // The pieces carry their own spaces and dashes, because `joined` puts nothing between them.
    const start: Pair = [`فرق عدّ · ${till} — `, `Count difference · ${tillEn} — `]
    if (!isAway) {
      return joined(start, [`تسليم من ${giver} إلى ${receiver}`, `hand-over from ${giverEn} to ${receiverEn}`])
    }
    const counted: Pair = [`عدّه ${receiver} بعد قفل ${giver}، `, `counted by ${receiverEn} after ${giverEn}’s lock, `]
    if (witness) {
      const [manager, managerEn] = nameOf(witness)
      return joined(start, counted, [
        `بشهادة ${manager}، غير محمَّل على أحد`,
        `witnessed by ${managerEn}, charged to nobody`,
      ])
    }
    // Reached only when the holder was away and nobody witnessed, so the confirmation is the
    // holder's own.
    const [confirmed, his] = isWoman(from) ? ['أكّدته برمزها', 'her'] : ['أكّده برمزه', 'his']
    return joined(start, counted, [`على ${giver} (${confirmed})`, `charged to ${giverEn} (confirmed with ${his} PIN)`])
  }

  /** For the activity log, of whoever counted. */
  function activity(change: HandOver) {
    const { from, to, isAway } = change
    const [short, shortEn] = shortTillName(here())
    const [giver, giverEn] = nameOf(from)
    const [receiver, receiverEn] = nameOf(to)
    const cnt = num(change.cnt)
    // With 250,000 expected and 245,000 counted, the English detail reads "counted 245,000 · short
    // by 5,000". An exact count is told too, as "drawer exact".
    const detail = joined([`المعدود ${cnt} · `, `counted ${cnt} · `], drawerWords(change))
    // The log speaks of whoever counted, so the subject changes: the giver when present, the
    // receiver when the giver is away. The gender of the Arabic verb has to follow that same
    // person.
    if (!isAway) {
      const handed = isWoman(from) ? 'سلّمت' : 'سلّم'
      return { what: [`${handed} ${short} إلى ${receiver}`, `Handed ${shortEn} over to ${receiverEn}`] as Pair, detail }
    }
    const took = isWoman(to) ? 'استلمت' : 'استلم'
    const what: Pair = [`${took} ${short} من ${giver} بعد القفل`, `Took ${shortEn} over from ${giverEn} after the lock`]
    return { what, detail: joined(detail, [' · ', ' · '], whoConfirmed(change)) }
  }

  // Uses the till's full name, where the other texts use the short one, and leaves out the count
  // and how it was confirmed.
  function organisation({ from, to }: HandOver): Pair {
    const [name, nameEn] = here().name
    const [giver, giverEn] = nameOf(from)
    const [receiver, receiverEn] = nameOf(to)
    return [`سُلّم «${name}» من ${giver} إلى ${receiver}`, `“${nameEn}” handed over from ${giverEn} to ${receiverEn}`]
  }

  // Makes sense only for a holder who was away; `activity` calls it after that check. Without a
  // witness it names the holder.
  function whoConfirmed({ from, witness }: HandOver): Pair {
    if (witness) {
      const [manager, managerEn] = nameOf(witness)
      return [`بشهادة ${manager} — غير محمَّل على أحد`, `witnessed by ${managerEn} — charged to nobody`]
    }
    const [giver, giverEn] = nameOf(from)
    return isWoman(from)
      ? [`أكّدته ${giver} برمزها`, `confirmed by ${giverEn} with her PIN`]
      : [`أكّده ${giver} برمزه`, `confirmed by ${giverEn} with his PIN`]
  }

  // Built up from parts, so that whoever took the drawer reads only what applies.
  function summary(change: HandOver): Pair {
    const { to, exp, cnt, witness } = change
    const [receiver, receiverEn] = nameOf(to)
    const took = isWoman(to) ? 'استلمت' : 'استلم'
    const parts: Pair[] = [
      [`${took} ${receiver} الجهاز على ${num(cnt)} د.ع`, `${receiverEn} took the device over on IQD ${num(cnt)}`],
    ]
    // Unlike in the log, an exact count adds nothing here: the amount taken over already says it.
    if (cnt !== exp) parts.push([' — ', ' — '], drawerWords(change))
    if (witness) parts.push([` · بشهادة ${nameOf(witness)[0]}`, ` · witnessed by ${nameOf(witness)[1]}`])
    return joined(...parts)
  }
}

/**
 * Joins Arabic with Arabic and English with English, in the order given. Separators must therefore
 * be passed as pairs too, even where both languages use the same sign.
 */
const joined = (...parts: Pair[]): Pair => [parts.map(([ar]) => ar).join(''), parts.map(([, en]) => en).join('')]
