/*
 * Runs whole files, put together as text, through readCatalogCsv. Each case starts from one good
 * row and changes single cells by their place, so that a refusal can only come from the changed
 * cell. The answer is boiled down to either the English refusal or the lines read, which lets a
 * case compare one value. The first test holds what must be accepted, the second what must be
 * refused and with which row number.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { readCatalogCsv, TEMPLATE } from './catalogue-file.rules.ts'

/**
 * Trimming takes off the line break and also the mark at the start, which JavaScript counts as
 * white space.
 */
const HEADER = TEMPLATE.trim()
const ROW = ['Zarolin', '0062910415', 'gi', '4000', '2', '20 mg', 'no', '']

/** A good row with some cells changed, by their place. */
const row = (cells: Record<number, string> = {}, separator = ',') => Object.assign([...ROW], cells).join(separator)

/**
 * One barcode, 777777, is taken from the start, as if an item had it already.
 */
function read(rows: string[], header = HEADER) {
  const answer = readCatalogCsv([header, ...rows].join('\r\n'), new Set(['777777']))
  return 'refusal' in answer ? answer.refusal[1] : answer.lines
}

test('a file is read as spreadsheets save it, with commas or semicolons', () => {
  const item = { brand: 'Zarolin', barcode: '0062910415', category: 'gi', cost: 4000, strips: 2, strength: '20 mg' }
  const tablet = { form: 'Tablet', route: 'Oral' }
  // The row of bare commas is skipped, and the line break at the end adds no row.
  assert.deepEqual(read([row(), ',,,,,,,', row({ 1: '1234', 6: 'YES', 7: 'tablets' }), '']), [
    { ...item, rx: false },
    { ...item, rx: true, barcode: '1234', form: tablet },
  ])
  // Inside quotes a comma, a line break and doubled quotes belong to the cell; the quote signs
  // themselves then drop out of the brand. The price may have Arabic digits.
  assert.deepEqual(read([row({ 0: '"Zaro ""A"", B\r\nC"', 3: '٤٠٠٠', 7: 'أقراص' })], ` ${HEADER.toUpperCase()} `), [
    { ...item, brand: 'Zaro A, B\r\nC', rx: false, form: tablet },
  ])
  // With semicolons between the cells, a comma in a name needs no quotes.
  assert.deepEqual(read([row({ 0: 'Zarolin, forte', 2: 'GI' }, ';')], HEADER.replaceAll(',', ';')), [
    { ...item, brand: 'Zarolin, forte', rx: false },
  ])
})

test('nothing of a file with a fault is taken, and the fault is told with its row', () => {
  // The header is row 1 and empty rows count, so a repeat in the third row below it is told as row
  // 4. The 1001 rows get barcodes from 1000 to 2000, each different and long enough, so that only
  // their number is at fault.
  const cases: [rows: string[], told: string | RegExp][] = [
    [[], 'Include 1 to 1,000 items in the file.'],
    [Array.from({ length: 1001 }, (_, n) => row({ 1: `${n + 1000}` })), 'Include 1 to 1,000 items in the file.'],
    [[row({ 0: 'Za"ro' })], 'Invalid CSV formatting.'],
    [[row({ 0: '"Zaro" lin' })], 'Invalid CSV formatting.'],
    [[row({ 0: '"Zaro' })], 'Invalid CSV formatting.'],
    [[row({ 7: 'pills' })], 'Unknown dosage form on row 2: pills'],
    [[row(), ',,,,,,,', row()], 'Duplicate barcode on row 4'],
    [[row({ 1: '777777' })], 'Duplicate barcode on row 2'],
    [[row({ 1: '6.29E+12' })], /^Excel shortened the barcode on row 2 to 6.29E\+12/],
    ...(
      [
        ...[{ 0: '<>' }, { 0: 'x'.repeat(121) }, { 1: '123' }, { 1: '12 345' }, { 1: '١٢٣٤٥' }, { 2: 'gum' }],
        ...[{ 2: 'constructor' }, { 3: '0' }, { 3: '2500.0' }, { 3: '1000000001' }, { 4: '1001' }],
        ...[{ 5: 'x'.repeat(61) }, { 6: 'y' }, { 8: 'more' }],
      ] as Record<number, string>[]
    ).map((cells): [string[], string] => [[row(cells)], 'Check the values on row 2']),
  ]
  for (const [rows, told] of cases) {
    const answer = read(rows)
    assert.ok(typeof answer === 'string', `${rows[0]} was taken`)
    if (typeof told === 'string') assert.equal(answer, told, rows[0])
    else assert.match(answer, told)
  }
  assert.equal(read([row()], 'name,barcode'), 'Column headers do not match. Use the template.')
  assert.equal(read([], ''), 'Column headers do not match. Use the template.')
  // The highest price that is accepted; one more is refused above.
  assert.equal(typeof read([row({ 3: '1000000000' })]), 'object')
})
