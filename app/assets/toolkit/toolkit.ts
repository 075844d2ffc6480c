// `TAV`: what every page loads before its own modules. A page shell may replace or wrap members later, so that
// everyone, the toolkit too, reaches them by `TAV.` at every use.
import { icons } from '../icons.ts'
import { type Language, showLanguage } from '../language.ts'
import type { Markup } from '../markup.ts'
import { type Currency, DINAR, money } from '../wording/numbers.rules.ts'
import { readClicks } from './clicks.ts'
import { drawIcons, placeholdersIn } from './icons.ts'
import { openToKeyboard } from './keyboard.ts'
import { type PrintChoice, printContent } from './print.ts'
import { exportTables } from './tables.ts'
import { showToast } from './toast.ts'
import { showView } from './views.ts'

declare global {
  var TAV: Toolkit
  /** What stands inside each icon's picture, by the icon's name. */
  var TAVICONS: Partial<Record<string, string>>
}

export interface Toolkit {
  /** Arabic until the document is ready. */
  lang: Language
  cur: Currency
  /** The text in the page's language. */
  t<T>(ar: T, en: T): T
  money(amount: unknown): string
  /** Draws the icon of every `<i data-icon="name"></i>`, in the whole document or in one element. */
  icons(root?: ParentNode): void
  /** The page's one status line, for 3.2 seconds. */
  toast(message: string, kind?: 'info'): void
  setLang(language: string): void
  /** Answers whether the page has this view. */
  go(view: string): boolean
  /** Answers whether it was printed: false also for a cancel, and while another print of the page is under way. */
  printContent(content: Markup | Element | null | undefined, choice?: PrintChoice): Promise<boolean>
  /** Saves the tables that the container shows as `name`.csv. Answers false when it shows none. */
  exportTables(container: Element, name: string): boolean
}

declare global {
  interface DocumentEventMap {
    langchange: CustomEvent<Language>
    viewchange: CustomEvent<string>
  }
}

const LANGUAGE_KEY = 'tavrel.lang'

export function install() {
  globalThis.TAVICONS = icons
  globalThis.TAV = {
    lang: 'ar',
    cur: { ...DINAR },
    t: (ar, en) => (TAV.lang === 'ar' ? ar : en),
    money: (amount) => money(amount, TAV.lang, TAV.cur),
    icons: (root = document) => drawIcons(placeholdersIn(root)),
    toast: showToast,
    setLang,
    go: showView,
    printContent,
    exportTables,
  }
  readClicks()
  openToKeyboard()
  addEventListener('hashchange', () => TAV.go(location.hash.slice(1)))
  document.addEventListener('DOMContentLoaded', start)
}

function start() {
  TAV.setLang(savedLanguage())
  if (!TAV.go(location.hash.slice(1))) {
    const first = document.querySelector('.view')
    if (first) TAV.go(first.id.replace(/^v-/, ''))
  }
  TAV.icons()
}

function setLang(language: string) {
  TAV.lang = language === 'en' ? 'en' : 'ar'
  showLanguage(TAV.lang)
  try {
    localStorage.setItem(LANGUAGE_KEY, TAV.lang)
  } catch {} // the page then keeps the language until it closes
  document.dispatchEvent(new CustomEvent('langchange', { detail: TAV.lang }))
}

function savedLanguage() {
  try {
    return localStorage.getItem(LANGUAGE_KEY) ?? 'ar'
  } catch {
    return 'ar'
  }
}
