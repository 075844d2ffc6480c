import type { EventEmitter } from 'node:events'
import { headless } from './browser.ts'
import type { Cdp } from './cdp.ts'
import { watchConsole } from './console.ts'
import { Exchange } from './exchange.ts'
import { Navigation } from './navigation.ts'
import type { Message } from './page/message.ts'
import { ownScript, POST_TO_SHELL, PRELOAD_WORLD, preloadScript } from './page/scripts.ts'
import { giveUp } from './protocol.ts'
import { guardSockets } from './sockets.ts'
import type { WebRequest } from './web-request.ts'

export type Page = ReturnType<typeof holdPage>

export interface PageOptions {
  /** Hears what happens in the page. */
  contents: EventEmitter
  answer: (message: Message) => unknown
  /** The text of the preload script. */
  preload: string
  /** Another page has already sent it to its address. */
  isPopup: boolean
  /** Whether the page's own scripts run. */
  javascript: boolean
  rules: WebRequest
}

/** Takes hold of a page, which then runs its first script. */
export function holdPage(cdp: Cdp, targetId: string, options: PageOptions) {
  const { contents, answer, preload, isPopup, javascript, rules } = options
  const navigation = new Navigation(cdp, targetId, contents, isPopup)
  const exchange = new Exchange(cdp, targetId, answer)
  watchConsole(cdp, targetId, ({ isInner, ...line }) => {
    const top = { url: navigation.url, parent: null }
    contents.emit('console-message', { ...line, frame: isInner ? { url: '', parent: top } : top })
  })
  cdp.on('Network.loadingFailed', ({ requestId }) => giveUp(requestId))
  cdp.on('Page.javascriptDialogOpening', ({ type }) => {
    // A page that doesn't want to be left stays, as in Electron. The other questions are for a person, or a test.
    if (type === 'beforeunload') contents.emit('unload-refused')
    else if (!headless || process.env.DORVANI_DEBUG === '1') return
    cdp.tell('Page.handleJavaScriptDialog', { accept: false })
  })

  const ready = Promise.all([
    cdp.send('Page.enable'),
    cdp.send('Runtime.enable'),
    cdp.send('Log.enable'),
    cdp.send('Network.enable', { maxTotalBufferSize: 0, maxResourceBufferSize: 0, maxPostDataSize: 0 }),
    cdp.send('Runtime.addBinding', { name: POST_TO_SHELL, executionContextName: PRELOAD_WORLD }),
    cdp.send('Page.addScriptToEvaluateOnNewDocument', { source: ownScript(preload) }),
    cdp.send('Page.addScriptToEvaluateOnNewDocument', { source: preloadScript(preload), worldName: PRELOAD_WORLD }),
    cdp.send('Emulation.setScriptExecutionDisabled', { value: !javascript }),
    cdp.send('Runtime.runIfWaitingForDebugger'),
  ])
  return { cdp, targetId, navigation, exchange, ready, connect: guardSockets(cdp, rules) }
}
