// Amounts that group their digits while they are typed.
import { latinDigits } from '../../wording/numbers.rules.ts'

interface Selection {
  start: number
  end: number
}

/** The typed text with a comma every three digits; as it is when it has a decimal point. */
export function grouped(typed: string) {
  if (/[.\u066b]/.test(typed)) return typed
  return digitsOf(typed).replace(/\B(?=(\d{3})+$)/g, ',')
}

/** Where the selection belongs in the grouped text: behind as many digits as before. */
export function moveSelection(typed: string, text: string, { start, end }: Selection): Selection {
  if (typed && start === 0 && end === typed.length) return { start, end: text.length }
  const caret = placeAfter(text, digitsOf(typed.slice(0, end)).length)
  return { start: caret, end: caret }
}

const digitsOf = (typed: string) =>
  latinDigits(typed)
    .replace(/\D/g, '')
    .replace(/^0+(?=\d)/, '')

function placeAfter(text: string, digits: number) {
  let place = 0
  for (let left = digits; left > 0 && place < text.length; place++) if (text[place] !== ',') left--
  return place
}
