import { contextBridge } from 'electron'
import type { HealthReport } from './contract.ts'

const MOST_ERRORS = 20
const BOOTED_MS = 10_000

/**
 * Reports the page's uncaught script errors and, ten seconds after it loaded, that it lives.
 * The listener sits in the page's own world ahead of every other, where no later handler can hide an error from it.
 */
export function watchHealth(send: (report: HealthReport) => void) {
  if (window !== window.top) return
  let errors = 0
  const report = (what: unknown, file: unknown) => {
    if (++errors > MOST_ERRORS) return
    const message = String(what).replace(/^Uncaught /, '')
    tell({ err: 1, what: `Uncaught ${message}`.slice(0, 200), file: String(file).slice(0, 300) })
  }
  try {
    contextBridge.executeInMainWorld({
      func: (found: (what: unknown, file: unknown) => void) => {
        addEventListener(
          'error',
          // A picture or script that fails to load raises a plain Event, not an ErrorEvent.
          (event) => event instanceof ErrorEvent && found(event.message, event.filename),
          true,
        )
      },
      args: [report],
    })
  } catch (reason) {
    tell({ note: `main-world error listener not installed: ${reason}` })
  }
  addEventListener('load', () => setTimeout(() => tell({ ok: 1, href: location.href }), BOOTED_MS))

  function tell(news: HealthReport) {
    try {
      send(news)
    } catch {
      // The page is closing.
    }
  }
}
