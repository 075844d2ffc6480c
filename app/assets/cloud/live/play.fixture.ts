// Plays a page's units without the live layer: what they publish, and what becomes of records that arrive.
import { applyRecord, type Outcome } from './apply.rules.ts'
import { type Collection, createCollection, recordText } from './collection.rules.ts'
import { type Counters, createCounters, createRising, type Rising } from './counters.rules.ts'
import { createRecordTools } from './record-tools.rules.ts'
import type { Arrival, LiveUnit, RecordUnit, Source, Writer } from './unit.rules.ts'

export type PlayedRecord = [unit: string, key: string, text: string]
export type Player = ReturnType<typeof play>

interface PlayOptions {
  device?: string
  /** Accounts that may write what only managers write. */
  managers?: readonly string[]
}

/**
 * Sorts the units into counters, rising numbers and collections of records, and keeps in `sent`
 * the text that each record was last known by. Publishing compares the page with `sent`; receiving
 * updates both, which is why applied records don't come back as changes.
 */
export function play(units: Record<string, LiveUnit>, { device = 'aaaaa', managers = [] }: PlayOptions = {}) {
  // Counters are published under the run, such as "aaaaarun", and rising numbers under the device
  // alone, "aaaaa".
  const run = `${device}run`
  const collections = new Map<string, Collection>()
  const counters = new Map<string, Counters>()
  const rising = new Map<string, Rising>()
  // Lets a reference be written as the id of the object it points to. Being weak, it keeps no
  // removed record alive.
  const ids = new WeakMap<object, string>()
  /** As last published or applied, by id. */
  const sent = new Map<string, string>()
  // Source and writer are kept too, so that a later try judges the record as the first one did.
  let held: [PlayedRecord, Source, Writer][] = []
  for (const [name, unit] of Object.entries(units)) {
    if (unit.sum) counters.set(name, createCounters(unit, run))
    else if (unit.max) rising.set(name, createRising(unit))
    else collections.set(name, createCollection(name, unit as RecordUnit<object>, { device, hasStarted: () => true }))
  }
  const tools = createRecordTools({
    find: (unit, key) => collections.get(unit)?.index.get(key),
    idOf: (object) => ids.get(object),
  })

  function list(collection: Collection) {
    for (const [key, record] of collection.list()) if (!collection.unit.val) ids.set(record, collection.idOf(key))
    return collection.index
  }

  function changed(collection: Collection): PlayedRecord[] {
    const { name, unit, idOf, ownKey } = collection
    const records: PlayedRecord[] = []
    const publish = (key: string, text: string) => {
      sent.set(idOf(key), text)
      records.push([name, key, text])
    }
    // A record that `keep` turns away counts as not shown: it isn't published, and if it was sent
    // before, the loop below may publish it as deleted.
    const shown = new Map([...list(collection)].filter(([, record]) => unit.keep?.(record) !== false))
    for (const [key, record] of shown) {
      const before = sent.get(idOf(key))
      if (recordText(unit, record, tools) === before) continue
      // `stamp` may change the record, so its text is taken again afterwards. If it answers false,
      // the new text counts as sent without being published. For a record never sent it gets null
      // as the earlier state.
      const isKept = unit.stamp?.(record, JSON.parse(before ?? 'null'), device, ownKey(key)) === false
      const text = recordText(unit, record, tools)
      if (isKept) sent.set(idOf(key), text)
      else if (text !== before) publish(key, text)
    }
    if (!collection.publishesDeletions) return records
    // `sent` is shared by all collections, so the cut key is turned back into an id to see whether
    // it belongs here. For the unit "list", "visits|1" is cut to "s|1", whose id is a different
    // one.
    for (const [id, text] of sent) {
      const key = id.slice(name.length + 1)
      if (id === idOf(key) && text !== 'null' && !shown.has(key)) publish(key, 'null')
    }
    return records
  }

  function take([name, key, text]: PlayedRecord, src: Source, writer: Writer): Outcome {
    const fault = counters.get(name)?.receive(key, text)
    if (fault) return { is: 'refused', why: fault }
    rising.get(name)?.receive(text)
    const collection = collections.get(name)
    if (!collection) return { is: 'applied' }
    // The page may have changed its objects since the last look, so the index is renewed before
    // the record is applied, and again afterwards to find the result.
    list(collection)
    const id = collection.idOf(key)
    const arrival: Arrival = { coll: name, key, id, wu: writer, role: '', src, live: src !== 'load' }
    const outcome = applyRecord(collection, text, arrival, {
      ...{ device, tools },
      mayWrite: (account) => managers.includes(account),
    })
    const record = list(collection).get(key)
    // What counts as sent is the record as it now stands, which `fix` or `omit` may have made
    // different from the received text. After a deletion there is no record, and the received
    // "null" is noted.
    if (outcome.is === 'applied' && !arrival.resend)
      sent.set(id, record ? recordText(collection.unit, record, tools) : text)
    // Without an entry in `sent`, the next publish finds the record new and sends it.
    if (arrival.resend) sent.delete(id)
    if (outcome.is === 'held') held.push([[name, key, text], src, writer])
    return outcome
  }

  // With rank 5, a collection gets 5, rising numbers 1e9 + 5 and counters 2e9 + 5: records come
  // first and counters last, whatever their ranks.
  const order = (name: string) => (counters.has(name) ? 2e9 : rising.has(name) ? 1e9 : 0) + (units[name]?.rank ?? 0)

  return {
    publish: (): PlayedRecord[] => [
      ...[...collections.values()].flatMap(changed),
      ...[...rising].flatMap(([name, numbers]) => recordOf(name, device, numbers.publish())),
      ...[...counters].flatMap(([name, amounts]) => recordOf(name, run, amounts.publish())),
    ],

    /** One batch. Answers what became of each record, in the order given. */
    receive(records: readonly PlayedRecord[], writer: Writer = null, src: Source = 'cloud') {
      const outcomes = new Map<PlayedRecord, Outcome>()
      // The sort works on a copy and is stable, so records of equal order are taken as they were
      // given.
      for (const record of records.toSorted(([a], [b]) => order(a) - order(b))) {
        outcomes.set(record, take(record, src, writer))
      }
      // Each round may free records that waited for one another. `held` is emptied first, because
      // `take` puts back what still has to wait. The answer stays that of the first try, even if a
      // later one succeeds.
      for (let round = 0; round < 3 && held.length; round++) {
        const waiting = held
        held = []
        for (const one of waiting) take(...one)
      }
      // Comes after the whole batch, so references work whichever of two records arrived first.
      tools.tie()
      for (const amounts of counters.values()) amounts.retry()
      for (const name of new Set(records.map(([name]) => name))) {
        units[name]?.norm?.()
        units[name]?.after?.(
          records.filter(([unit]) => unit === name).map(([, key]) => key),
          src,
        )
      }
      return records.map((record) => {
        const outcome = outcomes.get(record)
        return outcome && 'why' in outcome ? outcome.why : (outcome?.is ?? '')
      })
    },

    /** One record. Answers "applied", "ignored" or why it wasn't taken. */
    arrive(unit: string, key: string, record: unknown, writer: Writer = null, src: Source = 'cloud') {
      // Going through JSON gives the receiver objects of its own, even when the sender's object is
      // passed.
      return this.receive([[unit, key, JSON.stringify(record)]], writer, src)[0]
    },

    merges: (unit: string) => !!collections.get(unit)?.unit.merge,
    held: () => held.map(([record]) => record),
  }
}

