// Answers the pages' own origin: their files, each document under its own policy, and the lookups.
import { once } from 'node:events'
import { createReadStream } from 'node:fs'
import { readFile, stat } from 'node:fs/promises'
import { extname, join, resolve, sep } from 'node:path'
import { Readable } from 'node:stream'
import { errorCode } from '../files.ts'
import { START_PAGE } from '../origin.ts'
import type { ReleaseFile, Releases } from '../releases.ts'
import { CONFIGURATION, type Configuration } from './cloud.ts'
import { cspFor, inlineHashes } from './policy.ts'

/**
 * The paths that serve hands on are decoded but not yet checked against the folder; serveInstalled
 * does that for root.
 */
export interface PageServerOptions {
  /** The folder of the page files. */
  root: string
  /**
   * Compared with the whole host of the address, port included; "app" when left out.
   */
  host?: string
  /** Whether files other than documents stay the same for as long as this run serves them. */
  immutable: boolean
  /** What the pages may connect to. */
  connect: readonly string[]
  /** Takes the place of the pages' own cloud configuration. */
  configuration?: Configuration
  /**
   * Asked before root for each page path: no answer leads to the installed files, "missing" to a
   * 404.
   */
  releases?: Releases
  /**
   * Gets the decoded path. It is called outside the try in serve, so its failures reach the caller
   * instead of becoming a 404.
   */
  clinical: (path: string, request: Request) => Promise<Response>
}

/**
 * Keys are lower case, as extension() gives them. Every answer forbids sniffing, so a script or
 * style whose ending is absent here goes out as a plain byte stream and the browser will not use
 * it. Documents get their type in respondDocument.
 */
const TYPES: Record<string, string> = {
  '.js': 'text/javascript; charset=utf-8',
  '.mjs': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
  '.woff': 'font/woff',
  '.webp': 'image/webp',
}

export function createPageServer(options: PageServerOptions) {
  const { host = 'app', immutable, connect, configuration, releases, clinical } = options
  // Made absolute and normal, since serveInstalled compares it as text with the start of a joined
  // path.
  const root = resolve(options.root)

  return async function serve(request: Request): Promise<Response> {
    const url = URL.parse(request.url)
    if (!url) return respond(400)
    if (url.host !== host) return respond(404)
    // Decoded once, ahead of all the comparisons, so "/%5F_empty" finds the same answer as
    // "/__empty".
    const path = decodePath(url)
    if (path === undefined) return respond(400)

    if (path.startsWith('/api/clinical')) return clinical(path, request)
    if (path === '/__empty') return respondEmptyDocument()
    // Without a replacement this path falls through to the pages' own file.
    if (path === CONFIGURATION && configuration) return respondConfiguration(configuration)
    try {
      // The await keeps a rejection inside this try; a bare return would let it pass the catch.
      return await servePage(path === '' || path === '/' ? `/${START_PAGE}` : path)
    } catch (reason) {
      if (errorCode(reason)) return notFound()
      throw reason
    }
  }

  async function servePage(path: string) {
    const released = releases?.resolve(path)
    if (!released) return serveInstalled(path)
    if (released !== 'missing') return serveReleased(path, released)
    if (isDocument(path)) releases?.pageMissing(path)
    return notFound()
  }

  async function serveReleased(path: string, file: ReleaseFile) {
    const bytes = await readFile(file.path)
    // The bytes that were checked are the very ones sent, since the file is read once and whole.
    if (!releases?.verifyServed(path, file, bytes)) return respond(503)
    return isDocument(path) ? respondDocument(bytes, file.sha256) : respondFile(path, bytes, true)
  }

  async function serveInstalled(path: string) {
    // Decoding can bring back steps that URL parsing left alone: "/..%2Fx" arrives as "/../x",
    // which join resolves to a place beside root and the next line refuses. Backslashes are turned
    // first, so that join folds them everywhere.
    const file = join(root, path.replaceAll('\\', '/'))
    // The separator matters: with root "/a/pages", "/a/pages-old/x" would pass a bare prefix test.
    if (!file.startsWith(root + sep)) return respond(403)
    if (!isDocument(path)) return respondFile(path, await openStream(file), immutable)
    const { mtimeMs, size } = await stat(file)
    // A new time or size gives the document a new version.
    return respondDocument(await readFile(file), `${file}|${mtimeMs}|${size}`)
  }

  function respondDocument(bytes: Buffer<ArrayBuffer>, version: string) {
    return respond(200, bytes, {
      'Content-Type': 'text/html; charset=utf-8',
      'Cache-Control': 'no-cache',
      'Content-Security-Policy': cspFor(inlineHashes(version, bytes.toString()), connect),
    })
  }
}

function respondFile(path: string, body: BodyInit, immutable: boolean) {
  // 31536000 seconds are 365 days.
  return respond(200, body, {
    'Content-Type': TYPES[extension(path)] ?? 'application/octet-stream',
    'Cache-Control': immutable ? 'public, max-age=31536000, immutable' : 'no-cache',
  })
}

/** Reaches the origin's storage without running any page. */
function respondEmptyDocument() {
  return respond(200, '<!doctype html><title>-</title>', {
    'Content-Type': 'text/html; charset=utf-8',
    'Cache-Control': 'no-store',
    'Content-Security-Policy': "default-src 'none'",
  })
}

function respondConfiguration({ url, key }: Configuration) {
  // Only url and key are copied out, and JSON quoting keeps them string literals.
  return respond(200, `globalThis.TAVCFG = ${JSON.stringify({ url, key })}\n`, {
    'Content-Type': 'text/javascript; charset=utf-8',
    'Cache-Control': 'no-cache',
  })
}

const notFound = () => respond(404, 'Not found', { 'Content-Type': 'text/plain; charset=utf-8' })

function respond(status: number, body: BodyInit | null = null, headers: Record<string, string> = {}) {
  // Spread first, so no caller's header can replace nosniff.
  return new Response(body, { status, headers: { ...headers, 'X-Content-Type-Options': 'nosniff' } })
}

/** Waits for the first bytes, so that a file which cannot be read is known before the answer begins. */
async function openStream(file: string) {
  const stream = createReadStream(file, { highWaterMark: 256 * 1024 })
  // Rejects when the stream fails first, which lets serve answer 404 for a file that is not there.
  await once(stream, 'readable')
  return Readable.toWeb(stream) as BodyInit
}

function decodePath(url: URL) {
  try {
    return decodeURIComponent(url.pathname)
  } catch {
    return undefined // half an escape, such as "%2"
  }
}

const extension = (path: string) => extname(path).toLowerCase()
const isDocument = (path: string) => ['.html', '.htm'].includes(extension(path))
