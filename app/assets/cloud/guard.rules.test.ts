/*
 * Plays windows of one browser over a shared map and checks which of their writes get through.
 * openWindow takes the owner from the map, lets takeOver settle whose the data is, and then puts
 * the guard between the page and its storage. Calls on a window's storage pass the guard, while
 * calls on browser go around it and stand for what happens elsewhere. The last test has no guard
 * and tries takeOver alone.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { accountKeys } from '../../../journeys/account.ts'
import { takeOver } from './device.rules.ts'
import { createGuard } from './guard.rules.ts'
import { memoryStorage } from './page-storage.fixture.ts'
import { openPageStorage } from './page-storage.ts'
import { createSafeStorage } from './safe-storage.rules.ts'

/** One window of a browser, with a page of the workplace that the device holds then. */
function openWindow(browser: Map<string, string>) {
  const storage = openPageStorage(() => memoryStorage(browser))
  assert.ok(storage)
  const read = (mark: string) => browser.get(`tavrel.cloud.${mark}`) ?? ''
  // A snapshot for the window's whole life. Later changes of the map don't reach it, and that
  // difference is how the guard finds the page gone.
  const owner = { wp: read('wp'), who: read('who'), ep: read('epoch') }
  const state = { dead: false, wiping: 0, left: false }
  const guard = createGuard({ state, storage, owner, warn: () => {} })
  // Has to read the stamp before the page writes through the guard, because guarded() replaces a
  // foreign stamp with the page's own.
  const foreign = takeOver(createSafeStorage(storage), owner) === 'wiped'
  storage.use(guard.layer)
  return { storage, state, guard, foreign }
}

const device = () => new Map(Object.entries(accountKeys({ kind: 'pharmacy' })))

test('a page writes no more once another window has switched the workplace', () => {
  const browser = device()
  const first = openWindow(browser)
  first.storage.setItem('tavrel.ph.live', 'sales')
  assert.equal(first.guard.mustLeave('tavrel.cloud.epoch'), false)

  browser.set('tavrel.cloud.epoch', 'later')
  browser.set('tavrel.cloud.wp', 'another')
  const second = openWindow(browser)
  assert.equal(second.foreign, true)
  assert.equal(browser.has('tavrel.ph.live'), false)
  second.storage.setItem('tavrel.ph.live', 'of the other workplace')

  // The first window's epoch and workplace no longer match, so its write and its removal of a data
  // key are both dropped. The outbox key after them is no data key: unsent work still gets
  // through.
  first.storage.setItem('tavrel.ph.live', 'late')
  first.storage.removeItem('tavrel.ph.live')
  first.storage.setItem('tavrel.cloud.out.pharmacy-0001.u', 'unsent')
  assert.equal(browser.get('tavrel.ph.live'), 'of the other workplace')
  assert.equal(browser.get('tavrel.cloud.out.pharmacy-0001.u'), 'unsent')
  // The page is already dead, but this key is none of the three marks, so its change sends nobody
  // away.
  assert.equal(first.guard.mustLeave('tavrel.ph.live'), false)
  assert.equal(first.guard.mustLeave('tavrel.cloud.wp'), true)
  assert.equal(second.guard.guarded(), true)

  // Also when the device comes back to it: the page's data is of before.
  browser.set('tavrel.cloud.epoch', '0')
  // The marks match the first window's owner again, yet gone() stays true, because the late write
  // above has set dead for good.
  browser.set('tavrel.cloud.wp', 'pharmacy-0001')
  assert.equal(first.guard.gone(), true)
})

test('a page stays through a sign-out, which shows what comes next itself', () => {
  const browser = device()
  const page = openWindow(browser)
  browser.delete('tavrel.account')
  browser.delete('tavrel.cloud.wp')
  // The missing workplace does make the page gone. mustLeave still answers false, since the key
  // isn't the epoch and the removed keys count as a sign-out.
  assert.equal(page.guard.mustLeave('tavrel.cloud.wp'), false)
  assert.equal(page.guard.guarded(), false)
  // Wiping comes before the check for gone, so the client can still clear the device from a page
  // that may otherwise write nothing.
  page.state.wiping++
  assert.equal(page.guard.guarded(), true)
})

test('a change of owner spares unsent work and how the device looks', () => {
  const kept = [
    'tavrel.cloud.bad.w.u',
    'tavrel.cloud.early.w.u.x',
    'tavrel.pf.out.w.u',
    'tavrel.cat.out.w.u',
    'tavrel.cat.lift.w',
    'tavrel.clinic.hw.w',
    'tavrel.wa.inflight.w',
    'tavrel.pin.7d0c5f7e-2f0b-4b61-9a53-0d5a1c1f0a01',
    'tavrel.ph.ui',
    'tavrel.cloud.kvkeys',
    'another.program',
  ]
  // Two of these come close to lasting keys: "tavrel.ph.uid" goes on after "ui", and
  // "tavrel.pin.other" is neither wait, tries nor an id of 36 characters.
  const removed = ['tavrel.ph.live', 'tavrel.net.rx', 'tavrel.ph.uid', 'tavrel.pin.other', 'tavrel.ph.op']
  const browser = device()
  for (const key of [...kept, ...removed]) browser.set(key, 'x')
  // Only the person differs from the page's owner, which is enough to make the data foreign.
  browser.set('tavrel.cloud.own', JSON.stringify({ wp: 'pharmacy-0001', who: 'another', ep: '0' }))
  openWindow(browser)
  assert.deepEqual(
    [...kept, ...removed].filter((key) => browser.has(key)),
    kept,
  )
  assert.equal(browser.get('tavrel.cloud.full'), '1')
})

test('records that cannot be removed never become those of another person', () => {
  const browser = device()
  const other = { wp: 'w2', who: 'u2', ep: '0' }
  browser.set('tavrel.cloud.own', JSON.stringify(other))
  browser.set('tavrel.ph.live', 'their records')
  const storage = openPageStorage(() => memoryStorage(browser))
  assert.ok(storage)
  storage.use({
    remove(key, next) {
      if (key === 'tavrel.ph.live') throw new DOMException('the database refuses', 'QuotaExceededError')
      next()
    },
  })
  assert.equal(takeOver(createSafeStorage(storage), { wp: 'w1', who: 'u1', ep: '0' }), 'kept')
  // The old stamp must survive the failure. With the new owner's stamp, the next start would take
  // the remaining records for their own.
  assert.equal(browser.get('tavrel.cloud.own'), JSON.stringify(other))
})
