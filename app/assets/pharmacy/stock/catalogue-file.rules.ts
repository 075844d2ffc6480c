// Reads a file of new items as spreadsheets save it: separated by commas or, with Arabic settings, by semicolons.
import { latinDigits } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { CATS } from '../core/constants.rules.ts'
import { DFORMS, plainText } from './dosage-forms.rules.ts'
import { MOST, type NewItem } from './new-item.rules.ts'

const REQUIRED = 'name,barcode,category,purchase_price,strips_per_pack,strength,prescription_required'
const COLUMNS = `${REQUIRED},dosage_form`

/** The mark at its start tells a spreadsheet that the file is UTF-8. */
export const TEMPLATE = `\ufeff${COLUMNS}\r\n`

const MOST_ITEMS = 1000

export type FileItem = NewItem & { barcode: string }

interface Refusal {
  refusal: Pair
}

/** Stops at the first fault. Nobody may have the barcodes: a deleted item keeps its own. */
export function readCatalogCsv(text: string, taken: ReadonlySet<string>): { lines: FileItem[] } | Refusal {
  const records = recordsOf(text.replace(/^\ufeff/, ''))
  if (!records) return { refusal: ['تنسيق ملف CSV غير صالح.', 'Invalid CSV formatting.'] }
  const [header = [], ...rows] = records
  const columns = header.map((cell) => cell.trim().toLowerCase()).join()
  if (columns !== REQUIRED && columns !== COLUMNS) {
    return { refusal: ['عناوين الأعمدة غير مطابقة. استخدم القالب.', 'Column headers do not match. Use the template.'] }
  }
  const barcodes = new Set(taken)
  const lines: FileItem[] = []
  for (const [place, row] of rows.entries()) {
    const cells = row.map((cell) => cell.trim())
    if (!cells.some(Boolean)) continue
    const line = readRow(cells, header.length, place + 2)
    if ('refusal' in line) return line
    if (barcodes.has(line.barcode)) return onRow(['باركود مكرر في الصف', 'Duplicate barcode on row'], place + 2)
    barcodes.add(line.barcode)
    lines.push(line)
  }
  if (lines.length && lines.length <= MOST_ITEMS) return { lines }
  return { refusal: ['يجب أن يضم الملف من 1 إلى 1,000 صنف.', 'Include 1 to 1,000 items in the file.'] }
}

/** A cell in quotes may hold anything, also separators and line breaks. Nothing when a cell can't be read. */
function recordsOf(text: string) {
  // No column is called anything with either sign in it, so that the first line tells.
  const separator = /^[^\r\n,]*;/.test(text) ? ';' : ','
  const cell = new RegExp(`(?:"([^"]*(?:""[^"]*)*)"|([^"${separator}\\r\\n]*))(${separator}|\\r\\n|\\r|\\n|$)`, 'y')
  const records: string[][] = []
  let record: string[] = []
  let end = separator
  while (cell.lastIndex < text.length || end === separator) {
    const found = cell.exec(text)
    if (!found) return
    const [, quoted, plain = '', after = ''] = found
    record.push(quoted?.replaceAll('""', '"') ?? plain)
    end = after
    if (end === separator) continue
    records.push(record)
    record = []
  }
  return records
}

function readRow(cells: readonly string[], columns: number, row: number): FileItem | Refusal {
  const [name, barcode = '', category = '', price, strips, strength = '', rx = '', form = ''] = cells
  const dosage = DFORMS.find(([value, , ...labels]) => [value, ...labels].some((label) => isSame(label, form)))
  if (form && !dosage) {
    return onRow(['شكل صيدلاني غير معروف في الصف', 'Unknown dosage form on row'], row, plainText(form, 40))
  }
  if (SHORTENED.test(barcode)) return shortened(row, barcode)

  const brand = plainText(name, Number.POSITIVE_INFINITY)
  const cat = Object.keys(CATS).find((key) => isSame(key, category))
  const cost = wholeNumber(price, MOST.amount)
  const inPack = wholeNumber(strips, MOST.strips)
  const isRight =
    cells.length === columns &&
    brand &&
    brand.length <= 120 &&
    /^[0-9]{4,32}$/.test(barcode) &&
    strength.length <= 60 &&
    /^(yes|no)$/i.test(rx)
  if (!isRight || !cat || !cost || !inPack) return onRow(['راجع القيم في الصف', 'Check the values on row'], row)
  return {
    ...{ brand, barcode, category: cat, cost, strips: inPack, strength, rx: isSame(rx, 'yes') },
    ...(dosage && { form: { form: dosage[0], route: dosage[1] } }),
  }
}

/** What a spreadsheet makes of a long number that it doesn't take for text: the last digits are gone. */
const SHORTENED = /^\d([.,٫]\d+)?E\+?\d+$/i
const shortened = (row: number, barcode: string): Refusal => ({
  refusal: [
    `اختصر Excel الباركود في الصف ${row} إلى ${barcode} فضاعت أرقامه. اجعل عمود الباركود نصاً وأدخل الباركودات من جديد.`,
    `Excel shortened the barcode on row ${row} to ${barcode}: its digits are lost. Format the column as text and enter the barcodes again.`,
  ],
})

const isSame = (one: string, other: string) => one.toLowerCase() === other.toLowerCase()

/** From 1; nothing for anything else than digits. */
function wholeNumber(cell = '', most: number) {
  const digits = latinDigits(cell)
  const number = /^[0-9]+$/.test(digits) ? Number(digits) : 0
  return number <= most ? number : 0
}

const onRow = ([ar, en]: Pair, row: number, found = ''): Refusal => {
  const place = found ? `${row}: ${found}` : row
  return { refusal: [`${ar} ${place}`, `${en} ${place}`] }
}
