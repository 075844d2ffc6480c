/*
 * Connects the local account rules to the desktop shell and publishes them as a global, restored
 * at once; without the shell's offline bridge or page storage nothing is installed.
 */
import { createLocalAccount, type LocalAccount } from './local-account.rules.ts'
import type { PageStorage } from './page-storage.ts'
import { createSafeStorage } from './safe-storage.rules.ts'

declare global {
  /** Only with the shell, which keeps the offline account. */
  var TAVLOCAL: LocalAccount | undefined
}

export function install(storage: PageStorage | undefined) {
  const bridge = globalThis.tavrelDesktop
  if (!bridge?.offline || !storage) return
  globalThis.TAVLOCAL = createLocalAccount({
    call(action, ...data) {
      try {
        return bridge.offline(action, ...data)
      } catch {
        // A call that throws becomes a refusal, so restore takes the account as unreadable, not as
        // absent.
        return { ok: false, error: 'shell' }
      }
    },
    storage: createSafeStorage(storage),
    journal: bridge.journal,
    isBad: () => Boolean(globalThis.TAVSTORE?.bad),
    pins: () => globalThis.TAVPIN,
    remember: (account) => void globalThis.TAVRELEASE?.keep(account),
    now: Date.now,
  })
  TAVLOCAL?.restore()
}
