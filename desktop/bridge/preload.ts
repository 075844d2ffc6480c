// Runs in every page of the application before any of the page's own scripts, in a world of its own.
import { contextBridge, ipcRenderer } from 'electron'
import { type Call, type Calls, isCall } from './call.ts'
import { contract, inner } from './contract.ts'
import { watchHealth } from './health.ts'

const bridge = expose(contract)

// Pages and tests learn of the development cut-off as they would of a real one.
const { testOffline } = bridge as { testOffline: (on: unknown) => Promise<unknown> }
bridge.testOffline = async (on: unknown) => {
  const cut = await testOffline(on)
  if (cut === true) window.dispatchEvent(new Event('tavrel-test-offline'))
  if (cut === false) window.dispatchEvent(new Event('tavrel-test-online'))
  return cut
}

contextBridge.exposeInMainWorld('tavrelDesktop', bridge)
watchHealth((report) => ipcRenderer.send(inner.health.channel, report))

function expose(calls: Calls) {
  const members: Record<string, unknown> = {}
  for (const [name, entry] of Object.entries(calls)) members[name] = isCall(entry) ? member(entry) : expose(entry)
  return members
}

function member(call: Call): unknown {
  const pass = call.pass ?? ((...given: unknown[]) => given)
  switch (call.way) {
    case 'constant':
      return call.value
    case 'field':
      return askNow(call)
    case 'sync':
      return (...given: unknown[]) => askNow(call, ...pass(...given))
    case 'request':
      return async (...given: unknown[]) => {
        try {
          return await ipcRenderer.invoke(call.channel, ...pass(...given))
        } catch (reason) {
          if ('neutral' in call) return call.neutral
          throw reason
        }
      }
    case 'message':
      return (...given: unknown[]) => {
        try {
          ipcRenderer.send(call.channel, ...pass(...given))
        } catch {
          // The page is closing.
        }
      }
    case 'event':
      return (listener: unknown) => subscribe(call.channel, listener)
  }
}

function subscribe(channel: string, listener: unknown) {
  if (typeof listener !== 'function') return () => {}
  const heard = (_event: unknown, news: unknown) => {
    try {
      listener(news)
    } catch {
      // One bad listener must not stop the later events.
    }
  }
  ipcRenderer.on(channel, heard)
  return () => void ipcRenderer.removeListener(channel, heard)
}

function askNow(call: Extract<Call, { way: 'sync' | 'field' }>, ...asked: unknown[]) {
  try {
    const answer = ipcRenderer.sendSync(call.channel, ...asked) as { value?: unknown; failed?: string } | undefined
    if (answer && 'value' in answer) return answer.value
    throw new Error(answer?.failed ?? `${call.channel} was not answered`)
  } catch (reason) {
    if ('neutral' in call) return call.neutral
    throw reason
  }
}
