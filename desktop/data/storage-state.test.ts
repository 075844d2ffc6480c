/*
 * Drives the storage state by hand and through `judgeSpace`, then checks the state it ends in, the
 * news it tells and the dialogs it asks for. `start` puts arrays in place of the page messages and
 * the dialogs, and a clock that stands still until a test moves it. State and news are checked
 * apart, since a kind can be told without becoming the state.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { StorageNews } from '../bridge/calls/storage.ts'
import { judgeSpace } from './disk-watch.ts'
import { createStorageState } from './storage-state.ts'

/**
 * The rows below expect 'low' at 250 MiB and 'ok' at 350, so the watch's limit has to stay between
 * the two.
 */
const [PLENTY, LITTLE] = [350 * 1024 * 1024, 250 * 1024 * 1024]

test('what the disk watch makes of each state', () => {
  for (const [before, free, after, told] of [
    ['ok', PLENTY, 'ok', false],
    ['ok', LITTLE, 'low', true],
    ['low', LITTLE, 'low', false],
    ['low', PLENTY, 'ok', true],
    ['full', LITTLE, 'full', false],
    ['full', PLENTY, 'ok', true],
    ['unsaved', LITTLE, 'unsaved', false],
    ['unsaved', PLENTY, 'ok', true],
    ['damaged', LITTLE, 'damaged', false],
    ['damaged', PLENTY, 'damaged', false],
    ['full', null, 'full', false],
  ] as const) {
    const { storage, news } = start()
    storage.storageIs(before)
    // Setting the first state tells news of its own, except for 'ok', and that must not count.
    news.length = 0
    judgeSpace(free, storage)
    assert.equal(storage.kind(), after, `${before}, ${free}`)
    assert.deepEqual(news, told ? [{ kind: after, free }] : [], `${before}, ${free}`)
  }
})

test('a lost change is told each time, and damage outlasts it until the recovery', () => {
  const { storage, news } = start()
  storage.storageIs('unsaved')
  storage.storageIs('unsaved')
  storage.storageIs('damaged')
  storage.storageIs('unsaved')
  assert.deepEqual(
    news.map(({ kind }) => kind),
    ['unsaved', 'unsaved', 'damaged', 'unsaved'],
  )
  assert.equal(storage.kind(), 'damaged')
  storage.recovered()
  assert.equal(storage.kind(), 'ok')
  assert.equal(news.length, 4)
})

test('what was lost is over when every place that lost something keeps changes again', () => {
  const { storage, news } = start()
  storage.lost('journal', 'unsaved')
  storage.lost('database', 'full')
  // The database is still 'full', and so is the state: nothing is told.
  storage.kept('journal')
  assert.equal(storage.kind(), 'full')
  storage.lost('journal', 'unsaved')
  storage.kept('database')
  assert.equal(storage.kind(), 'unsaved')
  storage.kept('journal')
  // The journal's loss is already gone, so 'ok' isn't told twice.
  storage.kept('journal')
  assert.deepEqual(
    news.map(({ kind }) => kind),
    ['unsaved', 'full', 'unsaved', 'ok'],
  )
})

test('a person hears of a full disk once in a quarter of an hour', () => {
  const { storage, clock, boxes } = start()
  // Minutes 0 and 16 open a dialog; 1 and 14 are too soon after the first, 20 after the second.
  for (const minute of [0, 1, 14, 16, 20]) {
    clock.now = minute * 60_000
    storage.storageIs('full')
  }
  assert.equal(boxes.length, 2)
  const automation = start(true)
  automation.storage.storageIs('full')
  assert.equal(automation.boxes.length, 0)
})

function start(quiet = false) {
  const news: StorageNews[] = []
  const boxes: unknown[] = []
  const clock = { now: 0 }
  const storage = createStorageState({
    tell: (told) => news.push(told),
    ask: async (question) => boxes.push(question),
    language: () => 'ar',
    window: () => undefined,
    quiet,
    now: () => clock.now,
  })
  return { storage, news, boxes, clock }
}
