/*
 * Feeds invented navigation, console and bridge events to the page health code and checks which
 * reports reach the release. A bare event emitter stands in for the page's contents, and a partial
 * releases object collects each report in one list, which the tests read and empty as they go. The
 * first test is one long sequence: each step builds on the errors and the navigation before it, so
 * its order matters.
 */
import assert from 'node:assert/strict'
import { EventEmitter } from 'node:events'
import { test } from 'node:test'
import type { BrowserWindow, WebContents } from 'electron'
import type { Releases } from '../releases.ts'
import { createPageHealth } from './health.ts'

const PAGE = 'tavrel://app/lab.html?tab=1'

test('a release hears of its errors, and of a good start only from a page without any', () => {
  const { contents, health, heard } = showPage()
  const booted = () => {
    // Emptied first, so that the count below covers just this one report. The href carries a
    // fragment that the shown address lacks, which must not make it another page.
    heard.length = 0
    health.report(contents, { ok: 1, href: `${PAGE}#list` })
    return heard.length === 1
  }
  const goTo = (url: string, status = 200) => contents.emit('did-navigate', {}, url, status)

  assert.equal(booted(), false, 'nothing was shown yet')
  goTo(PAGE)
  assert.equal(booted(), true)

  // An error in a shared file is passed on but not counted against the page, so a good start is
  // still reported after it.
  health.report(contents, { err: 1, what: 'Uncaught x', file: 'tavrel://app/installed.js' })
  assert.deepEqual(heard.pop(), { err: 1, what: 'Uncaught x', shared: true })
  assert.equal(booted(), true, 'an error that the installed files share')

  // Without a file the error is laid to the page's own address, so it counts as the release's. The
  // text is cut at 160 characters: the 9 of "Uncaught " and 151 times x.
  health.report(contents, { err: 1, what: `Uncaught ${'x'.repeat(300)}`, file: '' })
  assert.deepEqual(heard.pop(), { err: 1, what: `Uncaught ${'x'.repeat(151)}`, shared: false })
  assert.equal(booted(), false)

  goTo(PAGE)
  assert.equal(booted(), true, 'a new document starts again')
  heard.length = 0
  health.report(contents, { ok: 1, href: 'tavrel://app/start.html' })
  assert.deepEqual(heard, [], 'the page that reports is no longer shown')

  // A bad status is reported by the navigation itself, without any news from the bridge.
  goTo(PAGE, 500)
  assert.deepEqual(heard.pop(), { err: 1, what: 'page lab.html answered 500', shared: false })
  assert.equal(booted(), false)
  // The path is decoded before the release is asked about it, so %20 arrives as a space.
  goTo('tavrel://app/gone%20page.html', 404)
  assert.deepEqual(heard.pop(), {
    err: 1,
    what: 'page gone page.html answered 404 (not in the release)',
    shared: false,
  })
})

test('the console tells of uncaught errors of the top frame', () => {
  const { contents, heard } = showPage()
  // A frame without a parent is the top one.
  const line = { level: 'error', message: 'Uncaught SyntaxError: x', sourceId: 'tavrel://app/a.js', frame: {} }
  contents.emit('console-message', line)
  assert.equal(heard.length, 1)
  contents.emit('console-message', { ...line, message: 'Uncaught (in promise) Error: x' })
  contents.emit('console-message', { ...line, level: 'warning' })
  contents.emit('console-message', { ...line, frame: { parent: {} } })
  assert.equal(heard.length, 1)
})

function showPage() {
  const heard: unknown[] = []
  const releases: Partial<Releases> = {
    whose: (address) => (address.endsWith('installed.js') ? 'shared' : 'release'),
    wasMissing: (path) => path === 'gone page.html',
    health: (report) => heard.push(report) > 0,
  }
  const health = createPageHealth(releases as Releases)
  // The address stays the same whatever is navigated to, so goTo changes the status and the counts
  // but not what a report's href is compared with.
  const contents = Object.assign(new EventEmitter(), { getURL: () => PAGE }) as unknown as WebContents
  health.watch({ webContents: contents } as BrowserWindow)
  return { contents, health, heard }
}
