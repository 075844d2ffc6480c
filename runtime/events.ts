import type { EventEmitter } from 'node:events'

/** What listeners get first, and may refuse the matter with. */
export class RefusableEvent {
  defaultPrevented = false
  preventDefault() {
    this.defaultPrevented = true
  }
}

/** Tells the listeners of something, and whether one of them refused it. */
export function isRefused(emitter: EventEmitter, name: string, details: object = {}, ...args: unknown[]) {
  const event = Object.assign(new RefusableEvent(), details)
  emitter.emit(name, event, ...args)
  return event.defaultPrevented
}
