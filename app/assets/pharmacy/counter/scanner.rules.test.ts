/*
 * Replays keys with invented times, so no case waits for a clock, and checks what the scanner
 * answers to Enter. Each run gets a scanner of its own, because digits and gaps carry over from
 * key to key.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createScanner } from './scanner.rules.ts'

test('eight digits and Enter are a barcode, however slow the scanner', () => {
  const phone = { amongLongNumbers: true }
  const amount = { amongAmounts: true }
  // A gap of 150 ms still passes, 160 doesn't. The x empties the code and leaves five digits.
  // Among long numbers the limit is 40 ms. 10000000 divides by 250 and counts as an amount;
  // 62512345 leaves 95, and 6251234567250 divides but is too long for one.
  for (const [keys, gap, code, where] of [
    ['6251234567893', 5, '6251234567893'],
    ['6251234567893', 60, '6251234567893'],
    ['62512345', 150, '62512345'],
    ['٦٢٥١٢٣٤٥', 90, '62512345'],
    ['62512345', 160, undefined],
    ['6251234', 20, undefined],
    ['625x12345', 20, undefined],
    ['6251234567893', 20, '6251234567893', phone],
    ['07701234567', 60, undefined, phone],
    ['10000000', 90, undefined, amount],
    ['62512345', 90, '62512345', amount],
    ['6251234567250', 90, '6251234567250', amount],
  ] as const) {
    const scanner = createScanner()
    const read = [...keys, 'Enter'].map((key, i) => scanner.read(key, i * gap, where))
    assert.equal(read.at(-1), code, `${keys}, ${gap} ms`)
  }
})

test('a scanner that rests in the middle reads one barcode; an amount typed with pauses is none', () => {
  const read = (keys: string, gapAt: (place: number) => number, where = {}) => {
    const scanner = createScanner()
    let time = 0
    const read = [...keys, 'Enter'].map((key, place) => {
      time += gapAt(place)
      return scanner.read(key, time, where)
    })
    return read.at(-1)
  }
  const code = '6251234567893'
  for (let rest = 1; rest <= code.length; rest++) {
    // A gap of 300 ms is a rest that keeps the digits. From first digit to Enter it makes 12 × 60
    // + 300 = 1020 ms, about 78 for each of 13 digits, which is under 150.
    const gapAt = (place: number) => (place === rest ? 300 : 60)
    assert.equal(read(code, gapAt), code, `rests before key ${rest}`)
    assert.equal(read(code, gapAt, { amongLongNumbers: true }), undefined)
    // Eight digits get no such average, so a single rest refuses them.
    assert.equal(
      read('12500000', (place) => (place === Math.min(rest, 8) ? 300 : 60)),
      undefined,
      'an amount',
    )
  }
  assert.equal(
    read(code, () => 200),
    undefined,
    'typed by hand',
  )
})

test('a number typed just before a scan is no part of the barcode', () => {
  for (const [typed, code] of [
    ['0528', '6251234567893'],
    ['5', '6251234567893'],
    ['250000', '62512345'],
  ] as const) {
    const scanner = createScanner()
    let time = 0
    const began = [...typed, ...code].map((key, place) => {
      // With 0528 the code grows to 17 digits, more than packs have, so Enter cuts off the four
      // before the rest. Uncut, the average would let all 17 through.
      time += place === typed.length ? 200 : 60
      scanner.read(key, time)
      return scanner.isAfterRest()
    })
    assert.equal(began.indexOf(true), typed.length)
    assert.equal(scanner.read('Enter', time + 60), code)
    assert.equal(scanner.isAfterTyping(), true)
  }
})

test('a barcode begins anew after a pause', () => {
  const scanner = createScanner()
  scanner.read('5', 0)
  for (const [i, digit] of [...'62512345'].entries()) {
    // The first gap, 1000 ms, is over 400 and drops the 5.
    scanner.read(digit, 1000 + i * 60)
    assert.equal(scanner.isFirst(), i === 0)
  }
  assert.equal(scanner.read('Enter', 1480), '62512345')
})

test('of two Enters that end a barcode the second is the scanner’s, too; one that follows later is a press', () => {
  for (const [gap, isSecondEnd] of [
    [5, true],
    [90, true],
    [200, false],
  ] as const) {
    const scanner = createScanner()
    for (const [i, key] of [...'62512345', 'Enter'].entries()) scanner.read(key, i * 20)
    assert.equal(scanner.isSecondEnd(), false)
    scanner.read('Enter', 160 + gap)
    assert.equal(scanner.isSecondEnd(), isSecondEnd, `${gap} ms`)
    // Just 5 ms later, but the Enter before it ended no barcode.
    scanner.read('Enter', 165 + gap)
    assert.equal(scanner.isSecondEnd(), false)
  }
})
