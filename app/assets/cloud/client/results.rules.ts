// How every operation of the cloud client answers, and what a person reads when one fails.

export type Wording = readonly [ar: string, en: string]

/**
 * Returned, not thrown: callers test `ok`, which also tells the type checker which half of
 * `CloudResult` they hold.
 */
export interface Failure {
  ok: false
  /**
   * For the program to branch on. It can be coarser than the wording: a change that could not be
   * saved has the code `other` but its own text.
   */
  code: string
  /**
   * Ready to show, in Arabic and English; not necessarily what `say(code)` gives.
   */
  error: Wording
}

/** `ok`, with members of its own, or why not. */
export type CloudResult<T extends object = object> = ({ ok: true } & T) | Failure

/**
 * Keyed by the code of a failure. The backup pages keep a table of their own in which `code`,
 * `same` and `denied` read differently, so a word from there must not be looked up here. A code
 * without an entry still gets an answer, the general one, so a forgotten entry shows up only as
 * vague wording.
 */
const SAY: Record<string, Wording> = {
  credentials: ['البريد أو كلمة المرور غير صحيحة', 'Wrong email or password'],
  unconfirmed: ['لم يُؤكَّد البريد بعد — أدخل الرمز الذي وصلك', 'The email is not confirmed yet — enter the code we sent'],
  exists: ['يوجد حساب بهذا البريد — سجّل الدخول', 'There is already an account with this email — sign in'],
  weak: ['كلمة المرور قصيرة — 8 أحرف على الأقل', 'The password is too short — at least 8 characters'],
  same: ['اختر كلمة مرور تختلف عن السابقة', 'Choose a password different from the old one'],
  email: ['البريد الإلكتروني غير صحيح', 'The email address is not valid'],
  rate: ['محاولات كثيرة — انتظر دقيقة ثم حاول', 'Too many tries — wait a minute and try again'],
  network: ['لا يوجد اتصال بالإنترنت', 'No internet connection'],
  code: ['الرمز غير صحيح أو انتهت مدته', 'The code is wrong or has expired'],
  nocode: ['لا يوجد مكان عمل بهذا الرمز', 'No workplace has this code'],
  codes: ['رموز خاطئة كثيرة — حاول بعد ساعة', 'Too many wrong codes — try again in an hour'],
  pin: ['الرمز غير صحيح', 'Wrong PIN'],
  wait: ['محاولات كثيرة — انتظر خمس دقائق', 'Too many tries — wait five minutes'],
  nopin: ['لم يضع المدير رمزاً بعد', 'The manager has not set a PIN yet'],
  denied: ['لا تملك صلاحية هذا الإجراء', 'You are not allowed to do this'],
  config: ['التطبيق غير مربوط بالخادم بعد', 'The app is not connected to its server yet'],
  waiting: [
    'أُرسل طلبك — بانتظار موافقة المدير. افتح التطبيق بعد الموافقة',
    'Your request was sent — waiting for the manager to approve. Open the app again once approved',
  ],
  orgcode: [
    'هذا رمز انضمام لمجموعة — أنشئ مكانك أولاً ثم اطلب الانضمام',
    'This code joins a group of units — create your place first, then ask to join',
  ],
  cardcode: [
    'هذا الرمز للربط بين الأماكن — أنشئ مكانك أولاً ثم امسحه من داخل التطبيق',
    'This code is for linking units. Create your place first, then scan it inside the app.',
  ],
  itemcode: [
    'هذا رمز وصفة أو طلب تحليل — افتحه من داخل الصيدلية أو المختبر',
    'This is a prescription or lab-order code — open it inside your pharmacy or lab',
  ],
  nopatient: ['لا يوجد هذا المريض', 'No such patient'],
  soon: [
    'هذه النسخة للصيدليات — تطبيق العيادة والمختبر قريباً',
    'This release is for pharmacies — the clinic and lab apps are coming soon',
  ],
  desklater: [
    'تحديد أطباء السكرتارية يعمل بعد تحديث دورفاني على كل أجهزة العيادة',
    'Choosing a secretary’s doctors works once Dorvani is updated on every PC of the clinic',
  ],
  phonecred: ['الرقم أو كلمة المرور غير صحيحة', 'Wrong phone number or password'],
  phoneexists: [
    'يوجد حساب بهذا الرقم — سجّل الدخول برقمك وكلمة المرور',
    'There is already an account with this number — sign in with it and your password',
  ],
  phonebad: ['رقم الهاتف غير صحيح', 'The phone number is not valid'],
  nophone: [
    'الحسابات برقم الهاتف غير مفعّلة على الخادم بعد',
    'Accounts on a phone number are not switched on on the server yet',
  ],
}
/**
 * Also the wording of the code `other` itself, which has no entry in the table.
 */
const OTHER: Wording = ['تعذّر إتمام الطلب — حاول مرة أخرى', 'Something went wrong — try again']

/**
 * The own-property check matters because a plain object inherits names: without it,
 * `say('toString')` would return a function instead of a pair of texts.
 */
export const say = (code: string): Wording => (Object.hasOwn(SAY, code) && SAY[code]) || OTHER

/**
 * The default is worked out at each call from the code given. Passing a wording replaces only the
 * text, so `fail('other', NOT_SAVED)` still carries the code `other`.
 */
export const fail = (code: string, error = say(code)): Failure => ({ ok: false, code, error })

/** What the shell refused to do with this PC's offline account. */
export function failOffline(word: string): Failure {
  // The one word that gets a more telling code here, so a locked account reads as a lack of
  // permission.
  if (word === 'locked') return fail('denied')
  // Other words are not passed on as codes; they all become `other`, and `storage` differs only in
  // its text. `NOT_SAVED` is declared further down, which works because it is read when the
  // function is called, after the module has loaded.
  return fail('other', word === 'storage' ? NOT_SAVED : OTHER)
}

/** This PC's disk or its browser storage took nothing. */
export const NOT_SAVED: Wording = ['تعذّر حفظ التغيير على هذا الجهاز', 'Could not save the change on this device']
