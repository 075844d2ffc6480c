/*
 * Walks through the bridge in a real start page, calls its functions without arguments and
 * compares what comes back with one table. The walk follows tavrelDesktop itself, so a new member
 * without an entry fails the test, and so does an entry whose member is gone. Nested members are
 * named by their path, such as 'db.kv.set', and paths in SERVED are passed over. The table has no
 * entry that raises: a member called with nothing must still answer.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Bridge } from '../desktop/bridge/contract.ts'
import { startApplication } from './app.ts'

/**
 * For the type checker only. The bridge is a global of the page, where the functions given to
 * evaluate run; the test's own process has none.
 */
declare const tavrelDesktop: Bridge

/** What each member answers a start page that gives it nothing. Most have no service yet. */
const ANSWERS: Record<string, unknown> = {
  isDesktop: true,
  dev: true,
  testOffline: null,
  'backup.status': {
    ...{ ok: true, on: true, auto: true, mode: '', list: [], last: null },
    ...{ code: false, folder: null, error: '', busy: false },
  },
  'backup.now': { ok: false, error: 'denied' },
  'backup.newCode': { ok: false, error: 'denied' },
  'backup.setCode': { ok: false, error: 'denied' },
  'backup.folder': { ok: false, error: 'denied' },
  'backup.openFolder': { ok: false, error: 'denied' },
  'backup.export': { ok: false, error: 'denied' },
  'backup.restore': { ok: false, cancelled: true },
  'backup.restoreFile': { ok: false, cancelled: true },
  'backup.onChange': 'function',
  onStorage: 'function',
  offlineLeave: { ok: false, error: 'missing' },
  clinicPaper: { ok: false, error: 'denied' },
  'clinicalLibrary.status': 'off',
  'clinicalLibrary.state': null,
  'clinicalLibrary.onChange': 'function',
  'clinicalLibrary.parts': { ok: false },
  'clinicalLibrary.choose': { ok: false, reason: 'ipc' },
  'clinicalLibrary.check': { reason: 'ipc' },
  'clinicalLibrary.retry': { reason: 'ipc' },
  'clinicalLibrary.onAgain': 'function',
  offline: { ok: false, error: 'missing' },
  offlinePairing: { ok: false, error: 'lan' },
  'keys.sign': [],
  derivePin: '',
  'journal.get': null,
  'journal.set': undefined,
  'db.state': 'ok',
  'db.load': undefined,
  'db.ver': undefined,
  'db.apply': undefined,
  'db.remove': false,
  'db.durable': true,
  'db.kv.set': undefined,
  'lan.seed': 0,
  'lan.times': {},
  'lan.holds': [],
  'lan.unpair': { ok: false, error: 'shell' },
  'lan.newKey': { ok: false, error: 'shell' },
  'lan.start': { ok: false },
  'lan.put': 0,
  'lan.putNet': 0,
  'lan.status': { on: false, peers: [] },
  'lan.stop': false,
  'lan.onRecs': 'function',
  'lan.onPeers': 'function',
  updateStatus: { state: 'off' },
  updateRestart: false,
  updateEarly: false,
  onUpdate: 'function',
  uiNote: false,
  pdf: { ok: false, error: 'size' },
  'wa.scopedStops': true,
  'wa.linkCancellation': true,
  'wa.local': { ok: false, code: 'shell' },
  'wa.status': { state: 'unavailable' },
  'wa.checkContact': null,
  'wa.link': { ok: false, error: 'ipc' },
  'wa.unlink': { ok: false, error: 'ipc' },
  'wa.send': { ok: false, error: 'ipc' },
  'wa.results': {},
  'wa.cancel': { ok: false, cancelled: false, status: 'unknown' },
  'wa.optouts': [],
  'wa.ackOptouts': 0,
  'wa.holder.get': null,
  'wa.holder.set': false,
  'wa.holder.drop': false,
  'wa.onEvent': 'function',
}

/** Members whose services have tests of their own, since they do or show something. */
const SERVED = [
  ...['info', 'displays', 'openWindow', 'clearCache', 'storage', 'recovery.open', 'logs.save'],
  ...['print', 'printers.list', 'printers.get', 'printers.set', 'printers.test'],
  ...['keys.pub', 'journal.setSync', 'db.kv.all'],
]

test('a page may call every member of the bridge, also those without a service', async (t) => {
  const page = await startApplication(t).page('start')
  // This function runs in the page and cannot reach the test's variables, so SERVED is handed in
  // as an argument.
  const answers = await page.evaluate(async (served) => {
    const found: Record<string, unknown> = {}
    const look = async (members: object, place: string) => {
      for (const [name, member] of Object.entries(members)) {
        const path = place + name
        // The full path decides, so 'db.kv.all' is passed over while 'db.kv.set' beside it is
        // still called.
        if (served.includes(path)) continue
        // The check for null comes first because typeof null is 'object' too: testOffline is null,
        // and Object.entries would throw on it.
        if (member !== null && typeof member === 'object') await look(member, `${path}.`)
        else if (typeof member !== 'function') found[path] = member
        else {
          try {
            // Called without its object, so a member must not depend on this. The await takes
            // plain answers and promises alike.
            const answer = await member()
            // A function cannot be handed out of the page, so members that return one, such as
            // lan.onRecs, are noted by the word.
            found[path] = typeof answer === 'function' ? 'function' : answer
          } catch {
            // Noting the failure lets the walk go on, and the comparison then names the member
            // that raised.
            found[path] = 'raises'
          }
        }
      }
    }
    await look(tavrelDesktop, '')
    return found
  }, SERVED)
  // The strict comparison also counts keys whose value is undefined, so members that answer
  // nothing, such as 'db.ver', need their entry.
  assert.deepEqual(answers, ANSWERS)
})
