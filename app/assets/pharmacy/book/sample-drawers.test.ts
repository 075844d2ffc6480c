/*
 * Builds the whole sample pharmacy from its real models, starts its cash book and compares the
 * two. openSample wires the models together and collects each refusal and error in one list,
 * because seeding reports failures instead of throwing them. The test then checks the drawer,
 * yesterday's closed shifts and the safes against figures that the other models work out. Last, it
 * posts one more sale to see that book and shift still agree when money moves after seeding.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createDrugList } from '../../drugs/drug-list.rules.ts'
import { devices } from '../../sample/devices.ts'
import { people, pharmacyNames } from '../../sample/people.ts'
import { createBranches } from '../branches/branches.rules.ts'
import { sampleBranches } from '../branches/sample.ts'
import { createSampleDays } from '../branches/sample-days.rules.ts'
import { samplePlaces } from '../branches/sample-places.ts'
import { createSampleClock } from '../core/clock.ts'
import { createCustomers } from '../customers/customers.rules.ts'
import { sampleCustomers } from '../customers/sample.ts'
import { sampleTeam } from '../signin/sample.ts'
import { createWho } from '../signin/who.rules.ts'
import { createItems } from '../stock/items.rules.ts'
import { sampleStock } from '../stock/sample.ts'
import { createDayParts } from '../tills/day-parts.rules.ts'
import { sampleTills } from '../tills/sample.ts'
import { sampleLog, sampleMoves } from '../tills/sample-activity.ts'
import { createSession } from '../tills/session.rules.ts'
import { bookForCheck, checkShifts } from '../tills/shift-check.rules.ts'
import { createShiftViews } from '../tills/shift-views.rules.ts'
import type { TillDevice } from '../tills/till-devices.rules.ts'
import type { ShiftMarker } from '../tills/till-state.rules.ts'
import { createTills } from '../tills/tills.rules.ts'
import { createPharmacyBook } from './pharmacy-book.rules.ts'

function openSample() {
  const clock = createSampleClock(() => 0)
  const language = () => 'en' as const
  const markers: Record<string, ShiftMarker> = {}
  const tills = createTills({ clock, sample: sampleTills() })
  const customers = createCustomers({ language, sample: sampleCustomers() })
  const items = createItems({ db: createDrugList(language), clock, language, sample: sampleStock() })
  const places = samplePlaces()
  const drawerMoves = sampleMoves()
  const branches = createBranches({
    ...{ clock, language, items, customers, tills, scope: () => 'all', sample: sampleBranches() },
    identity: { me: people.fenra.n, place: pharmacyNames },
    neighbours: { BRANCHES: () => places, MOVES: () => drawerMoves },
  })
  const listed = devices().filter(({ type }) => type === 'till') as TillDevice[]
  const tillDevices = {
    tillsOf: (branch: string) => listed.filter(({ unit }) => unit === branch),
    here: () => listed[0] as TillDevice,
  }
  const who = createWho({ real: false, language, holder: 'fenra', currentUser: () => 'fenra' })
  const soldHere = () => []
  // The sample days and the day parts need each other. The arrow puts off reading dayParts, which
  // is declared two lines down; reading it at once would throw.
  const days = createSampleDays(branches, () => dayParts)
  const history = () => days
  const dayParts = createDayParts({ clock, branches, devices: tillDevices, who, history, soldHere })
  const shared = { clock, language, tills, branches, devices: tillDevices, dayParts, who, history }
  const session = createSession({ ...shared, holder: 'fenra', soldHere, team: sampleTeam, log: sampleLog() })
  const views = createShiftViews({ ...shared, session })
  const failures: unknown[] = []
  const money = createPharmacyBook({
    ...{ ...shared, session, places, markers, drawerMoves },
    // A refused entry and a failed branch land in the same list, so one empty list rules out both.
    tell: (sentence) => failures.push(sentence),
    failed: (...failure) => failures.push(failure),
  })
  return { branches, clock, devices: tillDevices, failures, money, tills, views }
}

test('the sample’s cash book agrees with every drawer and safe', () => {
  const { branches, clock, devices, failures, money, tills, views } = openSample()
  const { book } = money
  money.bookSeed()
  // The second call must change nothing. If it seeded again, the sales and expenses would be
  // posted twice and the figures below would be off.
  money.bookSeed()
  // Comes before the figures, so that a branch that failed to seed shows its reason and not just a
  // wrong sum.
  assert.deepEqual([failures, book.check()], [[], []])
  assert.equal(money.drawerLines('D1')?.end, 601_500)

  // Yesterday's closed shifts, as the book has them, must give the shift check nothing to report.
  const asked = bookForCheck(money, clock.yiso)
  assert.deepEqual(checkShifts({ clock, branches, devices, views, sold: () => [], book: () => asked }), [])
  for (const branch of ['main', 'karvesh', 'tolvan']) {
    // The branch's name is the message, which tells which safe is off.
    assert.equal(book.bal(`safe:${branch}`), branches.bd(branch).safe, branch)
  }

  const sale = { amt: 9000, from: 'cust', to: 'drawer:D1', kind: 'sale', ref: 'INV-2611-0660' } as const
  // Neither the sale nor the defaults of bookRow name a branch, so "main" has to come from the
  // book.
  assert.equal(money.bookRow(sale)?.br, 'main')
  // The shift keeps its own cash figure beside the book, so the test raises it by the same 9,000
  // before it compares the two.
  tills.shift.cash += 9000
  assert.equal(money.drawerLines('D1')?.end, views.devShift('D1').expected)
})
