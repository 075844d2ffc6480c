/*
 * Tests which render functions the scheduler runs, without a real page. Each function only notes
 * its name, and that name also says which views it draws into, so a test can read the expected run
 * straight from the names it passed in.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createScheduler } from './scheduler.rules.ts'

/** A page whose render functions draw into the views that their names hold, "top" being outside every view. */
function createPage(...names: string[]) {
  const ran: string[] = []
  const failures: unknown[] = []
  const page = { shown: 'cash', ran, failures }
  const scheduler = createScheduler({
    isShown: (view) => view === page.shown,
    viewsDrawnBy(render) {
      render()
      // For "nothing" the answer is empty, so the scheduler never sees that function draw and
      // keeps running it.
      const drawn = render.name.split(' ').filter((name) => name !== 'nothing')
      return drawn.map((name) => (name === 'top' ? '' : name))
    },
    failed: (reason) => failures.push(reason),
  })
  for (const name of names) {
    const render = () => {
      // Noted before the throw, so a broken function still shows up as having run.
      ran.push(name)
      if (name === 'broken') throw new Error('broken')
    }
    // A function's name can't be assigned to, but it can be redefined.
    Object.defineProperty(render, 'name', { value: name })
    scheduler.extra.push(render)
  }
  /** What ran meanwhile. */
  const during = (act: () => unknown) => {
    // Emptied in place, since the render functions keep pushing into this very array.
    ran.length = 0
    act()
    return ran.join()
  }
  return { ...scheduler, page, failures, during }
}

test('two redraws run everything, later ones what shows and what nobody can place', () => {
  const { renderAll, during } = createPage('cash', 'stock', 'top', 'nothing', 'stock cash', 'stock top')
  const all = 'cash,stock,top,nothing,stock cash,stock top'
  assert.equal(
    during(() => renderAll()),
    all,
  )
  assert.equal(
    during(() => renderAll()),
    all,
  )
  assert.equal(
    during(() => renderAll()),
    'cash,top,nothing,stock cash,stock top',
  )
  assert.equal(
    during(() => renderAll(true)),
    all,
  )
})

test('a view catches up when it is shown, once', () => {
  const { renderAll, catchUp, during } = createPage('cash', 'stock', 'debts')
  // The first two redraws run everything; the third and fourth skip the hidden stock view, which
  // is still caught up by a single run.
  for (let redraw = 0; redraw < 4; redraw++) renderAll()
  assert.equal(
    during(() => assert.equal(catchUp('stock'), true)),
    'stock',
  )
  assert.equal(
    during(() => assert.equal(catchUp('stock'), false)),
    '',
  )
})

test('a failing function stops no other', () => {
  const { renderAll, failures, during } = createPage('broken', 'cash')
  assert.equal(
    during(() => renderAll()),
    'broken,cash',
  )
  assert.equal(failures.length, 1)
})
