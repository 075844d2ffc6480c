// PCs with a store and an outbox each, and live layers in their windows. Messages arrive and time passes when a test says
// so. Between PCs a sync engine in miniature carries what the outboxes take: the later change of a record counts.
import { createBrowserStore } from '../browser-store.rules.ts'
import type { LiveMessage } from '../hearing.rules.ts'
import type { SafeStorage } from '../safe-storage.rules.ts'
import { createLive } from './factory.rules.ts'
import type { HostBoot, LayerOptions, LiveHost, LiveLayer, LiveRecord } from './options.rules.ts'
import type { LiveUnit } from './unit.rules.ts'

export const STORE = 'tavrel.ph.live'

export function createWorld(random: () => number = Math.random) {
  const pcs: { arrive(records: readonly LiveRecord[], at: number): void }[] = []
  let posted: (() => void)[] = []
  let tasks: { at: number; run: () => void }[] = []

  const world = {
    time: 1_000_000,
    addPc,
    /** Everything that was posted so far arrives; answers false when there was nothing. */
    deliver() {
      const due = posted
      posted = []
      for (const arrive of due) arrive()
      return due.length > 0
    },
    pass(time: number) {
      const end = world.time + time
      for (;;) {
        const next = tasks.toSorted((one, other) => one.at - other.at)[0]
        if (!next || next.at > end) break
        tasks = tasks.filter((task) => task !== next)
        world.time = Math.max(world.time, next.at)
        next.run()
      }
      world.time = end
    },
    /** Until nobody has anything new. */
    settle() {
      for (let round = 0; round < 100; round++) {
        world.pass(1_000)
        if (!world.deliver()) return
      }
      throw new Error('the PCs never agree')
    },
  }

  function after(wait: number, run: () => void) {
    const task = { at: world.time + wait, run }
    tasks.push(task)
    return () => {
      tasks = tasks.filter((other) => other !== task)
    }
  }

  function addPc(device: string) {
    const texts = new Map<string, string>()
    const storage: SafeStorage = {
      read: (key) => texts.get(key) ?? null,
      write(key, text) {
        if (text === null) texts.delete(key)
        else texts.set(key, text)
        return true
      },
      put: (key, text) => storage.write(key, text),
      keys: () => [...texts.keys()],
    }
    const windows: { hear(message: LiveMessage): void }[] = []
    /** The changes of each record that this PC knows, by "unit|key". */
    const outbox = new Map<string, { data: string; at: number }>()
    const merged = new Set<string>()
    const pc = {
      texts,
      outbox,
      windows,
      /** What the outbox has on the disk. */
      journal: new Map<string, string>(),
      /** Each step of a change on its way out of a window. */
      /** The disk is full. */
      refuses: false,
      step: (_name: string) => {},
      store: createStore(),
      open,
      /** Records that another PC has sent. */
      arrive(records: readonly LiveRecord[], at: number) {
        const news = records.filter(([unit, key, data]) => {
          const id = `${unit}|${key}`
          if (!merged.has(unit) && at < (outbox.get(id)?.at ?? 0)) return false
          outbox.set(id, { data, at })
          return true
        })
        if (!news.length) return
        pc.store.merge(news)
        const message: LiveMessage = { from: 'lan', cloud: true, recs: copy(news), at }
        for (const window of windows) posted.push(() => window.hear(copy(message)))
      },
    }
    pcs.push(pc)

    function createStore() {
      const store = createBrowserStore(STORE, {
        getItem: (key) => texts.get(key) ?? null,
        setItem(key, text) {
          if (pc.refuses) throw new Error('full')
          texts.set(key, text)
        },
      })
      return store
    }

    function open(units: Record<string, LiveUnit>, options: Partial<LayerOptions> = {}) {
      const wid = random().toString(36)
      const isLeader = !windows.length
      let heard: ((message: LiveMessage) => void) | undefined
      let isOpen = true
      let hide = () => {}
      const log: [text: string, reason: unknown][] = []
      const events: [event: string, detail: unknown][] = []
      const window = { hear: (message: LiveMessage) => isOpen && heard?.(message) }
      /** A test may end the window just before any of its steps. */
      const meets = (name: string) => {
        if (isOpen) pc.step(name)
        return isOpen
      }
      const boot: HostBoot = {
        on: true,
        leader: isLeader,
        wid,
        push(unit, key, data) {
          if (meets('push')) outbox.set(`${unit}|${key}`, { data, at: world.time })
        },
        saveOut() {
          if (meets('save')) for (const [id, { data }] of outbox) pc.journal.set(id, data)
          return isOpen
        },
        gone: () => !isOpen,
      }
      const host: LiveHost = {
        store: () => ({
          on: true,
          ...pc.store,
          put: (rows) => meets('put') && pc.store.put(rows),
        }),
        ...{ storage, random, boot: () => boot, account: () => null, now: () => ++world.time },
        timers: { ticks: () => performance.now(), after: (wait, step) => after(wait, () => isOpen && step()) },
        connect(_channel, hear) {
          heard = hear
          return (message) => {
            if (!meets('post')) return
            for (const other of windows) if (other !== window) posted.push(() => other.hear(copy(message)))
            const sent = copy(message.recs ?? []).map(([unit, key, data]): LiveRecord => [unit, key, data])
            for (const other of pcs) if (other !== pc) posted.push(() => other.arrive(sent, message.at ?? 0))
          }
        },
        onStored() {},
        onHide(step) {
          hide = step
        },
        onSync() {},
        announce: (event, detail) => events.push([event, detail]),
        warn() {},
        error: (text, reason) => log.push([text, reason]),
      }
      windows.push(window)
      const live = createLive(host)
      const layer: LiveLayer = live.create({ key: STORE, channel: 'tavrel.pharmacy', dev: device, ...options })
      for (const [name, unit] of Object.entries(units)) {
        layer.reg(name, unit)
        if ('merge' in unit && unit.merge) merged.add(name)
      }
      return {
        ...{ live, layer, log, events, boot },
        hide: () => hide(),
        /** The window's process ends, with whatever it had only in mind. */
        kill() {
          isOpen = false
          windows.splice(windows.indexOf(window), 1)
        },
      }
    }
    return pc
  }

  return world
}

const copy = <T>(value: T): T => structuredClone(value)
