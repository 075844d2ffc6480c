/*
 * Joins a number and a noun as Arabic and English grammar ask. The value is rounded first, and the
 * rounded number picks the form: English knows one and many, Arabic goes by the last two digits.
 * The forms are read from the noun's own lists by position; just the genitive of a dual is derived
 * from its spelling. Nothing is kept between calls, and the language comes in with each.
 */
import { amongArabic, num, whole } from './numbers.rules.ts'
import type { Language } from './pair.rules.ts'

export interface Noun {
  /**
   * The plural goes with 3 to 10 and the accusative with 11 to 99, in each further hundred too.
   * The singular also serves 0 and 100 to 102.
   */
  ar: readonly [singular: string, dual: string, plural: string, accusative: string]
  /**
   * Changes just the word for "one" that follows a single thing; the other forms ignore it.
   */
  feminine?: true
  en: readonly [one: string, many: string]
}

/**
 * "satisfies" checks each entry but keeps the keys known, so a misspelt NOUNS.dya fails to
 * compile.
 */
export const NOUNS = {
  day: { ar: ['يوم', 'يومان', 'أيام', 'يوماً'], en: ['day', 'days'] },
  week: { ar: ['أسبوع', 'أسبوعان', 'أسابيع', 'أسبوعاً'], en: ['week', 'weeks'] },
  month: { ar: ['شهر', 'شهران', 'أشهر', 'شهراً'], en: ['month', 'months'] },
  hour: { ar: ['ساعة', 'ساعتان', 'ساعات', 'ساعة'], feminine: true, en: ['hour', 'hours'] },
  minute: { ar: ['دقيقة', 'دقيقتان', 'دقائق', 'دقيقة'], feminine: true, en: ['minute', 'minutes'] },
  order: { ar: ['طلب', 'طلبان', 'طلبات', 'طلباً'], en: ['order', 'orders'] },
  pack: { ar: ['علبة', 'علبتان', 'علب', 'علبة'], feminine: true, en: ['pack', 'packs'] },
  doctor: { ar: ['طبيب', 'طبيبان', 'أطباء', 'طبيباً'], en: ['doctor', 'doctors'] },
  clinic: { ar: ['عيادة', 'عيادتان', 'عيادات', 'عيادة'], feminine: true, en: ['clinic', 'clinics'] },
  org: { ar: ['مؤسسة', 'مؤسستان', 'مؤسسات', 'مؤسسة'], feminine: true, en: ['organisation', 'organisations'] },
  patient: { ar: ['مريض', 'مريضان', 'مرضى', 'مريضاً'], en: ['patient', 'patients'] },
  visit: { ar: ['زيارة', 'زيارتان', 'زيارات', 'زيارة'], feminine: true, en: ['visit', 'visits'] },
  rx: { ar: ['وصفة', 'وصفتان', 'وصفات', 'وصفة'], feminine: true, en: ['prescription', 'prescriptions'] },
  item: { ar: ['دواء', 'دواءان', 'أدوية', 'دواءً'], en: ['medicine', 'medicines'] },
  test: { ar: ['فحص', 'فحصان', 'فحوص', 'فحصاً'], en: ['test', 'tests'] },
  result: { ar: ['نتيجة', 'نتيجتان', 'نتائج', 'نتيجة'], feminine: true, en: ['result', 'results'] },
  message: { ar: ['رسالة', 'رسالتان', 'رسائل', 'رسالة'], feminine: true, en: ['message', 'messages'] },
  screen: { ar: ['شاشة', 'شاشتان', 'شاشات', 'شاشة'], feminine: true, en: ['screen', 'screens'] },
  device: { ar: ['جهاز', 'جهازان', 'أجهزة', 'جهازاً'], en: ['device', 'devices'] },
  alert: { ar: ['تنبيه', 'تنبيهان', 'تنبيهات', 'تنبيهاً'], en: ['alert', 'alerts'] },
  year: { ar: ['سنة', 'سنتان', 'سنوات', 'سنة'], feminine: true, en: ['year', 'years'] },
  link: { ar: ['رابط', 'رابطان', 'روابط', 'رابطاً'], en: ['link', 'links'] },
  referral: { ar: ['إحالة', 'إحالتان', 'إحالات', 'إحالة'], feminine: true, en: ['referral', 'referrals'] },
  row: { ar: ['سطر', 'سطران', 'أسطر', 'سطراً'], en: ['row', 'rows'] },
  entry: { ar: ['قيد', 'قيدان', 'قيود', 'قيداً'], en: ['entry', 'entries'] },
} satisfies Record<string, Noun>

export interface CountOptions {
  /** The noun alone, in the form that fits the number. */
  bare?: boolean
  /** After a preposition, which changes the Arabic dual alone: "من جهازين". */
  gen?: boolean
}

/** A number with its noun; the number alone without a noun. */
export function count(value: unknown, noun: Noun | undefined, language: Language, { bare, gen }: CountOptions = {}) {
  // Rounded before a form is chosen, so that noun and shown number agree: 1.4 gives "1 day".
  const n = whole(value)
  if (!noun) return num(n)
  if (language === 'en') {
    // Only 1 itself takes the first form; 0 and -1 read "0 days" and "-1 days".
    const word = noun.en[n === 1 ? 0 : 1]
    return bare ? word : `${num(n)} ${word}`
  }
  const word = n === 2 && gen ? genitive(noun.ar[1]) : arabicForm(n, noun)
  // The dual already says "two", so no digit stands beside it.
  if (bare || n === 2) return word
  if (n === 1) return `${word} ${noun.feminine ? 'واحدة' : 'واحد'}`
  return `${amongArabic(num(n))} ${word}`
}

function arabicForm(n: number, { ar: [singular, dual, plural, accusative] }: Noun) {
  if (n === 1) return singular
  if (n === 2) return dual
  const size = Math.abs(n)
  const end = size % 100
  // 111 ends in 11 and takes the accusative, while 103 ends in 3 and takes the plural.
  if (end >= 11) return accusative
  if (end >= 3) return plural
  // What is left ends in 0, 1 or 2. 0, 100 and 102 take the singular; -1 and -2 come here too and
  // take the plural.
  return size === 0 || size >= 100 ? singular : plural
}

/** Of a dual, alone or with a noun that it rules: "عمليتا بيع" becomes "عمليتي بيع". */
function genitive(dual: string) {
  // The first replacement turns a dual that stands alone. One that rules a noun has lost its final
  // ن, so the second turns the ا before the space.
  return dual.replace(/ان$/, 'ين').replace(/ا /, 'ي ')
}
