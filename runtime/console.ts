/*
 * Turns three kinds of browser events, console calls, uncaught exceptions and log entries, into
 * ConsoleLine objects and hands them to one callback. A set of context ids, updated as contexts
 * are created, tells whether a console call or an exception came from a frame within the page.
 */
import { toShell } from './addresses.ts'
import type { Cdp, Protocol } from './cdp.ts'

export interface ConsoleLine {
  level: 'debug' | 'info' | 'warning' | 'error'
  message: string
  sourceId: string
  lineNumber: number
  /** Written by a frame within the page. */
  isInner?: boolean
}

/** Hears what a page's scripts write to the console, and their uncaught errors. */
export function watchConsole(cdp: Cdp, mainFrame: string, tell: (line: ConsoleLine) => void) {
  /** The worlds in which scripts of inner frames run. */
  const inner = new Set<number>()
  cdp.on('Runtime.executionContextCreated', ({ context: { id, auxData } }) => {
    // An id that was marked for an inner frame and comes again for the main frame must be
    // unmarked, or the page's own lines would count as inner.
    if (auxData?.frameId === mainFrame) inner.delete(id)
    else inner.add(id)
  })
  cdp.on('Runtime.consoleAPICalled', ({ type, args, stackTrace, executionContextId }) => {
    const message = args.map(describe).join(' ')
    const isInner = inner.has(executionContextId)
    tell({ level: LEVELS[type] ?? 'info', message, ...place(stackTrace?.callFrames[0]), isInner })
  })
  cdp.on('Runtime.exceptionThrown', ({ exceptionDetails: details }) => {
    const { text, exception, stackTrace, executionContextId = 0 } = details
    // Keeps the first line of the description, which leaves a stack out of the message.
    const thrown = exception ? describe(exception).split('\n', 1) : ''
    const where = place(details.url ? { ...details, url: details.url } : stackTrace?.callFrames[0])
    tell({ level: 'error', message: `${text} ${thrown}`.trim(), ...where, isInner: inner.has(executionContextId) })
  })
  cdp.on('Log.entryAdded', ({ entry }) => {
    const { level, text, url = '', lineNumber = 0 } = entry
    tell({ level: level === 'verbose' ? 'debug' : level, message: toShell(text), ...place({ url, lineNumber }) })
  })
}

const LEVELS: { [Type in Protocol.Runtime.consoleAPICalledPayload['type']]?: ConsoleLine['level'] } = {
  debug: 'debug',
  warning: 'warning',
  error: 'error',
  assert: 'error',
}

function describe({ value, unserializableValue, description, type }: Protocol.Runtime.RemoteObject) {
  return String(value ?? unserializableValue ?? description ?? type)
}

function place({ url, lineNumber } = { url: '', lineNumber: -1 }) {
  return { sourceId: toShell(url), lineNumber: lineNumber + 1 }
}
