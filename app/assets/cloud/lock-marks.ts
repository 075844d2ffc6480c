// Tells the start page whether the pharmacy was left locked. In a browser the pharmacy also locks when nobody is there.
import type { AccountBoot } from './boot.ts'
import type { SafeStorage } from './safe-storage.rules.ts'

const AWAY = 15 * 60_000
const SETTLED = 4_000

export function watchLock(boot: AccountBoot, storage: SafeStorage) {
  if (document.readyState !== 'loading') watchMark(boot, storage)
  else document.addEventListener('DOMContentLoaded', () => watchMark(boot, storage))
  if (!globalThis.tavrelDesktop) lockWhenAway()
}

function watchMark(boot: AccountBoot, storage: SafeStorage) {
  const isLocked = () => document.body.hasAttribute('data-ph-locked') || storage.read('tavrel.ph.op') !== null
  let known: boolean | undefined
  const look = () => {
    const locked = isLocked()
    // A page that starts unlocked says nothing yet: its lock may still be on the way.
    if (locked !== known && (locked || known !== undefined)) boot.lockMark(locked)
    known = locked
  }
  new MutationObserver(look).observe(document.body, { attributeFilter: ['data-ph-locked'] })
  setTimeout(() => {
    look()
    if (!isLocked()) boot.lockMark(false)
  }, SETTLED)
}

function lockWhenAway() {
  const page = globalThis as { PH?: { lock?(on: boolean): void; idleFor?(): number } }
  let timer: ReturnType<typeof setTimeout>
  const restart = (wait = AWAY) => {
    clearTimeout(timer)
    timer = setTimeout(() => {
      // Somebody may be at another window.
      const rest = AWAY - (page.PH?.idleFor?.() ?? AWAY)
      if (rest <= 0 && globalThis.TAVPIN?.has()) page.PH?.lock?.(true)
      restart(rest > 0 ? rest : AWAY)
    }, wait)
  }
  for (const sign of ['pointerdown', 'keydown', 'wheel']) {
    addEventListener(sign, () => restart(), { capture: true, passive: true })
  }
  restart()
}
