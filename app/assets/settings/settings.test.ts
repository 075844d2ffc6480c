/*
 * Runs the settings store against a disk held in memory, on which several windows can be opened.
 * Each window reads and writes the same text but keeps its own live document and its own log of
 * events. The tests act through the store's methods, then compare what it answers, what its
 * document holds and what was written. Several of them depend on the order of their steps, since
 * each change builds on the role, branch and locks left by the one before.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createSettings } from './settings.rules.ts'

/** What a device has stored, for any number of windows. */
function device(stored?: object | string) {
  // A string is stored as it stands, so that a test can give broken text. Without an argument
  // nothing is stored, which reads as null.
  const text = typeof stored === 'object' ? JSON.stringify(stored) : (stored ?? null)
  // The host looks at these fields at each call, so a test can fill the disk or take away the
  // right to unlock while windows are open.
  const disk = { text, isFull: false, mayUnlock: true }
  const open = (fresh = false) => {
    const events: string[] = []
    const settings = createSettings({
      read: () => disk.text,
      write(text) {
        if (disk.isFull) throw new Error('full')
        disk.text = text
      },
      changed: (what) => events.push(what),
      mayUnlock: () => disk.mayUnlock,
      refused: () => events.push('refused'),
      fresh,
    })
    // The same array that the host fills, so later events show up in it too.
    return Object.assign(settings, { events })
  }
  return { disk, open }
}

/**
 * Has no layouts and no locks; the store fills in missing fields from an empty document.
 */
const cashier = { v: 1, role: 'cashier', asUser: true }

test('a setting is the branch’s own, else that of all branches, else the default; lists are taken whole', () => {
  const { open } = device({ v: 1, L: { cashier: { '*': { pos: { side: 'start' } } } } })
  const settings = open()
  assert.equal(settings.get('pos.side'), 'end') // another role's layout is no default
  assert.equal(settings.get('pos.keys'), undefined)

  settings.toggle('pos', 'bits', 'notes')
  settings.setBranch('b')
  // Writes the whole list into branch b, with "notes" switched off as b had it from all branches.
  // Switching "notes" on again for all branches therefore no longer reaches b, while "numpad" is
  // off by default.
  settings.toggle('pos', 'bits', 'disc')
  settings.setBranch('*')
  settings.toggle('pos', 'bits', 'notes')
  settings.set('pos.dock', null)
  settings.setBranch('b')
  assert.deepEqual(
    ['notes', 'disc', 'numpad', 'held'].map((item) => settings.on('pos', 'bits', item)),
    [false, false, false, true],
  )
  // Branch b has values for this screen by now but no "dock" among them, so the search goes on to
  // all branches. The null found there counts as set.
  assert.equal(settings.get('pos.dock'), null)
  settings.set('pos.dock', 'tree')
  // Takes away only b's own "tree", which uncovers the null of all branches again.
  settings.clear('pos', 'dock')
  assert.equal(settings.get('pos.dock'), null)
})

test('a list drops what the screen lost and ends with what it gained', () => {
  const settings = device({ v: 1, L: { manager: { '*': { fees: { tabs: { o: ['gone', 'b', 'a'] } } } } } }).open()
  // "gone" is filtered out, b and a keep their stored order, and "new" is added behind them.
  assert.deepEqual(settings.list('fees', 'tabs', ['a', 'b', 'new']).o, ['b', 'a', 'new'])
})

/**
 * The first letter serves as the group: b1 moving down passes c and lands where b2 was, while c
 * has nobody to change places with.
 */
const ids = ['a', 'b1', 'c', 'b2', 'e']
const moves: [
  does: string,
  act: (settings: ReturnType<ReturnType<typeof device>['open']>) => boolean,
  order: string,
][] = [
  ['moves down', (s) => s.move('x', 'l', 'a', 1, ids), 'b1 a c b2 e'],
  ['stops at the end', (s) => s.move('x', 'l', 'e', 1, ids), ''],
  ['skips other groups', (s) => s.move('x', 'l', 'b1', 1, ids, (id) => id[0]), 'a c b2 b1 e'],
  ['is alone in its group', (s) => s.move('x', 'l', 'c', -1, ids, (id) => id[0]), ''],
  ['knows no such item', (s) => s.move('x', 'l', 'z', 1, ids), ''],
  ['is dragged down: after its target', (s) => s.place('x', 'l', 'b1', 'b2', ids), 'a c b2 b1 e'],
  ['is dragged up: before its target', (s) => s.place('x', 'l', 'b2', 'b1', ids), 'a b2 b1 c e'],
]
// An empty order stands for a move that answers false and leaves the list as it was.
for (const [does, act, order] of moves) {
  test(`an item ${does}`, () => {
    const settings = device().open()
    assert.equal(act(settings), order !== '')
    assert.equal(settings.list('x', 'l', ids).o.join(' '), order || ids.join(' '))
  })
}

