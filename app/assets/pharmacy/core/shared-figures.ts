// Several figures go through all items or batches. While the page is drawn, they share one list.
let lists: Map<() => unknown, unknown> | undefined

/** Data stays as it is meanwhile. */
export function sharingLists(fill: () => void) {
  if (lists) return fill()
  lists = new Map()
  try {
    fill()
  } finally {
    lists = undefined
  }
}

/** The list that the function makes, made once for all figures that are being filled. */
export function shared<List>(make: () => List): () => List {
  return () => {
    if (!lists) return make()
    if (!lists.has(make)) lists.set(make, make())
    return lists.get(make) as List
  }
}
