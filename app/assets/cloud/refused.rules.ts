// Records that the server has refused. They stay on the device until a person retries or drops them.
import type { Outbox, OutboxState } from './outbox.rules.ts'
import { splitId } from './outbox.rules.ts'
import { type Journal, type OutboxEntry, readJournal } from './outbox-document.rules.ts'
import type { SafeStorage } from './safe-storage.rules.ts'

export interface RefusedItem {
  id: string
  /** The outbox entry as it was; of a network record its JSON text, an empty text and the time. */
  e: OutboxEntry
  /** "net": a network record, which is never retried. */
  why: string
  /** Milliseconds since 1970. */
  at: number
}

type Row = [collection: string, key: string, data: string, role: string, writer: string]

interface Options {
  boot: OutboxState & Pick<Outbox['members'], 'saveOut'>
  owner: { wp: string; who: string }
  storage: SafeStorage
  journal: Journal | undefined
  now: () => number
  /** The list has changed. */
  announce: () => void
  /** Brings records back into the live store and onto the workplace's pages. */
  restore: (rows: Row[]) => void
}

const MOST = 2000

export function createRefusedList({ boot, owner, storage, journal, now, announce, restore }: Options) {
  const badKey = `tavrel.cloud.bad.${owner.wp}.${owner.who}`

  const badList = () => read() ?? parse(storage.read(badKey))

  /** No value: the journal can't be read now, so that a change of the list would lose what stands there. */
  function read() {
    const text = readJournal(journal, badKey)
    return text === undefined ? undefined : parse(text ?? storage.read(badKey))
  }

  function badSave(list: RefusedItem[]) {
    const text = list.length ? JSON.stringify(list) : null
    const isStored = storage.write(badKey, text)
    const isJournalled = journal?.setSync ? journal.setSync(badKey, text) : journal?.set(badKey, text)
    announce()
    return isJournalled ?? isStored
  }

  function keepBad(id: string, entry: OutboxEntry | undefined, why = 'refused') {
    const others = read()?.filter((item) => item.id !== id)
    if (!entry || !others || others.length >= MOST) return false
    return badSave([...others, { id, e: entry, why, at: now() }])
  }

  function badDrop(...ids: string[]) {
    const list = read()
    const gone = new Set(ids)
    return list !== undefined && badSave(list.filter((item) => !gone.has(item.id)))
  }

  /** Answers whether the outbox has taken all of them; the others stay on the list. */
  function badRetry(...ids: string[]) {
    if (!boot.leader || boot.gone()) return false
    const wanted = new Set(ids)
    const items = read()?.filter((item) => wanted.has(item.id) && canRetry(item)) ?? []
    // A record that has changed since waits already, and the live store has it.
    const added = items.filter(({ id }) => !(id in boot.out.r))
    for (const { id, e } of added) {
      const [data, role, time, , signature, signedTime] = e
      boot.out.r[id] = [data, role || '', time || now(), 0, signature || '', signedTime || 0, 0]
    }
    if (!items.length || !boot.saveOut(true, true)) {
      for (const { id } of added) delete boot.out.r[id]
      return false
    }
    badDrop(...items.map(({ id }) => id))
    const rows = added.map(({ id, e: [data, role] }): Row => [...splitId(id), data, role || '', owner.who])
    restore(rows.filter(([collection]) => collection !== '_kv'))
    boot.onOut?.()
    return items.length === wanted.size
  }

  return { badKey, badList, badSave, keepBad, badRetry, badDrop }
}

/** Network records are never sent again, and some records came without any content. */
const canRetry = ({ id, e: [data], why }: RefusedItem) => why !== 'net' && (Boolean(data) || splitId(id)[0] === '_kv')

function parse(text: string | null): RefusedItem[] {
  try {
    const list: unknown = JSON.parse(text ?? '[]')
    return Array.isArray(list) ? list.filter((item) => typeof item?.id === 'string' && Array.isArray(item.e)) : []
  } catch {
    return []
  }
}