test('locks hold while the role’s layout is previewed, never for the manager', () => {
  const settings = device({ ...cashier, locks: { cashier: { 'pos.side': 1, 'pos.parts.quick': 1 } } }).open()
  assert.equal(settings.set('pos.side', 'start'), false)
  assert.equal(settings.toggle('pos', 'parts', 'quick'), false)
  assert.equal(settings.toggle('pos', 'parts', 'foot'), true)
  // The list itself is not locked, so the call goes through and passes over "quick" without a
  // refusal. Both items are saved in one step, hence a single "pos" event.
  settings.toggleAll('pos', 'parts', ['top', 'quick'], false)
  assert.deepEqual(settings.list('pos', 'parts').off, { foot: true, top: true })
  assert.deepEqual(settings.events, ['refused', 'refused', 'pos', 'pos'])

  settings.preview(false)
  assert.equal(settings.set('pos.side', 'start'), true)
  settings.preview(true)
  // The manager's role also ends the preview in the stored document, so it does not come back with
  // the cashier.
  settings.setRole('manager')
  assert.equal(settings.set('pos.side', 'start'), true)
  settings.setRole('cashier')
  assert.equal(settings.frozen('pos.side'), false) // the preview ended with the manager's layout
  assert.equal(settings.locked('pos.side'), true)
})

test('without a preview too, only who may customise changes what is locked', () => {
  const { disk, open } = device({ ...cashier, asUser: false, locks: { cashier: { 'pos.side': 1 } } })
  const settings = open()
  assert.equal(settings.set('pos.side', 'start'), true)
  disk.mayUnlock = false
  assert.deepEqual([settings.set('pos.side', 'end'), settings.set('pos.tile', 'l')], [false, true])
  // A reset keeps locked values by the same rule as a change: without the right to unlock, "side"
  // stays.
  settings.reset()
  assert.equal(settings.get('pos.side'), 'start')
})

test('two windows and the manager’s locks keep one another’s changes', () => {
  const { disk, open } = device({ ...cashier, lk: { uid: 'u' } })
  const [one, two] = [open(), open()]
  one.toggle('pos', 'cols', 'batch')
  // The second window was opened before "batch" was switched off. It reads the disk again before
  // it writes the list whole; otherwise its list would hold "unit" alone.
  two.toggle('pos', 'cols', 'unit')
  one.lock('pos.side', true)
  assert.equal(two.set('pos.side', 'start'), false) // before it has heard of the lock
  two.set('g.font', 'l')
  one.follow()
  assert.deepEqual(one.list('pos', 'cols').off, { batch: true, unit: true })
  assert.equal(one.get('g.font'), 'l')
  assert.equal(one.events.at(-1), '*')
  assert.deepEqual(one.state(), two.state())
  assert.deepEqual(JSON.parse(disk.text ?? '').lk, { uid: 'u' })
})

test('what could not be saved stays in the window, and is saved with the next change', () => {
  const { disk, open } = device()
  const [one, two] = [open(), open()]
  disk.isFull = true
  one.set('g.font', 'l')
  disk.isFull = false
  two.set('g.accent', 'plum')
  // The disk now holds only the accent. Following replaces the live document with it and then
  // repeats the unsaved font edit on top, which the next successful write stores.
  one.follow()
  assert.equal(one.get('g.font'), 'l')
  one.set('g.density', 'compact')
  assert.deepEqual(JSON.parse(disk.text ?? '').g, { accent: 'plum', font: 'l', density: 'compact' })
})

test('a reset takes the layout and the look, and leaves what screens keep for the device', () => {
  const kept = { repPresets: ['month'], doseTpl: ['before food'], supPinMin: 250_000 }
  // Both roles may share this object, because the device turns it into text and each role gets a
  // copy.
  const layout = { '*': { queue: { density: 'compact' }, 't:queue/#rows': { n: 4 }, fees: { figs: false } } }
  const settings = device({
    v: 1,
    g: { ...kept, font: 'l' },
    L: { manager: layout, cashier: layout },
    locks: { cashier: { 'pos.side': 1 } },
  }).open()
  assert.equal(settings.changed('queue'), true)
  // Takes the screen and its table "t:queue/#rows" from the manager's layout only; "fees" and the
  // cashier's layout stay.
  settings.reset('queue')
  assert.equal(settings.changed('queue'), false)
  assert.deepEqual(settings.state().L, { manager: { '*': { fees: { figs: false } } }, cashier: layout })
  assert.equal(settings.state().locks.cashier?.['pos.side'], 1)

  settings.reset()
  assert.deepEqual(settings.state(), { ...device().open().state(), g: kept })
  assert.equal(settings.changedAny(), false)
})

