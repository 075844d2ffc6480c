/*
 * Takes the built application through four ways a workplace is lost or replaced: a killed PC, a
 * leave, a mistaken restore and a leave cut short. The tests hand start the answers to the
 * system's dialogs before the run begins, fill a pharmacy through openCounter and go by what state
 * or the store says afterwards. A restore that goes through ends the run, so the order after it is
 * fixed: wait for the restart, sign in again, then compare. Answers are meant in the order of the
 * questions, so a new step that asks something needs its answer at the right place in the list.
 */
import assert from 'node:assert/strict'
import { existsSync, globSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { suite, type TestContext, test } from 'node:test'
import type { Page } from 'playwright-core'
import type {} from '../app/pages/pharmacy.ts'
import { putAside } from '../desktop/recovery/restore.ts'
import { LOCAL_PERSON, openLocalPharmacy, openPage } from './account.ts'
import { type Application, newData, type StartOptions, startApplication } from './app.ts'
import { prepare, ready, sell, state } from './selling.ts'

/**
 * Set with dashes and capitals, and typed in later without either, so the test also shows that
 * both spellings open the same copy.
 */
const CODE = 'ABCD-EFGH-JKLM-NPQR-STUV-WXYZ'
/**
 * Answer 0 goes ahead; where a test wants a leave or a restore called off, its list has a 1 in
 * that place.
 */
const YES = { response: 0 }

// Three tests may run side by side because each works in a data folder of its own, which also
// holds its dialogs and its profile.
suite('a pharmacy outlives its PC', { concurrency: 3 }, () => {
  test('the PC dies; a stick, its password and a new PC bring the counter back', async (t) => {
    const stick = join(newData(), 'stick')
    t.after(() => rmSync(join(stick, '..'), { recursive: true }))
    mkdirSync(stick)
    const old = start(t, [{ filePaths: [stick] }])
    const counter = await openCounter(old.app)
    const before = await counter.evaluate(state)
    // A known figure first: two empty states would also be equal at the end.
    assert.equal(before.packs, 8)
    assert.deepEqual(await counter.evaluate((code) => tavrelDesktop?.backup.setCode(code), CODE), { ok: true })
    const chosen = await counter.evaluate(() => tavrelDesktop?.backup.folder('choose'))
    assert.equal(chosen?.ok, true)
    assert.equal((await counter.evaluate(() => tavrelDesktop?.backup.now()))?.ok, true)
    // A kill leaves no time to write or copy anything, so all that comes back must already be on
    // the stick.
    old.app.process.kill('SIGKILL')

    // On a slow machine the copy of the start is there, too; the names go by the time.
    const file = globSync(join(stick, 'Dorvani-*.dvbackup')).sort().at(-1) ?? ''
    // No data folder is handed over, so this run gets a fresh one and stands for the new PC. The
    // answers pick the file and then confirm twice.
    const { app, questions } = start(t, [{ filePaths: [file] }, YES, YES])
    const page = await app.page('start')
    const code = CODE.replaceAll('-', '').toLowerCase()
    const answer = await page.evaluate((code) => tavrelDesktop?.backup.restoreFile(code), code)
    assert.equal(answer?.restarting, true, JSON.stringify(answer))
    await app.restarted()
    // The file picker comes first and is cut off. The two questions after it ask whether to
    // restore this copy and warn that it is from another computer.
    assert.deepEqual(questions().slice(1), ['استعادة هذه النسخة؟', 'هذه النسخة من حاسوب آخر.'])

    assert.deepEqual(await (await signInAgain(app)).evaluate(state), before)
  })

  test('whoever leaves finds the workplace kept, and gets it back as it was', async (t) => {
    // The first 1 calls off the first leave. The 0 and 1 after it let the second leave make its
    // copy and then stay, and the next two 0s let the third go through.
    const { app, questions } = start(t, [{ response: 1 }, YES, { response: 1 }, YES, YES, { response: 1 }, YES, YES])
    const counter = await openCounter(app)
    const before = await counter.evaluate(state)
    const leave = () => counter.evaluate(() => tavrelDesktop?.offlineLeave())
    assert.deepEqual(await leave(), { ok: false, cancelled: true })
    assert.deepEqual(await leave(), { ok: false, cancelled: true }, 'the copy was made, and he stays')
    assert.deepEqual(await leave(), { ok: true, restarting: true })
    await app.restarted()

    const page = await app.page('start')
    const found = await page.evaluate(() => [
      TAVLOCAL?.status(),
      tavrelDesktop?.db.load('tavrel.ph.live'),
      Object.keys(localStorage).filter((key) => /account|cloud\.(wp|who|out)/.test(key)),
    ])
    // No account, no records and no matching localStorage key may be left, so what the restore
    // brings back cannot be a leftover.
    assert.deepEqual(found, [null, null, []])
    // One before each question whether to leave now, and one before the records went.
    assert.equal((await copies(page)).filter(({ kind }) => kind === 'before').length, 3)
    const answer = await page.evaluate(() => tavrelDesktop?.backup.restore(''))
    assert.equal(answer?.restarting, true, JSON.stringify(answer))
    await app.restarted()
    // The question that names the pharmacy is the last but one, since one more confirmation
    // follows it.
    assert.match(questions().at(-2) ?? '', /^استعادة صيدلية النور \(حساب محلي\)؟$/)
    assert.deepEqual(await (await signInAgain(app)).evaluate(state), before)
  })

  test('a copy restored by mistake is taken back; a cancelled or unfinished one changes nothing', async (t) => {
    // One answer for each of the three restores below: the first is called off, the other two go
    // ahead.
    const dialogs = [{ response: 1 }, YES, YES]
    const { app } = start(t, dialogs)
    const counter = await openCounter(app)
    // The copy is older than the second sale, so restoring it loses that sale. The state taken
    // after the sale is what the last restore must bring back.
    const made = await counter.evaluate(() => tavrelDesktop?.backup.now())
    await sell(counter, 1)
    const today = await counter.evaluate(state)
    await counter.evaluate(() => PH.live.flush?.())
    const restore = (page: Page, id: unknown) =>
      page.evaluate((id) => tavrelDesktop?.backup.restore({ id: String(id) }), id)
    assert.deepEqual(await restore(counter, made?.id), { ok: false, cancelled: true })
    assert.equal(existsSync(join(app.profile, 'restore')), false)
    assert.equal((await restore(counter, made?.id))?.ok, true)
    await app.restarted()

    const wrong = await signInAgain(app)
    // The one invoice is the sale from openCounter; the second sale came after the copy and is
    // gone.
    assert.equal(await wrong.evaluate(() => PH.INVOICES.length), 1)
    // The restore kept the state it replaced as a copy of its own, which makes a mistaken restore
    // reversible.
    const before = (await copies(wrong)).find(({ kind }) => kind === 'before')
    assert.equal((await restore(wrong, before?.id))?.ok, true)
    await app.restarted()
    assert.deepEqual(await (await signInAgain(app)).evaluate(state), today)
  })

  test('a leave that was cut short is ended; one without room for its copy changes nothing', async (t) => {
    let { app, questions } = start(t, [])
    await openCounter(app)
    // The data is kept for the runs below, and the profile is changed by hand only after the run
    // has ended.
    await app.stop({ keep: true })
    const { profile, data } = app
    const backups = join(profile, 'backups')
    renameSync(backups, `${backups}-gone`)
    // A plain file where the folder should be makes every attempt to write a copy there fail.
    writeFileSync(backups, 'no folder can be made here')
    // Leaves the profile as a leave that was cut short would, for the next start to find.
    putAside(profile)
    ;({ app, questions } = start(t, [], { data }))
    // The pharmacy opens, not the start page: without its copy the leave is called off and the
    // records stay.
    await ready(await app.page('pharmacy'))
    assert.match(questions().at(-1) ?? '', /^تعذّرت المغادرة: لم تُحفظ النسخة/)
    await app.stop({ keep: true })

    rmSync(backups)
    renameSync(`${backups}-gone`, backups)
    putAside(profile)
    const database = new DatabaseSync(join(profile, 'db/tavrel.db'))
    // Now the records are gone as well, as if the leave had been cut off later on. The next start
    // has to finish it and show an empty start page.
    database.exec("delete from kv where k = 'offline.profile' or k like 'tavrel.%'")
    database.close()
    ;({ app } = start(t, [], { data }))
    const page = await app.page('start')
    const found = await page.evaluate(() => [TAVLOCAL?.status(), tavrelDesktop?.db.load('tavrel.ph.live')])
    assert.deepEqual(found, [null, null])
    assert.equal(existsSync(join(profile, 'restore')), false)
  })
})

/** An application whose dialogs get these answers. */
function start(t: TestContext, answers: object[], options: StartOptions = {}) {
  // The folder is settled here and not left to startApplication, because the answers must lie in
  // it before the process starts.
  const { data = newData() } = options
  const dialogs = join(data, 'dialogs.json')
  writeFileSync(dialogs, JSON.stringify(answers))
  return {
    app: startApplication(t, { ...options, data, env: { DORVANI_DIALOGS: dialogs } }),
    // The log has one JSON object a line. It is read anew on each call, so questions asked in the
    // meantime are included.
    questions: () =>
      readFileSync(`${dialogs}.log`, 'utf8')
        .trim()
        .split('\n')
        .map((line): string => JSON.parse(line).message),
  }
}

/**
 * Kind 'before' marks the copies made ahead of a leave or a restore. A status without a list fails
 * with the whole answer as its message, which shows the error the bridge gave.
 */
async function copies(page: Page) {
  const status = await page.evaluate(() => tavrelDesktop?.backup.status())
  assert.ok(Array.isArray(status?.list), JSON.stringify(status))
  return status.list as { id: string; kind: string }[]
}

/**
 * Leaves a pharmacy with stock and one invoice. The flush comes last so that a kill or a copy
 * right afterwards finds the sale written.
 */
async function openCounter(app: Application) {
  const page = await openLocalPharmacy(app)
  await ready(page)
  await prepare(page)
  await sell(page, 2)
  await page.evaluate(() => PH.live.flush?.())
  return page
}

/** After a restore the account is locked, whoever restored it. */
async function signInAgain(app: Application) {
  const page = await app.page('start')
  assert.deepEqual(await page.evaluate(() => TAVLOCAL?.status()), { locked: true, credential: 'pin', account: null })
  // The unlock has to come before the pharmacy page is opened, as the restored account is not
  // available until then.
  assert.equal(await page.evaluate((pin) => TAVLOCAL?.call('unlock', { pin }).ok, LOCAL_PERSON.pin), true)
  await openPage(page, 'pharmacy.html')
  await ready(page)
  return page
}
