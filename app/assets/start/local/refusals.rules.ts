/*
 * Turns the one word with which the shell refuses something into an Arabic and English pair for
 * the page. The word is looked up in a fixed table, and a word without an entry falls back to a
 * general text, so a caller has something to show even for a reason added later.
 */
import type { Pair } from '../../wording/pair.rules.ts'

const OTHER: Pair = ['تعذّر إتمام الطلب. حاول مجدداً.', 'Could not complete the request. Try again.']

/** What the shell's words for a refusal tell a person. */
const REFUSALS: Partial<Record<string, Pair>> = {
  password: ['كلمة المرور غير صحيحة', 'Wrong password'],
  pin: ['الرمز السري غير صحيح', 'Wrong PIN'],
  wait: ['انتظر قليلاً ثم حاول مجدداً', 'Wait a moment and try again'],
  exists: ['هذا الحساب موجود بالفعل. سجّل الدخول للمتابعة.', 'This account already exists. Sign in to continue.'],
  storage: ['تعذّر حفظ التغيير على هذا الجهاز', 'Could not save the change on this device'],
  windows: ['أغلق نوافذ دورفاني الأخرى قبل المتابعة', 'Close the other Dorvani windows before continuing'],
  sealed: [
    'لا يمكن التحقق من الرمز على حساب ويندوز هذا. استخدم «نسيت الرمز؟»',
    'The PIN cannot be checked on this Windows account. Use “Forgot the PIN?”',
  ],
  denied: ['لا تملك صلاحية هذا الإجراء', 'You are not allowed to do this'],
}

/**
 * For example, "pin" gives "Wrong PIN", while a word missing from the table gives "Could not
 * complete the request. Try again."
 */
export const refusalText = (word: string): Pair => REFUSALS[word] ?? OTHER
