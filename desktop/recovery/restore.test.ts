/*
 * Applies, undoes and clears away prepared restores on small text files that stand in for
 * databases. prepare lays out the present data, the staged copy and the note; applyPending moves
 * the folders, pendingDone ends the matter, and read collects the files for comparison. Power cuts
 * are played by killing a child process or by making fs functions fail. Such replacements reach
 * the named imports of restore.ts only after syncBuiltinESMExports.
 */
import assert from 'node:assert/strict'
import { spawnSync } from 'node:child_process'
import fs, {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import { syncBuiltinESMExports } from 'node:module'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import {
  applyPending,
  cancelRestore,
  leftover,
  pendingDone,
  putAside,
  type RestoreNote,
  startEmpty,
  writeNote,
} from './restore.ts'

const KEEP = '20260301-093000-restore-offline'
const PAPER = 'clinic-papers/place/paper.bin'

/** The data of this PC, and a copy that waits to take its place. */
const LIVE = {
  'db/tavrel.db': 'old',
  'journal/out.wp1.me.json': '"now"',
  'journal/out.wp2.other.json': '"unsent"',
  'journal/half.json': '{"',
  [PAPER]: 'kept',
}
/**
 * Differs from LIVE in each part, so the text of a file tells which side it came from.
 */
const COPY = {
  'db/tavrel.db': 'new',
  'journal/out.wp1.me.json': '"then"',
  [PAPER]: 'not taken',
  'clinic-papers/place/more.bin': 'added',
}
/**
 * The database comes from the copy. Papers are merged, and one that is already here stays. In the
 * journal, wp1.me is named by back and comes from the copy, the unsent work of wp2 is kept, and
 * half.json, which is not valid JSON, is left out.
 */
const RESTORED = {
  'clinic-papers/place/more.bin': 'added',
  [PAPER]: 'kept',
  'db/tavrel.db': 'new',
  'journal/out.wp1.me.json': '"then"',
  'journal/out.wp2.other.json': '"unsent"',
}

const note: RestoreNote = {
  v: 1,
  at: 1,
  parts: ['clinic-papers', 'journal', 'db'],
  stage: 's0123456789ab',
  keep: KEEP,
  clear: true,
  work: true,
  back: 'wp1.me',
}

function makeProfile(t: TestContext, files: Record<string, string> = {}) {
  const profile = mkdtempSync(join(tmpdir(), 'dorvani-restore-'))
  t.after(() => rmSync(profile, { recursive: true }))
  write(profile, files)
  const lines: string[] = []
  return { profile, lines, log: (line: string) => void lines.push(line) }
}

function prepare(t: TestContext) {
  const made = makeProfile(t, LIVE)
  write(join(made.profile, 'restore', note.stage), COPY)
  // Written last: without the note, the staged folder would only be removed.
  writeNote(made.profile, note)
  return made
}

function write(folder: string, files: Record<string, string>) {
  for (const [name, text] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, name)), { recursive: true })
    writeFileSync(join(folder, name), text)
  }
}

/** Every file with its text, but for those that were replaced. */
function read(profile: string, folders = ['clinic-papers', 'db', 'journal', 'restore']) {
  const files: Record<string, string> = {}
  for (const folder of folders.filter((name) => existsSync(join(profile, name)))) {
    for (const name of readdirSync(join(profile, folder), { recursive: true, encoding: 'utf8' }).sort()) {
      const path = join(profile, folder, name)
      // Slashes are made the same on Windows, so the names match the constants above. Empty
      // folders do not show.
      if (fs.statSync(path).isFile()) files[join(folder, name).replaceAll('\\', '/')] = readFileSync(path, 'utf8')
    }
  }
  return files
}

/** Applies what is prepared in a process that is killed after so many steps; false when it came to its end before. */
function applyAndCut(profile: string, steps: number) {
  // With -e there is no script path among the arguments, so the profile is argv[1] and the number
  // of steps argv[2].
  const run = spawnSync(process.execPath, ['--input-type=module', '-e', CUT, profile, String(steps)])
  // Windows reports no signal for a killed process, just an exit code other than 0. Elsewhere such
  // a code without a signal is an error of the script and fails the assertion below.
  const cut = run.signal !== null || (process.platform === 'win32' && run.status !== 0)
  assert.ok(cut || run.status === 0, String(run.stderr))
  return cut
}

/**
 * Counts each renameSync and rmSync as a step and kills the process right after the real call:
 * with 3, exactly three changes are on the disk. The functions are replaced before restore.ts is
 * imported.
 */
const CUT = `
  import fs from 'node:fs'
  import { syncBuiltinESMExports } from 'node:module'
  let left = Number(process.argv[2])
  for (const name of ['renameSync', 'rmSync']) {
    const real = fs[name]
    fs[name] = (...given) => {
      real(...given)
      if (--left === 0) process.kill(process.pid, 'SIGKILL')
    }
  }
  syncBuiltinESMExports()
  const { applyPending } = await import(${JSON.stringify(new URL('restore.ts', import.meta.url).href)})
  applyPending(process.argv[1], () => {})`

test('a restore takes the place of the data and keeps unsent work, wherever the power is cut', (t) => {
  // Each round cuts one step later on a new profile, until a process comes to its end by itself.
  for (let steps = 1, cut = true; cut; steps++) {
    const { profile, log } = prepare(t)
    cut = applyAndCut(profile, steps)
    // The first round without a cut must be the seventh or later. If the counting did not work,
    // the first round would end uncut, and the test would prove nothing.
    assert.ok(cut || steps > 6, 'every step was cut short')

    // Finishes here what the killed process began, and must give the same result wherever it
    // stopped.
    const result = applyPending(profile, log)
    assert.deepEqual(result, { applied: true, clear: true, work: true, back: 'wp1.me', fresh: false }, `step ${steps}`)
    pendingDone(profile)
    assert.deepEqual(read(profile), RESTORED, `step ${steps}`)
    assert.equal(readFileSync(join(profile, 'replaced', KEEP, 'db/tavrel.db'), 'utf8'), 'old')
    assert.equal(applyPending(profile, log), null)
  }
})

