/*
 * Drives answerClinicPapers through a real bridge on a fake IPC, with real files in a temporary
 * folder and a real cipher. Each call of ask first rewrites the account data that the PC seems to
 * hold, then sends one save or read from a page. Papers stay on the disk between the calls of one
 * test, so the order of the calls matters: what one person saved is what the next one tries to
 * read or replace.
 */
import assert from 'node:assert/strict'
import { createCipheriv, createDecipheriv } from 'node:crypto'
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import type { ClinicPaper } from '../bridge/calls/paper.ts'
import { contract } from '../bridge/contract.ts'
import { createIpc, type Sender } from '../bridge/fixtures/ipc.ts'
import { createBridge } from '../bridge/shell.ts'
import { answerClinicPapers } from './clinic.ts'

/**
 * Takes one digit, as two would break the length: uuid(3) is
 * "30000000-0000-4000-8000-000000000003".
 */
const uuid = (digit: number) => `${digit}0000000-0000-4000-8000-00000000000${digit}`
const CLINIC = uuid(1)
const OTHER_CLINIC = uuid(2)
const DOCTOR = uuid(3)
const OTHER_DOCTOR = uuid(4)
const DESK = uuid(5)
const PAPER = uuid(6)
/**
 * A fixed clock, so that "a moment ago" and "for longer" are exactly one second to either side.
 */
const NOW = Date.parse('2026-11-09T10:00:00Z')
/**
 * The eight bytes of the PNG signature and three more; the type is told by the start alone, so no
 * real picture is needed.
 */
const PNG = Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a, 1, 2, 3)
const CLINIC_PAGE = 'tavrel://app/clinic-doctor.html'

interface Person {
  uid: string
  place: object
  /** The workplace and the person whose data this PC holds, when not theirs. */
  wp?: string
  who?: string
  /**
   * Left out, the account lies in the database; an object puts it in an offline profile; null
   * stands for a locked one. What the object holds is not used.
   */
  profile?: object | null
}

const doctor = (uid: string): Person => ({ uid, place: { role: 'doctor' } })
const desk = (place: object = {}): Person => ({ uid: DESK, place: { role: 'secretary', ...place } })

function createClinic(t: TestContext) {
  const profile = mkdtempSync(join(tmpdir(), 'dorvani-papers-'))
  t.after(() => rmSync(profile, { recursive: true }))
  // Replaced as a whole by each ask. The database below looks it up at the time of the call, so
  // one clinic can be asked by many persons.
  let rows: Record<string, string> = {}
  let offline: unknown
  const { ipc, pageAt } = createIpc()
  // Collects what the answering code raised, which the page itself sees only as "storage".
  const failures: unknown[] = []
  const bridge = createBridge([contract], { ipc, pages: () => [], failed: (_channel, why) => failures.push(why) })
  answerClinicPapers(bridge, {
    profile,
    database: { kv: { get: (key) => rows[key] } },
    profileAccount: () => offline,
    safe: sealing(),
    now: () => NOW,
  })

  /** Asks as this person, from the clinic page unless told otherwise. */
  function ask(
    person: Person,
    action: 'save' | 'read',
    paper: Partial<ClinicPaper> = {},
    sender: Partial<Sender> = {},
  ) {
    // The person's own place is spread last, so a case can turn the clinic into a pharmacy.
    const place = { id: CLINIC, kind: 'clinic', ...person.place }
    // The other clinic is listed first and without a role; taking the first place instead of the
    // current one would fail the tests.
    const account = { uid: person.uid, current: CLINIC, places: [{ id: OTHER_CLINIC, kind: 'clinic' }, place] }
    rows = { 'tavrel.cloud.who': person.who ?? person.uid, 'tavrel.cloud.wp': person.wp ?? CLINIC }
    offline = person.profile === undefined ? undefined : person.profile && account
    // Written only when there is no profile, so in the profile cases nothing but profileAccount
    // can supply the account.
    if (offline === undefined) rows['tavrel.account'] = JSON.stringify(account)
    const page = pageAt(contract, { url: CLINIC_PAGE, ...sender })
    // A valid request by default; a test overrides just the field it is about.
    return page.clinicPaper(action, { id: PAPER, unit: CLINIC, doctor: DOCTOR, bytes: PNG, ...paper })
  }
  return { ask, failures, folder: join(profile, 'clinic-papers', CLINIC) }
}

