// What the steps of the start page are made of.
import type { IconName } from '../icons.ts'
import { html, ico, type Markup } from '../markup.ts'

/** Where a step says what is wrong: "form", or the name that its check gives to `err`. */
export function message(name: string) {
  return html`<p class="msg e st-e" data-e="${name}" role="alert" hidden></p>`
}

interface RowOptions {
  icon: IconName
  title: Markup
  line?: Markup
  /** An arrow at the end: it leads on. */
  leads?: boolean
  attributes: Markup
}

/** A choice among others. Up and Down move between the rows that stand side by side. */
export function row({ icon, title, line, leads = true, attributes }: RowOptions) {
  return html`<button class="st-row mx-r" type="button" ${attributes}>
    ${ico(icon)}<span><b>${title}</b>${line && html`<small>${line}</small>`}</span>${leads && ico('chevron-right')}
  </button>`
}
