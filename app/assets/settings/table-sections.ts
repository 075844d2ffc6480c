// What can be arranged on the tables of a view.
import { tableInfo } from '../tables/arrange.ts'
import { hasOwnColumns, isEligible } from '../tables/read.ts'
import type { Section } from './model.ts'

/**
 * Only a table that is a direct child of `.tbl-wrap` counts, so the parent tested in
 * `tableSections` is that wrapper.
 */
const tablesOf = (view: Element) => [...view.querySelectorAll<HTMLTableElement>('.tbl-wrap > table.tbl')]

/**
 * Hidden tables count here too, so this can be true while `tableSections` finds nothing to arrange
 * yet.
 */
export const hasTables = (view: Element) => tablesOf(view).some((table) => hasOwnColumns(table) || isEligible(table))

/** Only of the tables that show, since a view may hold many in its other tabs. */
export function tableSections(view: Element): Section[] {
  return tablesOf(view)
    .filter((table) => table.parentElement?.checkVisibility())
    .flatMap(sectionsOfTable)
}

function sectionsOfTable(table: HTMLTableElement): Section[] {
  const heading = table.closest('.card')?.querySelector('.card-h :is(h2, h3, b)')?.textContent?.trim()
  const named = (title: string) => (heading ? `${title} — ${heading}` : title)
  const sections: Section[] = []
  // Both sections address their settings under `t:` and this key, so tables that share a key share
  // the layout and the columns as well.
  const { key, columns, isStyled } = tableInfo(table)
  if (isEligible(table)) {
    sections.push({
      kind: 'choice',
      path: `t:${key}.mode`,
      title: named(TAV.t('تخطيط الجداول', 'Table layout')),
      opts: [
        ['', TAV.t('العام', 'General')],
        ['auto', TAV.t('تلقائي', 'Auto')],
        ['table', TAV.t('جدول', 'Table')],
        ['cards', TAV.t('بطاقات', 'Cards')],
      ],
    })
  }
  // This test doesn't depend on the one above: a table can give no section, either one, or both
  // with the layout first.
  if (hasOwnColumns(table)) {
    sections.push({
      kind: 'list',
      screen: `t:${key}`,
      key: 'cols',
      title: named(TAV.t('أعمدة الجدول', 'Table columns')),
      ids: columns.map(({ id, label, isFixed }) => ({ id, label, fixed: isFixed })),
      order: !isStyled,
      columns: columns.length,
    })
  }
  return sections
}