test('a reset while a role is previewed leaves what the manager has locked', () => {
  const table = { n: 4, cols: { o: ['1', '0'], off: { 1: true, 2: true } }, mode: 'cards' }
  const pos = { side: 'start', tile: 'l', parts: { o: ['cart', 'top'], off: { quick: true, foot: true } } }
  const manager = { '*': { pos: { side: 'start' } } }
  const locks = { cashier: { 'pos.side': 1, 'pos.parts.quick': 1, 't:pos/#rows.cols.1': 1, 'g.font': 1 } }
  const layout = {
    '*': { pos, 't:pos/#rows': table, fees: { figs: false } },
    b: { pos: { parts: { off: { top: true } } } },
  }
  const stored = { ...cashier, g: { font: 'l', accent: 'plum' }, L: { manager, cashier: layout }, locks }
  // Of a list with locked items only their switches stay, without the order. In branch b "quick"
  // is written as false, since it was on there and must not vanish from the record. The table
  // keeps n, without which its columns would not count.
  const held = {
    '*': {
      pos: { side: 'start', parts: { off: { quick: true } } },
      't:pos/#rows': { n: 4, cols: { off: { 1: true } } },
    },
    b: { pos: { parts: { off: { quick: false } } } },
  }
  const settings = device(stored).open()
  settings.clear('pos', 'tile', 'side')
  const { tile, ...others } = pos
  assert.deepEqual(settings.state().L.cashier?.['*']?.pos, others)
  settings.clear('t:pos/#rows', 'cols', 'n', 'mode')
  assert.deepEqual(settings.state().L.cashier?.['*']?.['t:pos/#rows'], held['*']['t:pos/#rows'])
  // Nothing in "fees" is locked, so nothing is left. For "pos" the answer is true because locked
  // values remain, in branch b as well.
  assert.deepEqual([settings.reset('fees'), settings.reset('pos')], [false, true])
  assert.deepEqual(settings.state().L.cashier, { ...held, '*': { ...held['*'] } })
  // While locks hold, a full reset goes through this role's layers only: the manager's layout and
  // the locks themselves stay, and of the look only the accent goes.
  settings.reset()
  const { g, L, locks: left } = settings.state()
  assert.deepEqual([g, L, left], [{ font: 'l' }, { manager, cashier: held }, locks])
  settings.preview(false)
  settings.reset()
  assert.equal(settings.changedAny(), false)
})

test('columns that were set for another number of columns no longer count', () => {
  const settings = device().open()
  settings.countColumns('queue/#rows', 5)
  settings.toggle('t:queue/#rows', 'cols', '2')
  // The same count again changes nothing; only the step from 5 to 6 drops the columns.
  settings.countColumns('queue/#rows', 5)
  assert.equal(settings.on('t:queue/#rows', 'cols', '2'), false)
  settings.countColumns('queue/#rows', 6)
  assert.equal(settings.on('t:queue/#rows', 'cols', '2'), true)
})

// Broken text, another version, nothing and a bare number all lead to an empty document. Opening
// alone writes nothing.
for (const stored of ['{"v":1', '{"v":2,"g":{"font":"l"}}', 'null', '7']) {
  test(`starts anew from ${stored}, which stays until the first change`, () => {
    const { disk, open } = device(stored)
    const settings = open()
    assert.equal(settings.get('g.font'), 'm')
    assert.equal(disk.text, stored)
    settings.set('g.accent', 'teal')
    assert.deepEqual(JSON.parse(disk.text ?? '').g, { accent: 'teal' })
  })
}

test('a fresh start replaces what is stored with the first change', () => {
  const { disk, open } = device({ v: 1, g: { font: 'l' } })
  const settings = open(true)
  assert.equal(settings.get('g.font'), 'm')
  // Until a write succeeds, a fresh window skips reading the disk, so the stored font is not
  // merged in and is gone afterwards.
  settings.set('g.accent', 'teal')
  assert.deepEqual(JSON.parse(disk.text ?? '').g, { accent: 'teal' })
})
