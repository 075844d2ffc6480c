// What a preload script gets from `electron`, in the world of its own that it has in every page.
// Written into the page as text, with the other files of this folder.
import type { Connection } from './connection.ts'
import { createLink } from './link.ts'

// biome-ignore lint/suspicious/noExplicitAny: listeners and functions of any signature
type Any = any
type Listener = (event: object, ...args: Any[]) => void
export type Preload = (require: (name: string) => unknown, module: { exports: object }, exports: object) => void

export function runPreload(shell: Connection, preload: Preload) {
  const electron = { ipcRenderer: createIpcRenderer(shell), contextBridge: createContextBridge(shell) }
  const module = { exports: {} }
  const require = (name: string) => {
    if (name === 'electron') return electron
    throw new Error(`module not found: ${name}`)
  }
  preload(require, module, module.exports)
}

export function createIpcRenderer({ send, wait, invoke, listeners }: Connection) {
  const ipcRenderer = {
    send(channel: string, ...args: unknown[]) {
      send('shell', 'send', channel, args)
    },
    sendSync: (channel: string, ...args: unknown[]) => wait('shell', channel, args),
    invoke: async (channel: string, ...args: unknown[]) => invoke(channel, args),
    on(channel: string, listener: Listener) {
      const known = listeners.get(channel) ?? new Set()
      listeners.set(channel, known.add(listener))
      return ipcRenderer
    },
    once(channel: string, listener: Listener) {
      const once: Listener = (...news) => {
        ipcRenderer.removeListener(channel, once)
        listener(...news)
      }
      return ipcRenderer.on(channel, once)
    },
    removeListener(channel: string, listener: Listener) {
      listeners.get(channel)?.delete(listener)
      return ipcRenderer
    },
    removeAllListeners(channel: string) {
      listeners.delete(channel)
      return ipcRenderer
    },
  }
  return ipcRenderer
}

export function createContextBridge({ ask }: Connection) {
  const channel = document.createElement('i')
  const callPage = createLink(channel, 'preload', {
    open: (url: string, name: string, features: string) => ask('open', url, name, features),
    connect: (url: string) => ask('connect', url),
  })
  // An event can carry an element from one world into the other. The page's own scripts haven't run yet.
  document.dispatchEvent(new MouseEvent('preload', { relatedTarget: channel }))
  return {
    exposeInMainWorld(name: string, api: unknown) {
      callPage('expose', name, api)
    },
    executeInMainWorld({ func, args = [] }: { func: (...args: Any[]) => Any; args?: Any[] }) {
      return callPage('run', String(func), ...args)
    },
  }
}
