// How screens word their texts, numbers and dates: members that the page shells offer them.
import { esc, html, ltr, type Markup } from '../markup.ts'
import { drawIcons, iconNamed, placeholdersIn } from '../toolkit/icons.ts'
import { type Day, daysFrom, MONTHS, startOfDay, toDate, when } from './dates.rules.ts'
import { type CountOptions, count, NOUNS, type Noun } from './nouns.rules.ts'
import { DINAR, money, num, num1, parseN, whole } from './numbers.rules.ts'
import { half, type Pair } from './pair.rules.ts'
import { hit, norm } from './search.rules.ts'

/** Label, value, text below, class of the value, more attributes of the card. */
export type Figure = [label: unknown, value: unknown, below?: unknown, look?: string, attributes?: Markup]

/** Words in the language that the page has at that moment. `clock` answers the day that the workplace lives in. */
export function shellWording(clock: () => Date, nouns = NOUNS) {
  const today = () => startOfDay(clock())
  return {
    $: <E extends Element = HTMLElement>(selector: string, root: ParentNode = document) =>
      root.querySelector<E>(selector),
    $$: <E extends Element = HTMLElement>(selector: string, root: ParentNode = document) => [
      ...root.querySelectorAll<E>(selector),
    ],
    esc,
    ltr,
    ico: iconNamed,
    T: (pair: Pair | null | undefined) => half(pair, TAV.lang),
    num,
    num1,
    money: (amount: unknown) => money(whole(amount), TAV.lang, TAV.cur),
    parseN,
    NOUNS: nouns,
    count: (n: unknown, noun: string | Noun, options?: CountOptions) =>
      count(n, typeof noun === 'string' ? (nouns as Partial<Record<string, Noun>>)[noun] : noun, TAV.lang, options),
    norm,
    hit,
    MONTHS,
    today,
    toDate: (day: Day) => toDate(day, today()),
    daysFrom: (day: Day) => daysFrom(day, today()),
    when: (day: Day, time?: string) => when(day, time, today(), TAV.lang),
    figs,
    segBtns,
  }
}

/** Money without a fraction, and icons drawn only where they show: a hidden view draws its own when it is shown. */
export function shareWording() {
  TAV.cur = { ...DINAR }
  TAV.money = (amount) => money(whole(amount), TAV.lang, TAV.cur)
  TAV.icons = (root) => {
    const all = [...placeholdersIn(root ?? document)]
    drawIcons(root ? all : all.filter((placeholder) => !placeholder.closest('.view:not(.active)')))
  }
}

function figs(figures: Figure[]): Markup {
  return html`${figures.map(
    ([label, value, below, look, attributes]) =>
      html`<div class="card stat" ${attributes}><span class="l">${label}</span><b class="v ${look}">${value}</b><span class="s">${below}</span></div>`,
  )}`
}

function segBtns(name: string, current: unknown, buttons: [value: unknown, label: unknown, count?: unknown][]): Markup {
  return html`${buttons.map(
    ([value, label, count]) =>
      html`<button type="button" class="${value === current && 'active'}" data-${name}="${value}">${label}${
        count !== undefined && count !== null && html` <span class="n">${count}</span>`
      }</button>`,
  )}`
}
