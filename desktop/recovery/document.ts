import { createHash } from 'node:crypto'
import type { Given } from './act.ts'

const SCRIPT = /<script>(.*?)<\/script>/s

/** The built page with its data written in. It loads nothing, and runs no script but its own. */
export function writeDocument(page: string, given: Given, dark: boolean) {
  const hash = createHash('sha256')
    .update(SCRIPT.exec(page)?.[1] ?? '')
    .digest('base64')
  const policy = `default-src 'none'; font-src data:; img-src data:; style-src 'unsafe-inline'; script-src 'sha256-${hash}'`
  // No "<" in the data could then end its element early.
  const data = JSON.stringify(given).replaceAll('<', '\\u003c')
  return page
    .replace('<html', () => `<html data-theme="${dark ? 'dark' : 'light'}"`)
    .replace('<!-- policy -->', () => `<meta http-equiv="Content-Security-Policy" content="${policy}">`)
    .replace('<!-- data -->', () => `<script type="application/json" id="given">${data}</script>`)
}
