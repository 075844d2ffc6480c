// Copies the live database while the application goes on writing, or checks a copy.
import { parentPort, workerData } from 'node:worker_threads'
import type { AsideNews, AsideTask } from '../backup/aside.ts'
import { faultOf } from '../backup/faults.ts'
import { copyFrom, makeCopy, verifyDb } from '../backup/make-copy.ts'
import { messageOf } from '../data/faults.ts'

const tell = (news: AsideNews) => parentPort?.postMessage(news)

/**
 * The task's shape chooses the work: one with a check field verifies that copy, any other makes a
 * new one.
 */
function work(task: AsideTask) {
  if ('check' in task) return verifyDb(task.check)
  return makeCopy(task.copy, {
    copyTo: copyFrom(task.copy.live),
    copied: () => tell({ copied: true }),
    // The copy's clock runs ahead of this PC's by the task's own number of ms.
    now: () => Date.now() + task.ahead,
    log: (line) => tell({ log: line }),
  })
}

// The outcome is told as done or failed, so an error while working reaches the parent as a message
// instead of ending the thread with an exception.
try {
  tell({ done: work(workerData) })
} catch (reason) {
  tell({ failed: faultOf(reason, 'storage'), message: messageOf(reason) })
}
