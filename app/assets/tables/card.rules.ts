// What of a row stands where on its card.
import type { Column, Roles } from './columns.rules.ts'

export interface CardCell {
  text: string
  /** An input, a select or a badge: shown even without a text. */
  hasMark: boolean
}

export interface CardLayout {
  /** The figure that the row is about. */
  key?: Column
  /** In place of the key figure's own label. */
  keyLabel?: string
  /** Money that only changes its place is neither gain nor loss. */
  isNeutral?: boolean
  status?: Column
  fields: Column[]
}

/** The words of a transfer in the page's language, and the names of the kinds that are one. */
export interface TransferWords {
  transfer: string
  kinds: string[]
}

const MOST_FIELDS = 6

export const isFilled = (text: string) => text !== '' && text !== '—' && text !== '-'

export function cardLayout(roles: Roles, cells: readonly CardCell[], words: TransferWords): CardLayout {
  const textOf = (column?: Column) => (column && cells[column.at]?.text) ?? ''
  const has = (column?: Column) => isFilled(textOf(column))
  const { title, meta, incoming, outgoing, kind } = roles
  const status = textOf(roles.status) ? roles.status : undefined
  const hidden: (Column | undefined)[] = [title, meta, roles.status]
  const fieldsBut = (...others: (Column | undefined)[]) =>
    roles.plain.filter(
      (column) => ![...hidden, ...others].includes(column) && (has(column) || cells[column.at]?.hasMark),
    )

  const isBoth = has(incoming) && has(outgoing)
  const isTransfer = isBoth || ((has(incoming) || has(outgoing)) && words.kinds.includes(textOf(kind)))
  if (incoming && outgoing && isTransfer) {
    return {
      key: has(incoming) ? incoming : outgoing,
      keyLabel: (!isBoth && textOf(kind)) || words.transfer,
      isNeutral: true,
      status,
      fields: fieldsBut(incoming, outgoing),
    }
  }
  const key = roles.figures.find(has)
  return { key, status, fields: fieldsBut(key) }
}

/** How many fields a card shows before it is expanded. */
export const shownFields = (count: number) => (count > MOST_FIELDS ? MOST_FIELDS - 1 : count)
