// How the pharmacy words numbers and names, beyond what all workplace pages share.
import { esc, html, ltr } from '../../markup.ts'
import { num, numBad, whole } from '../../wording/numbers.rules.ts'
import { shellWording } from '../../wording/shell-wording.ts'
import { NOUNS } from './nouns.rules.ts'

export function pharmacyWording(clock: () => Date) {
  return {
    ...shellWording(clock, NOUNS),
    numBad,
    /** A record's name in the page's language. */
    pn: (record: { ar: string; en: string }) => esc(record[TAV.lang]),
    /** An amount to be taken off. */
    minus: (amount: number) =>
      TAV.lang === 'ar' ? html`${ltr(`−${num(amount)}`)} ${TAV.cur.ar}` : html`−${TAV.money(whole(amount))}`,
    /** From one time to another, or until now. */
    span: (from: string, to?: string | null) =>
      html`<span class="nw">${ltr(from)} – ${to ? ltr(to) : TAV.t('الآن', 'now')}</span>`,
  }
}
