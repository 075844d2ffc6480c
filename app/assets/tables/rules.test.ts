/*
 * Feeds the rules for roles, cards, widths and layout with plain facts about cells, so that no
 * page is needed. The helpers turn pairs of a label and its cells into columns through
 * columnsFrom, and most results are compared by label. The card and width tests thus depend on the
 * roles and columns that the first test checks. Each test builds its own lists, so their order is
 * free.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { cardLayout, shownFields } from './card.rules.ts'
import { type CellFacts, type Column, columnsFrom, isLedger, isTotal, rolesOf } from './columns.rules.ts'
import { fitColumns } from './fit.rules.ts'
import { modeFrom, showsCards } from './layout.rules.ts'

const none: CellFacts = { isNumeric: false, hasText: false, ticks: 0, hasControl: false, hasBadge: false }
const text = { ...none, hasText: true }
/**
 * Built on text, as are badge and button, so a cell with a figure or a control also counts as
 * filled.
 */
const number = { ...text, isNumeric: true }
const badge = { ...text, hasBadge: true }
const button = { ...text, hasControl: true }

/** Columns with two equal rows, unless a column names its cells. */
const columns = (...given: [label: string, cell: CellFacts | CellFacts[]][]) =>
  columnsFrom(
    given.map(([label, cell]) => ({
      label,
      isShown: true,
      isNumeric: false,
      hasTick: false,
      sample: Array.isArray(cell) ? cell : [cell, cell],
    })),
  )
/**
 * A role that no column has stays in the list as undefined, so a missing one fails the comparison
 * too.
 */
const labels = (list: (Column | undefined)[]) => list.map((column) => column?.label)

test('columns get their roles from what they show', () => {
  const tick = { ...none, ticks: 1 }
  const list = columns(
    ['', tick],
    ['التاريخ', text],
    ['الرقم', number],
    ['المريض', text],
    ['ملاحظة', [badge, badge, text]],
    ['العدد', number],
    ['الكمية', number],
    ['المبلغ (د.ع)', number],
    ['', [button, none]],
  )
  const roles = rolesOf(list)
  // The title is the text column at 3, not the date at 1, though that comes first.
  assert.deepEqual(labels([roles.title, roles.meta, roles.status]), ['المريض', 'التاريخ', 'ملاحظة'])
  // Not in the order of the table: the amount at 7 leads, and the number at 2 comes last.
  assert.deepEqual(labels(roles.figures), ['المبلغ (د.ع)', 'الكمية', 'العدد', 'الرقم'])
  // One control in two cells is enough for an action.
  assert.deepEqual([roles.tick?.at, roles.actions.map(({ at }) => at)], [0, [8]])

  // Half of three cells is two. An empty column without controls is no action.
  const [few, bare] = columns(['Note', [badge, text, text]], ['', none])
  assert.deepEqual([few?.isStatus, bare?.isAction], [false, false])
  // A date right after the title stands below it.
  assert.deepEqual(labels([rolesOf(columns(['Item', text], ['Due', text])).meta]), ['Due'])
  // Only the whole word makes a date, not a label that begins with it.
  assert.equal(rolesOf(columns(['Item', text], ['Duet', text])).meta, undefined)
})

test('ledgers and totals are told apart from lists', () => {
  // The first case is decided by the id alone. "Inside" must not pass for "In", while a unit in
  // brackets after the word does no harm.
  for (const [ids, heads, expected] of [
    [['movesBody'], ['A'], true],
    [[], ['Date', 'وارد (علبة)', 'صادر'], true],
    [[], ['Date', 'In (packs)', 'Out'], true],
    [[], ['Inside', 'Out'], false],
    [[], ['من ← إلى', 'الكمية'], true],
    [[], ['Item', 'Payment'], false],
  ] as const) {
    assert.equal(isLedger([...ids], [...heads]), expected, heads.join())
  }
  // The class tot is enough by itself. The text counts only when the second argument is true, and
  // neither "total-x" nor "Totally" passes for the word.
  assert.ok(isTotal('dim tot', false, ''))
  assert.ok(isTotal('', true, 'Total: 5'))
  assert.ok(!isTotal('total-x', true, 'Totally'))
  assert.ok(!isTotal('', false, 'Total'))
})

