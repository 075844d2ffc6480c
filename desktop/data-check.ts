import type { Database, DatabaseState } from './data/database.ts'

/** The database's own state, or "key" when this device's key cannot be read. */
export type DataState = DatabaseState | 'key'

export interface DataCheckOptions {
  look: () => DataState
  database: Pick<Database, 'file' | 'reopen'>
  /** Reads the whole file page by page: true when it is damaged. Says early when that will outlast the patience. */
  checkFile: (path: string, patience: number, willLast: () => void) => Promise<boolean>
  /** Whether the file must be read whole: the last run ended uncleanly, or there is no copy to fall back on. */
  mustRead: boolean
  /** Damage that was found only after the application had started. */
  damagedLater: () => void
  sleep: (ms: number) => Promise<unknown>
}

const BUSY_TRIES = 12
const BUSY_WAIT = 700
const CHECK_PATIENCE = 4000

/** What stands between a start and its first window: whether the data can be opened and read. */
export async function checkData(options: DataCheckOptions): Promise<DataState> {
  const { look, database, checkFile, mustRead, damagedLater, sleep } = options
  let state = look()
  // A virus scanner often holds the file just after the PC has started.
  for (let tries = 0; state === 'busy' && tries < BUSY_TRIES; tries++) {
    await sleep(BUSY_WAIT)
    database.reopen()
    state = look()
  }
  if (state !== 'ok' || !mustRead) return state

  let waiting = true
  const lasting = Promise.withResolvers<void>()
  const check = checkFile(database.file, CHECK_PATIENCE, lasting.resolve).then((damaged) => {
    if (damaged && !waiting) damagedLater()
    return damaged
  })
  const damaged = await Promise.race([check, lasting.promise, sleep(CHECK_PATIENCE)])
  waiting = false
  return damaged === true ? 'damaged' : 'ok'
}
