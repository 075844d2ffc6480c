/*
 * Checks how branches become units of the organisation and which scopes hold them, without a page.
 * Each test opens a fresh organisation, changes the places and calls `follow` to carry the change
 * over.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { openOrganisation } from '../../org/organisation.fixture.ts'
import type { BranchPlace } from './branches.rules.ts'
import { samplePlaces } from './sample-places.ts'
import { createBranchScopes } from './scope.rules.ts'

/**
 * The tests change the returned `places` directly, because the scopes read this same array at each
 * call.
 */
function open() {
  const org = openOrganisation()
  const places: BranchPlace[] = samplePlaces()
  return { org, places, ...createBranchScopes({ org, here: 'main', places: () => places }) }
}

test('a new branch becomes a unit, once; one that is switched off is in no scope', () => {
  const { org, places, follow, branchesIn } = open()
  places.push({ id: 'b4', on: 1, name: ['الدورة', 'Dora'], short: ['الدورة', 'Dora'] })
  follow()
  follow()
  // The new place has index 3, and 130 + 10 × 3 gives 160.
  assert.equal(org.unit('b4')?.code, 'TAV-PH-0160')
  assert.deepEqual([org.log[0]?.txt[1], org.log.length], ['Unit Dora added', 10])
  assert.deepEqual(branchesIn('org'), ['main', 'karvesh', 'tolvan', 'b4'])

  Object.assign(places[1] as BranchPlace, { on: 0, short: ['الكرادة', 'Karrada Inner'] })
  follow()
  assert.deepEqual([branchesIn('org'), branchesIn('g:g2')], [['main', 'tolvan', 'b4'], ['tolvan']])
  assert.equal(org.scopeShort('u:karvesh'), 'Karrada Inner')
})

test('"all" is the widest that the viewer may look at', () => {
  const { org, scopeOf, nearest, places, follow } = open()
  const wide = ['fenra', 'tovel', 'orven'].map((person) => {
    org.viewAs(person)
    return [scopeOf('all'), nearest()]
  })
  // The last viewer is offered no scope with two branches, so "all" falls back on the scope in
  // view.
  assert.deepEqual(wide, [
    ['org', 'u:main'],
    ['g:g2', 'g:g2'],
    ['u:tolvan', 'u:tolvan'],
  ])
  // The viewer is still the last of the loop, who is not offered main.
  for (const place of places) place.on = place.id === 'main'
  follow()
  assert.equal(nearest(), undefined, 'their only branch is closed')
})
