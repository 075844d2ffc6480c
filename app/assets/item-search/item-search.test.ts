/*
 * Checks the ranking of items against a small stock and a few lists made on the spot. Most cases
 * go through find, which hands rank both names and barcodes, so the typed text alone decides which
 * of the two is searched. The expected scores are worked out from the word grades, so a change to
 * the grades or to their weights shows here.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { matcher, name, rank } from './item-search.rules.ts'

interface Item {
  names: (string | undefined)[]
  bc?: string
}

const items: Record<string, Item> = {
  amoxicillin: { names: ['Amoxicillin', 'أموكسيسيلين', undefined, '500 mg'], bc: '2000000000017' },
  omeprazole: { names: ['Omeprazole', 'أوميبرازول', '20 mg'], bc: '2000000000024' },
  warfarin: { names: ['Warfarin', 'وارفارين', '2,5 mg'], bc: '2010000000170' },
  cream: { names: ['Skin cream 50 g', 'كريم للبشرة'], bc: '0172000000038' },
}

const find = (typed: string) =>
  rank(
    Object.entries(items).map(([id, item]) => ({ id, ...item })),
    typed,
    (item) => item.names,
    (item) => item.bc,
  )

test('A typed text finds what it means, however it is written', () => {
  // Every term must meet a word of the same item, so 'amoxi cream' finds nothing. Numbers must be
  // equal: '5 mg' finds neither 500 nor 2,5.
  const cases: [typed: string, found: string[], fuzzy?: boolean][] = [
    ['اموكسيسيلين', ['amoxicillin']],
    ['أُمُوكْسيسـيلين', ['amoxicillin']],
    ['كريم للبشره', ['cream']],
    ['کریم', ['cream']],
    ['ÓMEPRAZOLE', ['omeprazole']],
    ['amoxicilin', ['amoxicillin'], true],
    ['omeprezo', ['omeprazole'], true],
    ['وارفرين', ['warfarin'], true],
    ['wax', []],
    ['amoxi cream', []],
    ['cream 50g', ['cream']],
    ['mg ٢.٥', ['warfarin']],
    ['5 mg', []],
    ['…!', []],
    ['', []],
  ]
  for (const [typed, found, fuzzy = false] of cases) {
    const hits = find(typed)
    assert.deepEqual(
      hits.map(({ item }) => item.id),
      found,
      typed,
    )
    for (const hit of hits) assert.deepEqual([hit.fuzzy, hit.auto], [fuzzy, !fuzzy], typed)
  }
})

test('Digits are a barcode: whole ones find their item alone, a few find what holds them', () => {
  const found = (typed: string) => find(typed).map(({ item, score, auto }) => [item.id, score, auto])
  assert.deepEqual(found(' ٢٠٠٠٠٠٠٠٠٠٠١٧ '), [['amoxicillin', 0, true]])
  // 017 begins the cream's barcode (1) and stands further inside the other two (2), which keep the
  // order of the stock.
  assert.deepEqual(found('۰۱۷'), [
    ['cream', 1, false],
    ['amoxicillin', 2, false],
    ['warfarin', 2, false],
  ])
  // Two barcodes begin with 2000, but from four digits on only a whole one counts.
  assert.deepEqual(found('2000'), [])
})

test('The surest match comes first, equal ones in the order given', () => {
  const names = ['Calcium D forte', 'D-Calcium', 'calcium', 'Calciumine', 'Kalcium', 'Calcium!', 'Calciumose']
  const hits = rank(
    names.map((name) => ({ name })),
    'Calcium',
    (item) => [item.name],
  )
  // Calciumine: 100 * 1 + 1 for the beginning + the grade 1 = 102. Kalcium: 100 * 3 + 20 + 3 =
  // 323.
  assert.deepEqual(
    hits.map(({ item, score }) => [item.name, score]),
    [
      ['calcium', -1],
      ['Calcium!', 0],
      ['Calcium D forte', 1],
      ['D-Calcium', 20],
      ['Calciumine', 102],
      ['Calciumose', 102],
      ['Kalcium', 304 + 19],
    ],
  )
  assert.equal(matcher('vit der').score([name('Super vitamin derma')]), 122)
})

test('An item is found by its new name at once', () => {
  const item = { name: 'Old name' }
  const search = (typed: string) => rank([item], typed, ({ name }) => [name]).length
  assert.equal(search('old'), 1)
  // The same object stays the key of the kept forms, so only the comparison of names can notice
  // this.
  item.name = 'Fresh name'
  assert.deepEqual([search('old'), search('fresh')], [0, 1])
})
