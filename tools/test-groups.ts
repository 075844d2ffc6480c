// Which tests share a process. Starting one takes longer than most rules' tests, and a browser longer than most pages.
import { mkdirSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { availableParallelism } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import * as esbuild from 'esbuild'

const root = join(import.meta.dirname, '..')
const folder = join(root, 'build/tests')
/** The browser for tests of pages. */
const WEB = 'journeys/web.ts'

/** Answers the files to run, and whether any of them needs the built pages or shell. */
export async function groupTests(tests: string[]) {
  const loaded = await readImports(tests)
  const rules: string[] = []
  const pages: string[] = []
  const others: string[] = []
  for (const { test, modules, packages } of loaded) {
    if (modules.includes(WEB)) pages.push(test)
    else if (packages.some((name) => /^node:(?!test$|assert|crypto$)/.test(name))) others.push(test)
    else rules.push(test)
  }
  rmSync(folder, { recursive: true, force: true })
  mkdirSync(folder, { recursive: true })
  const end = `import { end } from '${urlOf(WEB)}'\nafter(end)`
  const groups = deal(pages, Math.ceil(availableParallelism() / 2))
  const modules = new Set(loaded.flatMap((each) => each.modules))
  return {
    files: [groups.map((group, place) => write(`pages-${place + 1}`, group, end)), others, write('rules', rules)].flat(
      2,
    ),
    needBuild: [...modules].some((file) => readFileSync(join(root, file), 'utf8').includes('build/')),
  }
}

async function readImports(tests: string[]) {
  const { metafile } = await esbuild
    .build({
      entryPoints: tests,
      absWorkingDir: root,
      outdir: 'build',
      bundle: true,
      packages: 'external',
      platform: 'node',
      format: 'esm',
      metafile: true,
      write: false,
    })
    .catch(() => process.exit(1)) // it has said why
  return Object.values(metafile.outputs).map(({ entryPoint = '', inputs, imports }) => ({
    test: entryPoint,
    modules: Object.keys(inputs),
    packages: imports.map(({ path }) => path),
  }))
}

/** Long files first, so that no group has all of them. */
function deal(tests: string[], count: number) {
  const size = (test: string) => statSync(join(root, test)).size
  const sorted = tests.toSorted((a, b) => size(b) - size(a))
  return Array.from({ length: count }, (_, place) => sorted.filter((_test, at) => at % count === place))
}

/**
 * In a suite, a file's own `before` and `after` stay its own. A test belongs to the suite in which its file was loaded:
 * one file at a time, or those that wait for the same module would all go on in the first one's.
 */
function write(name: string, tests: string[], beginning = '') {
  if (!tests.length) return []
  const file = join(folder, `${name}.js`)
  const urls = tests.map((test) => [test, urlOf(test)])
  writeFileSync(
    file,
    `import { after, suite } from 'node:test'
${beginning}
let loaded = Promise.resolve()
for (const [name, url] of ${JSON.stringify(urls, null, 2)}) {
  suite(name, () => (loaded = loaded.catch(() => {}).then(() => import(url))))
}
`,
  )
  return [file]
}

const urlOf = (file: string) => pathToFileURL(join(root, file)).href
