// The shell's local error log, and the one text file that a person can save for the support staff.
import {
  appendFileSync,
  closeSync,
  existsSync,
  fstatSync,
  mkdirSync,
  openSync,
  readSync,
  renameSync,
  statSync,
} from 'node:fs'
import { join } from 'node:path'
import { format } from 'node:util'
import { allow } from './filter.ts'
import { type ProgramTexts, readVocabulary, type Vocabulary } from './words.ts'

export type ErrorLog = ReturnType<typeof createErrorLog>

const LARGEST_FILE = 256 * 1024
const LONGEST_ENTRY = 2000
const MOST_TIMES = 5
const MOST_ENTRIES = 2000
/** How much of each log's end the support file holds, in bytes. */
const BUNDLED = 64 * 1024

export function createErrorLog({
  folder,
  now = Date.now,
  ...texts
}: ProgramTexts & { folder: () => string; now?: () => number }) {
  /** How often each entry was written in this run. */
  const written = new Map<string, number>()
  let full = false
  let vocabulary: Vocabulary | undefined

  const time = () => new Date(now()).toISOString()

  function filter(text: string) {
    vocabulary ??= readVocabulary(texts)
    return allow(text, vocabulary)
  }

  /**
   * The kind is a word such as "note" (the shell's own) or "page" (a page that ended or hangs).
   * False when the line was said too often or the disk refused it.
   */
  function write(kind: string, what: unknown) {
    try {
      const text = filter(describe(what))
      const entry = `${kind} ${text.slice(0, 300)}`
      const times = (written.get(entry) ?? 0) + 1
      full ||= times === 1 && written.size === MOST_ENTRIES
      if (full || times > MOST_TIMES) return false
      const last = times === MOST_TIMES ? ` (said ${times} times: not written again in this run)` : ''
      append(folder(), `${time()} ${kind} ${text.replaceAll('\n', '\n    ').slice(0, LONGEST_ENTRY)}${last}\n`)
      written.set(entry, times)
      return true
    } catch {
      return false
    }
  }

  return {
    write,

    /** From now on the error console is written into the log as well. */
    console() {
      for (const way of ['error', 'warn'] as const) {
        const print = console[way]
        console[way] = (...given: unknown[]) => {
          print(...given)
          write('error', format(...given))
        }
      }
    },

    /** The support file's text: facts about this PC, then the end of each log that can be read. */
    bundle({ info, files }: { info: Record<string, unknown>; files: [title: string, path: string][] }) {
      const lines = ['Dorvani — support file', time(), '']
      for (const [name, value] of Object.entries(info)) {
        lines.push(
          `${name}: ${String(value)
            .replace(/[^ -~]/g, '')
            .slice(0, 200)}`,
        )
      }
      const own: typeof files = [
        ['errors', join(folder(), 'errors.log')],
        ['errors (older)', join(folder(), 'errors.1.log')],
      ]
      for (const [title, path] of [...own, ...files]) {
        const end = readEnd(path)
        if (end === undefined) continue
        lines.push(
          '',
          `===== ${title} =====`,
          filter(end)
            .replace(/\n{3,}/g, '\n\n')
            .replace(/\n$/, ''),
        )
      }
      return `${lines.join('\n').replaceAll('\n', '\r\n')}\r\n`
    },

    allow: filter,
  }
}

function describe(what: unknown) {
  if (!(what instanceof Error)) return String(what)
  const calls = (what.stack ?? '').split('\n').filter((line) => /^\s+at /.test(line))
  return [`${what.name}: ${what.message}`, ...calls.slice(0, 8)].join('\n')
}

function append(folder: string, line: string) {
  const file = join(folder, 'errors.log')
  mkdirSync(folder, { recursive: true })
  if ((statSync(file, { throwIfNoEntry: false })?.size ?? 0) > LARGEST_FILE) startGeneration(folder)
  appendFileSync(file, line)
}

function startGeneration(folder: string) {
  const older = join(folder, 'errors.1.log')
  try {
    if (existsSync(older)) renameSync(older, join(folder, 'errors.2.log'))
    renameSync(join(folder, 'errors.log'), older)
  } catch {
    // Somebody has one of them open: the current file grows on until they are done.
  }
}

function readEnd(path: string) {
  let file: number | undefined
  try {
    file = openSync(path, 'r')
    const { size } = fstatSync(file)
    const bytes = Buffer.alloc(Math.min(size, BUNDLED))
    return bytes.toString('utf8', 0, readSync(file, bytes, 0, bytes.length, size - bytes.length))
  } catch {
    return undefined
  } finally {
    if (file !== undefined) closeSync(file)
  }
}
