/** Tables as the text of one file, with an empty line between them. */
export function csv(tables: string[][][]) {
  return tables.map((rows) => rows.map((cells) => cells.map(field).join(',')).join('\r\n')).join('\r\n\r\n')
}

// A spreadsheet runs a field that begins with one of these signs, also behind marks that nobody sees.
const FORMULA = /^[\u200b-\u200f\u202a-\u202e\u2060-\u2069\ufeff]*[=+@\-\uff1d\uff0b\uff0d\uff20]/
const SIGNED_NUMBER = /^[+-]\d+([.,]\d+)*%?$/

function field(shown: string) {
  const text = shown.replace(/\s+/g, ' ').trim()
  const guard = FORMULA.test(text) && !SIGNED_NUMBER.test(text) ? "'" : ''
  return `"${guard}${text.replaceAll('"', '""')}"`
}
