// Joins the live layers to the page: its stores, channels, storage and events.
import type {} from '../boot.ts'
import { createBrowserStore } from '../browser-store.rules.ts'
import type { LiveMessage } from '../hearing.rules.ts'
import { createSafeStorage } from '../safe-storage.rules.ts'
import type {} from '../stores.ts'
import { timers } from '../timers.ts'
import { createLive, type Live } from './factory.rules.ts'
import type { HostStore } from './options.rules.ts'

/**
 * Declared with `var`, because `let` and `const` would not become members of `globalThis` for
 * TypeScript.
 */
declare global {
  /** Absent on pages that share no data with other windows. */
  var TAVLIVE: Live | undefined
}

declare module '../boot.ts' {
  interface AccountBoot {
    /** Units whose records are merged, not replaced, wherever they meet. */
    merges?: Record<string, 1>
  }
}

/**
 * Hands the factory everything it needs from the browser as functions. `TAVBOOT` and `TAVACCOUNT`
 * are read at each call, so values that are set or replaced after the installation are seen too.
 */
export function install() {
  globalThis.TAVLIVE = createLive({
    store: findStore,
    storage: createSafeStorage({
      // Where the browser blocks storage, merely naming `localStorage` can throw. Named inside the
      // functions, it throws when one is called and not while this object is built.
      getItem: (key) => localStorage.getItem(key),
      setItem: (key, text) => localStorage.setItem(key, text),
      removeItem: (key) => localStorage.removeItem(key),
      keys: () => Object.keys(localStorage),
    }),
    boot: () => globalThis.TAVBOOT,
    account: () => globalThis.TAVACCOUNT,
    now: () => Date.now(),
    timers,
    random: Math.random,
    // A channel doesn't deliver a message to the object that posted it, so a window doesn't hear
    // itself here. If no channel can be made, the answer is a sender that does nothing, and
    // callers need no check of their own.
    connect(name, hear) {
      try {
        const channel = new BroadcastChannel(name)
        channel.onmessage = ({ data }) => hear(data)
        return (message: LiveMessage) => channel.postMessage(message)
      } catch {
        return () => {}
      }
    },
    // The browser fires this event in the other windows, not in the one that wrote. The key is
    // null when the whole storage was cleared.
    onStored: (step) => addEventListener('storage', ({ key }) => step(key)),
    // Leaving a page can fire both events, so `step` has to bear being run twice in a row.
    onHide(step) {
      addEventListener('pagehide', step)
      document.addEventListener('visibilitychange', () => document.visibilityState === 'hidden' && step())
    },
    onSync: (step) => document.addEventListener('tavcloud', step),
    announce: (event, detail) => document.dispatchEvent(new CustomEvent(event, { detail })),
    warn: (text, ...about) => console.warn(text, ...about),
    error: (text, reason) => console.error(text, reason),
  })
}

/** By its name at every use: the write guard replaces the stores' members. */
function findStore(key: string): HostStore {
  const stores = globalThis.TAVSTORE
  // Without `TAVSTORE`, or for a key that it doesn't list, the records live in localStorage, and
  // `on: false` tells the layer so.
  if (!stores?.keys.includes(key)) return { on: false, ...inBrowser(key) }
  return {
    on: stores.on,
    read: () => TAVSTORE.read(key),
    rows: (names) => TAVSTORE.rows(key, names),
    put: (records) => TAVSTORE.put(key, records),
    del: (names) => TAVSTORE.del(key, names),
    rest: (fields) => TAVSTORE.rest(key, fields),
    kept: () => TAVSTORE.kept(key),
  }
}

const inBrowser = (key: string) =>
  createBrowserStore(key, {
    getItem: (key) => localStorage.getItem(key),
    setItem: (key, text) => localStorage.setItem(key, text),
  })
