// Several figures go through all items or batches. While the page fills its places, they share one list.
let lists: Map<() => unknown, unknown> | undefined

export const startFilling = () => {
  lists = new Map()
}

export const endFilling = () => {
  lists = undefined
}

/** The list that the function makes, made once for all figures that are being filled. */
export function shared<List>(make: () => List): () => List {
  return () => {
    if (!lists) return make()
    if (!lists.has(make)) lists.set(make, make())
    return lists.get(make) as List
  }
}
