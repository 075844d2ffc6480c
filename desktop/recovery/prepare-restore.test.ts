/*
 * Runs backup, restore and restart end to end on real SQLite files, with several simulated PCs in
 * one process. Data goes from a PC's database into a copy or a file; prepareRestore stages it,
 * confirmRestore makes it pending, and it takes effect when restart closes the database and runs
 * applyPending. The tests therefore look for restored rows only after a restart. Each PC has its
 * own folder, its own seal and a clock that moves only by wait.
 */
import assert from 'node:assert/strict'
import { existsSync, globSync, mkdtempSync, readFileSync, rmSync, statSync, truncateSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { type TestContext, test } from 'node:test'
import { createBackup } from '../backup/backup.ts'
import { createDatabase } from '../data/database.ts'
import { readPlace } from '../data/place.ts'
import { createOffline, DEVICE_ROWS, PROFILE } from '../offline/offline.ts'
import { applyPending, pendingDone } from './restore.ts'

const CODE = 'ABCD-EFGH-JKLM-NPQR-STUV-WXYZ'
const PERSON = { name: 'زينب كريم', pin: '482061' }
const DAY = 86_400_000

/** A PC: what it seals opens nowhere else. */
function startPc(t: TestContext, name: string) {
  const userData = mkdtempSync(join(tmpdir(), 'dorvani-pc-'))
  // The name in front ties a seal to its PC: what "old" seals decodes to "old:…", and open on
  // "new" throws.
  const seal = (text: string) => Buffer.from(`${name}:${text}`).toString('base64')
  const open = (sealed: string) => {
    const text = Buffer.from(sealed, 'base64').toString()
    if (!text.startsWith(`${name}:`)) throw new Error('sealed elsewhere')
    // One more than the name skips the colon: on PC "a", "a:then" gives "then".
    return text.slice(name.length + 1)
  }
  const safe = {
    seal,
    open,
    available: () => true,
    // These are the bytes of the base64 text, so openBytes can turn them back into a string and
    // pass that to open as it is.
    sealBytes: (text: string) => Buffer.from(seal(text)),
    openBytes: (sealed: Uint8Array) => open(Buffer.from(sealed).toString()),
  }
  // Shared by the backup and the offline part of this PC, and kept across restarts, so that time
  // never jumps back between two runs.
  let time = Date.now()
  const lines: string[] = []

  // Builds everything anew over the same folder, as a start of the application would. Apart from
  // the clock and the log lines, whatever outlives a restart has to come from the disk.
  function run() {
    const db = createDatabase({
      dir: join(userData, 'db'),
      sealing: safe,
      fault: () => {},
      empty: () => false,
      expect: () => false,
      log: () => {},
    })
    const backup = createBackup({
      ...{ userData, db, safe, app: '1.0.0', schema: db.SCHEMA, device: () => name, deviceRows: DEVICE_ROWS },
      profileKey: PROFILE,
      // A function, since a new PC has no place yet when the run begins; it is created or restored
      // later.
      place: () => readPlace(db),
      suspect: () => {},
      log: (line) => lines.push(line),
      changed: () => {},
      now: () => time,
      worker: false,
    })
    // Offline gets its password check from backup, so backup has to be built first.
    const recoveryPassword = { isSet: backup.hasCode, test: backup.checkCodeNow }
    const offline = createOffline({
      ...{ database: db, device: () => name, sealing: safe, issuers: new Map(), note: () => {}, now: () => time },
      recoveryPassword,
    })
    return { db, backup, offline }
  }

  // A restart replaces db, backup and offline on this object. Tests have to reach them through pc
  // each time; one held in a variable would belong to the closed run.
  const pc = {
    ...run(),
    userData,
    lines,
    wait: (ms: number) => (time += ms),
    /** Ends the run and begins the next, which does what was prepared. */
    restart() {
      // The order is fixed: close the database, let applyPending move its folder, and only then
      // open what lies there.
      pc.db.close()
      const applied = applyPending(userData, (line) => lines.push(line))
      Object.assign(pc, run())
      // The key goes into the configuration before pendingDone forgets the restore that carried
      // it.
      if (applied?.applied && applied.key) pc.backup.keepKey(applied.key)
      if (applied) pendingDone(userData)
      return applied
    },
    createPharmacy() {
      pc.offline.handle('create', PERSON)
      const made = pc.offline.handle('createPlace', { kind: 'pharmacy', name: 'صيدلية النور' })
      // assert.fail never returns, so callers get an account that is not undefined.
      return made.ok && made.account ? made.account : assert.fail()
    },
    // The name of the sale is the key of its row, second in the list; sales reads that same second
    // entry back.
    sell: (sale: string) => pc.db.apply('tavrel.ph.live', { put: [['sales', sale, '{}', null, null]] }),
    sales: () => pc.db.load('tavrel.ph.live')?.rows.map(([, key]) => key) ?? [],
  }
  t.after(() => {
    // Goes through pc to close the database of the latest run. Windows does not delete files that
    // are still open, so this comes before the folder is removed.
    pc.db.close()
    rmSync(userData, { recursive: true })
  })
  return pc
}

test('yesterday restored by mistake, and back again', async (t) => {
  const pc = startPc(t, 'a')
  pc.createPharmacy()
  pc.sell('yesterday')
  const copy = await pc.backup.run('manual')
  assert.ok(copy.ok)
  pc.wait(DAY)
  pc.sell('today')
  // Written after the copy was made, so the copy lacks it. Finding it after the restart shows that
  // it was carried over from the present data.
  pc.db.kv.set([['offline.recover', '{"failures":3}']])
  const prepared = await pc.backup.prepareRestore({ id: copy.id })
  assert.ok(prepared.ok)
  assert.deepEqual([prepared.sameDevice, prepared.name, prepared.fromFile], [true, 'صيدلية النور', false])
  assert.equal(existsSync(join(pc.userData, 'restore/restore.json')), false, 'a power cut now restores nothing')
  assert.deepEqual(await pc.backup.confirmRestore(), { ok: true })

  // Taken before the restart: the counter has to go on above this value and not fall back to that
  // of the older copy.
  const count = Number(pc.db.kv.get('#n'))
  assert.equal(pc.restart()?.applied, true)
  assert.deepEqual(pc.sales(), ['yesterday'])
  assert.equal(pc.offline.status()?.locked, true)
  assert.equal(pc.db.kv.get('offline.recover'), '{"failures":3}', 'wrong tries are not taken back')
  assert.ok(Number(pc.db.kv.get('#n')) > count)
  assert.ok(pc.offline.handle('unlock', { pin: PERSON.pin }).ok)

  const before = pc.backup.list().find(({ kind }) => kind === 'before') ?? assert.fail('no copy of today was made')
  // With the copy made by the first restore there are now three of this kind. The one that
  // confirmRestore adds is the fourth and pushes out the oldest, which is the very copy being
  // restored; its staged files no longer depend on it.
  for (let made = 0; made < 2; made++) {
    pc.wait(DAY)
    await pc.backup.run('before')
  }
  assert.ok((await pc.backup.prepareRestore({ id: before.id })).ok)
  // Ids such as 20260101-090000-manual count whole seconds, so one second is enough to give the
  // next copy an id of its own.
  pc.wait(1000)
  await pc.backup.confirmRestore()
  assert.equal(pc.backup.about(before.id), null, 'it made room, and is restored all the same')
  pc.restart()
  assert.deepEqual(pc.sales(), ['yesterday', 'today'])
})

test('without room for a copy of the present data, the restore goes on: what it replaces is set aside', async (t) => {
  const pc = startPc(t, 'a')
  pc.createPharmacy()
  const copy = await pc.backup.run('manual')
  assert.ok(copy.ok)
  pc.sell('later')
  assert.ok((await pc.backup.prepareRestore({ id: copy.id })).ok)
  // Replaced only after prepareRestore, so that just the copy taken by confirmRestore fails. The
  // restart builds a new database object without the mock.
  t.mock.method(pc.db, 'copyTo', () => {
    throw new Error('disk is full')
  })
  assert.deepEqual(await pc.backup.confirmRestore(), { ok: true })
  pc.restart()
  assert.deepEqual(pc.sales(), [])
  assert.equal(globSync(join(pc.userData, 'replaced/*-restore-offline/db/tavrel.db')).length, 1)
})

test('a file brings the pharmacy to a new PC, with its PIN, and its password can bring back a forgotten one', async (t) => {
  const old = startPc(t, 'old')
  const { places } = old.createPharmacy()
  const wp = places[0]?.id ?? ''
  old.sell('one')
  old.db.kv.set([
    ['tavrel.cloud.device', 'of the old PC'],
    ['offline.recover', '{"challenge":"AAAAAAAA"}'],
  ])
  // Set before the export, which is given no password of its own; the file then opens with CODE.
  await old.backup.setCode(CODE)
  const file = join(old.userData, 'stick.dvbackup')
  assert.ok((await old.backup.exportTo(file)).ok)

  const pc = startPc(t, 'new')
  pc.db.kv.set([['tavrel.lang', 'en']])
  // The password is typed in lower case and without hyphens, and has to open the file all the
  // same.
  const prepared = await pc.backup.prepareRestore({ file, code: CODE.replaceAll('-', '').toLowerCase() })
  assert.ok(prepared.ok)
  assert.deepEqual([prepared.sameDevice, prepared.fromFile, prepared.wp], [false, true, wp])
  // Opening the file does not yet keep its password here. That happens in keepKey, once the
  // restore is in place.
  assert.equal(pc.backup.hasCode(wp), false)
  await pc.backup.confirmRestore()
  pc.restart()

  assert.deepEqual(pc.sales(), ['one'])
  // Two results are expected, so DEVICE_ROWS holds one key; another key there needs another
  // undefined here.
  assert.deepEqual(
    DEVICE_ROWS.concat('tavrel.cloud.device').map((key) => pc.db.kv.get(key)),
    [undefined, undefined],
  )
  assert.ok(pc.offline.handle('unlock', { pin: PERSON.pin }).ok)
  pc.offline.handle('lock')
  assert.equal(pc.backup.hasCode(wp), true)
  assert.ok(pc.offline.handle('recover', { pin: '111111', code: CODE }).ok)

  // A later restore leaves the password that was set here.
  await pc.backup.setCode('the new password', CODE)
  assert.ok((await pc.backup.prepareRestore({ file, code: CODE })).ok)
  await pc.backup.confirmRestore()
  pc.restart()
  // The file still opens with CODE, but this PC already has a password for the place, and keepKey
  // leaves that one alone.
  assert.deepEqual([pc.backup.checkCodeNow('the new password', wp), pc.backup.checkCodeNow(CODE, wp)], [true, false])
})

test('the file of another pharmacy, restored by mistake, does not cost the recovery password of this one', async (t) => {
  const other = startPc(t, 'other')
  other.createPharmacy()
  const file = join(other.userData, 'stick.dvbackup')
  assert.ok((await other.backup.exportTo(file, CODE)).ok)
  const pc = startPc(t, 'a')
  const wp = pc.createPharmacy().places[0]?.id
  await pc.backup.setCode('of this pharmacy')
  assert.ok((await pc.backup.prepareRestore({ file, code: CODE })).ok)
  await pc.backup.confirmRestore()
  pc.restart()
  // Passwords are kept for each place: the first check is for the pharmacy now in use, the second
  // names the one that was replaced.
  assert.deepEqual([pc.backup.checkCodeNow(CODE), pc.backup.checkCodeNow('of this pharmacy', wp)], [true, true])
})

test('a file that cannot be restored says why and leaves nothing behind', async (t) => {
  const pc = startPc(t, 'a')
  pc.createPharmacy()
  const sound = join(pc.userData, 'sound.dvbackup')
  assert.ok((await pc.backup.exportTo(sound, CODE)).ok)
  const bytes = readFileSync(sound)
  const write = (name: string, content: Uint8Array) => {
    const file = join(pc.userData, name)
    writeFileSync(file, content)
    return file
  }
  const changed = Buffer.from(bytes)
  // Flips a single bit near the end and leaves the length as it was.
  changed[bytes.length - 40] = (changed[bytes.length - 40] ?? 0) ^ 1
  const short = write('short', bytes)
  truncateSync(short, statSync(sound).size - 100)
  const newer = Buffer.from(bytes)
  // Overwrites one digit in place, so nothing behind it moves.
  newer.write('"v":2', bytes.indexOf('"v":1'))

  const { ok: isCopied, ...copy } = await pc.backup.run('manual')
  // A failed run has no id; the empty one only satisfies the type until isCopied is asserted.
  const { id } = { id: '', ...copy }
  const database = join(pc.backup.folderPath(), id, 'tavrel.db')
  assert.ok(isCopied)
  for (const [from, error] of [
    [{ file: sound, code: 'another password' }, 'code'],
    // The first frame, and so the only one of a small file, is what the password opens.
    [{ file: write('changed', changed), code: CODE }, 'code'],
    [{ file: short, code: CODE }, 'damaged'],
    [{ file: write('newer', newer), code: CODE }, 'newer'],
    [{ file: write('text', Buffer.from('a letter to somebody')), code: CODE }, 'kind'],
    [{ file: join(pc.userData, 'nothing'), code: CODE }, 'missing'],
    [{ id: '20260101-090000-manual' }, 'missing'],
    [{ id: '../db' }, 'missing'],
  ] as const) {
    assert.deepEqual(await pc.backup.prepareRestore(from), { ok: false, error }, JSON.stringify(from))
    // The staging folder is made before the source is read, so each refusal has to take it away
    // again.
    assert.equal(existsSync(join(pc.userData, 'restore')), false)
  }
  // Without its rows the file is still a valid SQLite database, so being able to open it must not
  // be enough to pass.
  const connection = new DatabaseSync(database)
  connection.exec('delete from kv')
  connection.close()
  assert.deepEqual(await pc.backup.prepareRestore({ id }), { ok: false, error: 'damaged' })
  assert.deepEqual(await pc.backup.confirmRestore(), { ok: false, error: 'storage' }, 'nothing is prepared')
})

test('a cloud account goes on with the sign-in it has now; elsewhere nobody is signed in', async (t) => {
  const signIn = (pc: ReturnType<typeof startPc>, session: string) =>
    pc.db.kv.set([
      ['tavrel.account', JSON.stringify({ uid: 'u1', current: 'w1', places: [{ id: 'w1', name: 'صيدلية النور' }] })],
      ['tavrel.cloud.wp', 'w1'],
      ['tavrel.auth', session],
    ])
  const pc = startPc(t, 'a')
  signIn(pc, 'then')
  const file = join(pc.userData, 'stick.dvbackup')
  assert.ok((await pc.backup.exportTo(file, CODE)).ok)
  signIn(pc, 'now')
  assert.ok((await pc.backup.prepareRestore({ file, code: CODE })).ok)
  const [staged = ''] = globSync(join(pc.userData, 'restore/*/db/tavrel.db'))
  // In latin1 each byte is one character, so a binary file can be searched. SQLite stores the
  // columns of a row side by side: an unsealed value would show as "tavrel.authnow".
  assert.doesNotMatch(readFileSync(staged, 'latin1'), /tavrel\.auth(now|then)/, 'it is sealed in the staged file, too')
  await pc.backup.confirmRestore()
  pc.restart()
  assert.equal(pc.db.kv.get('tavrel.auth'), 'now')

  const other = startPc(t, 'b')
  assert.ok((await other.backup.prepareRestore({ file, code: CODE })).ok)
  await other.backup.confirmRestore()
  other.restart()
  // PC "b" has no such account, so the session is dropped while the chosen place stays.
  assert.deepEqual([other.db.kv.get('tavrel.auth'), other.db.kv.get('tavrel.cloud.wp')], [undefined, 'w1'])
})
