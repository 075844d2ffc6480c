// Builds the pages and the shell. `npm run build` builds both once; start and test call the functions.
//
//   build/app       the pages as served in development: readable, with source maps and the sheets of app/dev
//   build/staged    the pages as an installed application has them: minified, nothing extra
//   build/desktop   the shell: main.js, its worker threads, the bridge scripts, the recovery page, the list of its own words
import { cpSync, existsSync, globSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { dirname, join, relative, resolve } from 'node:path'
import * as esbuild from 'esbuild'
import { programWords } from './words.ts'

const root = join(import.meta.dirname, '..')
const app = join(root, 'app')
const shell = join(root, 'build/desktop')

export type Pages = 'app' | 'staged'

if (import.meta.main) {
  await Promise.all([buildPages('app'), buildPages('staged'), buildShell()])
  console.log('Built build/app, build/staged and build/desktop')
}

export async function buildPages(kind: Pages) {
  rmSync(join(root, 'build', kind), { recursive: true, force: true })
  const contexts = await pageContexts(kind)
  await Promise.all(contexts.map((context) => context.rebuild()))
  await Promise.all(contexts.map((context) => context.dispose()))
}

/** Rebuilds build/app at every save, for as long as the process lives. */
export async function watchPages() {
  for (const context of await pageContexts('app')) await context.watch({ delay: 50 })
}

export async function buildShell() {
  rmSync(shell, { recursive: true, force: true })
  mkdirSync(shell, { recursive: true })
  const common: esbuild.BuildOptions = {
    bundle: true,
    platform: 'node',
    target: 'node24',
    packages: 'external',
    sourcemap: 'linked',
    logLevel: 'warning',
  }
  await Promise.all([
    esbuild.build({
      ...common,
      entryPoints: { main: join(root, 'desktop/main.ts') },
      outdir: shell,
      format: 'esm',
      splitting: true,
    }),
    // Worker threads. Below the shell's own folder, since lookup engines name medicines.
    esbuild.build({
      ...common,
      entryPoints: globSync(join(root, 'desktop/workers/*.ts')),
      outdir: join(shell, 'workers'),
      format: 'esm',
      splitting: true,
    }),
    // Bridge scripts run sandboxed: one CommonJS file each, that can load nothing but electron.
    esbuild.build({
      ...common,
      entryPoints: {
        preload: join(root, 'desktop/bridge/preload.ts'),
        'recovery-preload': join(root, 'desktop/recovery/preload.ts'),
      },
      outdir: shell,
      outExtension: { '.js': '.cjs' },
      format: 'cjs',
      platform: 'browser',
      packages: undefined,
      external: ['electron'],
    }),
    buildRecoveryPage(),
  ])
  writeFileSync(join(shell, 'words.json'), JSON.stringify(programWords(shell)))
}

/** The recovery page as one file, since it opens when nothing else may be readable. */
async function buildRecoveryPage() {
  const folder = join(root, 'desktop/recovery')
  const { outputFiles } = await esbuild.build({
    bundle: true,
    target: 'chrome140',
    format: 'iife',
    minify: true,
    entryPoints: [join(folder, 'page.css'), join(folder, 'page.ts')],
    outdir: shell,
    write: false,
    loader: { '.woff2': 'dataurl' },
    logLevel: 'warning',
  })
  const [style, script] = outputFiles.map((file) => file.text.trim())
  const page = readFileSync(join(folder, 'page.html'), 'utf8')
    .replace('<style></style>', () => `<style>${style}</style>`)
    .replace('<script></script>', () => `<script>${script}</script>`)
  writeFileSync(join(shell, 'recovery.html'), page)
}

async function pageContexts(kind: Pages) {
  const out = join(root, 'build', kind)
  const staged = kind === 'staged'
  const common: esbuild.BuildOptions = {
    bundle: true,
    target: 'chrome140',
    minify: staged,
    define: { DEVELOPMENT: String(!staged) },
    sourcemap: staged ? false : 'linked',
    outdir: out,
    outbase: app,
    logLevel: 'warning',
  }
  const documents = createDocuments(out, staged)
  return Promise.all([
    esbuild.context({
      ...common,
      entryPoints: globSync(join(app, staged ? 'pages/*.ts' : '{pages,dev}/*.ts')).filter(
        (file) => !file.endsWith('.test.ts'),
      ),
      format: 'esm',
      splitting: true,
      chunkNames: 'assets/chunks/[name]-[hash]',
      metafile: true,
      plugins: [documents.readChunks],
    }),
    esbuild.context({
      ...common,
      entryPoints: globSync(join(app, 'styles/*.css')),
      loader: { '.woff2': 'file', '.svg': 'file' },
      assetNames: 'assets/fonts/[name]',
    }),
    documents.context,
  ])
}

/**
 * The documents and the scripts that must run before the first paint: blocking files in head/, of which
 * `<script inline src="head/look.ts"></script>` writes one into the document itself.
 */
function createDocuments(out: string, staged: boolean) {
  const documents = globSync(join(app, staged ? '*.html' : '{,dev/}*.html'))
  const heads = globSync(join(app, 'head/*.ts')).filter((file) => !file.endsWith('.test.ts'))
  let code: Map<string, string> | undefined
  let chunks: Map<string, string[]> | undefined

  /** Once both builds have ended, and after each that follows. */
  function writeDocuments() {
    if (!code || !chunks) return
    for (const document of documents) {
      const text = readFileSync(document, 'utf8')
        .replace(/<script inline src="([^"]+)"><\/script>/g, (_all, name: string) => {
          const script = code?.get(name)
          if (script === undefined) throw new Error(`${relative(root, document)}: there is no ${name}`)
          return `<script>${script.replaceAll('</script', '<\\/script')}</script>`
        })
        // Else the browser finds them only when the scripts of the head have run.
        .replace(/^( *)<script type="module" src="(pages\/[^"]+)"/m, (tag, indent: string, name: string) => {
          const links = (chunks?.get(name) ?? []).map(
            (chunk) => `${indent}<link rel="modulepreload" href="${chunk}">\n`,
          )
          return links.join('') + tag
        })
      const target = join(out, relative(app, document))
      mkdirSync(dirname(target), { recursive: true })
      writeFileSync(target, text)
    }
  }

  const readChunks: esbuild.Plugin = {
    name: 'chunks',
    setup(build) {
      build.onEnd(({ metafile }) => {
        if (!metafile) return
        chunks = chunksOf(metafile, out)
        writeDocuments()
      })
    },
  }
  const write: esbuild.Plugin = {
    name: 'documents',
    setup(build) {
      build.onLoad({ filter: /\.html$/ }, () => ({ contents: '', loader: 'js', watchFiles: documents }))
      build.onEnd((result) => {
        code = new Map(
          (result.outputFiles ?? [])
            .filter((file) => file.path.endsWith('.js'))
            .map((file) => [relative(out, file.path).replaceAll('\\', '/').replace(/\.js$/, '.ts'), file.text.trim()]),
        )
        writeDocuments()
        for (const file of result.outputFiles ?? []) {
          if (!relative(out, file.path).startsWith('head')) continue
          mkdirSync(dirname(file.path), { recursive: true })
          writeFileSync(file.path, file.contents)
        }
        // A deployment's setting: the shell reads the cloud's address in it, so it stays as it is written.
        cpSync(join(app, 'assets/cloud/config.js'), join(out, 'assets/cloud/config.js'))
        cpSync(join(app, 'assets/fonts/LICENSE'), join(out, 'assets/fonts/LICENSE'))
        if (existsSync(join(app, 'data'))) cpSync(join(app, 'data'), join(out, 'data'), { recursive: true })
      })
    },
  }
  const context = esbuild.context({
    bundle: true,
    target: 'chrome140',
    minify: staged,
    format: 'iife',
    entryPoints: [...heads, ...documents],
    outdir: out,
    outbase: app,
    write: false,
    logLevel: 'warning',
    plugins: [write],
  })
  return { context, readChunks }
}

/** What each page's entry imports before it runs, by the entry's address. */
function chunksOf({ outputs }: esbuild.Metafile, out: string) {
  const addressOf = (file: string) => relative(out, resolve(file)).replaceAll('\\', '/')
  return new Map(
    Object.keys(outputs).map((file) => {
      const found = new Set([file])
      for (const each of found) {
        for (const { path, kind } of outputs[each]?.imports ?? []) if (kind === 'import-statement') found.add(path)
      }
      found.delete(file)
      return [addressOf(file), [...found].map(addressOf)]
    }),
  )
}
