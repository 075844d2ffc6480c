/*
 * Tests the dialogs in two ways: in this process, with answers from a prepared file, and in a
 * spawned app under a virtual screen, where a browser client clicks in the real windows. Both
 * tests share one temporary folder for the answers, the app's script and its user data.
 */
import assert from 'node:assert/strict'
import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { existsSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, test } from 'node:test'
import { setTimeout } from 'node:timers/promises'
import { chromium } from 'playwright-core'
import { dialog } from './dialog.ts'

const folder = mkdtempSync(join(tmpdir(), 'dialog-'))
after(() => rmSync(folder, { recursive: true, maxRetries: 5 }))

test('takes its answers from a file, and cancels when none is left', async () => {
  const file = join(folder, 'answers.json')
  // The variable is read at each dialog, not on import, so it may be set this late.
  process.env.DORVANI_DIALOGS = file
  writeFileSync(file, JSON.stringify([{ response: 0 }, { filePaths: ['/a.csv'] }]))
  // An error box takes no answer out of the file, so the first one is still there for the message
  // box.
  dialog.showErrorBox('Dorvani', 'The disk is full.')
  const box = { message: 'Discard?', buttons: ['Yes', 'Cancel'] }
  assert.equal((await dialog.showMessageBox(box)).response, 0)
  assert.deepEqual(await dialog.showOpenDialog({}), { canceled: false, filePaths: ['/a.csv'] })
  // The list is empty by now. The response 1 is the index of 'Cancel', found by its label.
  assert.equal((await dialog.showMessageBox(box)).response, 1)
  assert.deepEqual(await dialog.showSaveDialog({ title: 'Save' }), { canceled: true, filePath: '' })
  // The app of the next test inherits this environment. With the variable still set, its dialogs
  // would open no windows.
  delete process.env.DORVANI_DIALOGS

  const log = readFileSync(`${file}.log`, 'utf8').trim().split('\n')
  // The error box wrote log[0]. The unchecked checkbox comes from the cancelled answer, over which
  // the prepared one is laid.
  assert.deepEqual(JSON.parse(log[1] ?? ''), {
    call: 'showMessageBox',
    ...box,
    answer: { response: 0, checkboxChecked: false },
  })
  assert.equal(log.length, 5)
})

const APP = `
  import { app, BrowserWindow, dialog } from 'electron'
  app.setPath('userData', ${JSON.stringify(folder)})
  app.on('window-all-closed', () => {
    console.log('all closed')
    app.quit()
  })
  app.whenReady().then(async () => {
    const before = await dialog.showMessageBox({ message: 'First?', buttons: ['Yes', 'No'] })
    const main = new BrowserWindow()
    await main.loadURL('data:text/html,<title>Main</title><button onclick="this.textContent+=1">Count</button>')
    const answer = dialog.showMessageBox(main, { message: 'Over?', buttons: ['Yes', 'No'] })
    console.log(before.response, (await answer).response, BrowserWindow.getAllWindows().length)
  })`

/**
 * Where the program is missing, spawnSync doesn't throw but gives a null status, so the test is
 * skipped.
 */
const hasScreen = spawnSync('xvfb-run', ['--help']).status === 0

test('is a window over its parent, which waits', {
  skip: !hasScreen && 'needs xvfb-run',
  timeout: 60_000,
}, async (t) => {
  const main = join(folder, 'main.ts')
  writeFileSync(main, APP)
  // Being detached makes the child the leader of a process group, which the kill by negative pid
  // needs.
  const run = spawn('xvfb-run', ['-a', process.execPath, join(import.meta.dirname, 'run.ts'), main], {
    env: { ...process.env, DORVANI_DEBUG: '1', DORVANI_HEADLESS: '', DISPLAY: '' },
    stdio: ['ignore', 'pipe', 'inherit'],
    detached: true,
  })
  // With all that it has started, should the test fail on its way.
  t.after(() => run.exitCode === null && process.kill(-(run.pid ?? 0)))
  let said = ''
  run.stdout.on('data', (text) => (said += text))
  const portFile = join(folder, 'browser', 'DevToolsActivePort')
  // The browser makes the file before it writes the port.
  while (!existsSync(portFile) || !readFileSync(portFile, 'utf8').includes('\n')) await setTimeout(20)
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${readFileSync(portFile, 'utf8').split('\n')[0]}`)
  // Windows appear in their own time, so this looks again every 20 ms. It has no limit but the
  // test's timeout.
  const find = async (text: string) => {
    for (;;) {
      for (const page of browser.contexts()[0]?.pages() ?? []) if (await page.getByText(text).count()) return page
      await setTimeout(20)
    }
  }

  await (await find('First?')).getByText('No').click()
  const over = await find('Over?')
  const count = (await find('Count')).getByRole('button')
  await count.click()
  await over.getByText('Yes').click()
  while (!said.includes('1 0 1')) await setTimeout(20)
  await count.click()
  // The button adds a 1 for each click it gets. 'Count11' would mean that the click under the open
  // dialog had counted too.
  assert.equal(await count.textContent(), 'Count1')
  await count.page().close()
  await once(run, 'exit')
  // No is index 1, Yes is index 0, and one window is left. That 'all closed' comes once and last
  // shows that the end of the first dialog, with no other window there, didn't count as the last
  // window closing.
  assert.equal(said, '1 0 1\nall closed\n')
})
