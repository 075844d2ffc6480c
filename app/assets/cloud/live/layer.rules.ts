// Binds a page's data to the records of its workplace. The page changes its own objects and asks the layer to publish;
// what other windows and PCs change arrives on the same objects. `unit.rules.ts` says how a page describes its data.
import type { LiveMessage } from '../hearing.rules.ts'
import { createApplier, type Entry, type KeysByUnit } from './applying.rules.ts'
import { createAudit } from './audit.rules.ts'
import { createCollections } from './collections.rules.ts'
import { createFigures } from './figures.rules.ts'
import { createInbox } from './inbox.rules.ts'
import { createJudgedRecords } from './judged.rules.ts'
import { createLatest } from './latest.rules.ts'
import { loadStored } from './loading.rules.ts'
import type { LayerOptions, LayerStats, LiveHost, LiveLayer } from './options.rules.ts'
import { createPublisher } from './publishing.rules.ts'
import { createReceiver } from './receiving.rules.ts'
import { createRefusals } from './refusals.rules.ts'
import { createRejudging } from './rejudging.rules.ts'
import { canon, clean } from './screen.rules.ts'
import { createSender } from './sending.rules.ts'
import { shape } from './shape.rules.ts'
import { stopwatch } from './stopwatch.rules.ts'
import { createStored } from './stored.rules.ts'
import type { LiveUnit, Source } from './unit.rules.ts'
import { createWriteQueue } from './write-queue.rules.ts'

const REJUDGE_EVERY = 10_000

/**
 * Wires the parts together and hands out their methods. `reg` only queues a unit; `start` defines
 * the queued ones, loads their records, and then lets the page publish and receive. Units
 * therefore have to be registered before `start`, as nothing else reads the queue.
 */
