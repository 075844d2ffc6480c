// Empties the pages' own storage after a restore or a reset.
import type { BrowserWindow, BrowserWindowConstructorOptions, Session } from 'electron'
import { ORIGIN } from '../origin.ts'

export interface ClearPagesOptions {
  session: Pick<Session, 'clearStorageData' | 'flushStorageData'>
  open: (options: BrowserWindowConstructorOptions) => BrowserWindow
  /** Keep what was not sent yet, and how this PC looks. */
  work: boolean
  /** A workplace whose unsent work must go all the same: the restore brings it back. */
  back?: string
}

export async function clearPages({ session, open, work, back }: ClearPagesOptions) {
  const storages = ['indexdb', 'cachestorage', 'serviceworkers'] as const
  await session.clearStorageData({ origin: ORIGIN, storages: work ? [...storages] : ['localstorage', ...storages] })
  if (!work) return
  // Only a page of the origin reaches single keys. This one runs no script of its own.
  const window = open({
    show: false,
    webPreferences: { sandbox: true, contextIsolation: true, nodeIntegration: false },
  })
  try {
    await window.loadURL(`${ORIGIN}/__empty`)
    const page = window.webContents
    const keys: string[] = await page.executeJavaScript('Object.keys(localStorage)')
    const gone = keys.filter((key) => !staysAfterRestore(key, back))
    await page.executeJavaScript(`${JSON.stringify(gone)}.forEach((key) => localStorage.removeItem(key))`)
    session.flushStorageData()
  } finally {
    window.destroy()
  }
}

const OUTBOX = /^tavrel\.cloud\.(out|bad|early)\./
const KEPT = [
  /^tavrel\.(theme|lang|onboarded|lockd|pin\.tries)$/,
  /^tavrel\.(cloud\.(out|bad|early)|pf\.out|cat\.(out|lift)|clinic\.hw|wa\.inflight)\../s,
  /^tavrel\.(ph|doc|lab|desk|clinic)\.(theme|mini|ui|stnok|quick)$/,
]

/** Whether a key of the pages' storage outlasts a restore that keeps unsent work. */
export function staysAfterRestore(key: string, back = '') {
  if (!key.startsWith('tavrel')) return true
  if (back && OUTBOX.test(key) && key.includes(back)) return false
  return KEPT.some((kept) => kept.test(key))
}
