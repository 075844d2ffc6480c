/*
 * Makes real PDFs in a running Electron program and looks at the answers, at the requests that get
 * out and at the files that stay. The program and one temporary folder are shared by the whole
 * suite, while each call of make creates a new maker. The first test expects an almost empty
 * folder, so it has to run before the last one, which leaves files there.
 */
import assert from 'node:assert/strict'
import { once } from 'node:events'
import { existsSync, mkdtempSync, readdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, before, suite, test } from 'node:test'
import { startProgram } from '../../runtime/fixtures/start.ts'
import type { PdfAnswer } from './pdf.ts'

/**
 * pdf.ts needs Electron, so the test takes only its types and has the program import it by this
 * address.
 */
const module = import.meta.resolve('./pdf.ts')

suite('a PDF', () => {
  const folder = mkdtempSync(join(tmpdir(), 'dorvani-pdf-'))
  let program: Awaited<ReturnType<typeof startProgram>>
  before(async () => {
    program = await startProgram()
    await program.ready
  })
  after(async () => {
    await program[Symbol.asyncDispose]()
    rmSync(folder, { recursive: true })
  })

  /** Asks for all of them at once. */
  const make = (documents: string[], limit = 20_000): Promise<PdfAnswer[]> =>
    program.run(
      async (electron, _tools, module, folder, documents, limit) => {
        const { createPdfMaker } = (await import(module)) as typeof import('./pdf.ts')
        const makePdf = createPdfMaker({ folder, note: () => {}, limit })
        // All calls start in the same turn. The first with a valid size marks the maker busy
        // before it awaits anything, so the others are turned away.
        const answers = await Promise.all(documents.map(makePdf))
        // print destroys its window before makePdf answers, so none may be open by now.
        if (electron.BrowserWindow.getAllWindows().length) throw new Error('a window is left')
        return answers
      },
      module,
      folder,
      documents,
      limit,
    )

  test('shows what the document carries, and asks nobody for anything', async (t) => {
    const asked: string[] = []
    const server = createServer(({ url = '' }, answer) => {
      asked.push(url)
      answer.end()
    }).listen(0, '127.0.0.1')
    // Port 0 lets the system choose, and the number is known only from here on.
    await once(server, 'listening')
    t.after(() => server.close())
    const outside = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
    // Lies in the same folder as the document, so only its name shows that it is not the
    // document's own file.
    const neighbour = join(folder, 'neighbour.html')
    writeFileSync(neighbour, '<p style="page-break-after: always">1</p><p style="page-break-after: always">2</p>3')

    // A data: frame is let in, but what it asks for in turn must be stopped too.
    const inner = `<img src="${outside}/inner"><script>fetch('${outside}/inner-script')</script>`
    const [answer] = await make([
      `<!doctype html><title>تقرير</title>
      <link rel="stylesheet" href="${outside}/sheet">
      <style>@font-face { font-family: far; src: url(${outside}/font) } p { font-family: far }</style>
      <meta http-equiv="refresh" content="0; url=${outside}/refresh">
      <img src="${outside}/picture"><iframe src="${outside}/frame"></iframe>
      <iframe src="data:text/html,${encodeURIComponent(inner)}"></iframe><iframe src="file://${neighbour}"></iframe>
      <script>document.write('<p style="page-break-before: always">script</p>'); fetch('${outside}/script')</script>
      <p style="page-break-before: always">نتيجة الفحص</p>`,
    ])
    assert.deepEqual(asked, [])
    assert.ok(answer?.ok)
    const pdf = Buffer.from(answer.base64, 'base64').toString('latin1')
    assert.match(pdf, /^%PDF-/)
    // A4 is 210 by 297 mm, or about 595.28 by 841.89 points; the pattern leaves room for rounding.
    assert.match(pdf, /\/MediaBox \[0 0 59[45](\.\d+)? 84[12](\.\d+)?\]/, 'A4')
    // The \b keeps "/Type /Pages", the page tree, out of the count. The last paragraph opens the
    // second page; a script that ran would add a third.
    assert.equal(pdf.match(/\/Type \/Page\b/g)?.length, 2, 'no page of a script')
    assert.deepEqual(readdirSync(folder), ['neighbour.html'])
  })

  test('is refused when it is empty, too long, too large or late, and while another is made', async () => {
    const noise = Array.from({ length: 60 }, (_, page) => `<p>${page}</p>`).join('')
    const busy = { ok: false, error: 'busy' }
    // Size is checked before busy, so the second document is not called busy. The limit is
    // 4,000,000 characters, one fewer than here.
    assert.deepEqual(await make(['', 'x'.repeat(4_000_001)]), [
      { ok: false, error: 'size' },
      { ok: false, error: 'size' },
    ])
    const [first, ...others] = await make([noise, noise, noise])
    assert.equal(first?.ok, true)
    assert.deepEqual(others, [busy, busy])
    // One millisecond passes before the printing is done, so the time limit wins the race; the
    // next line shows that the program can still print afterwards.
    assert.deepEqual(await make([noise], 1), [{ ok: false, error: 'pdf' }])
    assert.equal((await make([noise]))[0]?.ok, true)
  })

  test('leaves no document behind, also when an earlier run could not remove its own', async () => {
    // Ages in minutes, around the limit of ten. Only the first has both the full name pattern and
    // the age: the second is too young, the third ends in ".txt" and the last lacks the prefix.
    const documents = {
      'tavrel-pdf-12-0123456789abcdef.html': 11,
      'tavrel-pdf-13-0123456789abcdef.html': 9,
      'tavrel-pdf-14-0123456789abcdef.html.txt': 11,
      'mine.html': 11,
    }
    for (const [name, minutes] of Object.entries(documents)) {
      writeFileSync(join(folder, name), '')
      // utimes counts in seconds, Date.now in milliseconds.
      const time = Date.now() / 1000 - minutes * 60
      utimesSync(join(folder, name), time, time)
    }
    await program.run(
      async (_electron, _tools, module, folder) => {
        const { removeLeftDocuments } = (await import(module)) as typeof import('./pdf.ts')
        await removeLeftDocuments(folder)
      },
      module,
      folder,
    )
    assert.deepEqual(
      Object.keys(documents).map((name) => existsSync(join(folder, name))),
      [false, true, true, true],
    )
  })
})
