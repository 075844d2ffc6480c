// A clinic's attached papers: one file each, sealed for this PC's user.
import { randomUUID } from 'node:crypto'
import { mkdirSync, readFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { SafeStorage } from 'electron'
import { contract } from '../bridge/contract.ts'
import type { ShellBridge } from '../bridge/shell.ts'
import { errorCode, replaceFile } from '../files.ts'
import { findReader, isUuid, type MayHave, type ReaderOptions } from './reader.ts'

export interface ClinicPaperOptions extends ReaderOptions {
  /** The profile folder. */
  profile: string
  safe: Pick<SafeStorage, 'encryptString' | 'decryptString'>
}

interface Stored {
  mime: string
  /** The account id of the doctor to whom the paper belongs. */
  doctor: string
  /** Base64. */
  bytes: string
}

const LARGEST = 10 * 1024 * 1024

/** What fails at the disk or the sealing is raised: the page then gets the call's neutral answer, "storage". */
export function answerClinicPapers(bridge: Pick<ShellBridge, 'answer'>, options: ClinicPaperOptions) {
  const { profile, safe } = options

  bridge.answer(contract.clinicPaper, (_page, action, paper) => {
    const { id, unit, doctor, bytes } = Object(paper) as Record<string, unknown>
    const mayHave = findReader(unit, options)
    if (!mayHave || !isUuid(id)) return refuse('denied')
    const file = join(profile, 'clinic-papers', String(unit), `${id}.bin`)
    if (action === 'save') return save(file, mayHave, doctor, bytes)
    if (action === 'read') return read(file, mayHave)
    return refuse('denied')
  })

  function save(file: string, mayHave: MayHave, doctor: unknown, bytes: unknown) {
    if (!isUuid(doctor) || !mayHave(doctor)) return refuse('denied')
    if (!(bytes instanceof Uint8Array) || !bytes.length || bytes.length > LARGEST) return refuse('size')
    const mime = typeOf(bytes)
    if (!mime) return refuse('type')
    const before = open(file)
    if (before && !mayHave(before.doctor)) return refuse('denied')

    const paper: Stored = { mime, doctor, bytes: Buffer.from(bytes).toString('base64') }
    mkdirSync(dirname(file), { recursive: true, mode: 0o700 })
    replaceFile(file, safe.encryptString(JSON.stringify(paper)), {
      mode: 0o600,
      temporary: `${file}.${randomUUID()}.tmp`,
    })
    return { ok: true as const, mime }
  }

  function read(file: string, mayHave: MayHave) {
    const paper = open(file)
    if (!paper) return refuse('missing')
    if (!mayHave(paper.doctor)) return refuse('denied')
    // A copy, since a small Buffer would take its neighbours in the shell's memory along.
    return { ok: true as const, mime: paper.mime, bytes: new Uint8Array(Buffer.from(paper.bytes, 'base64')) }
  }

  function open(file: string): Stored | undefined {
    try {
      return JSON.parse(safe.decryptString(readFileSync(file)))
    } catch (reason) {
      if (errorCode(reason) === 'ENOENT') return undefined
      throw reason
    }
  }
}

const refuse = (error: 'denied' | 'size' | 'type' | 'missing') => ({ ok: false as const, error })

/** The type of a paper by its first bytes, whatever its name says. */
export function typeOf(bytes: Uint8Array) {
  const start = Buffer.from(bytes.subarray(0, 12)).toString('latin1')
  if (start.startsWith('%PDF-')) return 'application/pdf'
  if (start.startsWith('\x89PNG\r\n\x1a\n')) return 'image/png'
  if (start.startsWith('\xff\xd8\xff')) return 'image/jpeg'
  if (start.startsWith('RIFF') && start.endsWith('WEBP') && start.length === 12) return 'image/webp'
  return undefined
}
