// Long texts on their way to a page that waits for them. The browser's protocol would carry them slowly, as base64
// within JSON: the page asks for each at its own address, and the browser fetches it from here instead.
import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { toBrowser } from './addresses.ts'
import { swapParts } from './page/codec.ts'

/** Where a page asks for them. */
const PATH = '/long-answer/'

/** Characters from which a text goes this way. */
const LONG = 100_000

/** By the name that the page has for each. */
const kept = new Map<string, string>()

/** By secret paths, which only the browser is told. Each answers once. */
const offered = new Map<string, string>()

let origin: Promise<string> | undefined

export function keepLongText(name: string, text: string) {
  kept.set(name, text)
}

/** Puts the address of each long text in its place. */
export function leaveOutLongTexts(answer: unknown, box: string) {
  let count = 0
  return swapParts(answer, (part) => {
    // The way changes half a character, and takes this first one for a mark of its own.
    if (typeof part !== 'string' || part.length < LONG || part[0] === '\uFEFF' || !part.isWellFormed()) return part
    const name = `${box}-${++count}`
    keepLongText(name, toBrowser(part))
    return { '\0text': PATH + name }
  })
}

/** Where the browser finds the text that a page asks for; nothing when the page asks for something else. */
export function findLongText(url: string) {
  const [, name = ''] = url.split(PATH)
  const text = kept.get(name)
  if (text === undefined) return undefined
  kept.delete(name)
  return offer(text)
}

async function offer(text: string) {
  const path = `/${randomBytes(32).toString('hex')}`
  offered.set(path, text)
  origin ??= listen()
  return (await origin) + path
}

async function listen() {
  const server = createServer(({ url = '' }, response) => {
    const text = offered.get(url)
    offered.delete(url)
    if (text === undefined) return response.writeHead(404).end()
    // The page's own address is another one.
    response.setHeader('Access-Control-Allow-Origin', '*')
    response.setHeader('Content-Type', 'text/plain; charset=utf-8')
    response.setHeader('Cache-Control', 'no-store')
    response.end(text)
  })
  server.unref()
  await once(server.listen(0, '127.0.0.1'), 'listening')
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}`
}
