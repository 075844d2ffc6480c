/*
 * Checks csv and pageSize through tables of inputs and expected texts, without a page or browser.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { csv } from './csv.rules.ts'
import { pageSize } from './paper.rules.ts'

test('no exported cell can run as a formula, and numbers stay numbers', () => {
  // -12.5% matches the signed number pattern and stays as it is, while -2+3 doesn't and gets the
  // apostrophe.
  const cases: [shown: string, field: string][] = [
    ['=SUM(A1)', `"'=SUM(A1)"`],
    ['\u200f=SUM(A1)', `"'\u200f=SUM(A1)"`],
    ['＝1+1', `"'＝1+1"`],
    ['-250', '"-250"'],
    ['+1,500', '"+1,500"'],
    ['-12.5%', '"-12.5%"'],
    ['-2+3', `"'-2+3"`],
    [' 5 "mg"\n x ', '"5 ""mg"" x"'],
  ]
  // Each text is a table of one cell, so the whole file is that one field.
  for (const [shown, field] of cases) assert.equal(csv([[[shown]]]), field)
  assert.equal(csv([[['a', 'b'], ['c']], [['d']]]), '"a","b"\r\n"c"\r\n\r\n"d"')
})

test('page sizes', () => {
  const cases: [paper: unknown, landscape: boolean, size: string][] = [
    ['A5', true, 'A5 landscape'],
    [[80, 297], false, '80mm 297mm'],
    [[5, 100], false, 'auto'],
    [[80.5, 100], false, 'auto'],
    [[80], false, 'auto'],
    ['A4; } body { display: none', false, 'auto'],
  ]
  for (const [paper, landscape, size] of cases) assert.equal(pageSize(paper, landscape), size)
})
