/*
 * Prints six jobs through the runtime and checks what reaches the commands of the printing
 * service. Shell scripts of the same names are put first on the program's PATH; the one for `lp`
 * appends its arguments and the page size of the PDF to a file. The test reads that file once the
 * program has reported how the jobs ended.
 */
import assert from 'node:assert/strict'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { after, test } from 'node:test'
import type { WebContentsPrintOptions } from 'electron'
import { startProgram } from './fixtures/start.ts'

const folder = mkdtempSync(join(tmpdir(), 'printing-'))
after(() => rmSync(folder, { recursive: true }))

/** The printing service's commands, which keep what they are told. */
const COMMANDS = {
  lpstat: `case "$*" in
    -e) printf 'Till\\nOffice\\n' ;;
    '-l -p') printf 'printer Till is idle.  enabled since today\\n\\tDescription: الوصولات\\nprinter Office is idle.\\n' ;;
  esac`,
  lpoptions: `echo 'PageSize/Media Size: A4 *A5 Letter'`,
  lp: `case "$*" in *Gone*) exit 1 ;; esac
    for file; do :; done
    echo "$* $(grep -a -o 'MediaBox *\\[[^]]*' "$file" | head -n 1)" >> ${join(folder, 'jobs')}`,
}

test('prints through the system', { skip: process.platform === 'win32', timeout: 60_000 }, async () => {
  for (const [name, script] of Object.entries(COMMANDS)) {
    writeFileSync(join(folder, name), `#!/bin/sh\n${script}\n`, { mode: 0o755 })
  }
  const file = join(folder, 'page.pdf')
  const dialogs = join(folder, 'dialogs')
  // Two answers for the three jobs that aren't silent: a printer with two copies, then a file. The
  // third job finds none left and is expected to end as canceled.
  writeFileSync(dialogs, JSON.stringify([{ deviceName: 'Office', copies: 2 }, { file }]))
  await using program = await startProgram([], {
    PATH: [folder, process.env.PATH].join(delimiter),
    DORVANI_DIALOGS: dialogs,
  })
  await program.ready
  const jobs: WebContentsPrintOptions[] = [
    { silent: true, deviceName: 'Till', pageSize: { width: 72_000, height: 60_000 }, copies: 3 },
    { silent: true, deviceName: 'Till', usePrinterDefaultPageSize: true, landscape: true },
    { silent: true, deviceName: 'Gone' },
    { pageSize: 'A4' },
    { pageSize: 'A4' },
    { pageSize: 'A4' },
  ]
  const result = await program.run(async (_electron, tools, jobs) => {
    const { webContents } = await tools.open()
    const outcomes: string[] = []
    for (const job of jobs) {
      // Each job waits for the one before it, so the answers and the lines in `jobs` keep their
      // order.
      outcomes.push(await new Promise((answer) => webContents.print(job, (ok, reason) => answer(ok ? 'ok' : reason))))
    }
    const printers = await webContents.getPrintersAsync()
    return { outcomes, printers: printers.map(({ name, displayName }) => [name, displayName]) }
  }, jobs)

  assert.deepEqual(result, {
    outcomes: ['ok', 'ok', 'Print job failed', 'ok', 'ok', 'Print job canceled'],
    printers: [
      ['Till', 'الوصولات'],
      ['Office', 'Office'],
    ],
  })
  const printed = readFileSync(join(folder, 'jobs'), 'utf8').trim().split('\n')
  // Sizes are in points, 72 to the inch: 72 mm give 204, and A4 gives 8.27 × 72 = 595. A5 on its
  // side has its 595 first. The refused, saved and canceled jobs leave no line.
  const expected = [
    /-d Till -t \S+ -n 3 -o media=Custom.72x60mm .*MediaBox \[0 0 204\S* 171/,
    /-d Till -t \S+ -n 1 -o media=A5 .*MediaBox \[0 0 59\S* 42/,
    /-d Office -t \S+ -n 2 -o media=A4 .*MediaBox \[0 0 59\S* 84/,
  ]
  assert.equal(printed.length, expected.length)
  for (const [at, job] of expected.entries()) assert.match(printed[at] ?? '', job)
  assert.equal(readFileSync(file, 'latin1').slice(0, 5), '%PDF-')
})
