import type { DatabaseSync } from 'node:sqlite'

/** Reads the whole file page by page. Empty when it is sound, else what was found. */
export function findDamage(connection: DatabaseSync, most: number) {
  const answers = connection
    .prepare(`pragma quick_check(${most})`)
    .all()
    .map((row) => String(row.quick_check))
  if (answers.length === 1 && answers[0] === 'ok') return ''
  return answers.join(' | ').slice(0, 300) || 'no answer'
}
