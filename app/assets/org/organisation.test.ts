/*
 * Checks the assembled organisation model on the sample data, from roles and scopes to links and
 * wording. Each test opens its own model, often changes a list or record in place, and reads the
 * effect back through the model's functions. That works because the model exposes the same arrays
 * that those functions search. The expected values are tied to the sample's ids and counts, so a
 * change to the sample may need one here; the last test checks that its references resolve.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Language } from '../wording/pair.rules.ts'
import { openOrganisation } from './organisation.fixture.ts'
import type { RoleId } from './records.rules.ts'

/**
 * Collects reported errors in place of the fixture's default, so an error passes unnoticed unless
 * the test looks at `reported`.
 */
function open(language: Language = 'en') {
  const reported: unknown[] = []
  const org = openOrganisation(language, (reason) => reported.push(reason))
  return { org, reported }
}

test('what each role may do', () => {
  const { org } = open()
  // The ids stand in the order of `CAPS`, because the result is filtered from that list and
  // compared as one string.
  const usual: [RoleId, string][] = [
    [
      'owner',
      'sales discount returns cost stock catalog purchasing reports finance staff payroll payapprove links custom',
    ],
    ['gmgr', 'sales discount returns cost stock catalog purchasing reports finance staff payroll payapprove links'],
    ['umgr', 'sales discount returns cost stock catalog purchasing reports staff payroll'],
    ['pharm', 'sales returns stock catalog purchasing'],
    ['cash', 'sales'],
  ]
  for (const [role, allowed] of usual) {
    const found = org.CAPS.map(([id]) => id).filter((id) => org.roleCan(role, id, 'org'))
    assert.equal(found.join(' '), allowed, role)
  }
  // Empties the row in the matrix that the checks read, to show that the owner's rights don't come
  // from it.
  org.perm.owner = {}
  assert.equal(org.can('fenra', 'custom', 'u:tolvan'), true, 'the owner needs no matrix')
  // Plain objects inherit `constructor`, so a lookup that accepted any truthy value would allow
  // it.
  assert.equal(org.can('semra', 'constructor', 'u:main'), false)
})

test('what a person may do depends on where, and on the exceptions of groups', () => {
  const { org } = open()
  org.assignments.push({ pid: 'yusen', role: 'pharm', scope: 'u:tolvan', since: '' })
  // A wider scope counts when it contains the person's unit: semra sells in `main`, so `g:g1` and
  // `org` allow it, while `g:g2`, which lacks `main`, does not. An exception made by a group does
  // not carry up to `org`.
  const cases: [person: string, capability: string, scope: string, allowed: boolean][] = [
    ['semra', 'sales', 'u:main', true],
    ['semra', 'sales', 'org', true],
    ['semra', 'sales', 'g:g1', true],
    ['semra', 'sales', 'u:karvesh', false],
    ['semra', 'sales', 'g:g2', false],
    // Pharmacists of g2 give discounts, those of g3 don't, and the unit lies in both.
    ['yusen', 'discount', 'u:tolvan', true],
    ['yusen', 'discount', 'g:g3', false],
    ['yusen', 'discount', 'org', false],
    // Unit managers of g1 manage links.
    ['drolvek', 'links', 'u:c-olvek', true],
    ['drolvek', 'links', 'org', false],
    ['belsam', 'links', 'u:lab-delvin', false],
    ['mirzan', 'finance', 'u:lab-k', true],
    ['mirzan', 'finance', 'u:karvesh', false],
    ['nobody', 'sales', 'org', false],
  ]
  for (const [person, capability, scope, allowed] of cases) {
    assert.equal(org.can(person, capability, scope), allowed, `${person} ${capability} ${scope}`)
  }
  const g2 = org.group('g2')
  // This replaces all of g2's exceptions. The unit also lies in g3, where pharmacists keep the
  // matrix's `returns`, and one allowing group is enough for a unit; asked about g2 itself, its 0
  // decides.
  if (g2) g2.over = { pharm: { returns: 0 } }
  assert.equal(org.can('yusen', 'returns', 'u:tolvan'), true, 'another group of the unit still allows it')
  assert.equal(org.can('yusen', 'returns', 'g:g2'), false)
})

