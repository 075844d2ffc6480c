// A live layer as its page sees it: what a page says when it makes one, and what it can ask of it.
import type { LiveMessage } from '../hearing.rules.ts'
import type { LiveStore } from '../live-store.rules.ts'
import type { OutboxDocument, OutboxEntry } from '../outbox-document.rules.ts'
import type { Timers } from '../pace.rules.ts'
import type { SafeStorage } from '../safe-storage.rules.ts'
import type { canon, clean } from './screen.rules.ts'
import type { shape } from './shape.rules.ts'
import type { LiveUnit, RecordTools, Source } from './unit.rules.ts'

/** `data` is JSON; "null" for a deleted record. */
export type LiveRecord = [unit: string, key: string, data: string]

/** With the writer's role and account, where they are known. */
export type ReceivedRecord = readonly [
  unit: string,
  key: string,
  data: string,
  role?: string | null,
  writer?: string | null,
  /** When it was changed: what this page has published since then stands. Without it the record is always taken. */
  at?: number | undefined,
]

export interface LayerOptions {
  /** The live store that the layer reads and writes. */
  key: string
  /** Joins the workplace's windows. */
  channel?: string
  /** This PC's id, otherwise found under `devKey`. */
  dev?: string
  devKey?: string
  account?(): { uid: string } | null | undefined
  /** Whether an account manages this workplace. Without it everybody does. */
  isMgr?(account: string): boolean
  /** Whether an account may write what only managers write. */
  mayWrite?(account: string, source: Source, unit: string): boolean
  /** Only carried, for whoever asks the layer. */
  mayName?(account: string, person: string): boolean
  /** The writer's role that this page's records get. */
  role?(): string
  /** False: texts of other PCs keep <, > and ". */
  clean?: boolean
  /** Takes records and publishes none. */
  listen?: boolean
  /** The page event after each batch, with the number of records; with -1 after the start. */
  event?: string
  /** Units whose stored records are removed. */
  drop?: readonly string[]
  /** Units without a rank of their own are applied in the order in which they are registered. */
  ordered?: boolean
  /** Messages of other windows are gathered for so long. */
  batchMs?: number
  /** From `soon` to the publishing. */
  soonMs?: number

  /** Looks at what may have changed after each click, at the rest in slices. True for the pharmacy's store. */
  quick?: boolean
  /** In lists longer than this, where several records have one key, only those around a change are told apart anew. */
  twinMin?: number

  /** False: records that the server refuses stay in the outbox. */
  refused?: boolean
  /** Under which key the page remembers them. */
  refusedKey?: string

  before?(step: 'publish' | 'batch'): void
  after?(step: 'publish' | 'batch'): void
  /** Once, before the units marked `first` are published. */
  first?(): void
  /** Records that are about to be sent. */
  out?(records: readonly LiveRecord[]): void
  /** Records as they were and are, after each batch. */
  applied?(changes: readonly AppliedChange[], source: Source): void
  /** After each batch. */
  redraw?(): void
}

export interface AppliedChange {
  coll: string
  key: string
  was: unknown
  now: unknown
}

export interface ReceivedFrom {
  src?: Source
  role?: string | null
  /** The sender's layer id. */
  from?: string | undefined
}

export interface LiveLayer {
  readonly on: true
  readonly key: string
  /** This PC's id. */
  readonly dev: string
  /** This run of the page on this PC. */
  readonly tag: string
  readonly pid: string
  readonly quick: boolean
  mayName(account: string, person: string): boolean

  /** Units registered after the start don't travel. */
  reg<R>(name: string, unit: LiveUnit<R>): void
  drop(units: readonly string[]): void
  /** Brings the stored records onto the page. From then on its changes are published. */
  start(): void
  booted(): boolean

  /** A quick publish in a moment. */
  soon(): void
  /** Looks at the hot units only. Like `publish` it answers how many records it sent. */
  fast(): number
  publish(): number
  /** Publishes, and everything is written when it returns. */
  flush(): number
  /** Everything that wasn't sent goes into the outbox, and nowhere else. */
  lastOut(): number
  /** Looks at everything that quick publishes pass over, now. */
  sweep(): number
  /** Looks for changes that quick looks and sweeps have missed, publishes them and answers how many are new. */
  audit(): number
  /** At most 100 of them. */
  missed(): Judged[]

  /** Judges records again whose writer was proven since. */
  rejudge(): void
  /** Gives up records that the server has refused in two runs of the page. */
  refused(): void

