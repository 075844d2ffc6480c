// How the shell stands with the disk: one state for the whole run, told to every page.
import type { BrowserWindow } from 'electron'
import type { ask } from '../ask.ts'
import type { StorageNews } from '../bridge/calls/storage.ts'
import { limiter } from '../crash.ts'
import type { Language } from '../wording.ts'

export type StorageState = ReturnType<typeof createStorageState>

export interface StorageStateOptions {
  tell: (news: StorageNews) => void
  ask: typeof ask
  language: () => Language
  /** The main window, while there is one. */
  window: () => BrowserWindow | undefined
  /** No dialogs. */
  quiet: boolean
  now?: () => number
}

type Loss = 'full' | 'unsaved'

export function createStorageState({ tell, ask, language, window, quiet, now }: StorageStateOptions) {
  const mayWarn = limiter(1, 15 * 60_000, now)
  let state: StorageNews['kind'] = 'ok'
  /** Where the last change was not kept. */
  const losing = new Map<string, Loss>()

  function warnFull() {
    void ask({
      language: language(),
      window: window(),
      type: 'error',
      message: [
        'القرص ممتلئ: آخر تغيير لم يُحفظ على هذا الحاسوب.',
        'The disk is full: the last change was not saved on this PC.',
      ],
      detail: ['أفرغ مساحة على القرص قبل المتابعة.', 'Free some disk space before you continue.'],
      buttons: [['حسناً', 'OK']],
    })
  }

  function storageIs(kind: StorageNews['kind'], extra: Pick<StorageNews, 'free'> = {}) {
    // A change that was lost is worth saying each time.
    if (kind === state && (kind === 'ok' || kind === 'low')) return
    // Damage outlasts whatever else goes wrong: only the recovery page ends it.
    if (state !== 'damaged') state = kind
    if (kind === 'ok') losing.clear()
    tell({ kind, ...extra })
    if (kind === 'full' && !quiet && mayWarn()) warnFull()
  }

  return {
    kind: () => state,
    storageIs,

    /** A place, such as the journal, did not keep a change. */
    lost(place: string, kind: Loss) {
      losing.set(place, kind)
      storageIs(kind)
    },

    /** The place takes changes: what it lost before was tried again, or its page knows of it. */
    kept(place: string) {
      if (!losing.delete(place) || state === 'damaged') return
      const left = [...losing.values()]
      const kind = left.includes('full') ? 'full' : (left[0] ?? 'ok')
      if (kind !== state) storageIs(kind)
    },

    /** The recovery page put the data right. Pages aren't told: they load again. */
    recovered() {
      state = 'ok'
      losing.clear()
    },
  }
}
