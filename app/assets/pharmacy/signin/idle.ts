// Watches whether anybody is at this PC, in whichever window.
import { timers } from '../../cloud/timers.ts'
import type {} from '../core/ph.ts'
import { createIdle } from './idle.rules.ts'

/** `lock` answers whether it locked the PC. */
export function watchIdle(lock: () => boolean) {
  // A missing parameter gives 0 and a word gives NaN. Neither is above 0, so the setting decides;
  // `idlemin=0.5` locks after 30 seconds.
  const asked = Number(new URLSearchParams(location.search).get('idlemin'))
  const windows = new BroadcastChannel('tavrel.pharmacy.use')
  const idle = createIdle({
    ...{ timers, now: Date.now, left: lock },
    minutes: () => (asked > 0 ? asked : PH.autoLock()),
    tell: () => windows.postMessage(''),
  })
  // The message is empty because its arrival says enough, and a channel doesn't deliver to the
  // object that sent it.
  windows.onmessage = idle.usedElsewhere
  for (const sign of ['pointerdown', 'keydown', 'wheel']) {
    addEventListener(sign, read, { capture: true, passive: sign === 'wheel' })
  }
  document.addEventListener('DOMContentLoaded', idle.look)
  document.addEventListener('uichange', idle.look)
  return idle

  function read(event: Event) {
    if (!idle.used()) return
    // The touch that found the PC idle too long only locks it; listeners after this one don't hear
    // it.
    event.stopImmediatePropagation()
    if (event.cancelable) event.preventDefault()
  }
}
