// What the counting dialog says, which depends on why somebody counts and on who holds the drawer.
import type { Pair } from '../../wording/pair.rules.ts'
import type {} from '../core/ph.ts'
import { ROLE_NAMES } from '../signin/who.rules.ts'
import type { CountMode } from './count-form.ts'
import { shortTillName } from './till-devices.rules.ts'

/**
 * Each text is a pair, Arabic first and English second; the form picks the language when it draws,
 * so these words can be built without knowing it.
 */
interface CountWords {
  title: Pair
  ok: Pair
  /** Below “Count the drawer first”. */
  hint: Pair
}

/**
 * Somebody the organisation doesn't know, or no organisation at all, gives false and so the
 * masculine forms.
 */
const isWoman = (person: string) => ORG?.person(person)?.sex === 'f'

/** `holder`: whose drawer the locked till holds. */
export function countWords(mode: CountMode, holder: string | null): CountWords {
  // Closing comes first: its words are the same whether or not the till is locked on somebody.
  if (mode === 'close') return closing()
  return holder ? takingOver(holder) : handingOver
}

function closing(): CountWords {
  const close: Pair = ['إغلاق الوردية', 'Close the shift']
  return {
    title: close,
    ok: PH.DEMO ? ['إغلاق الوردية وطباعة التقرير', 'Close shift & print report'] : close,
    hint: [
      'يظهر المبلغ المتوقع والفرق بعد المطابقة، ويُحفظ أي فرق مع تقرير الإغلاق.',
      'The expected amount and the difference show after the check, and any difference is saved with the closing report.',
    ],
  }
}

const handingOver: CountWords = {
  title: ['تسليم الجهاز', 'Hand the device over'],
  ok: ['تسليم الجهاز', 'Hand over'],
  hint: [
    'يظهر المبلغ المتوقع والفرق بعد المطابقة؛ يُسجَّل الفرق على من يُسلّم، ويبدأ المستلم على النقد المعدود.',
    'The expected amount and the difference show after the check; the difference is recorded against the person handing over, and the next person starts on the counted cash.',
  ],
}

function takingOver(holder: string): CountWords {
  const [name, nameEn] = PH.whoName(holder)
  // Arabic changes the verb and both pronouns with the holder, so the clause is swapped whole;
  // English needs just its three pronouns.
  const [confirms, he, his, theirs] = isWoman(holder)
    ? ['تؤكّد العدّ برمزها ويُحمَّل الفرق عليها', 'she', 'her', 'hers']
    : ['يؤكّد العدّ برمزه ويُحمَّل الفرق عليه', 'he', 'his', 'his']
  return {
    title: ['استلام الجهاز بعدّ الدرج', 'Take the device over with a count'],
    ok: ['استلام الجهاز', 'Take over'],
    hint: [
      `الدرج بعهدة ${name}: ${confirms}، أو يشهد مدير آخر ولا يُحمَّل على أحد.`,
      `The drawer is held by ${nameEn}: ${he} confirms the count with ${his} PIN and the difference is ${theirs}, or another manager witnesses it and it is charged to nobody.`,
    ],
  }
}

/** Who may take the drawer over, and on which other till of this branch they work now. */
export function receivers() {
  // Neither the person signed in nor the holder of the locked till can receive the drawer. Either
  // may be null, which matches no user.
  const busy = [PH.session().who, PH.lockHolder()]
  return PH.usersHere()
    .filter(({ id }) => !busy.includes(id))
    .map(({ id, name, role }) => {
      // A role without a name leaves the part after the dash empty instead of failing.
      const [ar, en] = ROLE_NAMES[role] ?? ['', '']
      const till = otherTillOf(id)
      const [on, onEn] = till ? [` · على ${till[0]}`, ` · on ${till[1]}`] : ['', '']
      return { id, text: [`${name[0]} — ${ar}${on}`, `${name[1]} — ${en}${onEn}`] satisfies Pair }
    })
}

/** What becomes of the drawer that the receiver has now. */
export function receiverNote(person: string): Pair | undefined {
  // The list's first option has an empty value: with nobody chosen there is no note, and the form
  // hides its place.
  const till = person ? otherTillOf(person) : undefined
  if (!till) return
  const [ar, en] = till
  // These forms serve the Arabic sentence only; the English one says “them” for everybody.
  const [works, takes, theirs, returns] = isWoman(person)
    ? ['تعمل', 'استلامها', 'بعهدتها', 'تعود أو تسلّمه']
    : ['يعمل', 'استلامه', 'بعهدته', 'يعود أو يسلّمه']
  return [
    `${works} الآن على ${ar}: عند ${takes} يُقفل ${ar} ويبقى درجه ${theirs} حتى ${returns} بعدّ.`,
    `Working on ${en} now: on taking over, ${en} is locked and its drawer stays with them until they return or hand it over with a count.`,
  ]
}

function otherTillOf(person: string): Pair | undefined {
  const till = PH.devOfName(person)
  // A till counts only if it belongs to this branch and isn't the one being counted. Otherwise the
  // answer is undefined, and both the list entry and the note leave it out.
  return till && till.unit === PH.HERE && till.id !== PH.devShift().dev ? shortTillName(till) : undefined
}
