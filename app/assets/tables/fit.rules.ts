// How the columns of a table share the width of their wrapper: names get room first, then everything breathes.
import type { Column } from './columns.rules.ts'

export interface Fit {
  /** By column, in whole px; 0 for a hidden one. */
  widths: number[]
  main?: Column
}

const NAME =
  /^(الصنف|الزبون|المورّد|المورد|الموظف|الاسم|المريض|العضو|الجهة|العرض|الدواء|الشركة|الوحدة|المصروف|Item|Customer|Supplier|Employee|Name|Patient|Member|Offer|Drug|Medicine|Company|Unit|Expense)/i

const SPARE = 16
const WIDEST_NAME = 520
const MOST_GROWTH = 2.5

/** Nothing when the columns don't fit: the table then keeps its natural widths and scrolls. */
export function fitColumns(columns: Column[], natural: number[], width: number, sharesAll: boolean): Fit | undefined {
  const shown = columns.filter((column) => column.isShown)
  const widthOf = (column: Column) => natural[column.at] ?? 0
  const sum = shown.reduce((all, column) => all + widthOf(column), 0)
  if (sum + SPARE > width) return

  const texts = shown.filter((column) => !column.isNumeric && !column.isTick && !column.isAction)
  const main = mainOf(
    texts.filter((column) => !column.isDate && !column.isStatus),
    widthOf,
  )
  const widths = columns.map((column) => (column.isShown ? widthOf(column) : 0))
  let slack = width - 2 - sum
  if (main) {
    const most = Math.min(widthOf(main) * MOST_GROWTH, WIDEST_NAME) - widthOf(main)
    const extra = Math.max(0, Math.min(slack, most))
    widths[main.at] = widthOf(main) + extra
    slack -= extra
  }
  const others = shown.filter((column) => column !== main)
  const data = others.filter((column) => !column.isTick && !column.isAction)
  const last = shown.at(-1)
  const sharing = [
    sharesAll ? data : [],
    texts.filter((column) => column !== main),
    last?.isAction ? [last] : [],
    others,
    shown,
  ].find((group) => group.length > 0)
  for (const column of sharing ?? []) widths[column.at] = (widths[column.at] ?? 0) + slack / (sharing?.length ?? 1)
  return { widths: widths.map(Math.floor), main }
}

function mainOf(candidates: Column[], widthOf: (column: Column) => number) {
  const named = candidates.find((column) => NAME.test(column.label))
  if (named) return named
  const widest = Math.max(...candidates.map(widthOf))
  return candidates.find((column) => widthOf(column) === widest)
}
