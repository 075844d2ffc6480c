// What is ticked in the stock list, and what of it may leave the catalogue.
import type { Branches } from '../branches/branches.rules.ts'
import type { Items } from './items.rules.ts'
import { isDeleted } from './stock-record.rules.ts'

interface SelectionOptions {
  items: Pick<Items, 'P' | 'stock'>
  branches: Pick<Branches, 'openBranches' | 'scBatches'>
  /** Whether the viewer may change the catalogue of the branch in view. */
  mayEdit: () => boolean
}

export function createSelection({ items: { P, stock }, branches, mayEdit }: SelectionOptions) {
  // Ids come from other PCs: none may mean a member that every object has.
  const invSel: Record<string, boolean> = Object.create(null)

  const selected = () => Object.keys(invSel).filter((id) => invSel[id] && P[id] && !isDeleted(P[id]))

  /** Not what any branch holds, in expired batches too, nor what is on its way. */
  function deletableItems(ids: readonly string[]) {
    if (!mayEdit()) return []
    const held = new Set(
      branches.openBranches().flatMap((branch) =>
        branches
          .scBatches(branch)
          .filter(({ b }) => b.q > 0)
          .map(({ d }) => d.id),
      ),
    )
    return ids.filter((id) => {
      const item = P[id]
      return item && !item.deleted && !held.has(id) && !item.b.some(({ q }) => q > 0) && !stock(id) && !item.onOrder
    })
  }

  function select(ids: readonly string[], isOn: boolean) {
    for (const id of ids) {
      if (isOn) invSel[id] = true
      else delete invSel[id]
    }
  }

  return {
    invSel,
    selected,
    select,
    deletableItems,

    /** All of them or none: answers false when some hold stock by now. */
    remove(ids: readonly string[]) {
      if (deletableItems(ids).length < ids.length) return false
      for (const id of ids) if (P[id]) P[id].deleted = true
      select(ids, false)
      return true
    },
  }
}
