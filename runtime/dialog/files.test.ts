/*
 * Runs `chooseFiles` against a real temporary folder, with scripted steps in place of the page.
 * `lead` hands over one step for each view and keeps the views, so a test can check both the
 * chosen paths and what a person would have seen on the way. The tests share the folder and only
 * read from it.
 */
import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { after, test } from 'node:test'
import { chooseFiles, type FileRequest } from './files.ts'
import type { FileStep, FileView } from './files-page.ts'

const folder = mkdtempSync(join(tmpdir(), 'files-'))
after(() => rmSync(folder, { recursive: true }))
mkdirSync(join(folder, 'inner'))
// These names test number-aware order (9 before 10), an ending in capitals, a hidden file and a
// file one level down.
for (const name of ['b10.csv', 'b9.CSV', 'note.txt', '.hidden.csv', 'inner/deep.csv'])
  writeFileSync(join(folder, name), '')

/** Takes the steps one after the other, and answers with what was chosen and what was seen before each step. */
async function lead(request: Partial<FileRequest>, ...steps: Partial<FileStep>[]) {
  const views: FileView[] = []
  const chosen = await chooseFiles(
    {
      mode: 'open',
      many: false,
      hidden: false,
      arabic: false,
      defaultPath: folder,
      filters: [
        { name: 'Tables', extensions: ['csv'] },
        { name: 'All', extensions: ['*'] },
      ],
      ...request,
    },
    async (view) => {
      views.push(view)
      // Once the steps run out this is undefined, which `chooseFiles` takes as a closed dialog and
      // answers with an empty list.
      const step = steps.shift()
      return step && { name: view.name, filter: view.filter, chosen: [], ...step }
    },
  )
  return { chosen, views, seen: views.map(({ entries }) => entries.map(({ name }) => name).join(' ')) }
}

test('opens what is found by walking, filtering or typing', async () => {
  // The third step holds an absolute path, so it leads back from `inner`, which is then the
  // selected row.
  const walk = await lead({}, { filter: 1 }, { folder: 'inner' }, { folder }, { chosen: ['b10.csv'] })
  assert.deepEqual(walk.seen, [
    'inner b9.CSV b10.csv',
    'inner b9.CSV b10.csv note.txt',
    'deep.csv',
    'inner b9.CSV b10.csv note.txt',
  ])
  assert.equal(walk.views[3]?.selected, 'inner')
  assert.deepEqual(walk.chosen, [join(folder, 'b10.csv')])

  const typed = await lead({}, { chosen: ['nothing'] }, { chosen: ['inner'] }, { chosen: [join(folder, 'note.txt')] })
  assert.match(typed.views[1]?.problem ?? '', /“nothing” was not found/)
  assert.equal(typed.seen[2], 'deep.csv')
  assert.deepEqual(typed.chosen, [join(folder, 'note.txt')])

  // A default path to a file opens its folder and selects the file there.
  const named = await lead({ defaultPath: join(folder, 'note.txt') }, { chosen: ['note.txt', 'b9.CSV'] })
  assert.equal(named.views[0]?.selected, 'note.txt')
  assert.equal(named.chosen.length, 2)
})

test('chooses a folder: the shown one, or the selected one, never a file', async () => {
  // The file is refused with a problem; the empty step after it then takes the folder that is
  // shown.
  const { chosen, seen, views } = await lead({ mode: 'folder', filters: [] }, { chosen: ['note.txt'] }, {})
  assert.equal(seen[0], 'inner')
  assert.match(views[1]?.problem ?? '', /note/)
  assert.deepEqual(chosen, [folder])
  assert.deepEqual((await lead({ mode: 'folder' }, { chosen: ['inner'] })).chosen, [join(folder, 'inner')])
})

test('saves under the wanted ending, and over a file only after a yes', async () => {
  const mode = 'save'
  const fresh = await lead(
    { mode, defaultPath: join(folder, 'new.csv') },
    { folder: 'inner' },
    { chosen: ['report.v2'] },
  )
  assert.equal(fresh.views[1]?.name, 'new.csv')
  // “.v2” is not a wanted ending, so “.csv” is added to it.
  assert.deepEqual(fresh.chosen, [join(folder, 'inner', 'report.v2.csv')])

  // The empty second step is a no: the question goes away, and the same name has to be chosen
  // again before the yes.
  const asked = await lead({ mode }, { chosen: ['b10'] }, {}, { chosen: ['b10'] }, { replace: true })
  assert.deepEqual(
    asked.views.map((view) => view.replace),
    ['', 'b10.csv', '', 'b10.csv'],
  )
  assert.deepEqual(asked.chosen, [join(folder, 'b10.csv')])

  const nowhere = await lead({ mode }, { chosen: ['none/at/all.csv'] })
  assert.match(nowhere.views[1]?.problem ?? '', /There is no folder/)
  assert.deepEqual(nowhere.chosen, [])
})
