/*
 * Checks which cloud origin is read from the page files, what a page may connect to, and which
 * live configuration is accepted. The tests that read files write them into one temporary folder,
 * which is shared by the run and removed at its end, so each read must directly follow its own
 * write.
 */
import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, test } from 'node:test'
import { connections, readCloud, readLiveConfiguration } from './cloud.ts'

const folder = mkdtempSync(join(tmpdir(), 'cloud-'))
after(() => rmSync(folder, { recursive: true }))

/**
 * Wraps the claims as the middle part of a three-part token, the only part in which
 * `readLiveConfiguration` looks for an encoded role.
 */
const token = (claims: object) =>
  `eyJhbGciOiJIUzI1NiJ9.${Buffer.from(JSON.stringify(claims)).toString('base64url')}.c2ln`

test("the cloud's origin comes from the configuration module", () => {
  mkdirSync(join(folder, 'assets/cloud'), { recursive: true })
  // The first quoted `url` wins: `baseUrl` has a capital U and doesn't match, and the third
  // address is not reached. `location.origin` has no quotes to read between, and a file address is
  // no web origin, so both give an empty text.
  for (const [module, origin] of [
    [
      `TAVCFG = { baseUrl: 'https://no.example', "url": "https://one.example/", url: 'https://two.example' }`,
      'https://one.example',
    ],
    [`TAVCFG = { url: \`http://127.0.0.1:54321\` }`, 'http://127.0.0.1:54321'],
    [`TAVCFG = { url: location.origin }`, ''],
    [`TAVCFG = { url: 'file:///etc' }`, ''],
  ] as const) {
    writeFileSync(join(folder, 'assets/cloud/config.js'), module)
    assert.equal(readCloud(folder), origin)
  }
  assert.equal(readCloud(folder, { url: 'https://live.example/', key: 'k' }), 'https://live.example')
  assert.equal(readCloud(join(folder, 'none')), '')
})

test('pages connect to the cloud alone, and to a local one only in development', () => {
  const local = 'http://localhost:54321'
  assert.deepEqual(connections('https://one.example', true), ["'self'", 'https://one.example', 'wss://one.example'])
  assert.deepEqual(connections(local, false), ["'self'", local, 'ws://localhost:54321'])
  // Plain http is accepted for the exact local names alone, so `localhost.example` gains nothing
  // by its beginning, and an installed application doesn't accept even those.
  for (const [cloud, installed] of [
    [local, true],
    ['http://one.example', false],
    ['http://localhost.example', false],
    ['', false],
  ] as const) {
    assert.deepEqual(connections(cloud, installed), ["'self'"], cloud)
  }
})

test('a live run refuses a foreign server and a secret key', () => {
  const url = 'https://abcdef.supabase.co'
  const read = (content: unknown) => {
    const file = join(folder, 'cloud.config.json')
    writeFileSync(file, typeof content === 'string' ? content : JSON.stringify(content))
    return readLiveConfiguration(file)
  }
  for (const key of ['sb_publishable_x', token({ role: 'anon' })]) assert.deepEqual(read({ url, key }), { url, key })
  // Some entries are near misses. The port stays part of the host and so fails the pattern,
  // `[url]` would become a good address if it were turned into text, and the key words count in
  // either case of letters.
  for (const content of [
    'not json',
    null,
    { url },
    { url: 'http://abcdef.supabase.co', key: 'k' },
    { url: 'https://abcdef.supabase.co.example', key: 'k' },
    { url: 'https://abcdef.supabase.co:8443', key: 'k' },
    { url: [url], key: 'k' },
    { url, key: 'sb_SECRET_x' },
    { url, key: 'Service_Role' },
    { url, key: token({ role: 'service_role' }) },
  ]) {
    assert.ok('refused' in read(content), JSON.stringify(content))
  }
})
