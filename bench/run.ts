// Measures what must stay fast and prints it. `npm run bench -- start` runs the named files alone.
import { globSync } from 'node:fs'
import { basename, join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { requireChromium } from '../runtime/chromium.ts'
import { buildPages, buildShell } from '../tools/build.ts'

const named = process.argv.slice(2)

process.env.DORVANI_BROWSER = requireChromium()
await Promise.all([buildShell(), buildPages('app'), buildPages('staged')])
for (const file of globSync(join(import.meta.dirname, '*.bench.ts')).sort()) {
  if (named.length && !named.some((name) => basename(file).includes(name))) continue
  const { measure } = (await import(pathToFileURL(file).href)) as { measure: () => Promise<void> }
  await measure()
}
process.exit(0)
