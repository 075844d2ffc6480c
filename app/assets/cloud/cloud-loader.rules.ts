/** The cloud client. It grows with its modules, by declaration merging. */
// biome-ignore lint/suspicious/noEmptyInterface: merged by the modules of the client
export interface CloudClient {}

type Use = (client: CloudClient) => void

interface LoaderOptions {
  /** What the client still needs on the page, in order. Empty: this build has no client. */
  scripts: () => string[]
  load: (script: string) => Promise<void>
  client: () => CloudClient | undefined
  /** A script could not be loaded. The next use tries again. */
  failed: () => void
  report: (reason: unknown) => void
}

/** Loads the cloud client when somebody first needs it. Whoever asks before waits. */
export function createCloudLoader({ scripts, load, client, failed, report }: LoaderOptions) {
  const waiting: Use[] = []
  let state: 'none' | 'loading' | 'loaded' = 'none'

  async function start() {
    const needed = scripts()
    if (state !== 'none' || !needed.length) return
    state = 'loading'
    try {
      for (const script of needed) await load(script)
    } catch {
      state = 'none'
      failed()
      return
    }
    state = 'loaded'
    const loaded = client()
    if (loaded) for (const use of waiting.splice(0)) attempt(use, loaded)
  }

  function attempt(use: Use, loaded: CloudClient) {
    try {
      use(loaded)
    } catch (reason) {
      report(reason)
    }
  }

  return {
    start,
    cloud(use: Use) {
      const loaded = state === 'loaded' && client()
      if (loaded) return use(loaded)
      waiting.push(use)
      void start()
    },
  }
}
