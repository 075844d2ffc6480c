// One of a few ways to go on, each with what it means.
import { html } from '../../markup.ts'

/** Draws the ways, told apart by the attribute of their buttons. */
export function choices(attribute: string, chosen: string | undefined) {
  return (value: string, isOpen: boolean, title: string, note: string) => html`<label class="choice">
    <input class="ck" type="radio" name="${attribute}" ${html`${attribute}="${value}"`} ${value === chosen && html`checked`} ${!isOpen && html`disabled`}>
    <span><b>${title}</b><small>${note}</small></span>
  </label>`
}
