// The leader tells the other windows which of their records are safe, once the outbox that holds them is on the disk.
import { createPace, type Timers } from './pace.rules.ts'

/** 0 with a record's id, 1 with a network record's; the fingerprint tells whether it has changed since. */
export type Confirmation = [flag: 0 | 1, id: string, fingerprint: string]

const MOST_FAILURES = 20
const RETRY_AFTER = 500

interface Options {
  timers: Timers
  /** Answers whether the outbox is on the disk. */
  save: () => boolean
  post: (confirmations: Confirmation[]) => void
}

export function createConfirmations({ timers, save, post }: Options) {
  let waiting: Confirmation[] = []
  let failures = 0
  const pace = createPace(timers, () => pace.run(confirm))

  function confirm() {
    const taken = waiting
    waiting = []
    if (save()) {
      failures = 0
      post(taken)
    } else if (failures < MOST_FAILURES) {
      failures++
      waiting = taken
      pace.plan(RETRY_AFTER)
    }
  }

  return {
    add(flag: 0 | 1, id: string, text: string) {
      waiting.push([flag, id, fingerprint(text)])
      pace.plan()
    },
  }
}

export function fingerprint(text: string) {
  let hash = 5381
  for (let place = 0; place < text.length; place++) hash = (Math.imul(hash, 33) + text.charCodeAt(place)) | 0
  return `${text.length}:${hash}`
}
