import { rmSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { listCopies } from '../desktop/backup/copies.ts'
import { backupsFolder, type CopyKind } from '../desktop/backup/copy.ts'
import type { StoreRow } from '../desktop/bridge/calls/storage.ts'
import { signIn, staff } from '../journeys/account.ts'
import { startApplication } from '../journeys/app.ts'
import { bench, openDatabase, print } from './measure.ts'
import { fill, middle, openShift, ready, sell } from './selling.bench.ts'

const MB = 1024 ** 2
/** A store that the pharmacy's page doesn't read. */
const REST = 'tavrel.lab.live'

/**
 * Completing a sale while a copy of 300 MB is made: 50 ms, as without. Closing the window of an application with 48 MB
 * that are copied at the end: 1 s until it can be opened again.
 */
export async function measure() {
  await whileCopied()
  await atClose()
}

async function whileCopied() {
  const data = await makeData((folder) => {
    fill(folder)
    growTo(folder, 300 * MB)
  })
  const app = startApplication(bench, { data })
  const page = await app.page('pharmacy')
  page.setDefaultTimeout(120_000)
  await ready(page)
  await page.evaluate(openShift)
  // The first copy is made 20 s after the start.
  await page.waitForTimeout(25_000)
  while (await page.evaluate(async () => (await tavrelDesktop?.backup.status())?.busy)) await page.waitForTimeout(200)
  const measureSales = async (name: string, goesOn: () => boolean) => {
    const sales: number[] = []
    while (goesOn() || sales.length < 3) {
      sales.push(await sell(page))
      await page.waitForTimeout(50)
    }
    print(`sale completed, 300 MB, ${name}`, middle(sales))
    print(`the slowest of ${sales.length}`, Math.max(...sales))
  }
  let left = 20
  await measureSales('no copy under way', () => left-- > 0)
  let isCopying = true
  const from = performance.now()
  const copy = page.evaluate(() => tavrelDesktop?.backup.now()).finally(() => (isCopying = false))
  await measureSales('while a copy is made', () => isCopying)
  if (!(await copy)?.ok) throw new Error(`no copy was made: ${JSON.stringify(await copy)}`)
  print('the copy itself, with its check', performance.now() - from)
  requireCopy(app.profile, 'manual', 290 * MB)
  await app.stop()
}

async function atClose() {
  const data = await makeData((folder) => growTo(folder, 47 * MB))
  const app = startApplication(bench, { data })
  const page = await app.page('pharmacy')
  await ready(page)
  await page.evaluate(() => tavrelDesktop?.db.kv.set([['tavrel.theme', 'dark']]))
  const from = performance.now()
  await page.close()
  await app.ended
  print('window closed until the application can be opened again, 48 MB', performance.now() - from)
  requireCopy(app.profile, 'quit', 46 * MB)
  await app.stop()
}

/** Without it the figures say nothing. */
function requireCopy(profile: string, kind: CopyKind, size: number) {
  const copy = listCopies(backupsFolder(profile)).find((one) => one.kind === kind)
  if (!copy || copy.size < size) throw new Error(`no such copy was made: ${JSON.stringify(copy)}`)
}

/** The data of an application in which somebody is signed in. */
async function makeData(fillDatabase: (folder: string) => void) {
  const first = startApplication(bench)
  // A page without an account, or of another one, removes what it finds.
  const page = await first.page('start')
  await signIn(page, staff.owner)
  await ready(page)
  await first.stop({ keep: true })
  fillDatabase(join(first.profile, 'db'))
  // With a copy of the last hour none is made at the end.
  rmSync(backupsFolder(first.profile), { recursive: true, force: true })
  return first.data
}

function growTo(folder: string, size: number) {
  const database = openDatabase(folder)
  const text = JSON.stringify('x'.repeat(4000))
  for (let part = 0; statSync(database.file).size < size; part++) {
    const put = Array.from({ length: 250 }, (_, row): StoreRow => ['rest', `${part}-${row}`, text, null, null])
    database.apply(REST, { put })
    database.sync()
  }
  database.close()
}
