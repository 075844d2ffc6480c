/*
 * Checks the panel sizes at the widths where the layout changes, on both sides of each limit.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { payFits, payForm, paySize, saleSize } from './dock.rules.ts'

test('in a column the sale keeps its fixed parts, the safety line and three rows', () => {
  const added = [1200, 920, 900, 740, 700, 541, 540].map((w) => saleSize({ col: true, w, room: false }, 254).h)
  // Without the 254 fixed, 1200 px leaves 46 for the safety line, 10 spare and three rows of 62:
  // 242. At 540 px it is 115 + 10 + 3 × 117 = 476.
  assert.deepEqual(
    added.map((height = 0) => height - 254),
    [242, 253, 337, 357, 330, 368, 476],
  )
})

test('the payment lies flat only in a wide column', () => {
  const column = { col: true, room: true }
  const places: [w: number, h: number, inColumn: boolean, fits: boolean][] = [
    [960, 172, true, true],
    [959, 172, true, false],
    [959, 236, true, true],
    [699, 236, true, false],
    [272, 520, true, true],
    [960, 172, false, false],
    [289, 520, false, false],
    [290, 520, false, true],
  ]
  for (const [w, h, col, fits] of places) assert.equal(payFits({ w, h }, { ...column, col }), fits, `${w} × ${h}`)
  assert.deepEqual(
    [960, 959, 699].map((w) => payForm({ w, h: 236 })),
    ['wide4', 'wide3', undefined],
  )
  // 800 px holds three blocks side by side, so 236 high.
  assert.deepEqual(paySize({ ...column, w: 800 }), { w: 700, h: 236 })
})