test('a capability check that fails denies and is reported', () => {
  const { org, reported } = open()
  // A damaged record could arrive from another PC.
  org.groups.unshift({ id: 'broken' } as never)
  // The group has no `units`, so searching it throws. Both checks would otherwise allow the sale;
  // each must answer false and report once, hence two reports.
  assert.equal(org.can('semra', 'sales', 'u:main'), false)
  assert.equal(org.roleCan('cash', 'sales', 'u:main'), false)
  assert.equal(reported.length, 2)
})

test('which scopes there are, and who may pick them', () => {
  const { org } = open()
  // Neither `org` nor a scope compared with itself needs the group to exist, as `g:gone` shows.
  const covers: [string, string, boolean][] = [
    ['org', 'g:gone', true],
    ['g:gone', 'g:gone', true],
    ['g:g1', 'u:main', true],
    ['g:g1', 'u:karvesh', false],
    ['g:g1', 'g:g2', false],
    ['u:main', 'org', false],
  ]
  for (const [a, b, expected] of covers) assert.equal(org.covers(a, b), expected, `${a} over ${b}`)

  // The organisation itself, its 3 groups and its 11 units.
  assert.equal(org.scopesFor('fenra').length, 1 + 3 + 11)
  assert.deepEqual(org.scopesFor('tovel'), ['g:g2', 'u:karvesh', 'u:tolvan'])
  const tolvan = org.unit('tolvan')
  // A unit that is switched off leaves the scopes on offer and its group's units, yet its own
  // scope still resolves to it.
  if (tolvan) tolvan.on = false
  assert.deepEqual(org.scopesFor('tovel'), ['g:g2', 'u:karvesh'])
  assert.deepEqual(
    org.unitsIn('g:g2').map(({ id }) => id),
    ['karvesh'],
  )
  assert.deepEqual(org.unitsIn('u:tolvan'), [tolvan])
  assert.deepEqual([org.roleOf('orven', 'org'), org.topRole('tovel'), org.topRole('nobody')], [null, 'gmgr', null])
})

test('viewing as another person and back', () => {
  const { org } = open()
  const seen: unknown[] = []
  org.on('viewer', (person) => seen.push(person))
  org.on('scopechange', ({ scope, was }) => seen.push([scope, was]))
  assert.equal(org.setScope('u:c-olvek'), true)
  org.viewAs('tovel')
  // The elements run from left to right: `org` is refused to tovel first, then `g:g2` is accepted.
  assert.deepEqual([org.viewing(), org.setScope('org'), org.setScope('g:g2')], [true, false, true])
  org.addLog('role', 'أ', 'a')
  // No clock is set, so the fixed stamp applies. The entry is first because the log runs newest
  // first, and it names the person viewed as, not the one signed in.
  assert.deepEqual(org.log[0], { d: '09/11/2026', h: '20:30', who: 'tovel', kind: 'role', txt: ['أ', 'a'] })
  org.viewAs()
  // A change of viewer raises `viewer` and then `scopechange` with a null `was`. The refused `org`
  // raises nothing, while choosing the current `g:g2` again still does. Going back restores the
  // scope that fenra had before, `u:c-olvek`.
  assert.deepEqual(seen, [
    ['u:c-olvek', 'u:main'],
    'tovel',
    ['g:g2', null],
    ['g:g2', 'g:g2'],
    'fenra',
    ['u:c-olvek', null],
  ])
})

test('a clinic’s and a laboratory’s page start at their own unit', () => {
  const { org } = open()
  // The home is set first, so that drolvek then starts at `u:c-olvek`.
  org.setHome('clinic', 'c-olvek')
  assert.deepEqual([org.setMe('nobody'), org.setMe('drolvek', { mail: 'aws@miral.example' })], [false, true])
  assert.deepEqual([org.me, org.scope(), org.atHome()], ['drolvek', 'u:c-olvek', true])
  assert.deepEqual([org.account.pid, org.account.mail], ['drolvek', 'aws@miral.example'])
  // The current organisation's record has null `data`, yet its role must still be found, from the
  // live lists.
  assert.deepEqual(org.orgs.map(org.roleIn), ['umgr', null, null])
  org.setMe('fenra')
  const mine = org.orgs.map((each) => org.myUnits(each).length)
  assert.deepEqual(
    [org.orgs.map(org.roleIn), mine],
    [
      ['owner', 'owner', 'gmgr'],
      [8, 2, 2],
    ],
  )
})

