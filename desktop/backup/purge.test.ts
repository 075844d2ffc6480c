/*
 * Checks what `purgeCloud` leaves on a PC, also when a cloud copy is still being made or is being
 * read for an export as the purge begins. Each test starts its own PC and sets `pc.place` before
 * it makes a copy, since the copy takes its workplace from there.
 */
import assert from 'node:assert/strict'
import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import type { DataPlace } from '../data/place.ts'
import { PAPER, startPc } from './pc.fixture.ts'

test('a sign-out takes the copies of cloud workplaces off this PC, also the one that is being made', async (t) => {
  const pc = startPc(t, { worker: true })
  const { backup, profile, addFile } = pc
  const copyOf = (mode: 'cloud' | 'offline', wp: string) => {
    pc.place = { mode, wp, who: 'u1', name: '', may: true } as DataPlace
    return backup.run('manual')
  }
  const left = () => backup.list().map(({ group }) => group)
  addFile('replaced/20260101-000000-restore-cloud/db/tavrel.db', '')
  addFile('replaced/20260102-000000-restore-offline/db/tavrel.db', '')
  await copyOf('offline', 'w1')
  await copyOf('cloud', 'w2')
  await copyOf('cloud', 'w3')
  await backup.purgeCloud({ wp: 'w3', who: 'u1' })
  assert.deepEqual(left().sort(), ['cloud|w3', 'offline|w1'])
  // With a place to keep, the replaced folders stay, the cloud one too.
  assert.equal(readdirSync(join(profile, 'replaced')).length, 2)

  // Not awaited, so the purge meets a copy that is still under way and has to remove it once it is
  // made.
  const late = copyOf('cloud', 'w3')
  await backup.purgeCloud(null)
  assert.equal((await late).ok, true)
  assert.deepEqual(left(), ['offline|w1'])
  assert.deepEqual(readdirSync(join(profile, 'replaced')), ['20260102-000000-restore-offline'])
  assert.equal(readdirSync(join(profile, 'backups')).length, 1)
})

test('a copy that is being written to a stick goes when the stick has it', async (t) => {
  const pc = startPc(t)
  const { backup, stick, addFile, safe } = pc
  pc.place = { mode: 'cloud', wp: 'w1', who: 'u1', name: '', may: true }
  addFile(`clinic-papers/${PAPER}`, safe.sealBytes('x'))
  let purged: Promise<void> | undefined
  // Awaiting the purge here would never end: it waits for the export that is calling this.
  pc.whilePapersOpen = () => {
    purged = backup.purgeCloud(null)
  }
  assert.equal((await backup.exportTo(join(stick, 'Dorvani.dvbackup'), 'carried by hand')).ok, true)
  await purged
  assert.deepEqual(backup.list(), [])
})
