// Copies of this PC's data: kept here, exported, restored.
import { event, request } from '../call.ts'
import { cut, part, text } from './text.ts'

/** `ok`, or an error word; each action adds members of its own. */
export interface BackupAnswer {
  ok: boolean
  error?: string
  cancelled?: boolean
  [member: string]: unknown
}

/**
 * Builds a request for the top page alone: the same page inside a frame is refused with `denied`,
 * and a shell that fails or doesn't answer gives `ipc`. An absent `pass` is left out altogether,
 * not set to undefined.
 */
const action = <F extends (...args: never[]) => Promise<BackupAnswer>>(pass?: (...given: unknown[]) => unknown[]) =>
  request<F>({
    from: 'top',
    refused: { ok: false, error: 'denied' } as Awaited<ReturnType<F>>,
    neutral: { ok: false, error: 'ipc' } as Awaited<ReturnType<F>>,
    ...(pass && { pass }),
  })

/**
 * A longer password is cut without an error. Setting and restoring must share this limit: a code
 * of 250 characters is set as its first 200, and `restore` cuts what is typed later to the same
 * 200.
 */
const PASSWORD = 200

export const backup = {
  status: action<() => Promise<BackupAnswer>>(),
  now: action<() => Promise<BackupAnswer>>(),
  newCode: action<() => Promise<BackupAnswer>>(),
  setCode: action<(code: string, old?: string | null, how?: { lost?: boolean }) => Promise<BackupAnswer>>(
    (code, old, how) => [
      cut(code, PASSWORD),
      old === undefined || old === null ? null : cut(old, PASSWORD),
      part<{ lost: boolean }>(how).lost ? { lost: true } : null,
    ],
  ),
  folder: action<(wish?: 'choose' | 'clear') => Promise<BackupAnswer>>((wish) => [
    wish === 'clear' ? 'clear' : 'choose',
  ]),
  openFolder: action<(which?: 'second' | '') => Promise<BackupAnswer>>((which) => [which === 'second' ? 'second' : '']),
  export: action<(password?: string) => Promise<BackupAnswer>>((password) => [
    typeof password === 'string' ? cut(password, PASSWORD) : '',
  ]),
  restore: action<(copy: string | { id?: string; code?: string }) => Promise<BackupAnswer>>((copy) => {
    // A copy named by a plain string goes on as it is, with no code and no cut.
    if (typeof copy === 'string') return [copy]
    const { id, code } = part<{ id: string; code: string }>(copy)
    // The object is built anew, so other members stay behind: `{ id: 7 }` goes as `{ id: '7',
    // code: '' }`.
    return [{ id: text(id), code: cut(code, PASSWORD) }]
  }),
  restoreFile: action<(password: string) => Promise<BackupAnswer>>((password) => [cut(password, PASSWORD)]),
  onChange: event<void>(),
}

/** Leaving the offline workplace on this PC. */
export const offlineLeave = action<() => Promise<BackupAnswer>>()