test('a card leads with its first figure; money that changes its place is neutral', () => {
  const roles = rolesOf(
    columns(['Item', text], ['Type', text], ['In', number], ['Out', number], ['Balance', number], ['Status', badge]),
  )
  const words = { transfer: 'Transfer', kinds: ['Closing deposit'] }
  const layout = (...texts: string[]) => {
    const { key, keyLabel, fields } = cardLayout(
      roles,
      texts.map((each) => ({ text: each, hasMark: false })),
      words,
    )
    // The heading shown and the column behind it are told apart, since a transfer replaces only
    // the heading.
    return [keyLabel ?? key?.label, key?.label, labels(fields)]
  }
  // Balance leads although it is the last figure, and Out is left out because a dash counts as
  // empty.
  assert.deepEqual(layout('a', 'Sale', '5', '—', '9', 'ok'), ['Balance', 'Balance', ['Type', 'In']])
  assert.deepEqual(layout('a', 'Sale', '5', '-', '', 'ok'), ['In', 'In', ['Type']])
  // Equal In and Out make a transfer: the heading changes, the figure still comes from In, and Out
  // isn't repeated among the fields.
  assert.deepEqual(layout('a', 'Sale', '5', '5', '9', 'ok'), ['Transfer', 'In', ['Type', 'Balance']])
  assert.deepEqual(layout('a', 'Closing deposit', '', '5', '9', 'ok'), ['Closing deposit', 'Out', ['Type', 'Balance']])
  // Six are still shown in full, but seven are cut to five, so a cut leaves out at least two.
  assert.deepEqual([5, 6, 7, 12].map(shownFields), [5, 6, 5, 5])
})

test('names get the room first, and the others share what is left', () => {
  const list = columns(['Item', text], ['Batch', text], ['Price', number], ['', button])
  const fit = (natural: number[], width: number, all = false) => fitColumns(list, natural, width, all)?.widths
  // The widths add up to 950, 2 px less than the room given, as in the cases below.
  assert.deepEqual(fit([150, 80, 60, 60], 952), [375, 455, 60, 60])
  assert.deepEqual(fit([300, 80, 60, 60], 1102), [520, 460, 60, 60])
  // With true, Price shares as well: 1100 less 520, 80, 60 and 60 leaves 380, so Batch and Price
  // gain 190 each.
  assert.deepEqual(fit([300, 80, 60, 60], 1102, true), [520, 270, 250, 60])
  // The tightest fit: 164, 80, 60 and 60 make 364, and with the 2 px 366. One px less gives
  // undefined.
  assert.deepEqual(fit([150, 80, 60, 60], 366), [164, 80, 60, 60])
  assert.equal(fit([150, 80, 60, 60], 365), undefined)
  // No names and no other text: the actions take the room.
  const figures = columns(['Price', number], ['Stock', number], ['', button])
  assert.deepEqual(fitColumns(figures, [50, 50, 50], 252, false)?.widths, [50, 50, 150])
})

test('the nearest setting decides the layout, else the room', () => {
  assert.equal(modeFrom(undefined, '', 'cards'), 'cards')
  assert.equal(modeFrom('table', 'cards', 'auto'), 'table')
  // An unknown word counts as no setting.
  assert.equal(modeFrom(undefined, 'grid', null), 'auto')

  // The wrapper stays at 800. A pane below 760 gives cards except for a ledger; from 760 on, a
  // table of 801 or a need of 816 is still tolerated, and one px more of either is not.
  const auto = (pane: number, table: number, need: number, ledger = false) =>
    showsCards(
      'auto',
      () => ledger,
      { pane, wrapper: 800 },
      () => ({ table, need }),
    )
  assert.deepEqual(
    [auto(759, 1, 1), auto(759, 1, 1, true), auto(760, 801, 816), auto(760, 802, 1), auto(760, 1, 817)],
    [true, false, false, true, true],
  )
})
