// Printing, PDF, support file and a clinic's sealed papers.
import { request } from '../call.ts'
import { text } from './text.ts'

/**
 * Also the key of the choices that `printers.get` answers, where a kind without a choice may be
 * absent.
 */
export type PaperKind = 'receipt' | 'label' | 'a4' | 'a5' | 'other'

export interface PrintOptions {
  /** A size in mm, or a name. */
  paper?: 'A4' | 'A5' | [width: number, height: number]
  landscape?: boolean
  kind?: PaperKind
  copies?: number
}

export interface PrintAnswer {
  ok: boolean
  cancelled?: boolean
  reason?: string
  printer?: string
  fallback?: boolean
}

export interface PrinterChoice {
  name: string
  /** Prints without the system's dialog. */
  silent: boolean
  copies: number
}

/**
 * The printer's name is there only after `ok` is checked. `print` is also the answer when the
 * shell fails or can't be reached, so it doesn't prove that a printer was tried.
 */
export type PrinterTest =
  { ok: true; printer: string } | { ok: false; error: 'none' | 'gone' | 'busy' | 'print' | 'denied'; reason?: string }

/**
 * `path` exists only when `ok` is true. A failure may carry `cancelled`, `error` or neither, so a
 * caller can't count on an error word.
 */
export type SavedFile = { ok: true; path: string } | { ok: false; cancelled?: boolean; error?: string }

export interface ClinicPaper {
  id: string
  unit: string
  doctor?: string
  bytes?: Uint8Array
}

/**
 * Refusal and failure both give a bare `ok: false` without a reason.
 */
export const print = request<(options?: PrintOptions) => Promise<PrintAnswer>>({
  from: 'top',
  refused: { ok: false },
  neutral: { ok: false },
})

export const printers = {
  list: request<() => Promise<{ ok: boolean; printers?: { name: string; label: string }[]; error?: string }>>({
    from: 'top',
    refused: { ok: false, error: 'denied' },
    neutral: { ok: false },
  }),
  get: request<() => Promise<{ ok: boolean; kinds?: Partial<Record<PaperKind, PrinterChoice>>; error?: string }>>({
    from: 'top',
    refused: { ok: false, error: 'denied' },
    neutral: { ok: false },
  }),
  set: request<(kind: PaperKind, choice: PrinterChoice | null) => Promise<{ ok: boolean; error?: string }>>({
    from: 'top',
    refused: { ok: false, error: 'denied' },
    neutral: { ok: false },
    // An omitted choice goes as null, so the service sees one form of "no choice". A given choice
    // passes unchecked, its name and number of copies included, and `kind` is only made text, not
    // compared with the known kinds.
    pass: (kind, choice) => [text(kind), choice ?? null],
  }),
  test: request<(kind: PaperKind) => Promise<PrinterTest>>({
    from: 'top',
    refused: { ok: false, error: 'denied' },
    neutral: { ok: false, error: 'print' },
    pass: (kind) => [text(kind)],
  }),
}

export const logs = {
  save: request<(language?: 'ar' | 'en') => Promise<SavedFile>>({
    from: 'top',
    refused: { ok: false, error: 'denied' },
    neutral: { ok: false, error: 'ipc' },
    // Whatever isn't exactly 'en' becomes 'ar', a missing language included.
    pass: (language) => [language === 'en' ? 'en' : 'ar'],
  }),
}

/**
 * Asked from `clinic-doctor.html` alone; any other page gets `denied`. `bytes` is optional both in
 * the paper and in the answer, for either action, so the types don't force a 'save' to bring them
 * or a 'read' to return them.
 */
export const clinicPaper = request<
  (
    action: 'save' | 'read',
    paper: ClinicPaper,
  ) => Promise<{ ok: true; mime: string; bytes?: Uint8Array } | { ok: false; error: string }>
>({
  from: 'clinic-doctor.html',
  refused: { ok: false, error: 'denied' },
  neutral: { ok: false, error: 'storage' },
})

export const pdf = request<
  (document: { html: string }) => Promise<{ ok: true; base64: string } | { ok: false; error: string }>
>({
  refused: { ok: false, error: 'denied' },
  neutral: { ok: false, error: 'ipc' },
  // The cast admits a missing argument: `pdf()` sends `{ html: '' }`, where reading `html`
  // directly would throw and end as `ipc`. Other members of the document don't travel.
  pass: (document) => [{ html: text((document as { html?: unknown } | undefined)?.html) }],
})
