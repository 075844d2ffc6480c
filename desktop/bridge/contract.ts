// Every call between a page and the shell: what it takes, what it answers, how it travels, who may ask.
// The preload (the page's side) and the bridge (the shell's side) are both made from this table.
import { constant, event, field, type Members, message, nameCalls, request } from './call.ts'
import { backup, offlineLeave } from './calls/backup.ts'
import { lan, offline, offlinePairing } from './calls/lan.ts'
import { clinicalLibrary } from './calls/library.ts'
import { clinicPaper, logs, pdf, print, printers } from './calls/paper.ts'
import { db, derivePin, journal, keys, onStorage, storage } from './calls/storage.ts'
import { part, text } from './calls/text.ts'
import { wa } from './calls/wa.ts'

/** What pages reach as `tavrelDesktop`. */
export type Bridge = Members<typeof contract>

export interface Info {
  version: string
  /** The operating system's own word: "win32" on Windows. */
  platform: string
  dev: boolean
  name: string
}

export interface Display {
  id: number
  /** Its place in the system's order, from 0. */
  i: number
  primary: boolean
  /** Its full size in pixels. */
  w: number
  h: number
}

export interface WindowWish {
  page: string
  otherDisplay?: boolean
  fullscreen?: boolean
}

export interface UpdateStatus {
  state: 'off' | 'idle' | 'checking' | 'downloading' | 'verifying' | 'ready' | 'error'
  version?: string
  percent?: number
  current?: string
  /** New page files wait for the next start. */
  uiReady?: boolean
}

/** What the bridge reports of a page's own scripts, so that a release of the page files can be judged. */
export type HealthReport = { note: string } | { err: 1; what: string; file: string } | { ok: 1; href: string }

export const contract = nameCalls({
  isDesktop: constant(true),
  info: request<() => Promise<Info | null>>({ refused: null }),
  displays: request<() => Promise<Display[]>>({ refused: [] }),
  clearCache: request<() => Promise<boolean>>({ refused: false }),
  dev: field<boolean>(false),
  openWindow: request<(wish: WindowWish) => Promise<boolean>>({
    refused: false,
    pass: (wish) => {
      const { page, otherDisplay, fullscreen } = part<WindowWish>(wish)
      return [{ page: page ?? '', otherDisplay: Boolean(otherDisplay), fullscreen: Boolean(fullscreen) }]
    },
  }),
  testOffline: request<(on: boolean) => Promise<boolean | null>>({
    refused: null,
    neutral: null,
    pass: (on) => [Boolean(on)],
  }),

  print,
  printers,
  backup,
  onStorage,
  storage,
  recovery: {
    /** The data cannot be read: the shell looks again, and shows the recovery page when it still can't. */
    open: request<() => Promise<boolean>>({ from: 'top', refused: false, neutral: false }),
  },
  logs,
  offlineLeave,
  clinicPaper,
  clinicalLibrary,
  offline,
  offlinePairing,
  keys,
  derivePin,
  journal,
  db,
  lan,

  updateStatus: request<() => Promise<UpdateStatus>>({ refused: { state: 'off' }, neutral: { state: 'off' } }),
  updateRestart: request<() => Promise<boolean>>({ refused: false, neutral: false }),
  updateEarly: request<(enabled: boolean) => Promise<boolean>>({ refused: false, neutral: false }),
  onUpdate: event<UpdateStatus>(),
  uiNote: request<(detail?: string) => Promise<boolean>>({
    refused: false,
    neutral: false,
    pass: (detail) => [text(detail).slice(0, 64)],
  }),

  pdf,
  wa,
})

/** Calls of the preload itself, which no page can make. */
export const inner = nameCalls(
  {
    health: message<(report: HealthReport) => void>({ from: 'top' }),
  },
  'tavrel:inner',
)
