import type { Page } from 'playwright-core'
import { createDatabase } from '../desktop/data/database.ts'

/** Stands where a test would: what a benchmark starts it also ends. */
export const bench = { after: () => {} }

/** Prints one figure under its name. */
export function print(name: string, figure: number, unit = 'ms') {
  const digits = figure < 10 ? 2 : figure < 100 ? 1 : 0
  console.log(`${name.padEnd(64)} ${figure.toFixed(digits).padStart(9)} ${unit}`)
}

/** The median time of a step in milliseconds, after a few rounds to warm up. */
export async function median(step: (round: number) => unknown, rounds = 30) {
  const times: number[] = []
  for (let round = -3; round < rounds; round++) {
    const from = performance.now()
    await step(round)
    if (round >= 0) times.push(performance.now() - from)
  }
  return times.sort((a, b) => a - b)[Math.floor(times.length / 2)] ?? 0
}

/** When a page first showed something, in ms since 1970. */
export const firstPaint = (page: Page) =>
  page.evaluate(async () => {
    for (;;) {
      const paint = performance.getEntriesByName('first-contentful-paint')[0]
      if (paint) return performance.timeOrigin + paint.startTime
      await new Promise((resolve) => setTimeout(resolve, 5))
    }
  })

/** The milliseconds that a page works on a press: in the click, and before it draws the next frame. */
export const press = (page: Page, control: string) =>
  page.evaluate(async (control) => {
    document.body.getBoundingClientRect() // whoever presses it has seen it
    let frame = 0
    requestAnimationFrame(() => (frame = performance.now()))
    const from = performance.now()
    document.querySelector<HTMLElement>(control)?.click()
    const clicked = performance.now() - from
    const drawn = await new Promise<number>((done) => {
      requestAnimationFrame(() => {
        document.body.getBoundingClientRect() // lays out what was drawn
        done(performance.now() - frame)
      })
    })
    return clicked + drawn
  }, control)

/** A device database as the shell has it, without the system's seal. */
export const openDatabase = (dir: string) =>
  createDatabase({
    dir,
    fault: (kind, reason) => console.error(kind, reason),
    empty: () => false,
    expect: () => false,
    log: console.error,
    sealing: { seal: (text) => text, open: (sealed) => sealed },
  })
