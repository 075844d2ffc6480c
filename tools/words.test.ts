/*
 * Runs programWords on a temporary folder and compares its whole list, so a word too many fails as
 * well as a missing one.
 */
import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { programWords } from './words.ts'

test('the words are those of text constants, and of nothing else', (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'dorvani-words-'))
  t.after(() => rmSync(folder, { recursive: true }))
  mkdirSync(join(folder, 'engines'))
  writeFileSync(join(folder, 'engines/clinical.js'), '"paracetamol"')
  writeFileSync(
    join(folder, 'main.js'),
    `// comment
    import { app } from 'electron'
    const name = { key: '--no-reload _under_score', 'quoted key2x': /pattern/ }
    log(\`\${name} was \\u0646\\u0041gain a \${"inner"} moved\`)
    const secret = 'abcdefghijklmnopqrstuvwxyz'`,
  )
  assert.deepEqual(
    programWords(folder),
    ['electron', 'no-reload', 'under_score', 'quoted', 'key', 'was', 'Again', 'inner', 'moved'].sort(),
  )
})
