/*
 * Checks how a page's print request, the remembered printer and the state of the system combine
 * into print jobs and answers. The first test calls `printSettings` directly; the others go
 * through `start`, which gives `answerPrinting` a bridge that keeps its handlers in a map, so that
 * `ask` runs them by channel as a page's call would. The tests steer a shared `system` object,
 * changing its printers and print outcomes between calls, then read back the jobs, the loaded page
 * and the open windows. Only the profile folder with its printers.json is real.
 */
import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import type { BrowserWindow, WebContents, WebContentsPrintOptions } from 'electron'
import type { Call } from '../bridge/call.ts'
import { contract } from '../bridge/contract.ts'
import type { ShellBridge } from '../bridge/shell.ts'
import { answerPrinting } from './printing.ts'
import { printSettings } from './settings.ts'

const { printers } = contract

test('a page and the remembered printer together decide how it prints', () => {
  // Three copies differ from the default of one, so the cases show when the remembered count is
  // used and when the page's own count wins.
  const till = { name: 'Till', silent: true, copies: 3 }
  const ownPaper = { usePrinterDefaultPageSize: true }
  // Sizes in whole millimetres become microns: 80 × 1000 = 80_000. A side of 5 is below the least
  // of 10 and 80.5 isn't whole, so both fall back on the printer's own paper. Four copies are
  // above the limit of 3 and count as not asked.
  const cases: [options: unknown, settings: WebContentsPrintOptions, choice?: typeof till][] = [
    [{ paper: 'A5' }, { pageSize: 'A5' }],
    [{ paper: [80, 297] }, { pageSize: { width: 80_000, height: 297_000 } }],
    [{ paper: [5, 100] }, ownPaper],
    [{ paper: [80.5, 100] }, ownPaper],
    [{ paper: 'Letter', landscape: 'yes' }, ownPaper],
    [null, ownPaper],
    [
      { landscape: true, copies: 2 },
      { ...ownPaper, landscape: true, copies: 2 },
    ],
    [{ copies: 4 }, ownPaper],
    [{}, { ...ownPaper, deviceName: 'Till', silent: true, copies: 3 }, till],
    [{ copies: 2 }, { ...ownPaper, deviceName: 'Till', silent: true, copies: 2 }, till],
    [{ copies: 1 }, { ...ownPaper, deviceName: 'Till', silent: true }, till],
  ]
  // The strict comparison also sees extra keys, so a `copies: 1` or an undefined `deviceName` in
  // the result would fail a case.
  const always = { silent: false, landscape: false, margins: { marginType: 'none' }, printBackground: true }
  for (const [options, settings, choice] of cases) {
    assert.deepEqual(printSettings(options, choice), { ...always, ...settings }, JSON.stringify(options))
  }
})

test('one printer is remembered for each kind of paper', async (t) => {
  const { ask, file, notes } = start(t)
  const till = { name: 'Till', silent: true, copies: 2 }
  assert.deepEqual(await ask(printers.set, 'receipt', till), { ok: true })
  assert.deepEqual(await ask(printers.set, 'a4', { name: 'Office', silent: 'yes', copies: 5 }), { ok: true })
  // Each pair breaks one rule: an unknown kind, a name one character over the limit of 260, no
  // name, and undefined, which unlike null doesn't forget a printer.
  for (const [kind, choice] of [
    ['a3', till],
    ['a5', { name: 'x'.repeat(261) }],
    ['a5', { silent: true }],
    ['a5', undefined],
  ]) {
    assert.deepEqual(await ask(printers.set, kind, choice), { ok: false })
  }
  // What was sent as silent 'yes' and 5 copies has been put right to false and 1.
  const office = { name: 'Office', silent: false, copies: 1 }
  assert.deepEqual(await ask(printers.get), { ok: true, kinds: { receipt: till, a4: office } })
  // Forgetting takes the key out of the file instead of storing null there.
  await ask(printers.set, 'receipt', null)
  assert.deepEqual(JSON.parse(readFileSync(file, 'utf8')), { a4: office })

  // Half-written JSON has to read as no printers at all, and the next choice must still be saved
  // over it.
  writeFileSync(file, '{"a4": {"na')
  assert.deepEqual(await ask(printers.get), { ok: true, kinds: {} })
  await ask(printers.set, 'receipt', till)
  // A folder under this name makes the next save fail, while the choice saved before it must stay
  // readable.
  mkdirSync(`${file}.tmp`)
  assert.deepEqual(await ask(printers.set, 'a4', office), { ok: false })
  assert.deepEqual(await ask(printers.get), { ok: true, kinds: { receipt: till } })
  assert.match(notes.join(), /^printers: not saved: /)
})

