/*
 * Runs backups on profiles from `startPc` and compares the answers with the folders left under
 * `backups`. A copy grows in a draft folder and gets its proper name last, so a folder that
 * `backup.list()` doesn't know is a draft or something unreadable. The tests go from a sound copy
 * through turns, names and clocks to damage, a full disk and a killed process. Those about
 * failures also check that earlier copies survive and that a later run works or clears up.
 */
import assert from 'node:assert/strict'
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { readdirSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { setTimeout as sleep } from 'node:timers/promises'
import type { StoreRow } from '../bridge/calls/storage.ts'
import { smallDisk } from '../small-disk.fixture.ts'
import { verifyAside } from './aside.ts'
import type { CopyKind } from './copy.ts'
import { verifyDb } from './make-copy.ts'
import { PAPER, startPc } from './pc.fixture.ts'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const STORE = 'tavrel.ph.live'
const sale = (id: string, data = '{}'): StoreRow => ['sales', id, data, null, 'u1']
/**
 * `papers` is shared by the copies and isn't one itself. Drafts stay in the answer, so comparing
 * it with the expected ids also shows that none was left behind.
 */
const folders = (profile: string) => readdirSync(join(profile, 'backups')).filter((name) => name !== 'papers')

test('a copy holds the data, the unsent work and the papers, and says whose they are', async (t) => {
  const { backup, db, profile, addFile, lines } = startPc(t, { worker: true })
  addFile('journal/tavrel.cloud.out.w1.u1.json', '[1]')
  // Not a journal file by its name, so it must be absent from both the note and the folder below.
  addFile('journal/half.json.tmp', 'no')
  addFile(`clinic-papers/${PAPER}`, 'sealed')
  const made = await backup.run('manual')
  assert.ok(made.ok)
  const folder = join(profile, 'backups', made.id)
  const note = JSON.parse(readFileSync(join(folder, 'meta.json'), 'utf8'))
  // `at` is taken from the note itself, so its value isn't tested. `verifyDb` reads the stored
  // file anew, which shows that the noted size, hash and counts fit it.
  assert.deepEqual(note, {
    ...{ v: 1, id: '20260301-093000-manual', at: note.at, kind: 'manual', app: '1.0.0', device: 'd1' },
    ...{ mode: 'offline', wp: 'w1', who: 'u1', name: 'One' },
    db: verifyDb(join(folder, 'tavrel.db')),
    journal: ['tavrel.cloud.out.w1.u1.json'],
  })
  assert.deepEqual(await verifyAside(join(folder, 'tavrel.db')), note.db)
  assert.deepEqual([note.db.records, note.db.layout, note.db.size], [1, 2, made.size])
  assert.deepEqual(readdirSync(folder), ['journal', 'meta.json', 'tavrel.db'])
  assert.equal(readFileSync(join(folder, 'journal/tavrel.cloud.out.w1.u1.json'), 'utf8'), '[1]')
  assert.equal(readFileSync(join(profile, 'backups/papers', PAPER), 'utf8'), 'sealed')
  assert.equal(db.durable(), true, 'the database is held no longer')

  // The same name with new content: the mirror has to replace a paper it already holds. The
  // missing journal folder must simply give a copy without journal files.
  addFile(`clinic-papers/${PAPER}`, 'sealed anew')
  rmSync(join(profile, 'journal'), { recursive: true })
  assert.equal((await backup.run('manual')).ok, true)
  assert.equal(readFileSync(join(profile, 'backups/papers', PAPER), 'utf8'), 'sealed anew')
  assert.deepEqual(lines, [])
})

test('copies are made one at a time: a wish waits for its turn, the clock does not', async (t) => {
  const { backup, profile, addFile } = startPc(t, { worker: true })
  addFile('backups/20250101-000000-daily/meta.json', 'broken')
  const kinds: CopyKind[] = ['daily', 'manual', 'start', 'before', 'manual', 'manual']
  // `map` asks for all six before any answer is awaited, and `Promise.all` keeps their order. Only
  // `start` is turned away as busy; the others wait and are made in turn.
  const made = await Promise.all(kinds.map(backup.run))
  assert.deepEqual(
    made.map((one) => (one.ok ? one.kind : one.error)),
    ['daily', 'manual', 'busy', 'before', 'manual', 'manual'],
  )
  assert.equal(backup.status().busy, false)
  assert.ok(folders(profile).includes('20250101-000000-daily'), 'what cannot be read is not ours to remove')
})

test('copies of one second have names of their own, and a new one takes the place of the oldest', async (t) => {
  // `pc` stays whole because the test moves `pc.now`; a `now` taken out of it would be a number of
  // its own.
  const pc = startPc(t)
  const names: string[] = []
  // Hours added before each copy: three are made at 09:30:00, where the taken name gets `-2` and
  // then `-3`, and the fourth at 10:30:00. Four made and three listed means that the last pushed
  // one out.
  for (const hours of [0, 0, 0, 1]) {
    pc.now += hours * HOUR
    const made = await pc.backup.run('manual')
    names.push(made.ok ? made.id : made.error)
  }
  const [first, second] = ['20260301-093000-manual', '20260301-103000-manual']
  assert.deepEqual(names, [first, `${first}-2`, `${first}-3`, second])
  assert.equal(pc.backup.list().length, 3)
})

test('a clock that begins anew with every start costs no copy', async (t) => {
  const pc = startPc(t)
  for (let day = 1; day < 5; day++) {
    pc.now = new Date(2026, 2, day).getTime()
    await pc.backup.run('manual')
  }
  // The clock falls back seventeen years, so the four copies from March 2026 now lie in the
  // future. Neither they nor the new one, whose name is the oldest, may be removed: 4 + 1 = 5.
  pc.now = new Date(2009, 0, 1).getTime()
  await pc.backup.run('start')
  assert.equal(pc.backup.list().length, 5)
})

test('a copy that cannot be made whole leaves no copy, the earlier ones, and its reason', async (t) => {
  const pc = startPc(t, { worker: true })
  const { backup, db, profile, lines } = pc
  const first = await backup.run('manual')
  assert.ok(first.ok)
  // Expects the run to fail with this word, only the first copy to remain, and the status to tell
  // the same word and time.
  const fail = async (error: string) => {
    assert.deepEqual(await backup.run('manual'), { ok: false, error })
    assert.deepEqual(folders(profile), [first.id])
    assert.deepEqual([backup.status().error, backup.status().errorAt], [error, pc.now])
  }

  // A record whose page is not of its kind any more.
  db.apply(STORE, { put: Array.from({ length: 2000 }, (_, row) => sale(`n${row}`, 'x'.repeat(90))) })
  db.sync()
  const sound = readFileSync(db.file)
  const damaged = Buffer.from(sound)
  // With pages of 4096 bytes this is the first byte of page 21, where SQLite keeps the type of a
  // b-tree page, and 0xff is no such type. The 2,000 rows hold at least 180,000 bytes, so the file
  // reaches well past byte 81,920.
  damaged[4096 * 20] = 0xff
  writeFileSync(db.file, damaged)
  await fail('damaged')
  // The dot matches no line break, so these two lines are all that was logged.
  assert.match(lines.join('\n'), /^backup: failed \(damaged\): .+\nsuspect$/)
  // The sound bytes go back, so that the next failure can only come from the journal.
  writeFileSync(db.file, sound)

  rmSync(join(profile, 'journal'), { recursive: true, force: true })
  // The path exists but can't be listed as a folder. That is neither damage nor a full disk, hence
  // `storage`.
  writeFileSync(join(profile, 'journal'), 'a file where a folder should be')
  await fail('storage')
  rmSync(join(profile, 'journal'))
  assert.equal(db.durable(), true)

  assert.equal((await backup.run('manual')).ok, true)
  assert.deepEqual([backup.status().error, backup.status().errorAt], ['', 0])
})

test('a disk that fills up is told, and is not left full of halves', async (t) => {
  const folder = smallDisk(t, '80m')
  // Where no small disk can be had, the test ends here without checking anything.
  if (!folder) return
  const { backup, profile, addFile } = startPc(t, { folder })
  const large = (name: string) => {
    addFile(name, '')
    // On the disk itself a hole takes no room.
    truncateSync(join(profile, name), 90_000_000)
  }
  large(`clinic-papers/${PAPER}`)
  const made = await backup.run('manual')
  // Papers are mirrored after the copy has its proper name, so their failure leaves the run `ok`
  // and shows only in the status.
  assert.ok(made.ok, 'the papers alone have no room')
  assert.equal(backup.status().error, 'disk')
  assert.deepEqual(readdirSync(join(profile, 'backups/papers', PAPER, '..')), [])

  // Journal files belong to the copy itself, so here the lack of room fails the whole run and its
  // draft is swept away.
  large('journal/tavrel.cloud.out.json')
  assert.deepEqual(await backup.run('manual'), { ok: false, error: 'disk' })
  assert.deepEqual(folders(profile), [made.id])

  // This leaves at most about 64 million bytes. `requireSpace` wants 67,108,864 besides one and a
  // half times the database, so the run is refused before a draft is begun.
  writeFileSync(join(folder, 'other'), Buffer.alloc(20_000_000))
  rmSync(join(profile, 'journal'), { recursive: true })
  assert.deepEqual(await backup.run('manual'), { ok: false, error: 'disk' })
})

test('a kill at any moment leaves no half copy under a proper name', { timeout: 60_000 }, async (t) => {
  const { profile, db, now, backup } = startPc(t)
  db.apply(STORE, { put: Array.from({ length: 5000 }, (_, row) => sale(`n${row}`, 'x'.repeat(300))) })
  db.close()
  let drafts = 0
  // Each round moves the clock on by 100 days and kills the child 0, 17, 34 or 51 ms after its
  // first output, to meet the copying at different points.
  for (let round = 0; round < 4; round++) {
    const script = join(import.meta.dirname, 'fixtures/copies-until-killed.ts')
    const child = spawn(process.execPath, [script, profile, String(now + round * 100 * 24 * HOUR)])
    let output = ''
    child.stderr.on('data', (text) => (output += text))
    await once(child.stdout, 'data')
    await sleep(round * 17)
    child.kill('SIGKILL')
    await once(child, 'exit')
    // Anything on stderr would mean that the child failed by itself before the kill.
    assert.equal(output, '')
    const copies = backup.list()
    assert.ok(copies.length > 0)
    for (const { id } of copies) {
      const folder = join(profile, 'backups', id)
      assert.deepEqual(
        JSON.parse(readFileSync(join(folder, 'meta.json'), 'utf8')).db,
        verifyDb(join(folder, 'tavrel.db')),
      )
    }
    // Folders that aren't listed are drafts cut off by a kill. At least one is needed over the
    // four rounds, or the test would have shown nothing.
    drafts += folders(profile).length - copies.length
  }
  assert.ok(drafts > 0, 'no kill met a copy that was being made')
  // The next run sweeps the drafts away, so folders and listed copies are equal in number again.
  await backup.run('manual')
  assert.equal(folders(profile).length, backup.list().length)
})
