import { latinDigits } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'

/** What is wrong with an entry; nothing when it is right. */
export const nameFault = (name: string): Pair | undefined =>
  name.trim().length < 2 ? ['اكتب اسمك الكامل', 'Enter your full name'] : undefined

export const pinFault = (pin: string): Pair | undefined =>
  /^\d{6}$/.test(latinDigits(pin)) ? undefined : ['أدخل رمزاً من ٦ أرقام', 'Enter a 6-digit PIN']

/** Support's codes begin so; everything else that recovers a PIN is a recovery password. */
export const recovery = (typed: string) => (typed.startsWith('DVR1.') ? { token: typed } : { code: typed })