test('a print is not lost with its printer', async (t) => {
  const { ask, system, notes } = start(t)
  await ask(printers.set, 'receipt', { name: 'Till', silent: true })
  await ask(printers.set, 'a4', { name: 'Office', silent: false })
  const cancelled = { ok: false, cancelled: true, reason: 'Print job canceled' }
  const failed = { ok: false, cancelled: false, reason: 'Print job failed' }
  const printed = { ok: true, cancelled: false }
  // `there` lists the printers the system has, `outcomes` holds one result per print ('' is
  // success), and `asked` the device of each job, 'dialog' when none was named. In 'silent, fails'
  // the job for Till uses up the failure and the second job, without a device, uses up the ''.
  const cases: [what: string, kind: string, there: string[], outcomes: string[], answer: object, asked: string[]][] = [
    ['no printer remembered', 'a5', ['Till'], [''], printed, ['dialog']],
    ['all well', 'receipt', ['Till'], [''], { ...printed, printer: 'Till' }, ['Till']],
    ['silent, fails', 'receipt', ['Till'], [failed.reason, ''], { ...printed, fallback: true }, ['Till', 'dialog']],
    ['silent, cancelled', 'receipt', ['Till'], [cancelled.reason], { ...cancelled, printer: 'Till' }, ['Till']],
    ['switched off', 'receipt', [], [cancelled.reason], { ...cancelled, fallback: true }, ['dialog']],
    ['with the dialog, fails', 'a4', ['Office'], [failed.reason], { ...failed, printer: 'Office' }, ['Office']],
    ['cannot start', 'a5', [], ['throw'], { ...failed, reason: 'destroyed' }, ['dialog']],
  ]
  for (const [what, kind, there, outcomes, answer, asked] of cases) {
    // A fresh job list for each case keeps earlier prints out of the comparison.
    Object.assign(system, { there, outcomes, jobs: [] })
    assert.deepEqual(await ask(contract.print, { kind }), answer, what)
    assert.deepEqual(
      system.jobs.map(({ deviceName = 'dialog' }) => deviceName),
      asked,
      what,
    )
  }
  // A cancelled print and a failure after the dialog leave no note, since neither is followed by a
  // second try.
  assert.deepEqual(notes, [
    'printers: silent print (receipt) failed: Print job failed',
    'printers: the remembered printer for receipt is not there',
  ])
})

test('the test page prints one copy silently, and says why it could not', async (t) => {
  const { ask, system, notes, late } = start(t)
  assert.deepEqual(await ask(printers.test, 'other'), { ok: false, error: 'none' })
  await ask(printers.set, 'other', { name: 'Till', silent: false, copies: 3 })

  // Both calls start before either is awaited. The first sets its busy flag before it first waits,
  // so the second is turned away.
  const both = [ask(printers.test, 'other'), ask(printers.test, 'other')]
  assert.deepEqual(await Promise.all(both), [
    { ok: true, printer: 'Till' },
    { ok: false, error: 'busy' },
  ])
  // The test page overrules the remembered silent: false and 3 copies. A single copy is left out
  // of the settings, hence undefined.
  const [{ pageSize, silent, copies } = {}] = system.jobs
  assert.deepEqual([pageSize, silent, copies], ['A5', true, undefined])
  // The page is loaded as a percent-encoded data URL, so its text can be searched only after
  // decoding.
  const page = decodeURIComponent(system.loaded)
  for (const text of ['دورفاني: صفحة تجربة', 'other', '2027-01-02 03:04']) assert.ok(page.includes(text), text)

  system.outcomes = ['Print job failed']
  assert.deepEqual(await ask(printers.test, 'other'), { ok: false, error: 'print', reason: 'Print job failed' })
  system.there = []
  assert.deepEqual(await ask(printers.test, 'other'), { ok: false, error: 'gone' })

  system.there = ['Till']
  // With 'never' the print callback isn't called, so only the time limit can end this test print.
  // Once `late` is resolved it stays so, which is why this step comes last.
  system.outcomes = ['never']
  const stuck = ask(printers.test, 'other')
  late.resolve()
  assert.deepEqual(await stuck, { ok: false, error: 'print' })
  // The answers 'none', 'busy' and 'gone' add no line here.
  assert.deepEqual(notes, ['printers: test: Print job failed', 'printers: test: it took too long'])
  // Zero means that each window opened was also destroyed, even after the failure and the timeout.
  assert.equal(system.windows, 0)
})

/** The printing services over a system that records what it is asked, and answers as told. */
function start(t: TestContext) {
  const profile = mkdtempSync(join(tmpdir(), 'printing-'))
  t.after(() => rmSync(profile, { recursive: true }))
  const system = {
    there: ['Till'],
    /** For each print in turn: why it fails, or nothing when it succeeds. */
    outcomes: [] as string[],
    jobs: [] as WebContentsPrintOptions[],
    loaded: '',
    windows: 0,
  }
  const page = {
    getPrintersAsync: async () => system.there.map((name) => ({ name, displayName: '' })),
    print(settings: WebContentsPrintOptions, done: (ok: boolean, reason: string) => void) {
      system.jobs.push(settings)
      // An empty queue counts as success, so a test lists outcomes only where it needs a failure.
      const reason = system.outcomes.shift() ?? ''
      if (reason === 'throw') throw new Error('destroyed')
      if (reason !== 'never') done(!reason, reason)
    },
  } as unknown as WebContents
  const open = () => {
    system.windows++
    const loadURL = async (url: string) => {
      system.loaded = url
    }
    // The hidden window shares the asking page's fake contents, so its jobs land in the same list.
    return { webContents: page, loadURL, destroy: () => void system.windows-- } as unknown as BrowserWindow
  }

  // biome-ignore lint/suspicious/noExplicitAny: holds answers of every signature
  const answers = new Map<string, (...args: any[]) => unknown>()
  const bridge: Pick<ShellBridge, 'answer'> = { answer: (call, answer) => void answers.set(call.channel, answer) }
  const notes: string[] = []
  const late = Promise.withResolvers<void>()
  answerPrinting(bridge, {
    profile,
    open,
    language: () => 'ar',
    note: (line) => notes.push(line),
    now: () => new Date('2027-01-02T03:04:05Z'),
    // The requested time is ignored: the limit passes when the test resolves `late`.
    sleep: () => late.promise,
  })
  // Handlers get the asking page as their first argument, before those of the call.
  const ask = async (call: Call, ...args: unknown[]) => answers.get(call.channel)?.(page, ...args)
  return { ask, system, notes, late, file: join(profile, 'printers.json') }
}
