import { html, type Markup } from '../assets/markup.ts'

export const arabic = document.documentElement.lang === 'ar'

export function t(ar: string, en: string) {
  return arabic ? ar : en
}

/** One card of the sheet, so many of its 24 columns wide. */
export function part(width: number, title: string, content: Markup): Markup {
  return html`<section class="card" style="grid-column: span ${width}"><h3>${title}</h3>${content}</section>`
}