test('what linked units share', () => {
  const { org } = open()
  const kinds = (a: string, b: string) => {
    const [one, other] = [org.unit(a), org.unit(b)]
    // `shareKeys` takes units, not ids; the assertion also rules out null for the compiler.
    assert.ok(one && other)
    return org.shareKeys(one, other).map(({ k }) => k)
  }
  const allowed: [string, string, string][] = [
    ['main', 'c-olvek', 'rx msg stock file'],
    ['lab-k', 'main', 'msg lab file'],
    ['lab-k', 'c-olvek', 'msg lab file'],
    ['main', 'karvesh', 'msg stock file'],
    ['c-olvek', 'c-nevri', 'msg file'],
  ]
  for (const [a, b, expected] of allowed) assert.equal(kinds(a, b).join(' '), expected, `${a} and ${b}`)

  const shares = [
    org.shares('c-olvek', 'main', 'rx'),
    org.shares('tolvan', 'c-olvek', 'msg'),
    org.shares('main', 'c-perin', 'rx'), // only asked for
    org.shares('tolvan', 'lab-delvin', 'lab'), // paused
    org.shares('main', 'lab-delvin', 'lab'), // not linked
  ]
  assert.deepEqual(shares, [true, false, false, false, false])
  // No sample link, whatever its state, may carry a flag for a kind that its two unit types can't
  // share.
  for (const { a, b, share } of org.links) {
    for (const kind of Object.keys(share)) assert.ok(kinds(a, b).includes(kind as 'rx'), `${a}–${b}: ${kind}`)
  }
})

test('counted wording', () => {
  const { org } = open()
  // The last two digits steer the larger numbers: 103 takes the plural as 3 does, while 102 takes
  // the singular, not the dual.
  const counts: [number, string, string][] = [
    [0, 'device', '0 جهاز'],
    [1, 'unit', 'وحدة واحدة'],
    [2, 'unit', 'وحدتان'],
    [3, 'unit', '3 وحدات'],
    [12, 'device', '12 جهازاً'],
    [102, 'device', '102 جهاز'],
    [103, 'device', '103 أجهزة'],
  ]
  for (const [n, noun, expected] of counts) assert.equal(org.countL('ar', n, noun), expected)
  assert.equal(org.countL('ar', 2, 'device', { gen: true }), 'جهازين')
  assert.equal(org.countsTxt(org.unitsIn('g:g1')), '1 pharmacy · 2 clinics · 1 lab')
  assert.deepEqual([org.pname('gone'), org.pname(null), org.pname('fenra')], ['gone', '', 'Dr. Salma Rawi'])
})

test('the sample organisations hold together', () => {
  const { org } = open()
  const sizes = [org.units, org.directory, org.groups, org.links, org.log, org.people, org.assignments, org.devices]
  assert.deepEqual(
    sizes.map(({ length }) => length),
    [11, 4, 3, 18, 9, 15, 16, 19],
  )

  // The current organisation's `data` is null and drops out here; its live lists are therefore
  // renamed to their stored names and checked alongside the others.
  const others = org.orgs.flatMap(({ data }) => data ?? [])
  const { units, groups, links, people, assignments: assign, docs, secs, secAssign: sa, devices: devs } = org
  for (const data of [{ units, groups, links, people, assign, docs, secs, sa, devs }, ...others]) {
    // Null and undefined pass, since a manager or the maker of a link may be absent; any other id
    // must be in the list.
    const known = (list: { id: string }[], id: string | null | undefined) =>
      assert.ok(id === null || id === undefined || list.some((each) => each.id === id), String(id))
    for (const { mgr } of [...data.units, ...data.groups]) known(data.people, mgr)
    for (const unit of data.groups.flatMap((group) => group.units)) known(data.units, unit)
    for (const { a, b, by } of data.links) [known(data.units, a), known(data.units, b), known(data.people, by)]
    for (const { pid, scope } of data.assign) {
      known(data.people, pid)
      // Cuts off the two characters of `g:` or `u:` to leave the bare id.
      if (scope !== 'org') known(scope.startsWith('g:') ? data.groups : data.units, scope.slice(2))
    }
    for (const { unit } of [...data.docs, ...data.devs]) known(data.units, unit)
    // A pair is the name of someone without a record, so only string ids are looked up.
    for (const { who } of data.devs) if (typeof who === 'string') known(data.people, who)
    for (const { sec, doc } of data.sa) [known(data.secs, sec), known(data.docs, doc)]
  }
})
