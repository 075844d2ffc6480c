/*
 * Serves the built app, opens a workplace page in Chromium and times 1,000 synthetic pointer moves
 * on a tab, then 1,000 on an edge. Events are sent and timed inside the page, so Playwright's
 * round trips stay out of the figures. The panels are arranged before the first drag, and each
 * drag ends with a cancel before the next begins.
 */
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import type {} from '../app/assets/dock/dock.ts'
import { findChromium } from '../runtime/chromium.ts'
import { serveWeb } from '../tools/web.ts'
import { print } from './measure.ts'

/** Pointer moves in a dock of 8 panels, with the layout that the browser does for them: a frame has 16.7 ms. */
export async function measure(root = join(import.meta.dirname, '../build/app')) {
  const address = await serveWeb(root, 0)
  const browser = await chromium.launch({ executablePath: findChromium() })
  const page = await browser.newPage({ viewport: { width: 1920, height: 1080 } })
  await page.goto(`${address}dev/workplace.html#pos`)
  await page.locator('#counter.dk-on').waitFor()
  await page.evaluate(arrangeAll)
  const drag = await page.evaluate(timeMoves, '[data-dk-do="tab:stock"]')
  print('a panel dragged over 8 panels, one pointer move', drag.median)
  print('the longest of 1,000 such moves', drag.longest)
  const resize = await page.evaluate(timeMoves, '[data-dk-do="edge:0"]')
  print('an edge of 8 panels dragged, one pointer move', resize.median)
  print('the longest of 1,000 such moves', resize.longest)
  await browser.close()
}

/** Every panel in a place of its own. */
function arrangeAll() {
  const dock = PH.dock.get('pos')
  dock?.edit(true)
  const stack = (id: string) => ({ p: [id], a: id })
  dock?.commit({
    d: 'row',
    k: [
      { d: 'col', k: [stack('sale'), stack('stock')], s: [1, '230px'] },
      { d: 'col', k: ['safety', 'ix', 'who'].map(stack), s: [1, 1, 1] },
      { d: 'col', k: ['pay', 'food', 'edu'].map(stack), s: [1, 1, 1] },
    ],
    s: [1, '400px', '400px'],
  })
  // Columns of 2, 3 and 3 stacks make the 8. When no dock is found, the optional calls above do
  // nothing, and this count decides whether the run goes on.
  if (document.querySelectorAll('#counter [data-dk="on"]').length !== 8) throw new Error('Not all panels show')
}

function timeMoves(handle: string) {
  // Playwright sends this function to the page as source text, so it can use only its argument and
  // what the page itself has.
  const element = document.querySelector(handle)
  const host = document.querySelector('#counter')
  if (!element || !host) throw new Error(`There is no ${handle}`)
  const box = host.getBoundingClientRect()
  const from = element.getBoundingClientRect()
  const send = (type: string, clientX: number, clientY: number) =>
    element.dispatchEvent(new PointerEvent(type, { bubbles: true, cancelable: true, button: 0, clientX, clientY }))
  send('pointerdown', from.x + 5, from.y + 5)
  const times: number[] = []
  for (let move = 0; move < 1000; move++) {
    const start = performance.now()
    // Across the whole dock, again and again.
    send('pointermove', box.x + ((move * 37) % box.width), box.y + ((move * 23) % box.height))
    // Reading the box makes the browser do its pending layout now, so that the cost counts for
    // this move and not for a later frame.
    host.getBoundingClientRect()
    times.push(performance.now() - start)
  }
  send('pointercancel', 0, 0)
  times.sort((a, b) => a - b)
  // Sorted upwards, index 500 is the upper middle of 1,000 times and index 999 the longest.
  return { median: times[500] ?? 0, longest: times[999] ?? 0 }
}
