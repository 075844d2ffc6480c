/** A text that SQLite keeps whole: its C interface ends a text at the character U+0000. */
export function isText(value: unknown): value is string {
  return typeof value === 'string' && !value.includes('\0')
}

/** A plain value as text; null for nothing, an object or a function. */
export function plainText(value: unknown) {
  return value === null || ['undefined', 'object', 'function', 'symbol'].includes(typeof value) ? null : String(value)
}
