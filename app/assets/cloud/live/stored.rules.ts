// The layer's copy of its live store: the records with their writers, and the fields beside them.
import type { HostStore } from './options.rules.ts'

export interface StoredRecord {
  text: string
  role: string
  /** Empty for this device, "?" while nobody vouches for the writer. */
  writer: string
}

type Marks = Record<string, 1>

export function createStored(store: HostStore) {
  const read = store.read()
  const found = read && (read.rest.v ?? 1) === 1 ? read : undefined
  const none = <T>(): Record<string, T> => Object.create(null)
  const { c, by, w } = found ?? { c: none<Record<string, string>>(), by: none<string>(), w: none<string>() }
  let fields: Record<string, unknown> = found?.rest ?? {}
  /** What this page changed since the fields were last written: other windows write them, too. */
  const changedFields = new Map<string, unknown>()
  const changedMarks = new Map<string, boolean>()
  const marksOf = (fields: object): Marks => ({ ...(fields as { t?: Marks }).t })
  const marks = new Set(Object.keys(marksOf(fields)))
  /** Most pharmacies have one PC: then no record is looked up for its role and writer. */
  let hasRoles = !isEmpty(by)
  let hasWriters = !isEmpty(w)

  return {
    units: () => Object.keys(c),
    keys: (unit: string) => Object.keys(c[unit] ?? {}),

    text: (unit: string, key: string): string | undefined => c[unit]?.[key],
    get(unit: string, key: string): StoredRecord | undefined {
      const text = c[unit]?.[key]
      if (text === undefined) return
      const id = `${unit}|${key}`
      return { text, role: (hasRoles && by[id]) || '', writer: (hasWriters && w[id]) || '' }
    },

    set(unit: string, key: string, { text, role, writer }: StoredRecord) {
      c[unit] ??= none()
      c[unit][key] = text
      const id = `${unit}|${key}`
      if (role) by[id] = role
      else delete by[id]
      if (writer) w[id] = writer
      else delete w[id]
      hasRoles ||= !!role
      hasWriters ||= !!writer
    },

    remove(unit: string, key: string) {
      delete c[unit]?.[key]
      delete by[`${unit}|${key}`]
      delete w[`${unit}|${key}`]
    },

    field: (name: string) => fields[name],
    setField(name: string, value: unknown) {
      changedFields.set(name, value)
      fields = { ...fields, [name]: value }
    },

    /** Records that were taken before anybody vouched for their writer. */
    isMarked: (id: string) => marks.size > 0 && marks.has(id),
    /** Ids of those, and of all whose writer nobody has vouched for. */
    unvouched: () => new Set([...marks, ...Object.keys(w).filter((id) => w[id]?.startsWith('?'))]),
    setMark(id: string, isMarked: boolean) {
      if (marks.has(id) === isMarked) return
      changedMarks.set(id, isMarked)
      if (isMarked) marks.add(id)
      else marks.delete(id)
    },

    /** Answers false when the store doesn't take them. */
    saveFields() {
      if (!changedFields.size && !changedMarks.size) return true
      const kept: Record<string, unknown> = { ...store.kept() }
      const t = marksOf(kept)
      for (const [id, isMarked] of changedMarks) {
        if (isMarked) t[id] = 1
        else delete t[id]
      }
      for (const [name, value] of changedFields) kept[name] = value
      const next = { ...kept, t }
      if (!store.rest(next)) return false
      fields = next
      marks.clear()
      for (const id of Object.keys(t)) marks.add(id)
      changedFields.clear()
      changedMarks.clear()
      return true
    },
  }
}

function isEmpty(object: object) {
  for (const _name in object) return false
  return true
}

export type Stored = ReturnType<typeof createStored>
