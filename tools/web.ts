/*
 * Puts a plain Node HTTP server in front of a page handler that takes a web Request and gives a
 * Response. The port is bound first, since the handler is created with the host and the port
 * really taken; only then are requests attached. Each request is translated to the web types, and
 * the body of its response is streamed back.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream } from 'node:stream/web'
import { createClinical } from '../desktop/pages/clinical.ts'
import { createPageServer } from '../desktop/pages/server.ts'

const PORT = 4780

/** Serves the pages for an ordinary browser of this machine alone, until the signal ends it. Answers their address. */
export async function serveWeb(root: string, port = PORT, signal?: AbortSignal) {
  const server = createServer()
  const host = `127.0.0.1:${await listen(server, port, signal)}`
  const serve = createPageServer({
    root,
    host,
    immutable: false,
    connect: ["'self'"],
    clinical: createClinical({ installed: false }),
  })
  server.on('request', (incoming, outgoing) => {
    answer(serve, incoming, outgoing).catch(() => outgoing.destroy()) // the browser left, or the file went
  })
  return `http://${host}/`
}

async function answer(
  serve: (request: Request) => Promise<Response>,
  incoming: IncomingMessage,
  outgoing: ServerResponse,
) {
  const { method = 'GET' } = incoming
  const hasBody = method !== 'GET' && method !== 'HEAD'
  // A Request with GET or HEAD may not carry a body, and one with a stream as its body must say
  // duplex half, else the constructor throws.
  const request = new Request(`http://${incoming.headers.host}${incoming.url}`, {
    method,
    ...(hasBody && { body: Readable.toWeb(incoming), duplex: 'half' }),
  } as RequestInit)
  const response = await serve(request)
  outgoing.writeHead(response.status, Object.fromEntries(response.headers))
  if (response.body) await pipeline(Readable.fromWeb(response.body as ReadableStream), outgoing)
  else outgoing.end()
}

/** Takes any free port when the usual one is in use. */
function listen(server: ReturnType<typeof createServer>, port: number, signal?: AbortSignal) {
  return new Promise<number>((resolve, reject) => {
    server.once('error', (reason: NodeJS.ErrnoException) => {
      // With 4780 in use, the second call asks for port 0, which lets the system choose a free
      // one. An error there is final, so there is at most one retry.
      if (reason.code !== 'EADDRINUSE' || port === 0) reject(reason)
      else listen(server, 0, signal).then(resolve, reject)
    })
    server.listen({ port, host: '127.0.0.1', signal }, () => {
      const address = server.address()
      resolve(typeof address === 'object' && address ? address.port : port)
    })
  })
}