export function createLayer(options: LayerOptions, host: LiveHost): LiveLayer {
  const { key, mayName = () => true, quick = key === 'tavrel.ph.live', twinMin = 4_000 } = options
  const account = options.account ?? host.account
  const device = options.dev ?? findDevice(options, host)
  // New for each layer, whereas the device id is kept in storage. The tag joins both: device
  // 'aaaaa' and a pid beginning with 'k3x' give 'aaaaak3x'.
  const pid = makeId(host, 10)
  const tag = device + pid.slice(0, 3)
  // Answers true while no user is known, and also where the page gave no `isMgr`.
  const isManager = () => {
    const uid = account()?.uid
    return uid === undefined || !options.isMgr || options.isMgr(uid)
  }
  // Without `mayWrite` and `isMgr` every writer may write.
  const mayWrite = options.mayWrite ?? ((writer) => options.isMgr?.(writer) ?? true)
  const isGone = () => host.boot()?.gone?.() ?? false

  let hasStarted = false
  const queue: [name: string, unit: LiveUnit][] = []
  const settling: (() => unknown)[] = []
  const dropped = new Set(options.drop)
  const stat: LayerStats = { n: 0, last: 0, max: 0, sent: 0, got: 0, cold: 0, audits: 0, missed: 0, rx: {} }

  const store = host.store(key)
  const stored = createStored(store)
  const writes = createWriteQueue({ store, host, isGone, saveFields: stored.saveFields })
  const judged = createJudgedRecords<Entry>(host.warn)
  const collections = createCollections({
    ...{ device, run: tag, isManager, random: host.random, isQuick: quick, twinMin },
    // Passed as a function, since the value changes after the parts are made.
    hasStarted: () => hasStarted,
  })
  const { tools, rows } = collections
  const latest = createLatest(pid, host.now)
  const shared = {
    host,
    options,
    pid,
    store,
    stored,
    writes,
    collections,
    stat,
    latest,
    attempt,
    hasStarted: () => hasStarted,
  }
  // Breaks a circle: the sender needs `post`, the inbox needs `receive`, and `receive` needs the
  // sender. The inbox is looked up only when a message is posted, so nothing may post before it is
  // made below.
  const post = (message: LiveMessage) => inbox.post(message)
  const sender = createSender({ ...shared, post })
  const publisher = createPublisher({ ...shared, sender, isQuick: quick })
  const audit = createAudit({ ...shared, publisher, isQuick: quick })
  const refusals = createRefusals({ ...shared, tag, judged })
  const { apply, load } = createApplier({
    ...{ collections, judged, isOrdered: options.ordered ?? false, error: host.error },
    applying: {
      ...{ device, tools, cleans: options.clean ?? true },
      mayWrite: (writer, { src, coll }) => mayWrite(writer, src, coll),
      isTaken: refusals.isTaken,
      // Gives undefined for a unit that has no rows.
      stamp: (unit, key) => rows(unit)?.changes.stamp(key),
    },
  })
  const receive = createReceiver({
    ...{ ...shared, sender, publisher, apply, dropped, isHeld: judged.isHeld },
    ...{ saveFields, finish },
  })
  const rejudge = createRejudging({ ...shared, judged, receive })
  const inbox = createInbox({ host, options, pid, stored, store, receive, hasStarted: () => hasStarted })
  host.onSync(() => {
    // Put off to a task of its own, so that it runs after the sync's present step. Refusals are
    // looked at before the records are judged again.
    host.timers.after(0, () => {
      refusals.look()
      rejudge()
    })
  })
  rejudgeLater()
  host.onHide(() => {
    // Before the start there is nothing of the page to save, and once the workplace is gone its
    // store must not be written any more.
    if (hasStarted && !isGone()) flush()
  })

  function rejudgeLater() {
    host.timers.after(REJUDGE_EVERY, () => {
      rejudge()
      rejudgeLater()
    })
  }

  // Runs a step that belongs to the page or to one unit. If it throws, the error is reported and
  // the caller goes on with the next.
  function attempt(what: string, step: () => void) {
    try {
      step()
    } catch (reason) {
      host.error(`live ${what}`, reason)
    }
  }

  function saveFields() {
    // A save that the store refuses is reported to the write queue, so `ok` tells of it just as it
    // does for records.
    if (!isGone() && !stored.saveFields()) writes.failed()
  }

  // Runs once records have been taken: first `after` of each unit concerned, with its keys, then
  // all settling steps. A step that answers exactly true asks for a publish. However many ask,
  // `soon` is called once, after the last step, so that it covers the changes of all of them.
  function finish(taken: KeysByUnit, src: Source) {
    for (const [name, keys] of taken) {
      attempt('after', () => collections.all.get(name)?.unit.after?.(keys, src))
    }
    let isAsked = false
    for (const step of settling) {
      attempt('settle', () => {
        if (step() === true) isAsked = true
      })
    }
    if (isAsked) publisher.soon()
  }

  function flush() {
    // Publishing comes first, so that the writes below include what it finds.
    const sent = publisher.publish()
    writes.write()
    saveFields()
    return sent
  }

  /** Looked for on the page again: between two publishes the list of records may be behind. */
  function listed(unit: string) {
    const found = hasStarted ? rows(unit) : undefined
    found?.changes.list()
    return found?.changes
  }

  // Forgets what was last sent of the record, so the next publish sends it even if it hasn't
  // changed.
  function touch(unit: string, key: string) {
    rows(unit)?.changes.forget(key)
    publisher.soon()
  }

  const boot: LiveLayer['boot'] = {}
  const { fast, soon, sweep, lastOut, publish } = publisher

  return {
    ...{ on: true, key, dev: device, tag, pid, mayName, quick },
    ...{ fast, soon, sweep, lastOut, publish, flush, receive, touch, resend: touch, boot, stat, h: tools },
    ...{ clean, shape, canon, audit: audit.run, missed: audit.missed, rejudge, refused: refusals.look },
    ...createFigures({ collections, stored, judged, writes }),

    reg(name, unit) {
      queue.push([name, unit as LiveUnit])
      const gate = host.boot()
      // Only merging units are noted at the gate, and that happens at registration, without
      // waiting for `start`.
      if (!gate?.on || !('merge' in unit) || !unit.merge) return
      gate.merges ??= {}
      gate.merges[name] = 1
    },
    drop(units) {
      for (const unit of units) dropped.add(unit)
    },
    // The order matters: units are defined before their records are loaded, and `hasStarted` turns
    // true only after loading, so the parts that ask can tell loading from normal work. A second
    // call does nothing.
    start() {
      if (hasStarted) return
      const whole = stopwatch(host.timers.ticks)
      // A unit that can't be defined is reported, and the others still start.
      for (const [name, unit] of queue) attempt('def', () => collections.add(name, unit))
      const loaded = loadStored({ ...shared, dropped, load, isHeld: judged.isHeld, boot })
      saveFields()
      hasStarted = true
      const clock = stopwatch(host.timers.ticks)
      refusals.start()
      finish(loaded, 'load')
      boot.after = clock()
      if (options.event) host.announce(options.event, -1)
      boot.event = clock()
      boot.ms = whole()
      audit.plan()
    },
    booted: () => hasStarted,
    settle: (step) => void settling.push(step),

    // Takes the record's present content as sent: a publish right after it finds nothing to send.
    mark: (unit, key) => listed(unit)?.mark(key),
    dirty: (unit, key) => listed(unit)?.isChanged(key) ?? false,
    // Unlike `mark` and `dirty` this doesn't read the page's list again; it only asks whether
    // something was sent under this key.
    seen: (unit, key) => rows(unit)?.changes.sent(key) !== undefined,
    warm(record) {
      for (const name of collections.all.keys()) rows(name)?.changes.warm(record)
    },
    find: (unit, key) => tools.find(unit, key) ?? null,

    // The rest parameter tells reading from writing: `note('day')` only reads, while `note('day',
    // undefined)` sets the field to undefined.
    note(name, ...value) {
      if (value.length) {
        stored.setField(name, value[0])
        saveFields()
      }
      return stored.field(name)
    },
    // Clears the stored text only. What this layer has in memory and the page's objects stay.
    reset: () => void host.storage?.write(key, null),
  }
}

/** Stays the same as long as the browser's storage does. */
function findDevice({ key, devKey = key.replace(/\.live$/, '.dev') }: LayerOptions, host: LiveHost) {
  const known = host.storage?.read(devKey)
  if (known) return known
  const made = makeId(host, 5)
  host.storage?.write(devKey, made)
  return made
}

const makeId = ({ random }: LiveHost, length: number) => {
  let id = ''
  // In base 36 a random number reads like '0.k3x…', and the slice drops the '0.'. One number may
  // give too few digits, so the loop asks for the rest: if 8 of 10 came, the next round takes at
  // most 2. A zero gives none and costs one more round.
  while (id.length < length)
    id += random()
      .toString(36)
      .slice(2, 2 + length - id.length)
  return id
}
