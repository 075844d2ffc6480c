// The units of one layer once it has started, each with what finds its changes, and the objects that are records.
import { type ChangeTest, createTextChanges, type PartialLooks } from './changes.rules.ts'
import { type Collection, createCollection } from './collection.rules.ts'
import { createCounters, createRising } from './counters.rules.ts'
import type { LiveRecord } from './options.rules.ts'
import { createRecordTools } from './record-tools.rules.ts'
import { createShadows } from './shadow.rules.ts'
import { createShadowChanges } from './shadow-changes.rules.ts'
import type { CounterUnit, LiveUnit, RecordUnit, RisingUnit } from './unit.rules.ts'

export type Registered = Rows | Numbers

export interface Rows extends Common {
  kind: 'rows'
  unit: RecordUnit<object>
  collection: Collection
  changes: ChangeTest
}

export interface Numbers extends Common {
  kind: 'sum' | 'max'
  unit: CounterUnit | RisingUnit
  /** Answers why a record is refused. */
  receive(key: string, text: string): string | undefined
  /** Some amounts may have waited for what has just arrived. */
  retry?(): void
  /** The present numbers count as sent. */
  markAll(): void
  snap(): Record<string, number>
  /** See `PartialLooks`. */
  sweep?: PartialLooks['sweep'] | undefined
}

interface Common {
  name: string
  /** Its place among the units, as registered. */
  place: number
  /** Passed over by quick publishes. */
  isCold: boolean
  /** What the first look at all of its records cost, in ms. */
  cost: number
  changed(isQuick: boolean): LiveRecord[]
}

interface Options {
  device: string
  /** Names this run of the page. */
  run: string
  hasStarted(): boolean
  isManager(): boolean
  random(): number
  /** Finds changes among tens of thousands of records after every click. */
  isQuick: boolean
  /** See `LayerOptions`. */
  twinMin: number
}

export type Collections = ReturnType<typeof createCollections>

export function createCollections({ device, run, hasStarted, isManager, random, isQuick, twinMin }: Options) {
  const all = new Map<string, Registered>()
  const owners = new WeakMap<object, { collection: Collection; key: string }>()
  const tools = createRecordTools({ find, idOf })
  const shadows = createShadows(idOf)

  function rows(name: string) {
    const found = all.get(name)
    return found?.kind === 'rows' ? found : undefined
  }

  function find(unit: string, key: string) {
    return rows(unit)?.collection.index.get(key)
  }

  function idOf(object: object) {
    const owner = owners.get(object)
    if (owner?.collection.index.get(owner.key) === object) return owner.collection.idOf(owner.key)
  }

  /** One object can be the record of two units: the first one names it, for as long as it has it. */
  function note(collection: Collection, key: string, record: object) {
    if (!collection.unit.apart && idOf(record) === undefined) owners.set(record, { collection, key })
  }

  /** As the page's records stood when the layer last looked. */
  function listed<R>(name: string) {
    const { keys, records } = rows(name)?.changes.parts?.listed() ?? { keys: [], records: [] }
    return { keys, records: records as readonly R[] }
  }

  function make(name: string, unit: LiveUnit): Registered {
    const common = { name, place: all.size, isCold: unit.cold !== 0, cost: 0 }
    if (unit.sum) {
      const { sweep, publish, publishQuickly, ...counters } = createCounters(unit, run, isQuick ? listed : undefined)
      return {
        ...{ ...common, ...counters, kind: 'sum', unit },
        changed: (isQuick) => recordOf(name, run, isQuick ? publishQuickly() : publish()),
        sweep:
          sweep &&
          ((isOver, goesOn) => {
            const { text, isDone } = sweep(isOver, goesOn)
            return { changes: recordOf(name, run, text), isDone }
          }),
      }
    }
    if (unit.max) {
      const { receive, publish, ...rising } = createRising(unit)
      return {
        ...{ ...common, ...rising, isCold: false, kind: 'max', unit },
        receive(key, text) {
          receive(text, key === device)
          return undefined
        },
        changed: () => recordOf(name, device, publish()),
      }
    }
    const collection = createCollection(name, unit as RecordUnit<object>, { device, hasStarted, random })
    const options = { device, tools, isManager, note }
    const changes =
      isQuick && !unit.val
        ? createShadowChanges(collection, { ...options, shadows, twinMin })
        : createTextChanges(collection, options)
    return { ...common, kind: 'rows', unit: collection.unit, collection, changes, changed: changes.changed }
  }

  return {
    all,
    tools,
    rows,
    note,
    /** Two units of one name would write each other's records. */
    add(name: string, unit: LiveUnit) {
      if (all.has(name)) throw new Error(`two collections named ${name}`)
      all.set(name, make(name, unit))
    },
  }
}

const recordOf = (name: string, key: string, text: string | undefined): LiveRecord[] =>
  text === undefined ? [] : [[name, key, text]]
