// One PC with a real device database and as many windows as a test or a benchmark opens.
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestContext } from 'node:test'
import { packRows } from '../../../desktop/bridge/rows.ts'
import { createDatabase } from '../../../desktop/data/database.ts'
import { pickMirrored, readPairs } from '../../../desktop/data/mirror.ts'
import { memoryStorage } from './page-storage.fixture.ts'
import { openPageStorage } from './page-storage.ts'
import type { StoreDatabase, StoreNews } from './row-store.rules.ts'
import { createLiveStores } from './stores.ts'

/** Rows that a page gets at a time. */
const PART = 2

/**
 * Windows opened from one PC share its database, browser storage and list of calls. Each PC has
 * its own temporary folder, so tests don't meet.
 */
export function openPc(test: Pick<TestContext, 'after'>, entries: Record<string, string> = {}) {
  const dir = mkdtempSync(join(tmpdir(), 'dorvani-stores-'))
  const database = createDatabase({
    dir,
    fault: () => {},
    empty: () => false,
    expect: () => false,
    log: () => {},
    sealing: { seal: (text) => text, open: (text) => text },
  })
  // Closed first, since some systems refuse to delete a file that is still open.
  test.after(() => {
    database.close()
    rmSync(dir, { recursive: true, force: true })
  })

  /** Calls that the shell leaves unanswered, by name. */
  const failing = new Set<string>()
  const asked: string[] = []
  // Wraps a database call as the page would meet it across the bridge. Arguments and answer are
  // both cloned, so neither side can change the other's objects. A failing call is still listed in
  // `asked`, but its step doesn't run: the database stays as it was and the caller gets the
  // neutral answer.
  function call<Given extends unknown[], Answer>(name: string, step: (...given: Given) => Answer, neutral: Answer) {
    return (...given: Given) => {
      asked.push(name)
      return failing.has(name) ? neutral : structuredClone(step(...structuredClone(given)))
    }
  }
  const bridge: StoreDatabase = {
    state: call('state', () => (database.state() === 'ok' ? 'ok' : 'bad'), 'bad'),
    load: call(
      'load',
      (store, from?: number) => {
        // Compared with undefined because 0 is a real start, that of the first part. With two rows
        // at a time, even a store of three is read in several parts.
        const content = database.load(store, from === undefined ? undefined : { after: from, most: PART })
        return content && { ...content, rows: packRows(content.rows) }
      },
      undefined,
    ),
    ver: call('ver', database.ver, undefined),
    apply: call('apply', database.apply, undefined),
    remove: call('remove', database.remove, false),
    // Not wrapped, so it is neither listed nor made to fail by name.
    durable: async () => database.durable(),
    kv: {
      all: call('all', () => pickMirrored(database.kv.all() ?? {}), undefined),
      set: call('set', (pairs) => (readPairs(pairs) ? database.kv.set(pairs) : undefined), undefined),
    },
  }

  const browser = memoryStorage(entries)
  const windows: ((news: StoreNews) => void)[] = []
  let posted: (() => void)[] = []

  return {
    database,
    /** What the browser itself holds. */
    browser,
    failing,
    /** The calls since the last look. */
    asked: () => asked.splice(0),
    /** Windows hear one another only now, as events do. */
    deliver() {
      // The queue is emptied before its steps run, so news that a window sends while hearing waits
      // for the next delivery.
      const due = posted
      posted = []
      for (const step of due) step()
    },
    // A test can pass a storage of its own here; otherwise all windows use the same one.
    open({ storage = browser, isFrame = false } = {}) {
      // A window's layers are its own; what it stores is everyone's.
      const methods = { ...Object.getPrototypeOf(storage) }
      const own: Storage = Object.create(methods, Object.getOwnPropertyDescriptors(storage))
      const page = openPageStorage(() => own)
      const events: boolean[] = []
      const stores = createLiveStores({
        storage: page,
        database: bridge,
        isFrame,
        // Gathers each change of health in order, true for a recovery and false for a failure.
        healthChanged: (ok) => events.push(ok),
        connect(hear) {
          windows.push(hear)
          return (news) => {
            // The sender is left out by its own `hear`, and a window opened after the sending
            // doesn't get the news. Each listener gets a clone, so two page copies never share a
            // row.
            for (const other of windows) if (other !== hear) posted.push(() => other(structuredClone(news)))
          }
        },
      })
      return { stores, local: own, events }
    },
  }
}
