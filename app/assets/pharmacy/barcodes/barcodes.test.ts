/*
 * Checks which symbology a text gets and what bars the two encoders draw for it.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { code128, ean13, symbologyOf } from './symbology.rules.ts'

test('13 digits with their check digit are an EAN-13, all else is a Code 128', () => {
  // After the valid code come a wrong check digit, 12 digits, 14 digits, Arabic-Indic digits and
  // an empty text.
  const texts = ['6291041500213', '6291041500214', '629104150021', '62910415002130', '٦٢٩١٠٤١٥٠٠٢١٣', '']
  assert.deepEqual(texts.map(symbologyOf), ['EAN-13', ...Array(5).fill('Code 128')])
})

// Decoders read these patterns back as the same texts.
test('the bars are those of the standards', () => {
  assert.equal(
    ean13('4006381333931'),
    '10100011010100111010111101111010001001011001101010100001010000101000010111010010000101100110101',
  )
  assert.equal(code128('A'), '1101001000010100011000100010110001100011101011')
  // Start and check take 11 modules each and the stop 13, which makes 35; 11 signs add 121, which
  // makes 156.
  assert.deepEqual([code128('').length, code128('PH-12345678').length], [35, 156])
  assert.equal(code128('é'), code128(' '))
})
