/*
 * Checks `createJournal` through its answers, the files in a temporary folder and the callbacks it
 * is given. Trouble is staged: `fs.renameSync` is replaced by one that fails, a folder stands
 * where a file belongs, a child process is killed while it writes, or a tiny disk is mounted.
 * `start` sends `failed` and `log` into one list, so the order of their messages is checked as
 * well.
 */
import assert from 'node:assert/strict'
import { execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import fs, { mkdirSync, mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { createJournal } from './journal.ts'

test('a key keeps its text as it is, and no key leaves the folder', (t) => {
  const { folder, journal } = start(t)
  // Slashes, colons and Arabic letters become underscores one for one, while dots and hyphens
  // stay: `C:\x` gives `C__x`. The key ".." turns into an ordinary name once ".json" follows it.
  for (const [key, file] of [
    ['tavrel.cloud.out.7f-1', 'tavrel.cloud.out.7f-1.json'],
    ['../../outside', '.._.._outside.json'],
    ['C:\\x', 'C__x.json'],
    ['..', '...json'],
    ['خارج', '____.json'],
  ] as const) {
    assert.equal(journal.get(key), null)
    assert.equal(journal.set(key, `"دواء" ${key}\r\n`), true)
    assert.equal(journal.get(key), `"دواء" ${key}\r\n`)
    assert.deepEqual(readdirSync(folder), [file])
    assert.equal(journal.set(key, null), true)
    assert.equal(journal.set(key, null), true, 'nothing to remove')
    assert.equal(journal.used(), false)
  }
})

test('a kill at any moment leaves the old text or the new one', async (t) => {
  const { folder, journal } = start(t)
  // Code passed with `-e` can't find `./journal.ts` from this test's folder, so it gets the
  // resolved address. No script path takes up `process.argv[1]` there, which leaves it to the
  // folder.
  const source = `
    import { createJournal } from ${JSON.stringify(import.meta.resolve('./journal.ts'))}
    const journal = createJournal({ folder: process.argv[1], flush() {}, failed() {}, log() {} })
    for (let round = 0; ; round++) {
      journal.set('out', String(round % 10).repeat(2_000_000))
      if (round === 0) process.stdout.write('.')
    }`
  for (const wait of [0, 3, 7, 12]) {
    const child = spawn(process.execPath, ['--input-type=module', '-e', source, folder])
    // The child prints its dot after the first `set` returns, so a text is there before the kill.
    await once(child.stdout, 'data')
    await new Promise((resolve) => setTimeout(resolve, wait))
    child.kill('SIGKILL')
    await once(child, 'exit')
    const text = journal.get('out') ?? ''
    // Round 12 writes two million 2s and round 13 as many 3s: a piece of one or a mix of both
    // would differ from its first character repeated.
    assert.equal(text, text.charAt(0).repeat(2_000_000))
  }
})

test('a file that another program holds is tried six times', (t) => {
  const { journal, failures } = start(t)
  journal.set('out', 'old')
  const rename = fs.renameSync
  t.after(() => replaceRename(rename))
  const holdFor = (tries: number) =>
    replaceRename((from, to) => {
      // `holdFor(5)` throws on five calls and lets the sixth through; `holdFor(6)` outlasts the
      // journal's tries.
      if (tries-- > 0) throw Object.assign(new Error('held'), { code: 'EBUSY' })
      rename(from, to)
    })
  holdFor(5)
  assert.equal(journal.set('out', 'new'), true)
  assert.equal(journal.get('out'), 'new')
  holdFor(6)
  assert.equal(journal.set('out', 'newer'), false)
  assert.equal(journal.get('out'), 'new')
  assert.deepEqual(failures, ['[journal] write failed EBUSY', 'unsaved'])
})

test('what nobody waits for is tried until the disk takes it, and never over a later text', (t) => {
  t.mock.timers.enable({ apis: ['setTimeout', 'setInterval'] })
  let kept = 0
  const { folder, journal, failures } = start(t, undefined, () => kept++)
  journal.keep('out', 'old')
  const rename = fs.renameSync
  t.after(() => replaceRename(rename))
  const hold = (files: string) =>
    replaceRename((from, to) => {
      if (String(to).startsWith(join(folder, files))) throw Object.assign(new Error('full'), { code: 'ENOSPC' })
      rename(from, to)
    })
  hold('')
  journal.keep('out', 'new')
  journal.keep('early', 'first')
  assert.equal(journal.set('answered', 'refused'), false)
  // Drops the reports of the three refused writes, so the next check sees only what came after
  // them.
  failures.length = kept = 0
  hold('out')
  journal.set('early', 'second')
  t.mock.timers.tick(2000)
  assert.deepEqual([failures, kept], [['[journal] write failed ENOSPC', 'full'], 0], 'one is still missing')
  replaceRename(rename)
  t.mock.timers.tick(2000)
  // "second" was not overwritten by the waiting "first", and "answered", whose caller had been
  // told false, was not tried again.
  assert.deepEqual(
    ['out', 'early', 'answered'].map((key) => journal.get(key)),
    ['new', 'second', null],
  )
  assert.equal(kept, 1)
})

test('on a full disk the old text stays', (t) => {
  const { folder, journal, failures } = start(t)
  try {
    execFileSync('mount', ['-t', 'tmpfs', '-o', 'size=64k', 'tmpfs', folder], { stdio: 'ignore' })
  } catch {
    return t.skip('only an administrator on Linux can make a small disk')
  }
  try {
    assert.equal(journal.set('out', 'old'), true)
    assert.equal(journal.set('out', 'x'.repeat(200_000)), false)
    assert.equal(journal.get('out'), 'old')
    assert.deepEqual(failures, ['[journal] write failed ENOSPC', 'full'])
    assert.equal(journal.set('out', 'new'), true, 'the failed write left nothing behind')
  } finally {
    // Unmounting has to come before the clean-up from `start`, which can't remove a folder while a
    // disk is mounted on it.
    execFileSync('umount', [folder])
  }
})

test('what cannot be read is not nothing: after 30 seconds it is set aside, and told', (t) => {
  t.mock.timers.enable({ apis: ['setTimeout', 'setInterval'] })
  const { folder, journal, failures } = start(t)
  mkdirSync(join(folder, 'out.json')) // reading it fails, as at a bad place of the disk
  // `undefined` says that something is there but can't be read; `null` would say there is no text.
  assert.equal(journal.get('out'), undefined)
  t.mock.timers.tick(29_000)
  assert.equal(journal.get('out'), undefined)
  rmSync(join(folder, 'out.json'), { recursive: true })
  journal.set('out', 'text')
  // The clock now stands 34 seconds after the first failed read: a file that reads again by then
  // must not be set aside.
  t.mock.timers.tick(5000)
  assert.equal(journal.get('out'), 'text')

  rmSync(join(folder, 'out.json'))
  mkdirSync(join(folder, 'out.json'))
  assert.equal(journal.get('out'), undefined)
  t.mock.timers.tick(30_000)
  assert.equal(journal.get('out'), null)
  const [aside = ''] = readdirSync(folder)
  assert.match(aside, /^out\.json\.unread-\d+$/)
  assert.deepEqual(failures, [`[journal] could not be read, kept as ${join(folder, aside)}`, 'unsaved'])
})

test("the pages' storage is flushed soon after a write, once for many", (t) => {
  t.mock.timers.enable({ apis: ['setTimeout', 'setInterval'] })
  let flushes = 0
  const { journal } = start(t, () => flushes++)
  for (let write = 0; write < 5; write++) journal.set('out', 'text')
  t.mock.timers.tick(120)
  assert.equal(flushes, 1)
  // 120 and 1880 bring the clock to 2000 ms: the five writes share one early flush and one later
  // flush.
  t.mock.timers.tick(1880)
  assert.equal(flushes, 2)
})

function start(t: TestContext, flush = () => {}, kept = () => {}) {
  const folder = mkdtempSync(join(tmpdir(), 'dorvani-journal-'))
  t.after(() => rmSync(folder, { recursive: true, force: true }))
  const failures: string[] = []
  const note = (failure: string) => void failures.push(failure)
  return { folder, failures, journal: createJournal({ folder, flush, failed: note, kept, log: note }) }
}

/**
 * The swap holds for the whole process, so a test that uses it registers the real function with
 * `t.after` first.
 */
function replaceRename(rename: typeof fs.renameSync) {
  fs.renameSync = rename
  syncBuiltinESMExports()
}
