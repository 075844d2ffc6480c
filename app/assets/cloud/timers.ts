import type { Timers } from './pace.rules.ts'

export const timers: Timers = {
  ticks: () => performance.now(),
  after(wait, step) {
    if (wait === 0) return afterTask(step)
    const timer = setTimeout(step, wait)
    return () => clearTimeout(timer)
  },
}

/** Sooner than a timer, which a window in the background may keep waiting for a second. */
function afterTask(step: () => void) {
  const { port1, port2 } = new MessageChannel()
  port1.onmessage = () => {
    port1.close()
    step()
  }
  port2.postMessage(null)
  return () => port1.close()
}