test('a folder that cannot be moved leaves the data as it was, also when the power is cut meanwhile', (t) => {
  for (const isCut of [false, true]) {
    const { profile, lines, log } = prepare(t)
    const { renameSync } = fs
    let isOver = false
    t.mock.method(fs, 'renameSync', (from: string, to: string) => {
      // The database is the last of the parts, so papers and journal have already moved when this
      // fails and the journal has to be put back. Once isOver is set, every rename fails, as if
      // the process were gone.
      if (isOver || from.endsWith(join(note.stage, 'db'))) throw new Error('it cannot be moved')
      renameSync(from, to)
      // The new journal has been taken out, and the old one is not back yet.
      isOver = isCut && to.endsWith('journal-not-used')
    })
    // A process without power cannot clean up either.
    if (isCut) t.mock.method(fs, 'rmSync', () => {})
    syncBuiltinESMExports()
    const result = applyPending(profile, log)
    t.mock.restoreAll()
    // Needed again after restoring the mocks, or restore.ts would go on calling the replaced
    // functions.
    syncBuiltinESMExports()

    assert.deepEqual(result, { applied: false, failed: 'it cannot be moved', clear: false })
    assert.equal(lines[0], 'backup: the prepared restore could not be applied: it cannot be moved')
    assert.equal(existsSync(join(profile, 'journal')), !isCut)
    // The next start completes the undoing and reports the same failure.
    if (isCut) assert.deepEqual(applyPending(profile, log), result)
    // A paper that was added stays; it took the place of nothing.
    assert.deepEqual(read(profile), { 'clinic-papers/place/more.bin': 'added', ...LIVE })
  }
})

test('a note that is not one fails and changes nothing; a folder without a note is only removed', (t) => {
  const notes = [
    '{"v":1',
    'null',
    '{"v":2,"parts":[]}',
    JSON.stringify({ ...note, parts: ['../other'] }),
    JSON.stringify({ ...note, stage: '..' }),
  ]
  for (const text of notes) {
    const { profile, log } = prepare(t)
    writeFileSync(join(profile, 'restore/restore.json'), text)
    assert.equal(applyPending(profile, log)?.applied, false, text)
    // read includes the restore folder, so being equal to LIVE also shows that the staged copy is
    // gone.
    assert.deepEqual(read(profile), LIVE, text)
  }
  const { profile, log } = prepare(t)
  cancelRestore(profile)
  assert.equal(applyPending(profile, log), null)
  write(profile, { 'restore/s1/db/tavrel.db': 'half' })
  assert.equal(applyPending(profile, log), null)
  assert.deepEqual(read(profile), LIVE)
})

test('leaving is handed on until it is done; what the database does not hold is then set aside', (t) => {
  const { profile, log } = makeProfile(t, LIVE)
  // Months count from 0, so 2 is March; in local time this gives 20260301-090507.
  const at = new Date(2026, 2, 1, 9, 5, 7).getTime()
  putAside(profile, at)
  // Without pendingDone, the second start gets the same answer as the first.
  for (let start = 0; start < 2; start++) {
    const result = applyPending(profile, log)
    assert.deepEqual(result, { applied: true, clear: true, work: false, back: '', fresh: false, forget: true })
  }
  leftover(profile, at)
  // One second later there is nothing left to move: the files are found below in the folder named
  // after the first call.
  leftover(profile, at + 1000)
  pendingDone(profile)
  assert.deepEqual(read(profile), { 'db/tavrel.db': 'old' })
  const { 'db/tavrel.db': _database, ...others } = LIVE
  assert.deepEqual(read(join(profile, 'replaced/20260301-090507-left')), others)
  assert.equal(applyPending(profile, log), null)
})

test('an empty start puts the database aside and leaves unsent work', (t) => {
  const { profile, log } = makeProfile(t, LIVE)
  let open = true
  const at = new Date(2026, 2, 1, 9, 5, 7).getTime()
  // letGo stands for closing the database, whose file is then moved.
  startEmpty({ profile, database: { letGo: () => (open = false) }, log, now: () => at })
  assert.equal(open, false)
  const result = applyPending(profile, log)
  assert.deepEqual(result, { applied: true, clear: true, work: true, back: '', fresh: true })
  pendingDone(profile)
  const { 'db/tavrel.db': database, ...others } = LIVE
  assert.deepEqual(read(profile), others)
  assert.equal(readFileSync(join(profile, 'replaced/20260301-090507-damaged/db/tavrel.db'), 'utf8'), database)
})

test('the newest three that were replaced stay, and fewer when they are large', (t) => {
  const { profile } = makeProfile(t)
  const replaced = join(profile, 'replaced')
  write(replaced, Object.fromEntries(['1', '2', '3', '4', '5'].map((name) => [`${name}/db/tavrel.db`, name])))
  pendingDone(profile)
  assert.deepEqual(readdirSync(replaced), ['3', '4', '5'])
  // Makes the file 2 GiB long without writing that much. It and the older "3" then have to go,
  // while "5" stays.
  truncateSync(join(replaced, '4/db/tavrel.db'), 2 * 1024 ** 3)
  // Sorts before all the others and would be the first to go by age, yet has to stay.
  write(replaced, { '0-only-copy/db/tavrel.db': 'nowhere else' })
  pendingDone(profile)
  assert.deepEqual(readdirSync(replaced), ['0-only-copy', '5'])
})
