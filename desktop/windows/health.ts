// Tells a release of the page files how its pages do: their errors, and each page that started well.
import type { BrowserWindow, WebContents } from 'electron'
import { isOurs, START_PAGE } from '../origin.ts'
import type { Releases } from '../releases.ts'

/** What a window shows since it last changed its page. */
interface Shown {
  /** Answered as it should be. */
  good: boolean
  /** Errors that are the release's own. */
  errors: number
}

/**
 * Keeps one record for each watched window. A navigation resets it, errors add to it, and a page's
 * report of a good start is passed on only while the record is good and free of errors.
 */
export function createPageHealth(releases: Releases) {
  const windows = new WeakMap<WebContents, Shown>()

  function watch({ webContents: contents }: BrowserWindow) {
    // The navigation handler and the map share this one object, so it is changed in place and must
    // not be replaced.
    const shown: Shown = { good: false, errors: 0 }
    windows.set(contents, shown)

    contents.on('did-navigate', (_event, url, status) => {
      const path = pagePath(url)
      const missing = releases.wasMissing(path)
      shown.errors = 0
      // A page missing from the release is not good, even if it was answered with a status such as
      // 200.
      shown.good = isOurs(url) && status >= 200 && status < 300 && !missing
      if (!isOurs(url) || shown.good) return
      shown.errors++
      tellError(`page ${path} answered ${missing ? '404 (not in the release)' : status}`, true)
    })
    contents.on('console-message', ({ level, message, sourceId, frame }) => {
      // Errors of embedded frames and of foreign pages say nothing about the release.
      if (level !== 'error' || frame?.parent || !isOurs(contents.getURL())) return
      // Rejected promises are left out here: "Uncaught (in promise) Error: x" doesn't match,
      // "Uncaught SyntaxError: x" does.
      if (/^Uncaught (?!\(in promise\))/.test(message)) addError(contents, message, sourceId)
    })
  }

  function addError(contents: WebContents, what: string, file: string) {
    // An error that names no file is laid to the page that is shown.
    const own = releases.whose(file || contents.getURL()) === 'release'
    const shown = windows.get(contents)
    if (own && shown) shown.errors++
    tellError(what, own)
  }

  function tellError(what: string, own: boolean) {
    releases.health({ err: 1, what: what.slice(0, 160), shared: !own })
  }

  /** Takes what the bridge reports of a page. */
  function report(contents: WebContents, news: unknown) {
    // Object() turns null or undefined into an empty object, so that news of any shape can be
    // taken apart.
    const { note, err, what, file, ok, href } = Object(news) as Record<string, unknown>
    if (typeof note === 'string') {
      releases.log(`bridge: ${note.slice(0, 200)}`)
    } else if (err) {
      addError(contents, String(what), typeof file === 'string' ? file : '')
    } else if (ok && typeof href === 'string') {
      const shown = windows.get(contents)
      // A report can arrive after the window has moved on; it must not vouch for the next page.
      const current = withoutFragment(href) === withoutFragment(contents.getURL())
      if (current && shown?.good && shown.errors === 0) releases.health({ ok: 1 })
    }
  }

  return { watch, report }
}

function pagePath(url: string) {
  const path = URL.parse(url)?.pathname.replace(/^\/+/, '') ?? ''
  try {
    return decodeURIComponent(path) || START_PAGE
  } catch {
    // A malformed escape such as a lone % makes decoding throw; the path then stays as it was
    // written.
    return path
  }
}

const withoutFragment = (url: string) => url.split('#', 1)[0]
