// A PC with data in one workplace, its backups, and a USB stick.
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import type { TestContext } from 'node:test'
import { createDatabase } from '../data/database.ts'
import type { DataPlace } from '../data/place.ts'
import { createBackup } from './backup.ts'
import type { Sealing } from './copy.ts'

/** A clinic's paper: the clinic's folder and the file. */
export const PAPER = '0b1e7c1a-0000-4000-8000-000000000001/0b1e7c1a-0000-4000-8000-000000000002.bin'

/**
 * Each folder can be used once: `profile` and `stick` are made without `recursive`, so a second
 * start on the same one throws. Without `worker`, copies are made on the calling thread.
 */
export function startPc(
  t: TestContext,
  { worker = false, folder = mkdtempSync(join(tmpdir(), 'dorvani-pc-')) }: { worker?: boolean; folder?: string } = {},
) {
  const profile = join(folder, 'profile')
  const stick = join(folder, 'stick')
  mkdirSync(profile)
  mkdirSync(stick)
  const pc = {
    now: new Date(2026, 2, 1, 9, 30).getTime(),
    /** Who is signed in to the system: what another has sealed doesn't open. */
    user: 'a',
    place: { mode: 'offline', wp: 'w1', who: 'u1', name: 'One', may: true } as DataPlace,
    // Runs each time sealed bytes are opened, so a test can put its own step into the middle of an
    // export.
    whilePapersOpen: () => {},
  }
  // For user a, "x" becomes "a:78". Hex holds no colon, so `open` can split the two parts again.
  const seal = (text: string) => `${pc.user}:${Buffer.from(text).toString('hex')}`
  const open = (sealed: string) => {
    const [user, text = ''] = sealed.split(':')
    if (user !== pc.user) throw new Error('sealed by another user')
    return Buffer.from(text, 'hex').toString()
  }
  const safe: Sealing = {
    available: () => true,
    seal,
    open,
    sealBytes: (text) => Buffer.from(seal(text)),
    openBytes(sealed) {
      pc.whilePapersOpen()
      return open(Buffer.from(sealed).toString())
    },
  }
  const lines: string[] = []
  const log = (line: string) => lines.push(line)
  const db = createDatabase({
    dir: join(profile, 'db'),
    fault: (kind) => log(kind),
    empty: () => false,
    expect: () => false,
    log,
    sealing: safe,
  })
  // One row goes in before the backup is created, so that a copy has a record to hold.
  db.apply('tavrel.ph.live', { put: [['sales', 's1', '{"a":1}', null, 'u1']] })
  const backup = createBackup({
    userData: profile,
    db,
    safe,
    app: '1.0.0',
    schema: 2,
    device: () => 'd1',
    place: () => pc.place,
    suspect: () => log('suspect'),
    deviceRows: [],
    profileKey: 'offline.profile',
    log,
    changed: () => {},
    // The clock stands still until a test sets `pc.now`.
    now: () => pc.now,
    worker,
  })
  // The database is closed before its folder is removed, because Windows doesn't delete files that
  // are open.
  t.after(() => {
    db.close()
    rmSync(folder, { recursive: true, force: true })
  })
  // The same `pc` object is handed out, not a spread of it: the closures above read its `place`,
  // `user` and `now`, so what a test assigns takes effect at the next call.
  return Object.assign(pc, {
    ...{ profile, stick, safe, lines, db, backup },
    addFile(name: string, content: string | Uint8Array) {
      const file = join(profile, name)
      mkdirSync(dirname(file), { recursive: true })
      writeFileSync(file, content)
    },
  })
}
