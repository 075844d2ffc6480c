// The lookups under /api/clinical: what the pages ask of the drug library.

export interface ClinicalOptions {
  library?: ClinicalLibrary
  /** Questions go to the drug library alone. Otherwise, without one, to the engine. */
  installed: boolean
  /** Loads the lookup engine into this process, for development without a drug library. */
  loadEngine?: () => Promise<LookupEngine>
}

export interface ClinicalLibrary {
  /** How the library stands, as the pages see it. */
  status(): 'off' | 'preparing' | 'ready' | 'failed'
  /** The lookups in use. Others take their place when a newer library is ready. */
  lookups(): Lookups | undefined
}

export interface Lookups {
  ready(): boolean
  /** Fails with a reason that begins "drugdb:" when the question was not taken or not finished. */
  answer(path: string, method: string, body: string, signal: AbortSignal): Promise<{ status: number; text: string }>
  /** Hears that its database is damaged. */
  damaged(reason: string): void
}

export interface LookupEngine {
  answer(path: string, method: string, body: string): { status: number; body: object }
}

/** In characters. */
const MOST_BODY = 1_000_000

/** SQLite's words for a damaged file. */
const DAMAGE = /malformed|not a database|disk image/i

export function createClinical({ library, installed, loadEngine }: ClinicalOptions) {
  let engine: Promise<LookupEngine | undefined> | undefined

  return async function serveClinical(path: string, request: Request): Promise<Response> {
    if (library || installed) {
      const lookups = library?.lookups()
      if (!lookups?.ready()) return notReady()
      return withBody(request, (body) => askLibrary(lookups, path, request, body))
    }
    engine ??= loadEngine?.().catch(() => undefined)
    const loaded = await engine
    if (!loaded) return json(503, { ok: false, error: 'clinical API not loaded' })
    return withBody(request, (body) => {
      const answer = loaded.answer(path, request.method, body)
      return json(answer.status, answer.body)
    })
  }

  async function askLibrary(first: Lookups, path: string, request: Request, body: string) {
    let asked = first
    const ask = () => asked.answer(path, request.method, body, request.signal)
    try {
      const { status, text } = await ask().catch((reason) => {
        const newer = library?.lookups()
        if (!newer?.ready() || newer === first) throw reason
        asked = newer
        return ask()
      })
      return status === 500 && DAMAGE.test(text) ? damaged(asked, text) : json(status, text)
    } catch (reason) {
      const text = messageOf(reason)
      if (DAMAGE.test(text)) return damaged(asked, text)
      if (text.startsWith('drugdb:')) return notReady()
      throw reason
    }
  }

  function damaged(lookups: Lookups, text: string) {
    lookups.damaged(text.slice(0, 300))
    return notReady()
  }

  function notReady() {
    return json(503, { ok: false, error: 'clinical database not ready', state: library?.status() ?? 'off' })
  }
}

async function withBody(request: Request, answer: (body: string) => Response | Promise<Response>) {
  try {
    const body = request.method === 'POST' ? await request.text() : ''
    if (body.length > MOST_BODY) return json(413, { ok: false, error: 'too large' })
    return await answer(body)
  } catch (reason) {
    return json(500, { ok: false, error: messageOf(reason) })
  }
}

function json(status: number, body: object | string) {
  return new Response(typeof body === 'string' ? body : JSON.stringify(body), {
    status,
    headers: {
      'Content-Type': 'application/json; charset=utf-8',
      'Cache-Control': 'no-store',
      'X-Content-Type-Options': 'nosniff',
    },
  })
}

const messageOf = (reason: unknown) => (reason instanceof Error ? reason.message : String(reason))
