// Whose PIN is asked.
import { initialOf } from '../cloud/account.rules.ts'
import { chosenLanguage } from '../language.ts'
import { html } from '../markup.ts'
import { half, type Pair } from '../wording/pair.rules.ts'

export interface Who {
  n: string | Pair
  /** Stands in the circle in place of the first letter. */
  av?: string
}

/** Texts stay as they were when their box was shown, also when the page changes its language. */
export const say = (ar: string, en: string) => half([ar, en], chosenLanguage())

/** The name as shown, then the one of the other language. */
export function namesOf(who: Who | undefined): [shown: string, ...others: string[]] {
  if (!who) return ['']
  if (typeof who.n === 'string') return [who.n]
  const [ar, en] = who.n
  return [say(ar, en), say(en, ar)]
}

export function personMark(who: Who | undefined) {
  const [name] = namesOf(who)
  return html`<span class="av" aria-hidden="true">${who?.av || initialOf(name)}</span><b>${name}</b>`
}
