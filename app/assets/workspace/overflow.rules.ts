// Which items of a row make room for its "More" button.

/** What a row looks like as it is now, measured after every change. */
export interface Row<I> {
  /** The visible items. */
  items: readonly I[]
  active: I | undefined
  /** In a filter bar the active item may go too: the button then shows its name. */
  mayFoldActive: boolean
  isTight(): boolean
  fold(item: I): void
  showMore(): void
}

/** Folds items from the end until the row fits. Answers the folded ones in the order of the row. */
export function foldRow<I>({ items, active, mayFoldActive, isTight, fold, showMore }: Row<I>): I[] {
  if (!isTight()) return []
  showMore()
  const folded = new Set<I>()
  for (const item of [...items].reverse()) {
    if (!isTight()) break
    if (item === active) continue
    fold(item)
    folded.add(item)
  }
  if (mayFoldActive && active !== undefined && isTight()) {
    fold(active)
    folded.add(active)
  }
  return items.filter((item) => folded.has(item))
}
