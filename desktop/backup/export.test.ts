/*
 * Exports copies from a PC set up by `startPc` to its stick and checks both the answers and the
 * files left there. The first test opens the result with `readFile` below, which has only the path
 * and the password, and compares the entries with what was planted. The second spoils the file
 * while it is being written, then lets a clean run replace the earlier one. Log lines are taken
 * out with `splice(0)`, so that they are checked once.
 */
import assert from 'node:assert/strict'
import { createHash } from 'node:crypto'
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { derive, readContainer } from './container.ts'
import { PAPER, startPc } from './pc.fixture.ts'

/**
 * The folder half of `PAPER`. Used for both halves of a path, it gives a second well-formed paper
 * name.
 */
const PLACE = PAPER.slice(0, 36)

test('the exported file opens anywhere with its password, and holds all that belongs to the copy', async (t) => {
  const pc = startPc(t)
  pc.db.kv.set([['offline.profile', JSON.stringify({ sealedHash: pc.safe.seal('hash of the PIN') })]])
  pc.addFile('journal/out.w1.u1.json', '["unsent"]')
  pc.addFile(`clinic-papers/${PAPER}`, pc.safe.sealBytes('an X-ray'))
  // Plain text that `pc.safe` never sealed can't be opened, so this paper is left out and makes up
  // `skipped: 1`.
  pc.addFile(`clinic-papers/${PLACE}/${PLACE}.bin`, 'sealed by another user')
  const target = join(pc.stick, 'Dorvani.dvbackup')

  assert.deepEqual(await pc.backup.exportTo(target, 'too short'), { ok: false, error: 'short' })
  assert.deepEqual(await pc.backup.exportTo(target), { ok: false, error: 'code' })
  // Both refusals come before a copy is made, so neither the list nor the stick has anything yet.
  assert.deepEqual([pc.backup.list(), readdirSync(pc.stick)], [[], []])

  const answer = await pc.backup.exportTo(target, 'carried by hand')
  assert.partialDeepStrictEqual(answer, { ok: true, path: target, at: pc.backup.list()[0]?.at, skipped: 1 })
  assert.deepEqual(pc.lines.splice(0), ['backup: 1 papers could not be opened and are not in the file'])
  const entries = await readFile(target, 'carried by hand')
  // The order is that in which the entries were written, as these keys keep their order of
  // insertion.
  assert.deepEqual(Object.keys(entries), [
    ...['meta.json', 'secrets.json', 'tavrel.db', 'journal/out.w1.u1.json'],
    `papers/${PAPER}`,
  ])
  const { 'meta.json': meta = '', 'tavrel.db': database = '' } = entries
  assert.equal(JSON.parse(meta.toString()).db.sha256, createHash('sha256').update(database).digest('hex'))
  assert.deepEqual(JSON.parse(String(entries['secrets.json'])), { v: 1, pinHash: 'hash of the PIN' })
  assert.equal(String(entries[`papers/${PAPER}`]), 'an X-ray')
  assert.equal(String(entries['journal/out.w1.u1.json']), '["unsent"]')
})

test('an earlier file of the same name stays until the new one has been read back whole', async (t) => {
  const pc = startPc(t)
  pc.addFile(`clinic-papers/${PAPER}`, pc.safe.sealBytes('x'))
  await pc.backup.setCode('the password')
  const target = join(pc.stick, 'Dorvani.dvbackup')
  writeFileSync(target, 'before')
  // A leftover part file is removed before writing starts and must not stop the export.
  writeFileSync(`${target}.part`, 'of a run that was cut short')

  // The header is on the stick by the time the papers are opened.
  pc.whilePapersOpen = () => writeFileSync(`${target}.part`, 'XXXXXXXX', { flag: 'r+' })
  // `r+` overwrites the first eight bytes in place while the writer goes on. Reading back then
  // fails, and whatever the reason, the answer is `damaged`.
  assert.deepEqual(await pc.backup.exportTo(target), { ok: false, error: 'damaged' })
  assert.match(pc.lines.splice(0).join(), /^backup: export: /)
  // The rename is never reached, and the part file is removed on the way out.
  assert.deepEqual([readdirSync(pc.stick), readFileSync(target, 'utf8')], [['Dorvani.dvbackup'], 'before'])

  pc.whilePapersOpen = () => {}
  assert.equal((await pc.backup.exportTo(target)).ok, true)
  assert.deepEqual(readdirSync(pc.stick), ['Dorvani.dvbackup'])
  // The note, the secrets, the database and one paper; no journal file was planted here.
  assert.equal(Object.keys(await readFile(target, 'the password')).length, 4)
})

async function readFile(file: string, password: string) {
  const entries: Record<string, Buffer> = {}
  await readContainer(
    file,
    (kdf) => derive(password, kdf),
    (name) => {
      const pieces: Uint8Array[] = []
      return {
        write: (piece) => pieces.push(piece),
        // An entry is recorded only at its end, so one that was cut short wouldn't show up among
        // the results.
        end() {
          entries[name] = Buffer.concat(pieces)
        },
      }
    },
  )
  return entries
}
