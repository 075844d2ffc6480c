// Judges records again that waited for somebody to vouch for their writer. The sync engine writes who it was into the
// store, from where other windows and the engine itself change it.
import type { Entry } from './applying.rules.ts'
import type { Collections } from './collections.rules.ts'
import type { JudgedRecords } from './judged.rules.ts'
import type { HostStore, LiveLayer, ReceivedRecord } from './options.rules.ts'
import type { Stored } from './stored.rules.ts'

interface Options {
  store: HostStore
  stored: Stored
  collections: Collections
  judged: JudgedRecords<Entry>
  receive: LiveLayer['receive']
  hasStarted(): boolean
}

export const createRejudging =
  ({ store, stored, collections, judged, receive, hasStarted }: Options) =>
  () => {
    const names = hasStarted() ? judged.unvouched().filter(([unit]) => collections.rows(unit)) : []
    if (!names.length) return
    const due: ReceivedRecord[] = []
    for (const row of store.rows(names)) {
      const [unit, key, , , writer] = row ?? []
      if (!row || !unit || !key || !writer || writer.startsWith('?')) continue
      if (writer === stored.get(unit, key)?.writer) continue
      judged.forget(`${unit}|${key}`)
      due.push(row)
    }
    if (due.length) receive(due, { src: 'again' })
  }
