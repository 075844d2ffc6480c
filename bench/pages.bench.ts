/*
 * Times 200 files fetched at once, first straight from the page server and then by a page of the
 * running application. The first part writes its files to a temporary folder, which must stay
 * until the last round has read them.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createClinical } from '../desktop/pages/clinical.ts'
import { createPageServer } from '../desktop/pages/server.ts'
import { startApplication } from '../journeys/app.ts'
import { bench, median, print } from './measure.ts'

const FILES = 200

/** Serving the files of a large page: by the server alone, and as a page sees it. */
export async function measure() {
  const root = mkdtempSync(join(tmpdir(), 'dorvani-pages-'))
  mkdirSync(join(root, 'assets'))
  for (let file = 0; file < FILES; file++) writeFileSync(join(root, `assets/${file}.js`), `// ${'x'.repeat(20_000)}`)
  const serve = createPageServer({
    root,
    immutable: true,
    connect: ["'self'"],
    clinical: createClinical({ installed: true }),
  })
  // Starts all requests together and reads every body to its end, so a figure stands for the whole
  // batch and not for one file.
  const all = (get: (path: string) => Promise<{ arrayBuffer(): Promise<ArrayBuffer> }>) =>
    Promise.all(Array.from({ length: FILES }, async (_, file) => (await get(`/assets/${file}.js`)).arrayBuffer()))
  print(
    `${FILES} page files of 20 KB from the page server`,
    await median(() => all((path) => serve(new Request(`tavrel://app${path}`)))),
  )
  rmSync(root, { recursive: true })

  const app = startApplication(bench)
  const page = await app.page()
  const time = await page.evaluate(async (files) => {
    const from = performance.now()
    // The same page is asked for under 200 different queries, so that each request has an address
    // of its own. The count comes in as an argument, because module constants do not exist in the
    // page.
    await Promise.all(
      Array.from({ length: files }, async (_, file) => (await fetch(`/start.html?${file}`)).arrayBuffer()),
    )
    return performance.now() - from
  }, FILES)
  print(`${FILES} page files asked by a page, through the stand-in runtime`, time)
  await app.stop()
}