/** A real cipher, as the system's data protection is. */
function sealing() {
  // Key and nonce are constant, so the sealed bytes need to carry nothing but the text and its
  // tag.
  const key = Buffer.alloc(32, 7)
  return {
    encryptString(text: string) {
      const cipher = createCipheriv('aes-256-gcm', key, key.subarray(0, 12))
      // The 16 bytes of the tag come last, where decryptString cuts them off again.
      return Buffer.concat([cipher.update(text), cipher.final(), cipher.getAuthTag()])
    },
    decryptString(sealed: Buffer) {
      const decipher = createDecipheriv('aes-256-gcm', key, key.subarray(0, 12)).setAuthTag(sealed.subarray(-16))
      // final raises when the tag does not fit, which is how a harmed file is noticed.
      return decipher.update(sealed.subarray(0, -16), undefined, 'utf8') + decipher.final('utf8')
    },
  }
}

test('who may save and read a paper of a doctor', async (t) => {
  const { ask } = createClinic(t)
  const past = new Date(NOW - 1000).toISOString()
  const future = new Date(NOW + 1000).toISOString()
  const cases: [who: string, person: Person, may: boolean, sender?: Partial<Sender>][] = [
    ['the doctor', doctor(DOCTOR), true],
    ['another doctor', doctor(OTHER_DOCTOR), false],
    ['a manager who is another doctor', { uid: OTHER_DOCTOR, place: { role: 'doctor', manager: true } }, false],
    ['a front desk without a list', desk(), true],
    ['a front desk that serves the doctor', desk({ doctors: [OTHER_DOCTOR, DOCTOR] }), true],
    ['a front desk that serves another', desk({ doctors: [OTHER_DOCTOR, { u: OTHER_DOCTOR }] }), false],
    ['a front desk that serves nobody', desk({ doctors: [] }), false],
    ['a managing front desk that serves nobody', desk({ doctors: [], manager: true }), true],
    ['a front desk for longer', desk({ doctors: [{ u: DOCTOR, until: future }] }), true],
    ['a front desk until a moment ago', desk({ doctors: [{ u: DOCTOR, until: past }] }), false],
    ['a front desk until nobody knows when', desk({ doctors: [{ u: DOCTOR, until: 'soon' }] }), false],
    ['a nurse', { uid: DESK, place: { role: 'nurse' } }, false],
    ['a doctor of a pharmacy', { uid: DOCTOR, place: { role: 'doctor', kind: 'pharmacy' } }, false],
    ['the doctor while this PC holds another workplace', { ...doctor(DOCTOR), wp: OTHER_CLINIC }, false],
    ['the doctor while this PC holds the data of another person', { ...doctor(DOCTOR), who: DESK }, false],
    ['the doctor of an offline profile', { ...doctor(DOCTOR), profile: {} }, true],
    ['the doctor of a locked offline profile', { ...doctor(DOCTOR), profile: null }, false],
    ['the display page', doctor(DOCTOR), false, { url: `${CLINIC_PAGE}?display=1` }],
    ['another page', doctor(DOCTOR), false, { url: 'tavrel://app/lab.html' }],
    ['a frame', doctor(DOCTOR), false, { within: CLINIC_PAGE }],
  ]
  const denied = { ok: false, error: 'denied' }
  const saved = { ok: true, mime: 'image/png' }
  // Must come before the first save, while a permitted reader still finds no file.
  assert.deepEqual(await ask(doctor(DOCTOR), 'read'), { ok: false, error: 'missing' })
  assert.deepEqual(await ask(doctor(DOCTOR), 'save'), saved)
  // The paper saved above is what all the cases read. A permitted save writes the same doctor and
  // bytes again, so the cases do not disturb each other.
  for (const [who, person, may, sender] of cases) {
    assert.deepEqual(await ask(person, 'read', {}, sender), may ? { ...saved, bytes: PNG } : denied, `${who} reads`)
    assert.deepEqual(await ask(person, 'save', {}, sender), may ? saved : denied, `${who} saves`)
  }
  // The account has a place there too, but it is not the current one.
  assert.deepEqual(await ask(doctor(DOCTOR), 'read', { unit: OTHER_CLINIC }), denied)
  // The id becomes part of a file name, so anything but a plain UUID is refused before a path is
  // built.
  assert.deepEqual(await ask(doctor(DOCTOR), 'read', { id: `../${PAPER}` }), denied)

  // Their own name on it doesn't make another doctor's paper theirs.
  assert.deepEqual(await ask(doctor(OTHER_DOCTOR), 'save', { doctor: OTHER_DOCTOR }), denied)
  assert.deepEqual(await ask(doctor(DOCTOR), 'read'), { ...saved, bytes: PNG })
})

