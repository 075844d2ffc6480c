// Every check, from nothing: lint and format, types, build, tests.
// `npm test -- desktop/data journeys/start.test.ts` runs the named files and folders alone.
import { spawn } from 'node:child_process'
import { globSync } from 'node:fs'
import { join, relative, resolve, sep } from 'node:path'
import { requireChromium } from '../runtime/chromium.ts'
import { buildPages, buildShell } from './build.ts'
import { groupTests } from './test-groups.ts'

const root = join(import.meta.dirname, '..')
const BIOME = 'node_modules/@biomejs/biome/bin/biome'
const TSC = 'node_modules/typescript/bin/tsc'
const named = process.argv.slice(2)
const all = globSync('{app,bench,cloud,desktop,journeys,runtime,tools}/**/*.test.ts', { cwd: root }).sort()
/**
 * Overlapping names, such as desktop and desktop/data, find the same file twice; the set keeps it
 * to one run.
 */
const tests = named.length ? [...new Set(named.flatMap(testsIn))] : all

// Set before any check starts: run passes no environment of its own, so the child processes
// inherit this one.
process.env.DORVANI_BROWSER = requireChromium()

if (!named.length) {
  await allOf([
    ['Lint and format', [BIOME, 'ci', '--colors=off', '--max-diagnostics=30', '.']],
    ...projects().map((project): Check => [`Types of ${project}`, [TSC, '-p', project]]),
  ])
}
const { files, needBuild } = await groupTests(tests)
if (needBuild) {
  await Promise.all([buildShell(), buildPages('app'), buildPages('staged')])
}
await allOf([
  ['Tests', ['--test', '--test-timeout=120000', '--test-reporter=dot', '--test-reporter-destination=stdout', ...files]],
])

/** All of them run on Node, since Windows has no programs in `node_modules/.bin`. */
type Check = [title: string, args: string[]]

/** Each page, the rules and Node's side are projects of their own. */
function projects() {
  return ['tsconfig.json', ...globSync('app/**/tsconfig.*.json', { cwd: root })]
}

function testsIn(name: string) {
  const place = relative(root, resolve(root, name))
  // An empty place is the root itself, so "." selects every test. The separator keeps desktop/data
  // from also taking desktop/database/a.test.ts.
  const found = all.filter((file) => !place || file === place || file.startsWith(place + sep))
  if (found.length) return found
  console.error(`There is no test in "${name}". Name test files or folders, as in: npm test -- desktop/data`)
  process.exit(1)
}

async function allOf(checks: Check[]) {
  // A failed check resolves to false instead of rejecting, so the others still finish and report
  // before the process ends.
  const results = await Promise.all(checks.map(run))
  if (results.includes(false)) process.exit(1)
}

function run([title, args]: Check) {
  const started = performance.now()
  const child = spawn(process.execPath, args, { cwd: root, stdio: ['ignore', 'pipe', 'pipe'] })
  let output = ''
  // Checks may run side by side, so their output is held back and printed in one piece, and only
  // on failure. The tests run alone and show their progress as it comes; this title must match the
  // one given to allOf.
  const live = title === 'Tests'
  for (const stream of [child.stdout, child.stderr]) {
    stream.on('data', (data) => {
      if (live) process.stdout.write(data)
      else output += data
    })
  }
  return new Promise<boolean>((resolve) => {
    // The close event waits for the end of both streams, where exit could come before the last
    // output. A child ended by a signal has the code null and counts as failed.
    child.on('close', (code) => {
      if (code !== 0) process.stdout.write(output)
      console.log(`${code === 0 ? '✔' : '✘'} ${title} (${((performance.now() - started) / 1000).toFixed(1)} s)`)
      resolve(code === 0)
    })
  })
}
