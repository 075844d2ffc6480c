/*
 * Runs the device database on real SQLite files in temporary folders and checks what it keeps,
 * refuses and reports. One helper opens a database and collects its faults and log lines; many
 * tests then harm or change the file and open the same folder again, because the rules reach over
 * to the next run. The state they share is on the disk: the file, its log and the small notes
 * beside it. A database touches its file only at the first call that needs it, so a test can still
 * prepare or lock the file after creating the object.
 */
import assert from 'node:assert/strict'
import { spawn } from 'node:child_process'
import { hash } from 'node:crypto'
import {
  copyFileSync,
  existsSync,
  globSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  truncateSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { type TestContext, test } from 'node:test'
import type { StoreRow } from '../bridge/calls/storage.ts'
import { smallDisk } from '../small-disk.fixture.ts'
import { checkFile } from './check-file.ts'
import { createDatabase, type DatabaseOptions, type LanRecordRow } from './database.ts'

const STORE = 'tavrel.ph.live'
const record = (key: string, data = '{}'): StoreRow => ['sales', key, data, 'owner', 'u1']
/**
 * Hex keeps the plain text out of the file and can be undone without a keyring. As the option
 * demands, `open` raises for a text it did not seal: JSON starts with a brace, which is no hex
 * digit.
 */
const hidden = {
  seal: (text: string) => Buffer.from(text).toString('hex'),
  open(sealed: string) {
    if (!/^([0-9a-f]{2})+$/.test(sealed)) throw new Error('sealed elsewhere')
    return Buffer.from(sealed, 'hex').toString()
  },
}

function open(t: TestContext, options: Partial<DatabaseOptions> = {}) {
  const dir = options.dir ?? mkdtempSync(join(tmpdir(), 'dorvani-data-'))
  const faults: string[] = []
  const lines: string[] = []
  const database = createDatabase({
    dir,
    fault: (kind) => faults.push(kind),
    empty: () => false,
    // With this answer, only the mark that an earlier run left in the folder can tell that there
    // was data.
    expect: () => false,
    log: (line) => lines.push(line),
    sealing: hidden,
    ...options,
  })
  // The connection is closed before its folder goes. A folder handed in belongs to the caller and
  // is left alone, so several databases of one test can share it.
  t.after(() => {
    database.close()
    if (!options.dir) rmSync(dir, { recursive: true, force: true })
  })
  return {
    database,
    dir,
    faults,
    lines,
    // Passes the folder on explicitly, so the new database finds what the last one left and does
    // not delete it at the end.
    again: (more: Partial<DatabaseOptions> = {}) => open(t, { ...options, dir, ...more }),
  }
}

/** A closed database of many pages. */
function filled(t: TestContext) {
  const made = open(t)
  const rows = Array.from({ length: 2000 }, (_, row) =>
    record(`s${row}`, JSON.stringify({ row, note: 'n'.repeat(90) })),
  )
  made.database.apply(STORE, { put: rows })
  // Closing folds the log into the main file. The tests that harm this file's bytes rely on that:
  // otherwise the log could still hold good pages.
  assert.equal(made.database.close(), true)
  return { ...made, rows }
}

/** Writes over the kind of a page in the middle of the file. */
function flip(file: string) {
  const bytes = readFileSync(file)
  // With pages of 4096 bytes this is offset 81920, the first byte of page 21. A b-tree page states
  // its type there, and 0xff is none that SQLite knows.
  bytes[4096 * 20] = 0xff
  writeFileSync(file, bytes)
}

test('a store keeps its records in the order they came, and counts its versions', (t) => {
  const { database, again } = open(t)
  assert.equal(database.load(STORE), null)
  assert.equal(database.ver(STORE), -1)
  assert.equal(database.apply(STORE, { put: [record('b'), record('a'), record('c')], json: '{"x":1}' }), 1)
  // None of these three is kept: a key with a NUL, data with a NUL, and data that is no text. They
  // are passed over without failing the change, so the good rows beside them still arrive.
  const odd = [record('nul\0'), record('nul', '"\0"'), ['sales', 'object', {}, null, null] as unknown as StoreRow]
  const second = [...odd, ['sales', 'd', '4', {}, undefined] as unknown as StoreRow, record('b', '"new"')]
  assert.equal(database.apply(STORE, { put: second, del: [['sales', 'a']] }), 2)
  assert.equal(database.apply('tavrel.lab.live', { put: [record('b')] }), 1)
  // `b` was written anew but keeps its first place, `a` is gone, and `d` joins at the end. Its
  // role and uid were no text and come back as null.
  const content = {
    json: '{"x":1}',
    ver: 2,
    rows: [record('b', '"new"'), record('c'), ['sales', 'd', '4', null, null]],
  }
  assert.deepEqual(database.load(STORE), content)
  database.close()

  const next = again().database
  assert.deepEqual(next.load(STORE), content)
  assert.equal(next.remove(STORE), true)
  assert.equal(next.ver(STORE), -1)
  // The count goes on from 2 although the store was removed in between, so a version number never
  // stands for two different contents.
  assert.equal(next.apply(STORE, {}), 3)
  assert.deepEqual(next.load(STORE), { json: '{}', ver: 3, rows: [] })
  assert.equal(next.load('tavrel.lab.live')?.rows.length, 1)
})

test('a change that fails in its middle leaves nothing behind', (t) => {
  const { database, faults, lines } = open(t)
  database.apply(STORE, { put: [record('a')] })
  // The missing key breaks a constraint of the table. By then the transaction has begun, so
  // neither the new `b` nor the deletion of `a` may remain.
  const nameless = ['sales', null, '{}', null, null] as unknown as StoreRow
  assert.equal(database.apply(STORE, { put: [record('b'), nameless], del: [['sales', 'a']] }), undefined)
  // The failure is neither damage nor a full disk, but `apply` is among the operations that lose a
  // person's change, so it is reported as busy.
  assert.deepEqual(faults, ['busy'])
  assert.match(lines.join(), /^tavrel db: apply: .*rec\.key/)
  assert.deepEqual(database.load(STORE)?.rows, [record('a')])
  // The rollback has ended the transaction already, which leaves `settle` nothing to undo.
  assert.equal(database.settle(), false)
})

test('key values count real changes, and an account moves with its store', (t) => {
  const { database } = open(t)
  const { kv } = database
  // The answer is the counter kept under `#n`. Two good pairs in one call raise it by one; the
  // pair that tries to set the counter itself and the pairs with a NUL are ignored.
  assert.equal(
    kv.set([
      ['tavrel.lang', 'ar'],
      ['tavrel.theme', 'dark'],
      ['#n', '99'],
      ['a\0', 'x'],
      ['b', 'x\0'],
    ]),
    1,
  )
  // The same value again and the removal of an absent key change nothing, so the counter stays at
  // 1.
  assert.equal(
    kv.set([
      ['tavrel.lang', 'ar'],
      ['absent', null],
    ]),
    1,
  )
  assert.equal(
    kv.set([
      ['tavrel.lang', 'en'],
      ['tavrel.theme', null],
    ]),
    2,
  )
  assert.deepEqual(kv.all(), { '#n': '2', 'tavrel.lang': 'en' })

  database.apply(STORE, {
    put: [
      ['users', 'off1', '{"by":"off1"}', null, 'off1'],
      ['users', 'u2', '{}', null, 'u2'],
    ],
    json: '{"me":"off1"}',
  })
  // The new id replaces the old one in the record's key, its data, its uid and the store's JSON.
  // All this happens in the transaction that sets the account, so neither can be kept without the
  // other.
  assert.equal(kv.set([['tavrel.account', 'cloud']], { store: STORE, from: 'off1', to: 'cl9' }), 3)
  assert.deepEqual(database.load(STORE), {
    json: '{"me":"cl9"}',
    ver: 2,
    rows: [
      ['users', 'cl9', '{"by":"cl9"}', null, 'cl9'],
      ['users', 'u2', '{}', null, 'u2'],
    ],
  })
})

test('the signed-in session is sealed in the file and in its copies', (t) => {
  let broken = false
  const seal = (text: string) => {
    if (broken) throw new Error('no keyring')
    return hidden.seal(text)
  }
  const { database, dir, faults, again } = open(t, { sealing: { ...hidden, seal } })
  const { kv } = database
  const session = '{"access_token":"very-secret"}'
  assert.equal(kv.set([['tavrel.auth', session]]), 1)
  assert.equal(kv.set([['tavrel.auth', session]]), 1)
  assert.equal(kv.get('tavrel.auth'), session)
  database.copyTo(join(dir, 'copy.db'))
  // Goes through every file of the folder, because the text could also stand in the log or in the
  // copy.
  for (const file of readdirSync(dir)) assert.equal(readFileSync(join(dir, file)).includes('very-secret'), false, file)

  broken = true
  // Sealing fails for the second pair, and the language set before it must go back too.
  assert.equal(
    kv.set([
      ['tavrel.lang', 'en'],
      ['tavrel.auth', 'other'],
    ]),
    undefined,
  )
  assert.deepEqual(faults, ['busy'])
  assert.deepEqual(kv.all(), { '#n': '1', 'tavrel.auth': session })
  database.close()

  // A session sealed on another PC counts as absent: `get` gives undefined and `all` leaves it
  // out, instead of raising.
  const foreign = { ...hidden, open: () => assert.fail('sealed on another PC') }
  const elsewhere = again({ sealing: foreign }).database
  assert.equal(elsewhere.kv.get('tavrel.auth'), undefined)
  assert.deepEqual(elsewhere.kv.all(), { '#n': '1' })
  elsewhere.close()

  const plain = new DatabaseSync(database.file)
  // A row that holds the session as plain text is still read, although `open` raises for it. This
  // differs from the sealed text above, which is withheld.
  plain.prepare(`update kv set v = ? where k = 'tavrel.auth'`).run(session)
  plain.close()
  assert.equal(again().database.kv.get('tavrel.auth'), session)
})

test('copies of workplaces come back as they were saved', (t) => {
  const { lan } = open(t).database
  const row: LanRecordRow = ['sales\x01s1', '{}', 'owner', 'u1', 1_700_000_000_000, 'sig', 'dev', 'u1', 'fp']
  // Fields of the wrong type get an empty text or 0, while a record whose id has a NUL is dropped.
  // A time as large as 2 ** 60 must come back as the same number.
  const odd = ['sales\x01s2', '{}', null, {}, 2 ** 60] as unknown as LanRecordRow
  assert.equal(
    lan.save('w1-u1', [row, odd, ['x\0', ...row.slice(1)] as LanRecordRow], [['net\x01n1', '{}', Number.NaN]]),
    true,
  )
  assert.equal(lan.save('w2-u1', [row], []), true)
  // A save adds to the copy: `s1` is replaced, `s2` stays although it is not named, and the copy
  // `w2-u1` is not touched.
  assert.equal(lan.save('w1-u1', [[...row.slice(0, 8), 'new'] as unknown as LanRecordRow], []), true)
  assert.deepEqual(lan.load('w1-u1'), {
    r: [
      [...row.slice(0, 8), 'new'],
      ['sales\x01s2', '{}', '', '', 2 ** 60, '', '', '', ''],
    ],
    n: [['net\x01n1', '{}', 0]],
  })
  assert.deepEqual(lan.count('w1-u1'), { r: 2, n: 1 })
  assert.equal(lan.wipe('w1-u1'), true)
  assert.deepEqual(lan.copies(), ['w2-u1'])
  assert.equal(lan.wipe(), true)
  assert.deepEqual(lan.copies(), [])
})

test('what was removed cannot be read in any file', (t) => {
  const { database, dir } = open(t)
  const traces = () => readdirSync(dir).filter((file) => readFileSync(join(dir, file)).includes('patient'))
  const row = (n: number) =>
    record(`s${n}`, JSON.stringify({ n, name: `patient ${n}`, note: 'x'.repeat((n * 37) % 9000) }))
  const rows = Array.from({ length: 1500 }, (_, n) => row(n))
  database.apply(STORE, { put: rows })
  database.apply('tavrel.lab.live', { put: [record('other')] })
  // Puts the records into the main file first, so that the removal has to clear old pages there
  // and not just the log.
  database.sync()
  database.apply(STORE, { put: rows.slice(0, 700).map((_, n) => row(n * 2)) })
  database.kv.set([['tavrel.account', 'patient account']])
  assert.notDeepEqual(traces(), [])
  const before = statSync(database.file).size
  database.remove(STORE)
  database.kv.set([['tavrel.account', null]])
  assert.deepEqual(traces(), [])
  // More than 256 pages became free, so `remove` had the file written anew and it shrank to what
  // the other store needs.
  assert.ok(statSync(database.file).size < before / 10)
})

test('removing a key writes only what it changes, however much of the file is free', (t) => {
  const { database, dir, rows } = filled(t)
  const next = open(t, { dir }).database
  next.apply(STORE, { del: rows.slice(1).map(([coll, key]) => [coll, key]) })
  next.kv.set([['tavrel.account', 'patient account']])
  next.sync()
  const { size } = statSync(database.file)
  next.kv.set([['tavrel.account', null]])
  // Removing a key folds the log in but does not go through `tidy`, so the free pages stay in the
  // file. The text must be unreadable all the same.
  assert.equal(statSync(database.file).size, size)
  for (const file of readdirSync(dir)) assert.equal(readFileSync(join(dir, file)).includes('patient'), false, file)
})

test('a confirmed change outlives a kill, and no change is there by half', { timeout: 60_000 }, async (t) => {
  const { dir, again } = open(t)
  let last = 0
  // The number of confirmed lines after which the child is killed. One complete line splits into
  // two parts, so a limit of 1 is passed at the first confirmation.
  for (const kill of [1, 7, 60, 133, 250]) {
    const child = spawn(process.execPath, [join(import.meta.dirname, 'fixtures/writer.ts'), dir, String(last + 1)])
    let confirmed = ''
    let complaints = ''
    child.stderr.on('data', (data) => {
      complaints += data
    })
    child.stdout.on('data', (data) => {
      confirmed += data
      if (confirmed.split('\n').length > kill) child.kill('SIGKILL')
    })
    // `close` comes after the output has been read to its end, unlike `exit`, so no confirmation
    // is missed.
    await new Promise((resolve) => child.on('close', resolve))
    assert.equal(complaints, '')
    const said = Number(confirmed.trim().split('\n').at(-1))

    const { database } = again()
    const content = database.load(STORE)
    assert.ok(content)
    // The change under way at the kill may have been kept before it was said.
    assert.ok(content.ver === said || content.ver === said + 1, `${said} were confirmed, ${content.ver} are there`)
    const numbers = content.rows.map(([, , data]) => JSON.parse(data).number)
    // The second row is one record that every change overwrites, while each change also adds a row
    // of its own. At version 3 the numbers read 1, 3, 2, 3: without the second they are 1 to 3,
    // and the second equals the version. A change kept by half would break one of the two.
    const item = numbers.splice(1, 1)
    assert.deepEqual(
      numbers,
      Array.from({ length: content.ver }, (_, index) => index + 1),
    )
    assert.deepEqual(item, [content.ver])
    assert.equal(database.check(), '')
    database.close()
    last = content.ver
  }
})

const losses: [title: string, harm: (file: string) => void, state: string][] = [
  ['a missing file', (file) => rmSync(file), 'missing'],
  ['an empty file', (file) => truncateSync(file, 0), 'damaged'],
  ['a file cut short', (file) => truncateSync(file, 4096 * 20), 'damaged'],
  ['a file that is none of ours', (file) => writeFileSync(file, 'x'.repeat(9000)), 'damaged'],
  [
    'a file with nothing in it',
    (file) => {
      rmSync(file)
      new DatabaseSync(file).exec('create table other (a)')
    },
    'damaged',
  ],
]
for (const [title, harm, state] of losses) {
  test(`${title} is not taken for a new database`, (t) => {
    const { database, dir, again } = filled(t)
    harm(database.file)
    // Closing the filled database left the mark `tavrel.used`, so this opening knows that there
    // was data and refuses to begin anew.
    const next = again()
    assert.equal(next.database.state(), state)
    assert.equal(next.database.apply(STORE, { put: [record('new')] }), undefined)
    assert.equal(next.database.load(STORE), undefined)
    assert.deepEqual(next.faults, [])
    // The refusal is remembered: three calls make one attempt and leave one line. It is told
    // through `state`, not as a fault.
    assert.equal(next.lines.length, 1)
    assert.equal(existsSync(join(dir, 'tavrel.damaged')), state === 'damaged')
  })
}

test('a person who chose to start with empty data gets a new database', (t) => {
  const { database, again } = filled(t)
  rmSync(database.file)
  // The person's choice outweighs the mark of earlier data, so the missing file is created.
  const fresh = again({ empty: () => true }).database
  assert.equal(fresh.apply(STORE, { put: [record('new')] }), 1)
})

test('a new database in which nothing was kept yet opens again', (t) => {
  const { database, again } = open(t)
  // Nothing was stored, so closing leaves no mark. The next opening must accept the empty tables
  // instead of taking them for a loss.
  assert.equal(database.kv.set([['tavrel.account', null]]), 0)
  assert.equal(database.close(), true)
  assert.equal(again().database.state(), 'ok')
})

test('a damaged page is found, remembered, and forgotten once the file is sound', async (t) => {
  const { database, dir, again, rows } = filled(t)
  const sound = readFileSync(database.file)
  assert.equal(await checkFile(database.file), false)
  assert.equal(await checkFile(join(dir, 'absent.db')), false)
  flip(database.file)
  assert.equal(await checkFile(database.file), true)

  const { database: harmed, faults } = again()
  // Opening does not come across the harmed page. Loading the store does, and from then on every
  // call is refused without a second fault.
  assert.equal(harmed.state(), 'ok')
  assert.equal(harmed.load(STORE), undefined)
  assert.deepEqual(faults, ['damaged'])
  assert.equal(harmed.apply(STORE, { put: [record('new')] }), undefined)
  assert.match(readFileSync(join(dir, 'tavrel.damaged'), 'utf8'), /^\d{4}-\d\d-\d\dT\S+Z \S/)
  // The suspicion outlives `reopen`, which therefore finds the damage while opening and not at
  // some later load.
  assert.equal(harmed.reopen(), 'damaged')
  harmed.close()

  writeFileSync(database.file, sound)
  const healed = again().database
  assert.equal(healed.load(STORE)?.rows.length, rows.length)
  // An opening that succeeds removes the note, so later starts are no longer under suspicion.
  assert.deepEqual(readdirSync(dir).includes('tavrel.damaged'), false)
  healed.close()

  flip(database.file)
  const checked = again()
  assert.equal(checked.database.check(), 'damaged')
  assert.equal(checked.database.state(), 'damaged')
  // `check` gives its finding as its answer and does not report a fault as well.
  assert.deepEqual(checked.faults, [])
})

test('damage in the row of the language is found when the file opens', (t) => {
  const { database, again } = open(t)
  // Together 18,000 bytes, which cannot fit in one page of 4096, so the table spreads over
  // several.
  const others = Array.from({ length: 20 }, (_, row): [string, string] => [`other${row}`, 'x'.repeat(900)])
  database.kv.set([...others, ['tavrel.lang', 'en']])
  database.close()
  const bytes = readFileSync(database.file)
  const place = bytes.indexOf('tavrel.lang')
  // Goes back to the start of the page that holds the key: a place of 9000 would give 8192.
  bytes[place - (place % 4096)] = 0xff
  writeFileSync(database.file, bytes)
  assert.equal(again().database.state(), 'damaged')
})

test('a file that another program holds is tried again after a moment', (t) => {
  const { database, again } = filled(t)
  const other = new DatabaseSync(database.file)
  other.exec('pragma locking_mode = exclusive; begin exclusive')
  let time = 1_000_000
  const next = again({ now: () => time }).database
  assert.equal(next.state(), 'busy')
  other.close()
  // The lock is gone, but 499 ms is less than the pause of 500, so the call is refused without
  // touching the file. One more millisecond lets it try.
  time += 499
  assert.equal(next.state(), 'busy')
  time += 1
  assert.equal(next.state(), 'ok')
  assert.equal(next.ver(STORE), 1)
})

test('a full disk refuses the change and keeps the data readable', (t) => {
  const dir = smallDisk(t, '1m')
  if (!dir) return
  const { database, faults, again } = open(t, { dir })
  database.apply(STORE, { put: [record('a')] })
  assert.equal(database.apply(STORE, { put: [record('big', 'x'.repeat(2_000_000))] }), undefined)
  assert.deepEqual(faults, ['disk'])
  assert.deepEqual(database.load(STORE)?.rows, [record('a')])
  // The refused change was rolled back with its version number, so this one gets 2.
  assert.equal(database.apply(STORE, { put: [record('b')] }), 2)
  database.close()

  // The log, which fills the disk, still serves.
  assert.equal(again().database.apply(STORE, { put: [record('c')] }), 3)
})

test('a disk that is full at the start is not taken for another program that holds the file', (t) => {
  const dir = smallDisk(t, '1m')
  if (!dir) return
  const { database, again } = open(t, { dir })
  database.apply(STORE, { put: [record('a')] })
  database.close()
  const other = join(dir, 'other')
  // The write fails, but what it wrote until then stays and takes up the rest of the disk.
  assert.throws(() => writeFileSync(other, Buffer.alloc(2 ** 20)), { code: 'ENOSPC' })
  const next = again().database
  assert.equal(next.state(), 'disk')
  rmSync(other)
  // Only a busy file is tried again by itself after a pause. Any other refusal stands until
  // `reopen` clears it.
  assert.equal(next.reopen(), 'ok')
  assert.equal(next.ver(STORE), 1)
})

test('a removed store is gone without a complaint, also where the disk has no room to make the file smaller', (t) => {
  const dir = smallDisk(t, '4m')
  if (!dir) return
  const { database, faults, lines } = open(t, { dir })
  database.apply(STORE, { put: [record('big', 'x'.repeat(1_200_000))] })
  database.sync()
  database.apply('tavrel.lab.live', { put: [record('stays', 'x'.repeat(1_000_000))] })
  database.sync()
  // The record took about 293 pages, above the limit of 256, so a vacuum is tried and finds no
  // room. The removal was committed before that, hence the answer is true and no fault is raised.
  assert.equal(database.remove(STORE), true)
  assert.match(lines.join(), /vacuum: .*full/)
  assert.deepEqual(faults, [])
  database.close()
})

test('records of the first layout keep their order by key', (t) => {
  const { database, again } = open(t)
  // `database` has not touched its file yet, so this connection can create the old tables before
  // the first `load` meets them.
  const first = new DatabaseSync(database.file)
  first.exec(`
    create table rec (store text, coll text, key text, data text, role text, w text,
      primary key (store, coll, key)) without rowid;
    create table meta (store text primary key, json text not null, ver integer not null default 0) without rowid;
    insert into rec values ('${STORE}', 'sales', 'b', '2', 'owner', 'u1'), ('${STORE}', 'sales', 'a', '1', null, null);
    insert into meta values ('${STORE}', '{"x":1}', 41);
  `)
  first.close()
  const rows = [['sales', 'a', '1', null, null], record('b', '2')]
  assert.deepEqual(database.load(STORE), { json: '{"x":1}', ver: 41, rows })
  // By its key `0` would come first. It goes to the end, since only the records taken over are
  // ordered by key.
  database.apply(STORE, { put: [record('0')] })
  database.close()
  assert.deepEqual(again().database.load(STORE)?.rows, [...rows, record('0')])
})

test('a newer database is left byte for byte as it was', (t) => {
  const { database, dir, again } = filled(t)
  const newer = new DatabaseSync(database.file)
  newer.exec('pragma user_version = 3')
  // As a kill leaves it: the layout's number stands in the log alone.
  const killed = mkdtempSync(join(dir, 'killed-'))
  // Copied while the connection is open, because closing it would fold the log into the file.
  for (const end of ['', '-wal', '-shm']) copyFileSync(`${database.file}${end}`, join(killed, `tavrel.db${end}`))
  newer.close()

  for (const folder of [dir, killed]) {
    // The index of the log (-shm) is SQLite's scratch paper: it holds no data.
    const content = (name: string) => !name.endsWith('-shm') && hash('sha256', readFileSync(join(folder, name)))
    const files = () => globSync('tavrel*', { cwd: folder }).map((name) => [name, content(name)])
    const before = files()
    const next = again({ dir: folder }).database
    assert.equal(next.state(), 'newer')
    assert.equal(next.reopen(), 'newer')
    assert.match(String(next.error), /\(layout 3, this one knows 2\)/)
    assert.deepEqual(files(), before)
  }
})

test('while a backup reads the file, the log waits and nothing counts as durable', (t) => {
  const { database } = open(t)
  const log = () => statSync(`${database.file}-wal`).size
  // Not yet opened, so there is nothing it could vouch for.
  assert.equal(database.durable(), false)
  database.apply(STORE, { put: [record('a')] })
  database.hold(true)
  const before = statSync(database.file).size
  // More than SQLite leaves in the log of its own accord.
  database.apply('tavrel.lab.live', { put: [record('large', 'x'.repeat(5_000_000))] })
  assert.equal(statSync(database.file).size, before)
  // While held, a removal neither shrinks the file nor folds the log in; both would disturb the
  // reader.
  database.remove(STORE)
  assert.equal(database.durable(), false)
  assert.ok(log() > 0)
  // Letting go folds in at once what has gathered in the log, without waiting for a next change.
  database.hold(false)
  assert.equal(log(), 0)
  assert.equal(database.durable(), true)
  assert.equal(database.changes, 3)
})

test('folding the log in waits for nobody who reads the file, and is made up for', (t) => {
  const { database } = filled(t)
  const next = open(t, { dir: join(database.file, '..') }).database
  next.apply(STORE, { put: [record('a')] })
  const reader = new DatabaseSync(database.file, { readOnly: true })
  // The select fixes the reader's view of the data. The log cannot be emptied while that view is
  // older than the change that follows.
  reader.exec('begin; select count(*) from rec')
  next.apply(STORE, { put: [record('b')] })
  const from = performance.now()
  assert.equal(next.durable(), false)
  assert.ok(performance.now() - from < 2000, 'every window would wait, too')
  reader.close()
  // The failed attempt left the changes marked as unsynced, so asking again folds them in now that
  // the reader is gone.
  assert.equal(next.durable(), true)
  assert.equal(statSync(`${database.file}-wal`).size, 0)
})
