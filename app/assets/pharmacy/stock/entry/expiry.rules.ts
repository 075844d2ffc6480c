// The expiry of a delivery is typed as it is printed on most packs: month and year, two digits each.
import { latinDigits } from '../../../wording/numbers.rules.ts'

export interface Typing {
  isPaste?: boolean
  isDeleting?: boolean
}

/** What the field should hold after a key or a paste: "05/27", or as much of it as is clear already. */
export function helpExpiry(typed: string, { isPaste = false, isDeleting = false }: Typing = {}) {
  const latin = latinDigits(typed)
  const text = (isPaste ? latin.trim().replace(/[.,-]/g, '/') : latin).replace(/[^\d/]/g, '')
  const slash = text.indexOf('/')
  if (isPaste && (slash > 2 || slash !== text.lastIndexOf('/'))) return typed
  let month = (slash < 0 ? text : text.slice(0, slash)).slice(0, 2)
  let year = text.slice(slash < 0 ? 2 : slash + 1).replaceAll('/', '')
  if (!isDeleting && slash < 0 && /^[2-9]/.test(text)) {
    month = `0${text[0]}`
    year = text.slice(1)
  } else if (!isDeleting && slash > 0 && (/^[2-9]$/.test(month) || (month === '1' && (isPaste || !year)))) {
    month = `0${month}`
  }
  if (isPaste && year.length > 2 && !/^20\d\d$/.test(year)) return typed
  const hasSlash = slash >= 0 || year !== '' || (isMonth(month) && !isDeleting)
  return `${month}${hasSlash ? '/' : ''}${shortYear(year)}`
}

/** Four digits are read as such: cut after the second, 2027 would become 2020. */
function shortYear(year: string) {
  if (/^20\d\d/.test(year)) return year.slice(2, 4)
  return /^20\d$/.test(year) ? year : year.slice(0, 2)
}

const isMonth = (text: string) => /^(0[1-9]|1[0-2])$/.test(text)

/** "05/27" is May 2027, as "2027-05". */
export function readExpiry(text: string) {
  const [, month, year] = /^(0[1-9]|1[0-2])\/(\d\d)$/.exec(text) ?? []
  return month && `20${year}-${month}`
}

/** No month can become of it any more, or nobody goes on typing it. */
export const isWrongExpiry = (text: string, isLeft: boolean) =>
  !readExpiry(text) &&
  ((isLeft && text !== '') || (/^\d\d/.test(text) && !isMonth(text.slice(0, 2))) || text.length > '05/202'.length)
