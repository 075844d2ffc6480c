/*
 * Breaks the stored data or the device key of an application and follows the recovery page back to
 * a working start. Most tests first let an application run and stop, keep its profile, damage
 * files in it and start again on the same data. Native dialogs are answered from a JSON list named
 * in the environment, one entry per question in the order asked. The last test damages the file
 * under a running application instead.
 */
import assert from 'node:assert/strict'
import { existsSync, globSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { suite, type TestContext, test } from 'node:test'
import type { Page } from 'playwright-core'
import type { StoreRow } from '../desktop/bridge/calls/storage.ts'
import type { Bridge } from '../desktop/bridge/contract.ts'
import { unpackRows } from '../desktop/bridge/rows.ts'
import { newData, startApplication } from './app.ts'

declare const tavrelDesktop: Bridge

suite('the recovery page', { concurrency: 4 }, () => {
  test('damaged data: a look again, the support file, and a start with nothing', async (t) => {
    const { data, profile } = await usedApplication(t)
    // This puts 10,500 bytes of plain text in place of the database, so that not even its
    // beginning can be read as one.
    writeFileSync(join(profile, 'db/tavrel.db'), 'no database any more '.repeat(500))
    const support = join(data, 'support.txt')
    const dialogs = join(data, 'dialogs.json')
    // The first answer is for the save dialog, the other two confirm the start with empty data.
    writeFileSync(dialogs, JSON.stringify([{ filePath: support }, { response: 0 }, { response: 0 }]))

    const app = startApplication(t, { data, env: { DORVANI_DIALOGS: dialogs } })
    const page = await app.page('data:')
    assert.deepEqual(await offered(page), [
      'English',
      'إعادة المحاولة',
      'حفظ ملف للدعم',
      'البدء ببيانات فارغة',
      'إغلاق',
      ...['استعادة', 'اختيار الملف'],
    ])
    // No button is focused by the test: Enter has to reach the one that tries again, as the
    // message that follows shows.
    await page.keyboard.press('Enter')
    await page.getByText('ما زالت المشكلة قائمة.').waitFor()

    await page.getByRole('button', { name: 'English' }).click()
    assert.equal(await page.getByRole('alert').isVisible(), false)
    assert.equal(await page.locator('html').getAttribute('dir'), 'ltr')
    await page.getByRole('button', { name: 'Save a file for support' }).click()
    // The button is enabled again when the saving is over; the file is read only after that.
    await page.getByRole('button', { name: 'Save a file for support', disabled: false }).waitFor()
    assert.match(
      readFileSync(support, 'utf8'),
      /^Dorvani — support file\r\n[\s\S]*database: \d+ KB damaged\r\nmode: none\r\n/,
    )

    await page.getByRole('button', { name: 'Start with empty data' }).click()
    await app.restarted()
    await app.page('start.html')
    // The log has one line per dialog. The first belongs to the save dialog and is dropped, which
    // leaves the two questions.
    const questions = readFileSync(`${dialogs}.log`, 'utf8').trim().split('\n').slice(1)
    assert.deepEqual(
      questions.map((line) => JSON.parse(line).message),
      ['Start with empty data?', 'Sure? Restoring a backup is usually better.'],
    )
    // The damaged file is moved aside, not deleted. If none is found, the empty path makes the
    // read below fail.
    const [aside = ''] = globSync(join(profile, 'replaced/*-damaged/db/tavrel.db'))
    assert.match(readFileSync(aside, 'utf8'), /^no database any more/)
    assert.equal(existsSync(join(profile, 'restore')), false)
  })

  test('damaged data: the copy from the last close brings it back', async (t) => {
    // A value written before the orderly close; finding it later proves that the copy was used and
    // not an empty start.
    const mark = (page: Page) => page.evaluate(() => tavrelDesktop.db.kv.set([['tavrel.cloud.wp', 'was here']]))
    const { data, profile } = await usedApplication(t, async (page) => void (await mark(page)))
    writeFileSync(join(profile, 'db/tavrel.db'), 'no database any more '.repeat(500))
    const dialogs = join(data, 'dialogs.json')
    writeFileSync(dialogs, JSON.stringify([{ response: 0 }]))
    const app = startApplication(t, { data, env: { DORVANI_DIALOGS: dialogs } })
    const page = await app.page('data:')
    await page.getByRole('button', { name: 'استعادة', exact: true }).click()
    await app.restarted()
    const found = await (await app.page('start')).evaluate(() => tavrelDesktop.db.kv.all()?.['tavrel.cloud.wp'])
    assert.equal(found, 'was here')
    // The damaged database is kept here too, exactly once, under a folder name that tells of a
    // restore.
    assert.equal(globSync(join(profile, 'replaced/*-restore-none/db/tavrel.db')).length, 1)
  })

  test('an unreadable device key: a new one, and the application opens', async (t) => {
    const { data, profile } = await usedApplication(t)
    // Both the key and its copy are spoiled, since one good file of the two could still serve.
    for (const name of ['device-key.json', 'device-key.copy.json']) writeFileSync(join(profile, name), '{}')
    const dialogs = join(data, 'dialogs.json')
    // The first click is answered with 1, which declines: the button comes back and no alert
    // shows. The second gets 0 and goes through.
    writeFileSync(dialogs, JSON.stringify([{ response: 1 }, { response: 0 }]))

    const app = startApplication(t, { data, env: { DORVANI_DIALOGS: dialogs } })
    const page = await app.page('data:')
    const newKey = page.getByRole('button', { name: 'إنشاء مفتاح جديد لهذا الجهاز', disabled: false })
    await newKey.click()
    await newKey.waitFor()
    assert.equal(await page.getByRole('alert').isVisible(), false)
    await newKey.click()
    await app.page('start.html')
    assert.equal(globSync(join(profile, 'device-key*.bad-*')).length, 2)
  })

  test('damage deep in the file is found before the first window, and again at a second look', async (t) => {
    const { data, profile } = await usedApplication(t, fillStore)
    // The sound bytes are taken here, after the first application has stopped, so that repair
    // brings back a complete file.
    const { damage, repair } = damageable(join(profile, 'db/tavrel.db'))
    damage()
    const app = startApplication(t, { data })
    const page = await app.page('data:')
    await page.getByRole('button', { name: 'إعادة المحاولة' }).click()
    await page.getByText('ما زالت المشكلة قائمة.').waitFor()
    repair()
    await page.getByRole('button', { name: 'إعادة المحاولة' }).click()
    await app.page('start.html')
  })

  test('damage met while the application runs: its windows wait until the data is sound again', async (t) => {
    const app = startApplication(t)
    const page = await app.page('start.html')
    await fillStore(page)
    const file = join(app.profile, 'db/tavrel.db')
    // The rows reach this file some time after the call that stores them. Bytes taken earlier
    // would lack rows, and repair would then write back a file without them.
    while (statSync(file).size < 6_000_000) await page.waitForTimeout(50)
    const { damage, repair } = damageable(file)
    damage()
    // A mark on the window is lost when the page loads anew, so its absence further down proves
    // the reload.
    await page.evaluate(() => Object.assign(window, { before: true }))
    // Reading the store runs into the damage: the page gets undefined, and the recovery page
    // opens.
    assert.equal(await page.evaluate(() => tavrelDesktop.db.load('tavrel.ph.live')), undefined)

    const recovery = await app.page('data:')
    const again = recovery.getByRole('button', { name: 'إعادة المحاولة' })
    await again.click()
    await recovery.getByText('ما زالت المشكلة قائمة.').waitFor()
    repair()
    await again.click()
    await page.waitForFunction(() => !('before' in window))
    const rows = await page.evaluate(() => tavrelDesktop.db.load('tavrel.ph.live')?.rows)
    assert.equal(unpackRows(rows ?? '').length, 2000)
    assert.ok(recovery.isClosed())
  })
})

/** The data of an application that was open before. */
async function usedApplication(t: TestContext, use?: (page: Page) => Promise<void>) {
  const data = newData()
  const app = startApplication(t, { data })
  const page = await app.page('start.html')
  await use?.(page)
  // Keeping the data matters, as the caller damages this profile and starts on it again.
  await app.stop({ keep: true })
  return { data, profile: app.profile }
}

/** More than the database keeps in memory. */
const fillStore = (page: Page) =>
  page.evaluate(() => {
    // 2000 rows of 3002 characters make about 6 million, the size that the running test waits for.
    // The inner quotes make each value valid JSON.
    const put = Array.from({ length: 2000 }, (_, i): StoreRow => ['sales', `${i}`, `"${'x'.repeat(3000)}"`, null, null])
    tavrelDesktop.db.apply('tavrel.ph.live', { put })
  })

/**
 * Takes the file's bytes once, when called. Damage overwrites a copy from byte 8192 to the end, so
 * the bytes held here stay sound and both functions can be called repeatedly.
 */
function damageable(file: string) {
  const sound = readFileSync(file)
  return {
    /** Everything but the first pages, by which the file still opens. */
    damage: () => writeFileSync(file, Buffer.from(sound).fill(7, 8192)),
    repair: () => writeFileSync(file, sound),
  }
}

/**
 * Reads at once without waiting for buttons to appear, in the order they have in the page.
 */
const offered = (page: Page) => page.locator('button:visible').allInnerTexts()
