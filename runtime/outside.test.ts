/*
 * Checks what reaches the desktop's opener, first with a fake program and then with the file that
 * takes the requests instead. The order matters: the variable set in the second test stays set,
 * and would keep the first from starting any program.
 */
import assert from 'node:assert/strict'
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { after, test } from 'node:test'
import { shell } from './outside.ts'

const folder = mkdtempSync(join(tmpdir(), 'outside-'))
const log = join(folder, 'log')
after(() => rmSync(folder, { recursive: true }))

test('hands an address to the desktop as it is', { skip: process.platform !== 'linux' }, async () => {
  const opener = join(folder, 'xdg-open')
  // Logs the number of arguments and the first one, so an address that a command line had split or
  // expanded would show. Targets ending in "none" exit with 4, which must become a rejection.
  writeFileSync(opener, `#!/bin/sh\nprintf '%s\\n' "$#" "$1" > ${log}\ncase "$1" in *none) exit 4;; esac\n`)
  chmodSync(opener, 0o755)
  process.env.PATH = [folder, process.env.PATH].join(delimiter)

  await shell.openExternal('https://dorvani.example/?a=1&b=$(id);c')
  assert.equal(readFileSync(log, 'utf8'), '1\nhttps://dorvani.example/?a=1&b=$(id);c\n')
  await assert.rejects(shell.openExternal('unknown:none'), /could not open unknown:none/)
  assert.match(await shell.openPath(join(folder, 'missing')), /no file/)
})

test('writes the requests into a file instead', async () => {
  process.env.DORVANI_OUTSIDE = join(folder, 'requests')
  await shell.openExternal('https://dorvani.example')
  // Recording is synchronous, so the line can be read at once though nothing is awaited.
  shell.showItemInFolder(log)
  const lines = readFileSync(process.env.DORVANI_OUTSIDE, 'utf8').trim().split('\n')
  assert.deepEqual(
    lines.map((line) => JSON.parse(line)),
    [
      { call: 'openExternal', target: 'https://dorvani.example/' },
      { call: 'showItemInFolder', target: log },
    ],
  )
})
