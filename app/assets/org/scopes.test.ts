/*
 * Checks which scopes and people the chip's menu offers, and when a view counts as a preview. Both
 * tests call `open` for an organisation whose host shows only pharmacies that are switched on.
 * `read` flattens a scope list into one line, so a whole menu compares as a string.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { openOrganisation } from './organisation.fixture.ts'
import { listPeople, listScopes, mayPreview } from './scopes.rules.ts'

function open() {
  const org = openOrganisation()
  org.host.shows = ({ type, on }) => type === 'pharmacy' && on
  return org
}

/** "org g2(karvesh tolvan) | units in no group" */
function read(org: ReturnType<typeof open>, query?: string) {
  const { whole, groups, others } = listScopes(org, query)
  const ids = (units: { id: string }[]) => units.map(({ id }) => id).join(' ')
  return [whole && 'org', ...groups.map(({ group, found }) => `${group.id}(${ids(found)})`), '|', ids(others)]
    .filter(Boolean)
    .join(' ')
}

test('the menu lists what the viewer may look at and the page can show', () => {
  const org = open()
  // " RUSAFA" shows that a query is trimmed and ignores case, and that a match on the group's name
  // keeps all its units. The next row matches a single unit, which is listed under both groups
  // that hold it.
  const seen: [person: string, query: string, listed: string][] = [
    ['fenra', '', 'org g1(main) g2(karvesh tolvan) g3(tolvan) |'],
    ['fenra', ' RUSAFA', 'g2(karvesh tolvan) |'],
    ['fenra', 'الأعظمية', 'g2(tolvan) g3(tolvan) |'],
    ['fenra', 'whole', 'org |'],
    ['fenra', 'miral', '|'],
    ['tovel', '', 'g2(karvesh tolvan) |'],
    ['orven', '', '| tolvan'],
    ['semra', 'karrada', '|'],
  ]
  for (const [person, query, listed] of seen) {
    org.viewAs(person)
    assert.equal(read(org, query), listed, `${person} "${query}"`)
  }
})

test('an owner previews whoever sees anything; a colleague who has signed in is no preview', () => {
  const org = open()
  const found = listPeople(org, 'karrada')
  assert.deepEqual(
    found.map(({ person, roles }) => [person.id, ...roles]),
    [
      ['tovel', 'Group manager · Rusafa pharmacies', 'Unit manager · Karrada'],
      ['dorvik', 'Pharmacist · Karrada'],
    ],
  )
  assert.deepEqual(listPeople(org, 'marsoumi'), [], 'only in a clinic')

  org.viewAs('semra')
  assert.deepEqual([org.previewing(), mayPreview(org)], [true, true])
  // The viewer was already semra; signing in moves the base to her. `previewing` compares with the
  // base and turns false, while `viewing` compares with `me` and stays true.
  org.signIn('semra')
  assert.deepEqual([org.previewing(), org.viewing(), mayPreview(org)], [false, true, false])
})
