/*
 * Checks when render functions run as views are shown, hidden or belong to another organisation.
 * `start` builds the jobs on a fake page whose `shown` and `isAway` each test changes between
 * calls. `runs` answers the names run since it was last asked and empties the record, so each
 * assertion covers only the steps just before it.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createJobs } from './jobs.rules.ts'

test('a hidden view is drawn when it is shown, once', () => {
  const { jobs, page, runs } = start({ fees: ['fees'], list: ['list', 'desk'], bell: [] })
  // The first drawing runs everything although no view is shown, and so learns that `list` draws
  // into `desk` too.
  jobs.renderAll()
  assert.equal(runs(), 'fees list bell')
  page.shown = 'fees'
  jobs.renderAll()
  jobs.renderAll()
  assert.equal(runs(), 'fees bell fees bell')
  page.shown = 'desk' // which the list draws into as well
  jobs.catchUp('desk')
  jobs.catchUp('desk')
  assert.equal(runs(), 'list')
  jobs.renderAll(true)
  assert.equal(runs(), 'fees list bell')
})

test('away from home the screens of the own records wait', () => {
  const { jobs, page, runs } = start({ fees: ['fees'], org: ['org'], bell: [] })
  page.isAway = true
  page.shown = 'fees'
  // Even a full drawing leaves `fees` waiting, while `org` is exempt and `bell` has no view.
  jobs.renderAll(true)
  jobs.catchUp('fees')
  assert.equal(runs(), 'org bell')
  page.isAway = false
  jobs.catchUp('fees')
  assert.equal(runs(), 'fees')
})

test('a failing function stops no other', () => {
  const { jobs, failures, runs } = start({ broken: ['fees'], bell: [] })
  jobs.renderAll()
  jobs.renderAll()
  assert.equal(runs(), 'bell bell')
  // `fees` isn't shown, so the second drawing doesn't try the broken function again.
  assert.equal(failures.length, 1)
})

/** Functions by name, with the views that they draw into: the first is the one they are handed in for. */
function start(functions: Record<string, string[]>) {
  const page = { shown: '', isAway: false }
  const failures: unknown[] = []
  let ran: string[] = []
  const views = new Map<() => void, string[]>()
  const jobs = createJobs({
    isShown: (view) => view === page.shown,
    isAway: () => page.isAway,
    viewsDrawnBy(render) {
      // Runs first, so that an error reaches `createJobs` before any views are answered.
      render()
      return views.get(render) ?? []
    },
    failed: (reason) => failures.push(reason),
  })
  for (const [name, drawn] of Object.entries(functions)) {
    const render = () => {
      if (name === 'broken') throw new Error('broken')
      ran.push(name)
    }
    views.set(render, drawn)
    jobs.add(render, drawn[0] ?? '')
  }
  const runs = () => {
    const names = ran.join(' ')
    ran = []
    return names
  }
  return { jobs, page, failures, runs }
}
