/** A short key of any value, for records that have none of their own: the same on every PC. */
export function liveKey(value: unknown) {
  const text = typeof value === 'string' ? value : (JSON.stringify(value) ?? '')
  let first = 5381
  let second = 52_711
  for (let place = 0; place < text.length; place++) {
    const unit = text.charCodeAt(place)
    first = Math.imul(first, 33) ^ unit
    second = (Math.imul(second, 31) + unit) | 0
  }
  return (first >>> 0).toString(36) + (second >>> 0).toString(36)
}
