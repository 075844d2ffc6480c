// What travels between the windows and PCs of a workplace and its cloud: each collection of a page's data declares
// itself once, as a unit. The definition tells where the records are, how each is keyed, what an arriving one must look
// like, who may write it and how it is merged; the live layer does the rest.
import type { ShapeOf } from './shape.rules.ts'

/** Exactly one form: counters, rising numbers, or records in a list, a map, listed rows or one value. */
export type LiveUnit<R = unknown> = CounterUnit | RisingUnit | RecordUnit<R>

export type RecordUnit<R = unknown> = ListUnit<R> | MapUnit<R> | RowsUnit<R> | ValueUnit<R>

/** Totals that several PCs change at once. Every window publishes only what it added itself. */
export interface CounterUnit extends Common, Form<'sum'> {
  sum(): Record<string, number>
  /**
   * Takes over a counter's new value. With `isNew` the counter isn't among those of `sum`, and the number is only the
   * amount to add: anything but true lets it wait.
   */
  put(name: string, value: number, isNew?: boolean): unknown
  /** All counter values in a row. While they stay the same, a quick publish doesn't ask `sum`. */
  vals?(): readonly number[]
  /** For thousands of counters, in place of `vals`: only those whose values changed are added up. */
  many?: ManyCounters
  /** The largest contribution that is taken, above and below zero; 100,000,000,000 without it. */
  lim?: number
}

export interface ManyCounters {
  /** All values in a row. */
  each(visit: (value: number) => void, listed: Listed): void
  /** The counters that the values at these places belong to. Places come in rising order. */
  names(places: readonly number[], listed: Listed): Iterable<string>
  /** What `sum` says of one counter. */
  one(name: string): number | undefined
}

/** Another unit's records as the layer has just listed them: to list thousands once more takes long. */
export type Listed = <R>(unit: string) => { keys: readonly string[]; records: readonly R[] }

/** Whole numbers of which every PC knows the highest. */
export interface RisingUnit extends Common, Form<'max'> {
  max(): Record<string, number>
  up(name: string, value: number): void
}

export interface ListUnit<R> extends Records<R>, Stored<R>, Form<'arr'> {
  arr(): R[]
  /** Without it each record gets a hidden key of its own. Equal keys are told apart by "#1", "#2" behind them. */
  key?(record: R, index: number): string
  /** New records go to the front, otherwise to the end. */
  front?: true
  /** The order of the list once a record was added. */
  sort?(a: R, b: R): number
}

export interface MapUnit<R> extends Records<R>, Stored<R>, Form<'map'> {
  map(): Partial<Record<string, R>>
}

/** Records that stand in several places. Without `add` only those that are here already are updated. */
export interface RowsUnit<R> extends Records<R>, Stored<R>, Form<'rows'> {
  rows(): readonly (readonly [key: string, record: R])[]
  /** The lists that `rows` is made of; with `key`, changes are found faster. */
  parts?(): readonly (readonly R[])[]
  key?(record: R, index: number): string
}

/** One record under the key "0". It is never deleted. */
export interface ValueUnit<V> extends Records<V>, Form<'val'> {
  val(): V
  set(value: NoInfer<V>): void
}

/**
 * A received record is typed as the page's own, but only what `shape` names was checked. A function that fails on the
 * rest refuses the record.
 */
interface Records<R> extends Common {
  // An arriving record is judged in this order; the first refusal ends its way.
  /** Refuses what an account that is no manager wrote, and lets only managers' PCs publish. */
  mgr?: true
  shape?: ShapeOf<NoInfer<R>>
  /** May correct the record in place. */
  fix?(received: NoInfer<R>, current: NoInfer<R> | null, key: string, arrival: Arrival): Verdict
  /** True or a reason while another record must come first. */
  hold?(received: NoInfer<R>, key: string, arrival: Arrival): boolean | string | undefined
  ok?(received: NoInfer<R>, current: NoInfer<R> | null, key: string, writer: Writer, arrival: Arrival): Verdict
  /** Judges a deletion that arrives, which none of the above sees. */
  leave?(current: NoInfer<R>, key: string, writer: Writer, arrival: Arrival): Verdict

