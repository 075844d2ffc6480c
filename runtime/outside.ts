import { spawn } from 'node:child_process'
import { appendFileSync, existsSync } from 'node:fs'
import { dirname, resolve } from 'node:path'
import type { Shell } from 'electron'

/**
 * Hands addresses and files to the programs of the desktop.
 * DORVANI_OUTSIDE names a file that takes the requests instead, one JSON line each.
 */
export const shell = {
  async openExternal(url: string) {
    const address = new URL(url).href
    if (record('openExternal', address)) return
    // Explorer takes an address with a question mark for a folder.
    const problem = await open({ win32: ['rundll32', 'url.dll,FileProtocolHandler', address] }, address)
    if (problem) throw new Error(problem)
  },

  async openPath(path: string) {
    const file = resolve(path)
    if (record('openPath', file)) return ''
    return existsSync(file) ? open({}, file) : `There is no file ${file}.`
  },

  showItemInFolder(path: string) {
    const file = resolve(path)
    if (record('showItemInFolder', file)) return
    void open({ win32: ['explorer', `/select,${file}`], darwin: ['open', '-R', file] }, dirname(file))
  },
} satisfies Partial<Shell>

function record(call: string, target: string) {
  const file = process.env.DORVANI_OUTSIDE
  if (file) appendFileSync(file, `${JSON.stringify({ call, target })}\n`)
  return Boolean(file)
}

const OPENERS: Partial<Record<NodeJS.Platform, string>> = { win32: 'explorer', darwin: 'open' }

/** Opens the target, or runs the system's own command where one is named. Answers with what went wrong, or "". */
function open(commands: Partial<Record<NodeJS.Platform, [string, ...string[]]>>, target: string) {
  const [program, ...args] = commands[process.platform] ?? [OPENERS[process.platform] ?? 'xdg-open', target]
  return new Promise<string>((answer) => {
    const child = spawn(program, args, { detached: true, stdio: 'ignore' })
    child.on('error', (reason) => answer(reason.message))
    // Explorer ends with 1 also when all went well.
    child.on('exit', (code) =>
      answer(code === 0 || program === 'explorer' ? '' : `${program} could not open ${target}.`),
    )
    child.unref()
    // Some openers run as long as what they opened.
    setTimeout(answer, 3000, '').unref()
  })
}
