// The recovery password on paper, which is where it belongs.
import { html, ltr } from '../../markup.ts'
import { timeOf } from './cards.ts'

export const passwordSheet = (password: string) => html`<div class="paper roll">
  <header><b>${TAVACCOUNT?.place.name}</b></header>
  <section>
    <p>${TAV.t('كلمة استرداد النسخ الاحتياطية', 'Recovery password of the backups')}</p>
    <p class="bk-sheet">${ltr(password)}</p>
  </section>
  <footer>${ltr(timeOf(TAVTIME.now()))}</footer>
</div>`
