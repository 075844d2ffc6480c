/*
 * Exercises the second folder on real directories: which folders are accepted, when a copy is
 * written there, which files are thinned out and how failures are told. Each test starts a PC with
 * `startPc` and changes its clock, workplace or user midway to see how the same backup reacts. The
 * order of steps matters, since the time and error noted for the folder decide what the next call
 * does.
 */
import assert from 'node:assert/strict'
import { existsSync, readdirSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { timeStamp } from '../recovery/restore.ts'
import { smallDisk } from '../small-disk.fixture.ts'
import { PAPER, startPc } from './pc.fixture.ts'

const DAY = 24 * 60 * 60 * 1000

test('a second folder is outside the profile, can be written, and needs the recovery password', async (t) => {
  const { backup, stick, profile } = startPc(t)
  assert.deepEqual(await backup.setFolder(stick), { ok: false, error: 'code' })
  await backup.setCode('the password')
  // The second path does not exist, yet the answer is 'same' and not 'write': the place is checked
  // before anything is written, and without regard to upper and lower case.
  for (const inside of [profile, `${profile.toUpperCase()}/backups`]) {
    assert.deepEqual(await backup.setFolder(inside), { ok: false, error: 'same' })
  }
  assert.deepEqual(await backup.setFolder(join(stick, 'nowhere')), { ok: false, error: 'write' })
  assert.deepEqual(await backup.setFolder(stick), { ok: true, path: stick })
  // The empty listing shows that the trial file was removed again; `at: 0` means that no copy has
  // got there yet.
  assert.deepEqual([readdirSync(stick), backup.status().folder], [[], { path: stick, at: 0, error: '' }])
  await backup.setFolder(null)
  assert.equal(backup.status().folder, null)
})

test('a full stick is refused, and nothing is left on it', async (t) => {
  const stick = smallDisk(t, '1m')
  if (!stick) return
  const { backup } = startPc(t)
  await backup.setCode('the password')
  // The failed write leaves a partial photo that fills the disk. A trial file may then still be
  // created but not filled, and has to be removed after the failure too.
  assert.throws(() => writeFileSync(join(stick, 'photo.jpg'), Buffer.alloc(2_000_000)), { code: 'ENOSPC' })
  assert.deepEqual(await backup.setFolder(stick), { ok: false, error: 'write' })
  assert.deepEqual(readdirSync(stick), ['photo.jpg'])
})

test('the second folder gets the newest copy once a day, and keeps what others put there', async (t) => {
  const pc = startPc(t)
  const { backup, stick } = pc
  await backup.setCode('the password')
  await backup.setFolder(stick)
  assert.equal(await backup.toFolder(true), undefined, 'there is no copy yet')
  const copyAfter = async (hours: number) => {
    pc.now += hours * (DAY / 24)
    await backup.run('manual')
    return backup.toFolder(false)
  }
  assert.deepEqual(await copyAfter(0), { ok: true })
  const [first = ''] = readdirSync(stick)
  assert.match(first, /^Dorvani-[0-9a-f]{8}-20260301-093000\.dvbackup$/)
  // A new copy has to be at least 20 hours younger than the one in the folder. At 19 hours nothing
  // is done; one more hour reaches the limit, and 09:30 becomes 05:30 of the next day.
  assert.equal(await copyAfter(19), undefined)
  assert.deepEqual(await copyAfter(1), { ok: true })
  assert.deepEqual(readdirSync(stick), [first, first.replace('01-093000', '02-053000')])

  // Sixty days of files: ours, those of another PC, and what only looks like ours.
  const own = first.slice(0, 17)
  const days = Array.from({ length: 60 }, (_, day) => timeStamp(pc.now - day * DAY))
  // None of these may be touched. The stamp 20261399 has the right number of digits, but month 13
  // and day 99 are no date, so the name does not count as ours.
  const others = [
    ...days.map((day) => `Dorvani-00000000-${day}.dvbackup`),
    `${own}20261399-000000.dvbackup`,
    'photo.jpg',
  ]
  for (const name of [...others, ...days.map((day) => `${own}${day}.dvbackup`)]) writeFileSync(join(stick, name), '')
  writeFileSync(join(stick, `${own}${days[3]}.dvbackup.part`), 'of a stick that was pulled out')
  assert.deepEqual(await copyAfter(24), { ok: true })
  const left = readdirSync(stick)
  assert.deepEqual(
    left.filter((name) => others.includes(name)),
    others.toSorted(),
  )
  const ours = left.filter((name) => !others.includes(name))
  // Seven days, 25 February to 3 March, and the newest of two earlier weeks make nine; with UTC as
  // local time those are 22 and 15 February. The part file would be counted here if it had stayed.
  assert.ok(ours.length >= 9 && ours.length <= 11, ours.join())
  assert.ok(ours.includes(`${own}20260303-053000.dvbackup`))

  pc.place = { mode: 'offline', wp: 'w2', who: 'u1', name: 'Two', may: true }
  await backup.setCode('of the second')
  // The noted time belongs to the first workplace. For this one it reads as 0, so the copy below
  // is written although only an hour has passed.
  assert.deepEqual(backup.status().folder, { path: stick, at: 0, error: '' }, 'nothing of this one is there')
  assert.deepEqual(await copyAfter(1), { ok: true })
  // File names begin with a hash of device and workplace, so thinning for the second leaves the
  // files of the first alone.
  assert.equal(readdirSync(stick).length, left.length + 1)
})

test('a stick that is pulled out is told, and gets its copy when it is back', async (t) => {
  const pc = startPc(t)
  const { backup, stick } = pc
  pc.addFile(`clinic-papers/${PAPER}`, pc.safe.sealBytes('x'))
  await backup.setCode('the password')
  await backup.setFolder(stick)
  await backup.run('manual')
  const away = `${stick}-away`
  // The folder vanishes in the middle of writing, after the check that it exists. The next call
  // already fails at that check, and both must answer 'missing'.
  pc.whilePapersOpen = () => renameSync(stick, away)
  assert.deepEqual(await backup.toFolder(false), { ok: false, error: 'missing' })
  pc.whilePapersOpen = () => {}
  assert.deepEqual(await backup.toFolder(false), { ok: false, error: 'missing' })
  assert.deepEqual(backup.status().folder, { path: stick, at: 0, error: 'missing' })
  // Writing must not create the folder anew where the stick used to be.
  assert.equal(existsSync(stick), false)

  renameSync(away, stick)
  // A failure notes only the error and leaves the time at 0, so the copy is due at once without
  // force.
  assert.deepEqual(await backup.toFolder(false), { ok: true })
  assert.match(readdirSync(stick).join(), /^Dorvani-[0-9a-f]{8}-20260301-093000\.dvbackup$/)
  assert.deepEqual(backup.status().folder, { path: stick, at: pc.now, error: '' })
  // One line for each of the two failures, none for the success.
  assert.equal(pc.lines.splice(0).length, 2)

  pc.user = 'another user'
  // Without force the answer would be undefined, as the newest copy is already there; forced, the
  // call gets as far as the stored key, which this user can't use.
  assert.deepEqual(await backup.toFolder(true), { ok: false, error: 'code' })
})
