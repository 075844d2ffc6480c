/*
 * Starts the application in various ways and checks how it opens, ends and recovers: the bridge, a
 * second start, a refused switch, a crashed page and the automation flags. The file running.txt in
 * the profile is the mark followed through several tests: it is there while the application runs,
 * goes with an orderly end and stays after a kill. Starts that end by themselves are judged by
 * exit code and output.
 */
import assert from 'node:assert/strict'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { suite, test } from 'node:test'
import { setTimeout as sleep } from 'node:timers/promises'
import type { Bridge } from '../desktop/bridge/contract.ts'
import { newData, startApplication } from './app.ts'

declare const tavrelDesktop: Bridge

suite('starting and ending', { concurrency: 4 }, () => {
  test('the start page opens with the bridge, and an orderly end leaves no mark', async (t) => {
    const app = startApplication(t)
    const page = await app.page('start.html')
    // All calls run in the page, through the bridge. A note that nobody takes and a window for a
    // foreign address both answer false instead of throwing.
    const seen = await page.evaluate(async () => ({
      info: await tavrelDesktop.info(),
      displays: await tavrelDesktop.displays(),
      fields: [tavrelDesktop.isDesktop, tavrelDesktop.dev],
      note: await tavrelDesktop.uiNote('nothing takes it yet'),
      foreign: await tavrelDesktop.openWindow({ page: 'https://example.com/' }),
    }))
    assert.deepEqual(seen.fields, [true, true])
    assert.deepEqual(seen.info, { version: '0.1.0', platform: process.platform, dev: true, name: 'Dorvani' })
    assert.equal(seen.displays[0]?.primary, true)
    assert.equal(seen.note, false)
    assert.equal(seen.foreign, false)
    assert.ok(existsSync(join(app.profile, 'running.txt')))
    // The profile must outlive the stop, since the next line looks into it for the missing mark.
    await app.stop({ keep: true })
    assert.equal(existsSync(join(app.profile, 'running.txt')), false)
  })

  test('a kill leaves the mark of the unclean end', async (t) => {
    const app = startApplication(t)
    await app.page()
    app.process.kill('SIGKILL')
    await app.ended
    assert.ok(existsSync(join(app.profile, 'running.txt')))
  })

  test('a second start hands over to the first; on a named profile it says so', async (t) => {
    const app = startApplication(t)
    await app.page()
    // The same data folder makes this a second start: it ends with code 0 while the first
    // application goes on.
    assert.equal(await startApplication(t, { data: app.data }).ended, 0)
    await app.stop()

    const named = startApplication(t, { flags: ['--profile=two'], profile: 'Tavrel-two' })
    await named.page()
    const second = startApplication(t, { flags: ['--profile=two'], data: named.data })
    // On a named profile the code is 3, so that a caller can tell this from a successful
    // hand-over.
    assert.equal(await second.ended, 3)
    assert.match(second.output(), /RUN-ERROR this profile is already running/)
  })

  test('the installed application refuses a debugging switch before it touches its data', async (t) => {
    const app = startApplication(t, { flags: ['--remote-debugging-port=0'], env: { DORVANI_PACKAGED: '1' } })
    assert.equal(await app.ended, 0)
    // No mark in the profile shows that the start ended before the point where the mark is
    // written.
    assert.equal(existsSync(join(app.profile, 'running.txt')), false)
  })

  test('a page whose process ended comes back', async (t) => {
    const app = startApplication(t)
    const page = await app.page('start.html')
    await page.evaluate(() => Object.assign(window, { before: true }))
    const session = await page.context().newCDPSession(page)
    // The answer is not awaited, because the process that would give it is the one that crashes.
    // Nothing is awaited before the next line either, so the crash event cannot be missed.
    session.send('Page.crash').catch(() => {})
    await page.waitForEvent('crash')
    await sleep(2500) // a connection made before the reload would stay blind
    await app.lookAgain()
    const back = await app.page('start.html')
    // The mark set on the old window is gone, so this is a newly loaded page and not the old one.
    assert.equal(await back.evaluate(() => 'before' in window), false)
    assert.equal(await back.evaluate(async () => (await tavrelDesktop.info())?.name), 'Dorvani')
  })

  test('automation runs a script, takes a screenshot and measures', async (t) => {
    const data = newData()
    const script = join(data, 'script.js')
    const shot = join(data, 'shot.png')
    // The return stands outside any function, so the text has to be run as the body of one. Its
    // value appears in the output after EVAL.
    writeFileSync(script, 'console.error("seen"); return { title: document.title, size: [innerWidth, innerHeight] }')
    const app = startApplication(t, {
      data,
      flags: [`--eval=${script}`, `--shot=${shot}`, '--shot-wait=100', '--size=1000x700'],
    })
    assert.equal(await app.ended, 0)
    assert.match(app.output(), /CONSOLE\[.+\] seen/)
    assert.match(app.output(), /EVAL \{"title":".+","size":\[1000,700\]\}/)
    // A PNG file carries these three letters in its second to fourth bytes.
    assert.equal(readFileSync(shot).subarray(1, 4).toString(), 'PNG')
    await app.stop({ keep: true })

    const measured = startApplication(t, { data, flags: ['--perf'] })
    assert.equal(await measured.ended, 0)
    // Without a PERF line the figures are undefined, the comparison is false, and the assertion
    // shows the whole output.
    const perf = JSON.parse(/PERF (.+)/.exec(measured.output())?.[1] ?? '{}')
    assert.ok(perf.fcp > 0 && perf.windowToLoadedMs > 0, measured.output())
  })
})
