// Keeps a page from writing once its device belongs to another workplace or person.
import { isDataKey, type Owner } from './device.rules.ts'

/** The part of `TAVBOOT` that the guard lives on. */
export interface GuardState {
  /** Found gone once, and for good. */
  dead: boolean
  /** Above 0 while the cloud client wipes the device. */
  wiping: number
  /** The page is leaving. */
  left: boolean
}

interface GuardOptions {
  state: GuardState
  storage: { getItem(key: string): string | null; setItem(key: string, value: string): void }
  /** The page's own, for its whole life. */
  owner: Owner
  warn: (text: string) => void
}

const EPOCH = 'tavrel.cloud.epoch'

export function createGuard({ state, storage, owner, warn }: GuardOptions) {
  const stamp = JSON.stringify(owner)
  const marks = { [EPOCH]: owner.ep, 'tavrel.cloud.wp': owner.wp, 'tavrel.cloud.who': owner.who }

  const guard = {
    gone() {
      if (state.dead || !hasMoved()) return state.dead
      state.dead = true
      warn('tavboot: this device has gone over to another workplace or person; this page writes nothing more')
      return true
    },

    guarded() {
      if (state.wiping > 0) return true
      if (guard.gone()) return false
      try {
        if (storage.getItem('tavrel.cloud.own') !== stamp) storage.setItem('tavrel.cloud.own', stamp)
      } catch {}
      return true
    },

    /** Whether another window's change of a key (null: of all) means that this page has to go. */
    mustLeave(key: string | null) {
      if (state.left || !(key === null || key in marks) || !guard.gone()) return false
      // A sign-out removes both: whoever did it shows what comes next.
      const isSignedOut = () => ['tavrel.cloud.wp', 'tavrel.account'].some((name) => storage.getItem(name) === null)
      return key === EPOCH || !isSignedOut()
    },

    /** Stands between the page and its storage. */
    layer: {
      write(key: string, _value: string, next: () => void) {
        if (!isDataKey(key) || guard.guarded()) next()
      },
      remove(key: string, next: () => void) {
        if (!isDataKey(key) || state.wiping > 0 || !guard.gone()) next()
      },
    },
  }

  /** Storage that cannot be read is no sign of a change. */
  function hasMoved() {
    try {
      return Object.entries(marks).some(
        ([key, value]) => (storage.getItem(key) ?? (key === EPOCH ? '0' : '')) !== value,
      )
    } catch {
      return false
    }
  }

  return guard
}
