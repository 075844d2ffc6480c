/*
 * Asks the page server for files of a small application in a temporary folder and checks the
 * status, body and headers that come back. The shared files are written while the module loads,
 * before any test runs. `serve` builds a new server for each request, so what lasts between
 * requests is the files on disk and what the modules themselves remember, such as the script
 * hashes. The last test lets a real browser apply the policy in the headers.
 */
import assert from 'node:assert/strict'
import { createHash } from 'node:crypto'
import { mkdirSync, mkdtempSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { after, test } from 'node:test'
import { chromium } from 'playwright-core'
import { requireChromium } from '../../runtime/chromium.ts'
import type { Releases } from '../releases.ts'
import { createClinical } from './clinical.ts'
import { createPageServer, type PageServerOptions } from './server.ts'

const folder = mkdtempSync(join(tmpdir(), 'pages-'))
after(() => rmSync(folder, { recursive: true }))
const root = join(folder, 'app')

write('app/start.html', '<!doctype html><title>start</title><script>start()</script>')
write('app/assets/كتاب.js', 'read()')
write('app/assets/cloud/config.js', "globalThis.TAVCFG = { url: 'https://one.example' }")
write('app/assets/empty.css', '')
write('app/data/list.bin', 'x'.repeat(700_000))
// This folder lies beside the root and its name begins with the root's, so comparing bare prefixes
// would take it for a part of the root.
write('app-private/key.txt', 'secret')

const scripts = 'text/javascript; charset=utf-8'
/**
 * Type and cache are checked only where a row names them. `%2` is an incomplete escape and `%ff`
 * is not UTF-8, hence 400. Encoded climbs survive the URL parser and must be refused with 403,
 * while the parser itself removes the plain `..` of the last row, which then asks for a file that
 * the root doesn't have.
 */
const cases: [address: string, status: number, body: string | RegExp, type?: string | null, cache?: string][] = [
  ['tavrel://app', 200, /start\(\)/, 'text/html; charset=utf-8', 'no-cache'],
  ['tavrel://app/?db=1#x', 200, /start\(\)/, 'text/html; charset=utf-8', 'no-cache'],
  ['tavrel://app/assets/كتاب.js?v=1', 200, 'read()', scripts, 'public, max-age=31536000, immutable'],
  ['tavrel://app/assets/empty.css', 200, '', 'text/css; charset=utf-8'],
  ['tavrel://app/data/list.bin', 200, /^x{700000}$/, 'application/octet-stream'],
  ['tavrel://app/__empty', 200, /<title>-</, 'text/html; charset=utf-8', 'no-store'],
  ['tavrel://other/start.html', 404, ''],
  ['tavrel://app/none.html', 404, 'Not found'],
  ['tavrel://app/none.js', 404, 'Not found'],
  ['tavrel://app/assets', 404, 'Not found'],
  ['tavrel://app/start.html%00.js', 404, 'Not found'],
  ['tavrel://app/%2', 400, ''],
  ['tavrel://app/%ff', 400, ''],
  ['tavrel://app/..%2fapp-private/key.txt', 403, ''],
  ['tavrel://app/assets/%2e%2e%5c..%5capp-private%5ckey.txt', 403, ''],
  ['tavrel://app/../app-private/key.txt', 404, 'Not found'],
]

for (const [address, status, body, type, cache] of cases) {
  test(`${address} answers ${status}`, async () => {
    const answer = await serve(address)
    const text = await answer.text()
    assert.equal(answer.status, status)
    if (typeof body === 'string') assert.equal(text, body)
    else assert.match(text, body)
    if (type) assert.equal(answer.headers.get('Content-Type'), type)
    if (cache) assert.equal(answer.headers.get('Cache-Control'), cache)
  })
}

test('a live run gives the pages its own configuration', async () => {
  const configuration = { url: 'https://live.example', key: 'public' }
  const answer = await serve('tavrel://app/assets/cloud/config.js', { configuration })
  const page: { TAVCFG?: unknown } = {}
  // The module runs with a plain object as its `globalThis`, so its assignment lands on `page` and
  // not in the globals of the test process.
  new Function('globalThis', await answer.text())(page)
  assert.deepEqual(page.TAVCFG, configuration)
  assert.equal(answer.headers.get('Cache-Control'), 'no-cache')
})

test('a release answers for its own files, and never with a changed one', async () => {
  const text = '<script>released()</script>'
  const sha256 = createHash('sha256').update(text).digest('hex')
  const object = write(`objects/${sha256}`, text)
  const missing: string[] = []
  // `resolve` has three kinds of answer: an object for the start page, nothing for the list, which
  // is then still served, and 'missing' for the rest, which ends in a 404.
  const releases = {
    resolve: (path) =>
      path === '/start.html'
        ? { path: object, sha256, size: text.length }
        : path === '/data/list.bin'
          ? undefined
          : 'missing',
    verifyServed: (_path, file, bytes) => createHash('sha256').update(bytes).digest('hex') === file.sha256,
    pageMissing: (path) => missing.push(path),
  } as Partial<Releases> as Releases

  const page = await serve('tavrel://app/', { releases })
  assert.equal(await page.text(), text)
  // The object's file is named by its hash, without an extension, so the type has to come from the
  // path that was asked for.
  assert.equal(page.headers.get('Content-Type'), 'text/html; charset=utf-8')
  assert.equal((await serve('tavrel://app/data/list.bin', { releases })).status, 200)
  assert.equal((await serve('tavrel://app/assets/empty.css', { releases })).status, 404)
  assert.equal((await serve('tavrel://app/lab.html', { releases })).status, 404)
  // The stylesheet was missing too, but only a page is reported.
  assert.deepEqual(missing, ['/lab.html'])

  // Both words have eight letters, so the size stays the same and only the hash of the bytes gives
  // the change away.
  write(`objects/${sha256}`, text.replace('released', 'replaced'))
  const changed = await serve('tavrel://app/', { releases })
  assert.deepEqual([changed.status, await changed.text()], [503, ''])
})

test('a browser runs only the inline scripts that the document came with', async () => {
  // The second script tries the matching: upper case, `data-src` that is no `src`, a `>` within
  // quotes, and CRLF line ends that the browser hashes as line feeds. The tag in the comment is
  // never closed and would swallow that script if it were matched. The click handler must stay
  // silent, so 'attribute' is in neither list below.
  const marks = `<script>var ran = ['first']</script>
    <!-- a <script> in a comment -->
    <SCRIPT data-src="x" title='a > b'>\r\nran.push('second')\r\n</SCRIPT >
    <script src="/assets/third.js"></script>
    <p onclick="ran.push('attribute')">press</p>`
  write('app/assets/third.js', "ran.push('third')")
  const file = write('app/marks.html', marks)
  const browser = await chromium.launch({ executablePath: requireChromium() })
  try {
    const page = await browser.newPage()
    // Every request of the browser is answered here and none reaches the network. The page is
    // opened over http, so the server is told to answer for that host.
    await page.route('**/*', async (route) => {
      const answer = await serve(route.request().url(), { host: 'app.test' })
      await route.fulfill({
        status: answer.status,
        headers: Object.fromEntries(answer.headers),
        body: Buffer.from(await answer.arrayBuffer()),
      })
    })
    const ran = async () => {
      await page.goto('http://app.test/marks.html')
      await page.click('p')
      return page.evaluate('ran')
    }
    // The time is set by hand so that the rewritten file can be given exactly the same one.
    utimesSync(file, 1, 1)
    assert.deepEqual(await ran(), ['first', 'second', 'third'])

    // The same size and time: to the server still the file whose scripts it knows.
    write('app/marks.html', marks.replace('second', 'Second'))
    utimesSync(file, 1, 1)
    // The policy still names the hash from the first visit. The changed script doesn't match it,
    // so the browser leaves it out, while the other two run as before.
    assert.deepEqual(await ran(), ['first', 'third'])
  } finally {
    await browser.close()
  }
})

function serve(address: string, options: Partial<PageServerOptions> = {}) {
  // `options` is spread last, so a test can replace any of these defaults.
  const clinical = createClinical({ installed: true })
  return createPageServer({ root, immutable: true, connect: ["'self'"], clinical, ...options })(new Request(address))
}

/**
 * The calls at the top run while the module loads: a function declaration is ready by then, but
 * `folder` must be set before the first of them.
 */
function write(name: string, text: string) {
  const file = join(folder, name)
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, text)
  return file
}
