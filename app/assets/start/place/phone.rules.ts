import { latinDigits } from '../../wording/numbers.rules.ts'

/** An Iraqi mobile number as it is dialled here: "0770 214 3380". Any other stays as it was typed. */
export function localPhone(typed: string) {
  const digits = latinDigits(typed).replace(/\D/g, '').replace(/^00/, '')
  const [, ...parts] = /^964(7\d\d)(\d{3})(\d{4})$/.exec(digits) ?? []
  return parts.length ? `0${parts.join(' ')}` : typed.trim()
}

export function isPlausiblePhone(typed: string) {
  const text = latinDigits(typed).trim()
  return /^\+?[\d\s-]+$/.test(text) && text.replace(/\D/g, '').length >= 7
}
