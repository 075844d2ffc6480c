// The scripts that every page starts with, as text.
import { decode, encode, fromBase64, packPart, swapParts, toBase64, unpackPart } from './codec.ts'
import { connectShell } from './connection.ts'
import { findOwnFunctions } from './functions.ts'
import { createLink } from './link.ts'
import { announceSockets, announceWindows, awaitPreload, freeze, joinPreload } from './own.ts'
import { createContextBridge, createIpcRenderer, runPreload } from './preload.ts'
import { holdClicks, watchKeys, watchWindow } from './watch.ts'

/** The world that the preload script has to itself in every page. Its names are unknown to the page's own scripts. */
export const PRELOAD_WORLD = 'preload'
export const POST_TO_SHELL = 'postToShell'
export const RECEIVE_FROM_SHELL = 'receiveFromShell'

const write = (...functions: ((...args: never[]) => unknown)[]) => functions.join('\n')

/** Runs in the page's own world, before the preload script. */
export function ownScript(preload: string) {
  const functions = findOwnFunctions(preload).map((text) => `[${JSON.stringify(text)}, ${text}]`)
  return `(() => {
${write(awaitPreload, joinPreload, freeze, announceWindows, announceSockets, createLink, swapParts)}
if (window === top) awaitPreload(new Map([${functions}]))
})()`
}

/** Frames get no preload script, as in Electron. */
export function preloadScript(preload: string) {
  return `(() => {
if (/^(about:blank|data:text\\/html,#window-)/.test(location.href)) return
${write(connectShell, encode, decode, swapParts, packPart, unpackPart, toBase64, fromBase64, createLink)}
${write(watchKeys, holdClicks, watchWindow, runPreload, createIpcRenderer, createContextBridge)}
const shell = connectShell(${POST_TO_SHELL})
globalThis.${RECEIVE_FROM_SHELL} = shell.receive
if (location.protocol.startsWith('http')) watchKeys(shell)
if (window !== top) return
holdClicks(shell)
watchWindow(shell)
runPreload(shell, (require, module, exports) => {
${preload}
})
})()
//# sourceURL=electron/preload`
}
