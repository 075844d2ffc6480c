// What pages keep through the shell: the device database, the journal, signatures.
import { event, message, request, sync } from '../call.ts'
import { cut, list, text } from './text.ts'

/** [collection, key, data as JSON text, writer's role, writer's account] */
export type StoreRow = [coll: string, key: string, data: string, role: string | null, w: string | null]

export interface StoreChange {
  put?: StoreRow[]
  del?: [coll: string, key: string][]
  /** The store's fields other than its records. */
  json?: string
}

export interface StoreContent {
  json: string
  ver: number
  rows: StoreRow[]
  /** Where the next part begins, when this may not be the last. */
  next?: number
}

/** `rows` as packRows makes them. */
export type PackedStore = Omit<StoreContent, 'rows'> & { rows: string }

/** How the shell stands with the disk. */
export interface StorageNews {
  kind: 'ok' | 'low' | 'full' | 'unsaved' | 'damaged'
  /** Free bytes on the disk. */
  free?: number | null
}

export const keys = {
  pub: request<() => Promise<string>>({ refused: '', neutral: '' }),
  sign: request<(texts: string[]) => Promise<string[]>>({
    refused: [],
    neutral: [],
    pass: (texts) => [list(texts).slice(0, 5000).map(text)],
  }),
}

/** PBKDF2 of a four-digit PIN, in hex: several times faster than a page. No text: the page does it by itself. */
export const derivePin = sync<(pin: string, salt: string, rounds: number) => string>({
  refused: '',
  neutral: '',
  pass: (pin, salt, rounds) => [cut(pin, 4), cut(salt, 32), Number(rounds)],
})

/** One file for each key, on the disk before the call ends: page storage gets there seconds late. */
export const journal = {
  /** Null: nothing is there. No value: it can't be read now, and whoever would write it has to ask again. */
  get: sync<(key: string) => string | null | undefined>({
    refused: null,
    neutral: undefined,
    pass: (key) => [text(key)],
  }),
  set: message<(key: string, value: string | null) => void>({ pass: journalEntry }),
  setSync: sync<(key: string, value: string | null) => boolean>({
    refused: false,
    neutral: false,
    pass: journalEntry,
  }),
}

/** Synchronous, since it stands in for the page's synchronous storage. No value: there is no database. */
export const db = {
  state: sync<() => 'ok' | 'bad'>({ refused: 'bad', neutral: 'bad' }),
  /** The whole store; or a part of it: the first from 0, each other from the `next` of the one before. */
  load: sync<(store: string, from?: number) => PackedStore | null | undefined>({
    refused: undefined,
    neutral: undefined,
    pass: (store, from) => [text(store), Number.isSafeInteger(from) ? from : undefined],
  }),
  ver: sync<(store: string) => number | undefined>({
    refused: undefined,
    neutral: undefined,
    pass: (store) => [text(store)],
  }),
  apply: sync<(store: string, change: StoreChange) => number | undefined>({
    refused: undefined,
    neutral: undefined,
    pass: (store, change) => [text(store), change],
  }),
  remove: sync<(store: string) => boolean>({ refused: false, neutral: false, pass: (store) => [text(store)] }),
  /** Whether a power cut can take none of the changes made so far. */
  durable: request<() => Promise<boolean>>({ refused: false, neutral: false }),
  kv: {
    /** Every mirrored key with its text, and the number of changes under `#n`. */
    all: sync<() => Record<string, string> | undefined>({ refused: undefined, neutral: undefined }),
    set: sync<(pairs: [key: string, value: string | null][]) => number | undefined>({
      refused: undefined,
      neutral: undefined,
    }),
  },
}

export const storage = request<() => Promise<StorageNews | null>>({ refused: null, neutral: null })
export const onStorage = event<StorageNews>()

function journalEntry(key: unknown, value: unknown) {
  return [text(key), value === null || value === undefined ? null : String(value)]
}
