// A PC whose windows share page storage, a journal, channels and locks, all in memory. Time passes when a test says so.
import type { EarlyItems } from './early.rules.ts'
import { createHearing } from './hearing.rules.ts'
import { createOutbox, type Locks, type OutboxState, type RelayMessage } from './outbox.rules.ts'
import type { Journal } from './outbox-document.rules.ts'
import { createRefusedList } from './refused.rules.ts'
import type { SafeStorage } from './safe-storage.rules.ts'

export const WP = 'w1'
export const WHO = 'u1'
export const OUT = `tavrel.cloud.out.${WP}.${WHO}`
/**
 * Ends in a dot because the window's id follows.
 */
export const EARLY = `tavrel.cloud.early.${WP}.${WHO}.`

interface Task {
  at: number
  run: () => void
  /** Runs right after the current task, before anything can end the window. */
  isNext?: boolean
}

export type Pc = ReturnType<typeof createPc>
export type PcWindow = ReturnType<Pc['open']>

/** `long`: the characters from which on the outbox isn't written whole for each change. */
export function createPc({ long }: { long?: number } = {}) {
  const stored = new Map<string, string>()
  const files = new Map<string, string>()
  // Lock name to the task list of the window that holds it; the list serves as the window's
  // identity.
  const holders = new Map<string, object>()
  let waiting: { name: string; window: object; granted: () => void }[] = []
  const windows: { id: string; tasks: Task[]; hear: ReturnType<typeof createHearing>; stored(key: string): void }[] = []
  let opened = 0

  const pc = {
    /** Milliseconds, for clocks and timers. */
    time: 1_000_000,
    /** What refuses writes now. */
    full: { storage: false, journal: false },
    /** Another program keeps the journal from being read. */
    isHeld: false,
    stored,
    files,
    windows,
    open,
    /** Runs the first task of a window that is due. Answers false when there is none. */
    step(window: { tasks: Task[] } | undefined) {
      // The filter makes a new array, so sorting leaves the window's own list in order. Tasks due
      // at the same time run in the order they were added.
      const task = window?.tasks.filter(({ at }) => at <= pc.time).sort((one, other) => one.at - other.at)[0]
      if (!task || !window) return false
      window.tasks.splice(window.tasks.indexOf(task), 1)
      task.run()
      finish(window.tasks)
      return true
    },
    // Runs what is due, then jumps the clock to the next task until the end is reached. With tasks
    // 1000 and 4000 ahead, pass(2000) runs the first at its own time and leaves the second
    // waiting.
    pass(time: number) {
      const end = pc.time + time
      for (;;) {
        while (windows.some((window) => pc.step(window)));
        // Without any tasks the minimum is Infinity, which ends the loop.
        const next = Math.min(...windows.flatMap((window) => window.tasks.map(({ at }) => at)))
        if (next > end) break
        pc.time = next
      }
      pc.time = end
    },
  }

  function open({ mayLead = true, hasJournal = true } = {}) {
    const tasks: Task[] = []
    const id = `window${++opened}`
    const after = (wait: number, run: () => void) => {
      const task = { at: pc.time + wait, run, isNext: wait === 0 }
      tasks.push(task)
      return () => {
        // A task that has run is no longer in the list, and splicing at -1 would remove another
        // one.
        if (tasks.includes(task)) tasks.splice(tasks.indexOf(task), 1)
      }
    }
    const others = () => windows.filter((other) => other.id !== id)
    // Queued rather than called, so another window hears of a change when it is stepped, not in
    // the middle of this one's work.
    const tell = (others: typeof windows, step: (window: (typeof windows)[number]) => void) => {
      for (const other of others) other.tasks.push({ at: pc.time, run: () => step(other) })
    }

    const storage: SafeStorage = {
      read: (key) => stored.get(key) ?? null,
      write(key, text) {
        // Full storage still lets entries be removed.
        if (text !== null && pc.full.storage) return false
        if (text === null) stored.delete(key)
        else stored.set(key, text)
        tell(others(), (other) => other.stored(key))
        return true
      },
      // An unchanged text counts as stored without a write, so the other windows hear nothing.
      put: (key, text) => storage.read(key) === text || storage.write(key, text),
      keys: () => [...stored.keys()],
    }
    const setSync = (key: string, text: string | null) => {
      // Unlike page storage, a full journal refuses removals as well.
      if (pc.full.journal) return false
      if (text === null) files.delete(key)
      else files.set(key, text)
      return true
    }
    // Undefined stands for a journal that can't be read now, null for a key with nothing in it.
    const journal: Journal = { get: (key) => (pc.isHeld ? undefined : (files.get(key) ?? null)), set: setSync, setSync }
    const locks: Locks = {
      hold(name, granted) {
        // The grant arrives as a task of its own, so the asking code has finished before it holds
        // the lock.
        waiting.push({ name, window: tasks, granted: () => tasks.push({ at: pc.time, run: granted }) })
        grant()
      },
      // Looks at the holder when the task runs, not when it was asked for, and takes no lock
      // itself.
      ifFree: (name, step) => tasks.push({ at: pc.time, run: () => holders.has(name) || step() }),
    }

    // The outbox needs this object before its members exist, so they are filled in below, ahead of
    // start.
    const boot = { gone: () => false, lastOut: false } as OutboxState & typeof outbox.members
    const outbox = createOutbox({
      boot,
      owner: { wp: WP, who: WHO },
      wid: id,
      storage,
      journal: hasJournal ? journal : undefined,
      now: () => pc.time,
      timers: { ticks: () => pc.time, after },
      locks,
      // Cloned, so that windows share no objects, as separate processes would not.
      relay: (message: RelayMessage) => tell(others(), (other) => other.hear.relay(structuredClone(message))),
      mayLead,
      ...(long !== undefined && { long }),
    })
    const restored: unknown[] = []
    const refused = createRefusedList({
      ...{ boot, storage, journal, owner: { wp: WP, who: WHO }, now: () => pc.time },
      announce() {},
      restore: (rows) => restored.push(...rows),
    })
    Object.assign(boot, outbox.members)
    boot.keepBad = refused.keepBad
    const window = {
      id,
      tasks,
      boot,
      refused,
      restored,
      hear: createHearing({ boot, ...outbox }),
      stored: outbox.stored,
    }
    windows.push(window)
    outbox.start()

    return {
      ...window,
      /** What waits for the leader's word. */
      early(): EarlyItems {
        // Writes put off with a wait of 0 must reach storage before it is read.
        finish(tasks)
        return JSON.parse(stored.get(EARLY + id) ?? '{"r":{},"n":{}}')
      },
      /** Saves a record as the live layer does. */
      save(key: string, data: string, collection = 'sales') {
        const at = pc.time
        boot.push(collection, key, data, 'owner')
        if (boot.leader) boot.saveOut(true)
        const mark = boot.leader ? { ob: 1 } : { w: id }
        tell(others(), ({ hear }) => hear.live({ recs: [[collection, key, data]], role: 'owner', at, ...mark }))
        // Lets the zero-wait tasks run, so a test that kills the window next still finds what they
        // wrote.
        finish(tasks)
      },
      /** The window's process ends, and with it whatever it had only in mind. */
      kill() {
        windows.splice(windows.indexOf(window), 1)
        for (const [name, holder] of holders) if (holder === tasks) holders.delete(name)
        waiting = waiting.filter((wish) => wish.window !== tasks)
        // The locks just freed go to the windows next in line.
        grant()
      },
      close() {
        // Must come before the kill. Tasks that hiding adds are not run here, so what counts is
        // what it does at once.
        outbox.hide()
        this.kill()
      },
    }
  }

  // Also runs zero-wait tasks that are added meanwhile; timers and messages from other windows
  // stay queued.
  function finish(tasks: Task[]) {
    for (;;) {
      const task = tasks.find((task) => task.isNext)
      if (!task) return
      tasks.splice(tasks.indexOf(task), 1)
      task.run()
    }
  }

  function grant() {
    // Goes through a copy, since granted wishes leave the list. When two windows want one name,
    // the first to ask gets it and the other waits until that holder is killed.
    for (const wish of [...waiting]) {
      if (holders.has(wish.name)) continue
      holders.set(wish.name, wish.window)
      waiting.splice(waiting.indexOf(wish), 1)
      wish.granted()
    }
  }

  return pc
}