  // Then it is taken over.
  /** Answers what to apply in place of a record that arrived while there is a current one. */
  merge?(current: NoInfer<R>, received: NoInfer<R>, key: string, arrival: Arrival): NoInfer<R>
  /** Whether this PC publishes what `merge` made of the received record. */
  own?(merged: NoInfer<R>, received: NoInfer<R>, device: string, arrival: Arrival): boolean
  /** In place of the update field by field. An answered object becomes the record of a key that had none. */
  apply?(current: NoInfer<R> | null, received: NoInfer<R>, tools: RecordTools, key: string, arrival: Arrival): unknown
  /** The current object's whole content is replaced. */
  whole?: true
  /** Fields that neither travel nor change when a record arrives. */
  omit?: readonly FieldOf<NoInfer<R>>[]
  /** False: texts keep <, > and " and any length. */
  clean?: false

  /** No record of another unit holds one of these: they are never written as references. */
  apart?: true
  /** Each PC has records of its own and sees no others. */
  mine?: true
  /** Only these records are published; one that stops being among them is published as deleted. */
  keep?(record: NoInfer<R>): boolean
  /** Before a change of this page is published: may write into the record. False keeps the change here. */
  stamp?(record: NoInfer<R>, published: NoInfer<R> | null, device: string, key: string): unknown
  /** What is published in place of the record. */
  pack?(record: NoInfer<R>, tools: RecordTools): unknown
  /** Only the first and last 24 records change between two full publishes. */
  log?: true
  /** True for a record that has no reason to change: quick publishes pass it over. */
  cool?(record: NoInfer<R>): boolean
  /** More than 500 stored records are loaded in one block although the unit has `ok`. */
  bulk?: true
  /** Changes made here are merged into what arrives, not published before it. */
  yield?: true
}

type FieldOf<R> = unknown extends R ? string : keyof R & string

/** How records enter and leave a form that holds many; each form has its own way without these. */
interface Stored<R> {
  add?(received: NoInfer<R>, key: string): void
  del?(record: NoInfer<R>, key: string): void
  /** False: a record that is gone here stays everywhere else. */
  dels?: false
}

interface Common {
  /** 0: looked at in every quick publish. Otherwise only while the page is idle. Rising numbers always are. */
  cold?: 0 | 1
  /** A token that changes with the data. While it stays the same, a quick publish passes the unit over. */
  ver?(): unknown
  /** Units of one batch are applied from the lowest, 0 without it; records before rising numbers before counters. */
  rank?: number
  /** Takes part only while this answers true. */
  on?(): boolean
  /** Not published before the page has published anything else. */
  first?: true
  /** After the start, and after each batch with records of the unit. */
  norm?(): void
  /** After each batch with records of the unit. */
  after?(keys: readonly string[], source: Source): void
}

type Forms = 'sum' | 'max' | 'arr' | 'map' | 'rows' | 'val'
/** Leaves no room for a second form. */
type Form<Own extends Forms> = { [Other in Exclude<Forms, Own>]?: undefined }

/**
 * True or nothing accepts, a text is the reason of a refusal. `hold` tries the record again after others, `skip`
 * ignores it, `drop` also takes it out of the store.
 */
export type Verdict =
  // biome-ignore lint/suspicious/noConfusingVoidType: a function that only corrects a record answers nothing.
  boolean | string | void | { hold: string } | { skip: string } | { drop: 1 } | { bad: string }

/** The account that wrote a record; "?" while nobody vouches for the writer, "?ok" once trusted; null for this page. */
export type Writer = string | null

/** Stored records at the start; from the cloud, the local network or this PC's outbox; from another window. */
export type Source = 'load' | 'cloud' | 'lan' | 'outbox' | 'tab' | 'storage' | 'again' | 'api'

/** How a record arrived. */
export interface Arrival {
  /** The unit's name. */
  readonly coll: string
  readonly key: string
  /** Name and key: "pat|walkin". */
  readonly id: string
  readonly wu: Writer
  /** The writer's role. */
  readonly role: string
  readonly src: Source
  /** False for stored records at the start. */
  readonly live: boolean
  /** Role and writer as the record itself named them. */
  readonly role0?: string
  readonly wu0?: string

  // What a definition may ask of the layer.
  /** This PC's state of the record is published again after the batch. */
  resend?: boolean
  /** The record, as corrected, goes back into the store. */
  keep?: boolean
  /** Judges the record once more when its writer is vouched for. */
  again?: boolean
  /** The role to store in place of the one that the record brought. */
  by?: string
}

export interface RecordTools {
  /** Makes an object equal to received data field by field, so that what refers to it or its parts stays valid. */
  merge<T extends object>(target: T, received: object, omit?: readonly string[]): T
  /** A new page object from received data. */
  build<T>(received: T): T
  /** The page's object of a record of any unit. */
  find(unit: string, key: string): unknown
  /** As it would be published. */
  plain(value: unknown): unknown
  replace<T extends object>(target: T, source: object): T
}