const recordOf = (name: string, key: string, text: string | undefined): PlayedRecord[] =>
  text === undefined ? [] : [[name, key, text]]

/**
 * The PCs meet: each hears what the others published, until nobody has anything new. Of two copies of one record the later
 * PC's counts as newer, and an older one doesn't reach it, unless its unit merges them.
 */
export function meet(...pcs: Player[]) {
  for (let round = 0; round < 10; round++) {
    // Everybody publishes before anybody receives, so all records of a round count as made at the
    // same time.
    const published = pcs.map((pc) => pc.publish())
    if (!published.some((records) => records.length)) return
    for (const [to, pc] of pcs.entries()) {
      const own = new Set(published[to]?.map(([unit, key]) => `${unit}|${key}`))
      for (const [from, records] of published.entries()) {
        // If the first and the second PC both publish "unit|a", the first takes the second's copy
        // and the second skips the first's. Both end with the later one.
        const isOlder = ([unit, key]: PlayedRecord) => from < to && own.has(`${unit}|${key}`) && !pc.merges(unit)
        if (from !== to) pc.receive(records.filter((record) => !isOlder(record)))
      }
    }
  }
  // Reached when PCs still publish in the tenth round, for instance because two units keep
  // answering each other's changes.
  throw new Error('The PCs never agree')
}
