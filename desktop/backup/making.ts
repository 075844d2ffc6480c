// Makes copies, one at a time.
import { statSync } from 'node:fs'
import { messageOf } from '../data/faults.ts'
import { copyAside } from './aside.ts'
import type { Copies } from './copies.ts'
import type { BackupOptions, CopyKind } from './copy.ts'
import { BackupFailure, type BackupFault, faultOf, type Refusal, refuse } from './faults.ts'
import { type CopyOrder, copyFrom, type MadeCopy, makeCopy } from './make-copy.ts'
import { sweep } from './removal.ts'

export type Making = ReturnType<typeof createMaking>

export interface CopyMade {
  ok: true
  id: string
  /** ms since 1970. */
  at: number
  kind: CopyKind
  /** Bytes. */
  size: number
}

const HOUR = 60 * 60 * 1000
/** Bytes. A larger database is copied more often while the application runs, since at its end a person waits. */
const LARGE = 48 * 1024 * 1024
const NONE = { error: '', errorAt: 0 } as const

export function createMaking(options: BackupOptions, copies: Copies) {
  const { userData, db, log, changed, now = Date.now } = options
  let underWay: Promise<CopyMade | Refusal> | undefined
  /** The database is about to be closed. */
  let ended = false
  /** The database's changes when it was last copied. */
  let copied = 0
  let failure: { error: BackupFault | ''; errorAt: number } = NONE
  /** Of copies; two may read the same. */
  const readers = new Set<{ id: string; ended: Promise<void> }>()

  async function run(kind: CopyKind): Promise<CopyMade | Refusal> {
    if (underWay && kind !== 'manual' && kind !== 'before') {
      await underWay
      return refuse('busy')
    }
    while (underWay) await underWay
    if (ended) return refuse('busy')
    const making = make(kind).finally(() => {
      underWay = undefined
      changed()
    })
    underWay = making
    changed()
    return making
  }

  async function make(kind: CopyKind) {
    try {
      requireSound()
      const changes = db.changes
      return succeeded(await copyHeld(orderOf(kind)), changes)
    } catch (reason) {
      // The database is closed by now, and a look at it would open it again.
      return ended ? refuse('storage') : failed(reason)
    }
  }

  /** Folding the database's log into its file would wait for whoever reads that. */
  async function copyHeld(order: CopyOrder) {
    const hands = { copied: () => db.hold(false), now, log }
    db.hold(true)
    try {
      if (options.worker === false) return makeCopy(order, { ...hands, copyTo: copyFrom(db.file) })
      return await copyAside(order, hands)
    } finally {
      db.hold(false)
    }
  }

  /** On the calling thread, while the database is still open. */
  function atQuit() {
    if (ended) return
    ended = true
    if (underWay || db.state() !== 'ok' || db.changes === copied) return
    const newest = copies.newest()
    if ((newest && now() - newest.at < HOUR) || isLarge(db.file)) return
    try {
      const changes = db.changes
      succeeded(makeCopy(orderOf('quit'), { copyTo: db.copyTo, now, log }), changes)
    } catch (reason) {
      failed(reason)
    }
    changed()
  }

  function requireSound() {
    const state = db.state()
    if (state === 'ok') return
    throw new BackupFailure(state === 'damaged' || state === 'missing' ? state : 'storage', `the database is ${state}`)
  }

  function orderOf(kind: CopyKind): CopyOrder {
    const { mode, wp = '', who = '', name = '' } = { wp: '', who: '', name: '', ...options.place() }
    const about = { kind, app: options.app, device: options.device(), mode, wp, who, name }
    return { userData, live: db.file, about, spare: Array.from(readers, ({ id }) => id) }
  }

  function succeeded({ note, papersFull }: MadeCopy, changes: number): CopyMade {
    copied = changes
    failure = papersFull ? { error: 'disk', errorAt: now() } : NONE
    const { id, at, kind, db } = note
    return { ok: true, id, at, kind, size: db.size }
  }

  function failed(reason: unknown) {
    const error = faultOf(reason, 'storage')
    failure = { error, errorAt: now() }
    log(`backup: failed (${error}): ${messageOf(reason)}`)
    // A thread that died has left its draft.
    sweep(copies.folder)
    if (error === 'damaged' && db.state() === 'ok') options.suspect()
    return refuse(error)
  }

  return {
    run,
    atQuit,
    state: () => ({ busy: underWay !== undefined, ...failure }),
    /** Whether the database has changed since it was last copied. */
    isChanged: () => db.changes !== copied,

    underWay: () => underWay,

    /** Waits until nobody reads the copy. */
    async unread(id: string) {
      for (const reader of readers) if (reader.id === id) await reader.ended
    },

    /** Runs a step that reads a copy, which stays until the step has ended. */
    async reading<T>(id: string, step: () => Promise<T>) {
      // It doesn't know of this reader.
      while (underWay) await underWay
      const { promise: ended, resolve: end } = Promise.withResolvers<void>()
      const reader = { id, ended }
      readers.add(reader)
      try {
        return await step()
      } finally {
        readers.delete(reader)
        end()
      }
    },
  }
}

export const isLarge = (file: string) => (statSync(file, { throwIfNoEntry: false })?.size ?? 0) > LARGE
