const marks = new WeakMap<object, number>()
let last = 0

/** A number for a record that has none of its own. Its place in a list won't do: the next one takes that over. */
export function markOf(record: object) {
  const mark = marks.get(record) ?? ++last
  marks.set(record, mark)
  return mark
}