  receive(records: readonly ReceivedRecord[], from?: ReceivedFrom): void
  /** Runs after the start and after each batch; true asks for a publish. */
  settle(step: () => unknown): void

  /** The record is published again, changed or not. */
  touch(unit: string, key: string): void
  resend(unit: string, key: string): void
  /** The record's present state counts as published. */
  mark(unit: string, key: string): void
  /** Whether the record has changes that weren't published. */
  dirty(unit: string, key: string): boolean
  /** Whether the record was ever published or received. */
  seen(unit: string, key: string): boolean
  /** A record that doesn't change is looked at in quick publishes again. */
  warm(record: object): void

  /** The stored record as text. */
  raw(unit: string, key: string): string | undefined
  rec(unit: string, key: string): unknown
  keys(unit: string): string[]
  has(unit: string): boolean
  /** The writer's role and account. */
  by(unit: string, key: string): string
  author(unit: string, key: string): string
  /** The page's object of a record. */
  find(unit: string, key: string): object | null
  readonly h: RecordTools
  /** Reads, or with a second argument writes, a named value that is stored beside the records. */
  note(name: string, value?: unknown): unknown
  /** Removes the store. */
  reset(): void

  snap(): Record<string, Record<string, unknown>>
  defs(): UnitFigures[]
  /** Stored records by unit. */
  stored(): Record<string, number>
  /** Whether the store took the last write. */
  ok(): boolean
  /** References to records that haven't arrived. */
  pending(): number
  bad(): Judged[]
  held(): Judged[]
  skipped(): Judged[]
  /** What is wrong, a line each. */
  check(): string[]
  readonly clean: typeof clean
  readonly shape: typeof shape
  readonly canon: typeof canon
  readonly stat: LayerStats
  /** How long the start took, in ms; empty before it. */
  readonly boot: Partial<Record<'prep' | 'apply' | 'snap' | 'after' | 'event' | 'ms' | 'recs' | 'defs', number>>
}

export type Judged = [unit: string, key: string, why: string]

export interface UnitFigures {
  name: string
  kind: 'rows' | 'sum' | 'max'
  n: number
  cold: boolean
  /** What the first look at all records cost. */
  ms: number
  mine: boolean
}

export interface LayerStats {
  /** Publishes, and how long they took. */
  n: number
  last: number
  max: number
  sent: number
  got: number
  /** Idle sweeps. */
  cold: number
  audits: number
  missed: number
  /** The last batch's phases, in ms. */
  rx: Partial<Record<'pre' | 'apply' | 'store' | 'seen' | 'after', number>>
}

/** What a layer meets outside itself: the browser's page, or what a test puts in its place. */
export interface LiveHost {
  store(key: string): HostStore
  /** Absent where the browser refuses it. */
  storage: SafeStorage | undefined
  /** The page's `TAVBOOT`. */
  boot(): HostBoot | undefined
  account(): { uid: string } | null | undefined
  /** Milliseconds since 1970. */
  now(): number
  timers: Timers
  random(): number
  /** Answers how to tell the other windows. */
  connect(channel: string, hear: (message: LiveMessage) => void): (message: LiveMessage) => void
  /** Another window has changed a key of the page's storage. */
  onStored(step: (key: string | null) => void): void
  /** The page is hidden or left, and may end without another word. */
  onHide(step: () => void): void
  /** The sync engine has told how it stands. */
  onSync(step: () => void): void
  announce(event: string, detail: unknown): void
  warn(text: string, ...about: unknown[]): void
  error(text: string, reason: unknown): void
}

export interface HostStore extends Pick<LiveStore, 'read' | 'rows' | 'put' | 'del' | 'rest' | 'kept'> {
  /** Kept in the device database, where a write costs as much as the change. */
  readonly on: boolean
}

/** The members of `TAVBOOT` that a layer uses; a sample workplace has only the first. */
export interface HostBoot {
  on: boolean
  leader: boolean
  push(unit: string, key: string, data: string, role?: string | null): void
  saveOut?(atOnce?: boolean, sure?: boolean): boolean
  gone?(): boolean
  out?: Pick<OutboxDocument, 'r'>
  status?(): string
  keepBad?(id: string, entry: OutboxEntry, why?: string): boolean
  cloud?(use: (client: { syncNow?(): unknown }) => void): void
  wid?: string
  /** Units whose records are merged, not replaced, wherever they meet. */
  merges?: Record<string, 1>
}
