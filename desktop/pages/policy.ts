import { createHash } from 'node:crypto'

// A comment is matched as well, so that a script named in one is passed over.
const SCRIPT = /<!--[\s\S]*?-->|<script((?:\s|\/)(?:"[^"]*"|'[^']*'|[^"'>])*)?>([\s\S]*?)<\/script[\s/>]/gi
const VALUE = /=\s*(?:"[^"]*"|'[^']*'|[^\s"'>]+)/g
const SRC = /(?:^|[\s/])src(?:[\s/=]|$)/i

const known = new Map<string, string[]>()

/** Names a document's own inline scripts, so that they run and no other can. Worked out once for each version of a file. */
export function inlineHashes(version: string, html: string) {
  let hashes = known.get(version)
  if (!hashes) {
    hashes = Array.from(html.matchAll(SCRIPT))
      .filter(([, attributes = '', script]) => script && !SRC.test(attributes.replace(VALUE, '=')))
      .map(([, , script = '']) => hashSource(script))
    known.set(version, hashes)
  }
  return hashes
}

/** The content security policy of one document. */
export function cspFor(hashes: readonly string[], connect: readonly string[]) {
  return [
    "default-src 'self'",
    ["script-src 'self'", ...hashes].join(' '),
    "script-src-attr 'none'",
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob:",
    "font-src 'self' data:",
    `connect-src ${connect.join(' ')}`,
    "object-src 'none'",
    "base-uri 'self'",
    "form-action 'self'",
    "frame-ancestors 'self'",
  ].join('; ')
}

/** The browser hashes a script after it has read every line end as a line feed. */
function hashSource(script: string) {
  return `'sha256-${createHash('sha256').update(script.replace(/\r\n?/g, '\n')).digest('base64')}'`
}
