// Runs an Electron app on Node and an installed browser: node runtime/run.ts build/desktop/main.js FLAGS
//
// The app imports `electron` as always and gets what electron.ts offers. As with Electron, it is ready only when
// its own module has been read to the end: a top-level `await app.whenReady()` never ends.
import { registerHooks } from 'node:module'
import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { app } from './app.ts'

const url = new URL('electron.ts', import.meta.url).href
registerHooks({
  resolve: (name, context, next) => (name === 'electron' ? { url, shortCircuit: true } : next(name, context)),
})

const [node = '', runtime = '', entry = '', ...flags] = process.argv
// An installed application has no path of its own among its arguments.
process.argv = app.isPackaged ? [node, ...flags] : [node, entry, ...flags]
app.program = app.isPackaged ? [runtime, entry] : [runtime]

await import(pathToFileURL(resolve(entry)).href)
await app.start()
