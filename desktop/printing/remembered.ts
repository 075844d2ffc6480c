// One printer for each kind of paper, in printers.json of the profile.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { PaperKind, PrinterChoice } from '../bridge/calls/paper.ts'
import { replaceFile } from '../files.ts'
import { fieldsOf, isPaperKind, PAPER_KINDS, readChoice } from './settings.ts'

export type RememberedPrinters = ReturnType<typeof rememberPrinters>

export function rememberPrinters(profile: string, note: (line: string) => void) {
  const file = join(profile, 'printers.json')

  function get() {
    const stored = fieldsOf(readStored(file))
    const kinds: Partial<Record<PaperKind, PrinterChoice>> = {}
    for (const kind of PAPER_KINDS) {
      const choice = readChoice(stored[kind])
      if (choice) kinds[kind] = choice
    }
    return kinds
  }

  /** Null forgets the printer of this kind. False when nothing was written. */
  function set(kind: unknown, value: unknown) {
    const choice = readChoice(value)
    if (!isPaperKind(kind) || (!choice && value !== null)) return false
    try {
      // An undefined entry isn't written.
      replaceFile(file, JSON.stringify({ ...get(), [kind]: choice }))
      return true
    } catch (reason) {
      note(`printers: not saved: ${reason instanceof Error ? reason.message : reason}`)
      return false
    }
  }

  return { get, set }
}

function readStored(file: string): unknown {
  try {
    return JSON.parse(readFileSync(file, 'utf8'))
  } catch {
    return undefined
  }
}
