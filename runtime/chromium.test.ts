/*
 * Checks the search for a browser and its installation against small shell scripts in a temporary
 * folder, so no real browser or package manager is touched. The environment is passed in as an
 * argument, which keeps the machine's own settings out of the cases.
 */
import assert from 'node:assert/strict'
import { chmodSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, dirname, join } from 'node:path'
import { afterEach, beforeEach, test } from 'node:test'
import { findChromium, installChromium } from './chromium.ts'

let folder: string
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'chromium-'))
})
afterEach(() => rmSync(folder, { recursive: true }))

const program = (name: string, script = '') => {
  const path = join(folder, name)
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, `#!/bin/sh\n${script}\n`)
  chmodSync(path, 0o755)
  return path
}

test('finds the browser by the setting, then on the PATH, then in its usual place', () => {
  const files = ['a/google-chrome', 'b/chromium', 'own/browser', 'edge/Microsoft/Edge/Application/msedge.exe']
  for (const file of files) program(file)
  // A folder passes the check for execute permission, and the file below lacks that permission:
  // neither may count as a program.
  mkdirSync(join(folder, 'c', 'chromium'), { recursive: true })
  writeFileSync(join(folder, 'not-a-program'), '')
  const at = (...names: string[]) => names.map((name) => join(folder, name)).join(delimiter)

  // In the first case b/chromium wins although folder a comes first on the PATH, because the order
  // of names outranks that of folders.
  const cases: [found: string | undefined, env: Record<string, string>, platform?: NodeJS.Platform][] = [
    ['b/chromium', { PATH: at('a', 'b') }],
    ['a/google-chrome', { PATH: at('a', 'c') }],
    ['own/browser', { PATH: at('a', 'b'), DORVANI_BROWSER: at('own/browser') }],
    ['own/browser', { PATH: at('a', 'own'), DORVANI_BROWSER: 'browser' }],
    [undefined, { PATH: '' }],
    ['edge/Microsoft/Edge/Application/msedge.exe', { Path: '', 'ProgramFiles(x86)': at('edge') }, 'win32'],
  ]
  for (const [found, env, platform = 'linux'] of cases) {
    assert.equal(findChromium(env, platform), found && join(folder, found), JSON.stringify(env))
  }
  assert.throws(() => findChromium({ PATH: at('b'), DORVANI_BROWSER: at('not-a-program') }), /no such program/)
})

test('installs the package, with newer lists when the first try fails', { skip: process.platform !== 'linux' }, () => {
  // Knows the package only after an update, and then puts the browser on the PATH.
  program(
    'bin/apt-get',
    `[ "$1" = update ] && exec touch ${folder}/updated
     [ -e ${folder}/updated ] || exit 100
     cp ${folder}/bin/apt-get ${folder}/bin/chromium`,
  )
  // Drops the `-n` and runs the rest as the same user.
  program('bin/sudo', 'shift; exec "$@"')
  const env = { PATH: [join(folder, 'bin'), process.env.PATH].join(delimiter), DORVANI_BROWSER: '' }
  const bare = { PATH: join(folder, 'empty') }
  // The first install exits with 100, `update` leaves its mark, and the second install puts a copy
  // named chromium on the PATH, where the search finds it.
  assert.equal(installChromium(env, false), join(folder, 'bin', 'chromium'))
  assert.throws(() => installChromium(bare), /Install Chromium, Google Chrome or Microsoft Edge/)
})
