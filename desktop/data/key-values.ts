import type { DatabaseSync } from 'node:sqlite'
import type { DatabaseOptions } from './database.ts'
import { isText } from './fields.ts'

/** Whoever reads one of these could act as the person who is signed in. */
const SECRETS = ['tavrel.auth']
const SEALED = 'sealed:'
/** The number of changes so far. A page keeps the same number, and so sees whose values are newer. */
const CHANGES = '#n'

/** Single values by key (`kv`): what a device needs to come back as itself, and some of the shell's own. */
export function openKeyValues(connection: DatabaseSync, sealing: DatabaseOptions['sealing']) {
  const selectOne = connection.prepare('select v from kv where k = ?')
  const selectAll = connection.prepare('select k, v from kv')
  const put = connection.prepare('insert into kv (k, v) values (?, ?) on conflict (k) do update set v = excluded.v')
  const remove = connection.prepare('delete from kv where k = ?')

  function get(key: string) {
    const row = selectOne.get(key)
    return row && open(key, String(row.v))
  }

  /** A secret sealed on another PC or for another user reads as absent: that person signs in again. */
  function open(key: string, text: string) {
    // Earlier versions kept the session in clear; it is sealed at its next change.
    if (!SECRETS.includes(key) || !text.startsWith(SEALED)) return text
    try {
      return sealing.open(text.slice(SEALED.length))
    } catch {
      return undefined
    }
  }

  const seal = (key: string, text: string) => (SECRETS.includes(key) ? SEALED + sealing.seal(text) : text)

  return {
    get,

    all() {
      const values = selectAll.all().map(({ k, v }) => [String(k), open(String(k), String(v))] as const)
      return Object.fromEntries(values.filter((pair): pair is [string, string] => pair[1] !== undefined))
    },

    set(pairs: [key: string, value: string | null][]) {
      let changed = false
      let removed = false
      for (const [key, value] of pairs) {
        if (!isText(key) || key === CHANGES) continue
        if (value === null) {
          const found = remove.run(key).changes > 0
          removed ||= found
          changed ||= found
        } else if (isText(value) && get(key) !== value) {
          put.run(key, seal(key, value))
          changed = true
        }
      }
      const before = Number(get(CHANGES) ?? 0)
      if (changed) put.run(CHANGES, String(before + 1))
      return { changes: changed ? before + 1 : before, removed }
    },

    /** Puts the number of changes above another's too, so that a page takes these values for the newer ones. */
    overtake(other: number) {
      put.run(CHANGES, String(Math.max(Number(get(CHANGES) ?? 0), other) + 1))
    },
  }
}
