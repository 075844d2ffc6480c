// Every call between a page and the shell: what it takes, what it answers, how it travels, who may ask.
// The preload (the page's side) and the bridge (the shell's side) are both made from this table.
import { constant, field, type Members, message, nameCalls, request } from './call.ts'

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

/** What the bridge reports of a page's own scripts, so that a release of the page files can be judged. */
export type HealthReport = { note: string } | { err: 1; what: string; file: string } | { ok: 1; href: string }

export const contract = nameCalls({
  isDesktop: constant(true),
  info: request<() => Promise<Info | null>>({ refused: null }),
  displays: request<() => Promise<Display[]>>({ refused: [] }),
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
  uiNote: request<(detail?: string) => Promise<boolean>>({
    refused: false,
    neutral: false,
    pass: (detail) => [text(detail).slice(0, 64)],
  }),
})

/** Calls of the preload itself, which no page can make. */
export const inner = nameCalls(
  {
    health: message<(report: HealthReport) => void>({ from: 'top' }),
  },
  'tavrel:inner',
)

/** An argument as text; the empty text when it is absent. */
function text(value: unknown) {
  return value === undefined || value === null ? '' : String(value)
}

function part<T extends object>(value: unknown): Partial<T> {
  return value !== null && typeof value === 'object' ? value : {}
}
