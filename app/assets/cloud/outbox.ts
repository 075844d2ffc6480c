// Joins the outbox to this window: its channels, named locks, timers and the shell's journal.
import type { AccountBoot } from './boot.ts'
import { isDataKey, type Owner } from './device.rules.ts'
import { createHearing } from './hearing.rules.ts'
import type { Locks, Outbox, OutboxState, RelayMessage } from './outbox.rules.ts'
import * as rules from './outbox.rules.ts'
import type { PageStorage } from './page-storage.ts'
import { createRefusedList } from './refused.rules.ts'
import { createSafeStorage } from './safe-storage.rules.ts'
import { createSyncedKeys } from './synced-keys.rules.ts'
import { timers } from './timers.ts'

type Hooks = Pick<OutboxState, 'onOut' | 'onPush' | 'onPushNet' | 'onLead'>
type Members = Outbox['members'] &
  ReturnType<typeof createRefusedList> &
  ReturnType<typeof createSyncedKeys>['members'] &
  Hooks & {
    /** The workplace's live channel. */
    ch: BroadcastChannel
    /** The channel of network records. */
    net: BroadcastChannel
  }

/** What the outbox adds to `TAVBOOT` beside the members that a sample workplace has, too. */
export type OutboxMembers = Omit<Members, 'leader' | 'out' | 'pending' | 'push' | 'pushNet' | 'kv' | 'kvKeys'>

declare module './boot.ts' {
  interface AccountBoot extends OutboxMembers {}
}

interface Options {
  /** Takes the members. */
  boot: Pick<AccountBoot, 'gone' | 'lastOut' | 'live'>
  owner: Owner
  /** With the write guard before it. */
  storage: PageStorage
  /** The waiting room's display never leads. */
  mayLead: boolean
}

/** Answers `boot`, now with the outbox's members. */
export function createOutbox<Boot extends Options['boot']>(options: Options & { boot: Boot }): Boot & Members {
  const { boot, owner, storage, mayLead } = options
  const state = boot as Boot & Members
  const journal = globalThis.tavrelDesktop?.journal
  const now = () => Date.now()
  const relay = new BroadcastChannel('tavrel.cloud')
  const shared = { boot: state, owner, storage: createSafeStorage(storage), journal, now }

  const outbox = rules.createOutbox({
    ...shared,
    wid: now().toString(36) + Math.random().toString(36).slice(2, 8),
    timers,
    locks,
    relay: (message) => relay.postMessage(message),
    mayLead,
  })
  const refused = createRefusedList({
    ...shared,
    announce: () => document.dispatchEvent(new Event('tavproblems')),
    restore(rows) {
      if (!rows.length) return
      globalThis.TAVSTORE?.merge(boot.live.ls, rows)
      state.ch.postMessage({ from: 'outbox', cloud: true, recs: rows })
    },
  })
  const synced = createSyncedKeys({ boot: state, storage, isDataKey, announce: announceKey })
  const channels = { ch: new BroadcastChannel(boot.live.bc), net: new BroadcastChannel('tavrel.net') }
  Object.assign(boot, outbox.members, refused, synced.members, channels)
  storage.use(synced.layer)

  const hearing = createHearing({ boot: state, confirmed: outbox.confirmed })
  relay.onmessage = ({ data }: MessageEvent<RelayMessage>) => hearing.relay(data)
  channels.ch.onmessage = ({ data }) => hearing.live(data)
  channels.net.onmessage = ({ data }) => hearing.net(data)
  addEventListener('storage', ({ key }) => key && outbox.stored(key))
  hearLast('pagehide', outbox.hide)
  hearLast('visibilitychange', () => document.visibilityState === 'hidden' && outbox.hide())
  outbox.start()
  return state
}

/** After every other listener: a page that closes hands over its last changes in them. */
function hearLast(type: string, step: () => void) {
  addEventListener(type, () => addEventListener(type, step, { once: true }), { capture: true })
}

const locks: Locks = {
  hold(name, granted) {
    if (!navigator.locks) return granted()
    // A failing step must not give the lock back.
    void navigator.locks.request(name, () => {
      timers.after(0, granted)
      return new Promise(() => {})
    })
  },
  ifFree(name, step) {
    if (!navigator.locks) return step()
    void navigator.locks.request(name, { ifAvailable: true }, (lock) => {
      if (lock) step()
    })
  },
}

function announceKey(key: string, oldValue: string | null, newValue: string) {
  const change = { key, oldValue, newValue, storageArea: localStorage, url: location.href }
  dispatchEvent(new StorageEvent('storage', change))
}