test('what is a paper, and how large it may be', async (t) => {
  const { ask } = createClinic(t)
  // Latin-1 makes each character one byte, so "\xff" stays 0xff. Buffer.concat fills up to the
  // given size with zeros.
  const text = (start: string, size = start.length) => Buffer.concat([Buffer.from(start, 'latin1')], size)
  // Exactly 10 MiB still passes and one byte more does not. RIFF is a container, so bytes 8 to 11
  // decide: WEBP is taken, WAVE is not. What is no byte array at all counts as a wrong size.
  const cases: [bytes: unknown, answer: string][] = [
    [text('%PDF-1.7'), 'application/pdf'],
    [text('\xff\xd8\xff\xe0'), 'image/jpeg'],
    [text('RIFF\x10\0\0\0WEBPVP8 '), 'image/webp'],
    [text('RIFF\x10\0\0\0WAVE'), 'type'],
    [text('GIF89a'), 'type'],
    [text('%PDF-', 10 * 1024 * 1024), 'application/pdf'],
    [text('%PDF-', 10 * 1024 * 1024 + 1), 'size'],
    [new Uint8Array(), 'size'],
    ['%PDF-1.7', 'size'],
  ]
  for (const [bytes, expected] of cases) {
    const answer = await ask(doctor(DOCTOR), 'save', { bytes: bytes as Uint8Array })
    assert.equal(answer.ok ? answer.mime : answer.error, expected)
  }
})

test('a paper lies sealed on the disk, and one that cannot be opened is neither shown nor replaced', async (t) => {
  const { ask, folder, failures } = createClinic(t)
  await ask(doctor(DOCTOR), 'save', { bytes: Buffer.from('%PDF- a finding') })
  // The exact list also shows that no temporary file stays beside the paper.
  assert.deepEqual(readdirSync(folder), [`${PAPER}.bin`])
  const file = join(folder, `${PAPER}.bin`)
  const sealed = readFileSync(file)
  // Looks for the text, its Base64 form as stored, the type and the doctor's id.
  for (const readable of ['finding', Buffer.from('%PDF- a finding').toString('base64'), 'application/pdf', DOCTOR]) {
    assert.equal(sealed.includes(readable), false, readable)
  }

  // fill changes the buffer in place and returns it. Bytes 5 to 9 become zero, and the tag no
  // longer fits.
  const harmed = sealed.fill(0, 5, 10)
  writeFileSync(file, harmed)
  // A save fails as well, since it must open the old paper to learn whose it is before replacing
  // it.
  for (const action of ['read', 'save'] as const) {
    assert.deepEqual(await ask(doctor(DOCTOR), action), { ok: false, error: 'storage' })
  }
  assert.equal(failures.length, 2)
  assert.deepEqual(readFileSync(file), harmed)
})
