// The button at the end of a table's head that opens its columns.
import { setColumns, tableInfo } from './arrange.ts'
import { type ColumnActions, type ColumnMenu, closeColumnMenu, openAnchor, openColumnMenu } from './column-menu.ts'
import { lastHead } from './read.ts'
import { gearOf } from './tools.ts'

/**
 * Puts the gear right before the toggle, or at the very end when the head has none. The test first
 * keeps a repeated call from touching the page when the gear already stands there.
 */
export function placeGear(table: HTMLTableElement) {
  const gear = gearOf(table)
  const last = lastHead(table)
  const toggle = last?.querySelector(':scope > .cd-tg') ?? null
  if (last && (gear.parentNode !== last || gear.nextElementSibling !== toggle)) last.insertBefore(gear, toggle)
}

/** The same gear closes what it has opened. */
export function pressGear(table: HTMLTableElement) {
  const gear = gearOf(table)
  if (openAnchor() === gear) closeColumnMenu()
  else openColumnMenu(gear, () => menuOf(table), actionsOn(table))
}

/**
 * Runs at each drawing of the menu, so a change made through `actionsOn` shows at once.
 */
function menuOf(table: HTMLTableElement): ColumnMenu {
  const { key, columns, isStyled } = tableInfo(table)
  const { order, off } = setColumns(key, columns.length)
  // A styled table keeps the order of its own columns and offers no moving; others follow the
  // saved order.
  const ids = isStyled ? columns.map(({ id }) => id) : order
  return {
    title: TAV.t('أعمدة الجدول', 'Table columns'),
    order: !isStyled,
    density: table.closest('.view')?.matches('.cu-compact') ? 'compact' : 'comfortable',
    layout: PH.cards.eligible(table) ? PH.cards.mode(key) : undefined,
    layoutLocked: PH.ui.frozen(`t:${key}.mode`),
    cols: ids.flatMap((id) => {
      // Ids are places in `columns`, as text: '2' finds the third column. An id without a column
      // is dropped, as is a closed column.
      const column = columns[Number(id)]
      return column && !column.isClosed ? [{ id, label: column.label, on: !off.has(id), fix: column.isFixed }] : []
    }),
  }
}

function actionsOn(table: HTMLTableElement): ColumnActions {
  return (kind: string, id?: string, value?: unknown) => {
    const { key, columns } = tableInfo(table)
    const screen = `t:${key}`
    const ids = columns.map((column) => column.id)
    // Density belongs to the part of the key before the slash, not to the one table: for a key
    // 'a/b' it is saved under 'a.density'.
    if (kind === 'density') PH.ui.set(`${key.slice(0, key.indexOf('/'))}.density`, value)
    else if (kind === 'layout') PH.ui.set(`${screen}.mode`, value)
    else if (kind === 'reset') resetColumns(screen)
    else {
      PH.ui.countColumns(key, columns.length)
      if (kind === 'toggle') PH.ui.toggle(screen, 'cols', id ?? '', Boolean(value), ids)
      else PH.ui.move(screen, 'cols', id ?? '', value as -1 | 1, ids)
    }
  }
}

/**
 * Locked columns stop the whole reset, the layout mode included. Density is saved elsewhere and
 * stays as it is.
 */
function resetColumns(screen: string) {
  if (PH.ui.frozen(`${screen}.cols`)) {
    TAV.toast(TAV.t('هذا العنصر قفله المدير لهذا الدور', 'The manager has locked this item for this role'), 'info')
  } else PH.ui.clear(screen, 'cols', 'n', 'mode')
}
