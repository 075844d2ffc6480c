// The cash book: the pharmacy's one record of money. No balance is stored; each is a sum over entries.
import type { Pair } from '../../wording/pair.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import { HERE } from '../tills/tills.rules.ts'
import { type AccountNames, branchOf, CLEAR, drawerOf, isDrawer, isOwn, nameOf, safeOf } from './accounts.rules.ts'
import { type BookFilter, balanceAt, type Flow, inOrder, matches } from './balances.rules.ts'
import { checkBook } from './check.rules.ts'
import { type BookEntry, bothHalves, fixId, given, isFixed, KIND, type NewEntry, refusal } from './entry.rules.ts'

export interface BookOptions {
  clock: Pick<PharmacyClock, 'real' | 'iso' | 'hm'>
  names: AccountNames
  /** The user on this PC. */
  meName: () => Pair
  /** The branches in view. */
  branches: () => readonly string[]
  tillsOf: (branch: string) => readonly { id: string }[]
  /** The drawer shift that an entry belongs to. */
  shiftOf?: (entry: Pick<BookEntry, 'from' | 'to'>) => string | undefined
  /** Tells the ids of this window from those of every other. */
  liveTag?: () => string | undefined
}

/** An entry as stored. `skip` marks an opening that needed none. */
export type PostedEntry = BookEntry & { skip?: 1 }

export type Book = ReturnType<typeof createBook>

const SAMPLE_START = '2026-10-01'
const ACCOUNT_START = '2000-01-01'

export function createBook(options: BookOptions) {
  const { clock, names } = options
  const HIST = { on: false }
  const START = clock.real ? ACCOUNT_START : SAMPLE_START
  const fixed = new Map<string, BookEntry>()
  let entries: BookEntry[] = []
  /** Made when first asked for. */
  let places: WeakMap<BookEntry, number> | undefined
  let accounts: Map<string, BookEntry[]> | undefined
  let counter = 0
  let version = 0
  /** Answers that hold until the book changes. */
  let known = new Map<string, unknown>()

  const withDefaults = (entry: NewEntry) =>
    ({ d: clock.iso, t: null, kind: 'xfer', note: ['', ''], ...given(entry) }) satisfies NewEntry

  const valid = (entry: NewEntry) => refusal(withDefaults(entry))

  /** Throws when the entry is refused, and then stores nothing. */
  function post(entry: NewEntry): PostedEntry {
    const whole = withDefaults(entry)
    const reason = refusal(whole)
    if (reason) throw new Error(`book: ${reason}`)
    const held = isFixed(whole.id) && fixed.get(whole.id as string)
    if (held) return held
    const { seed } = whole
    if (!whole.t && whole.d === clock.iso && !seed) whole.t = clock.hm()
    const checked = whole as BookEntry
    if (clock.real && !checked.sh && !seed) Object.assign(checked, given({ sh: options.shiftOf?.(checked) }))
    checked.by ??= options.meName()
    checked.br ??= homeOf(checked)
    checked.note = bothHalves(checked.note)
    if (checked.kind === 'open' && HIST.on && isDrawer(checked.to) && checked.d > START)
      return openAgainstHistory(checked)
    checked.id = isFixed(checked.id) ? checked.id : nextId(checked)
    append(checked)
    return checked
  }

  function homeOf({ from, to }: BookEntry) {
    const source = isOwn(from) ? branchOf(from, names) : null
    return source ?? branchOf(to, names) ?? HERE
  }

  function nextId({ seed }: BookEntry) {
    const tag = seed ? undefined : options.liveTag?.()
    counter++
    return tag ? `B${tag}-${counter}` : `B${counter}`
  }

  /** The history already says what the drawer holds: only the difference moves, from or to the safe. */
  function openAgainstHistory(entry: BookEntry): PostedEntry {
    const difference = entry.amt - bal(entry.to, entry.d, entry.t || '00:00')
    if (!difference) return { ...entry, id: 'B0', skip: 1 }
    const safe = safeOf(branchOf(entry.to, names) ?? entry.br)
    if (difference > 0) {
      const note: Pair = ['رصيد افتتاح الدرج من الخزنة', 'Drawer float from the safe']
      return post({ ...entry, kind: 'xfer', amt: difference, from: safe, note })
    }
    const note: Pair = ['إيداع ما زاد عن رصيد الافتتاح', 'Above the float, to the safe']
    return post({ ...entry, kind: 'deposit', amt: -difference, from: entry.to, to: safe, note })
  }

  function append(entry: BookEntry) {
    places?.set(entry, entries.length)
    entries.push(entry)
    if (isFixed(entry.id)) fixed.set(entry.id, entry)
    if (accounts) file(accounts, entry)
    changed()
  }

  function changed() {
    version++
    known = new Map()
  }

  /** The entries that touch an account, in the order of their arrival. */
  function touching(account: string): readonly BookEntry[] {
    if (!accounts) {
      accounts = new Map()
      for (const entry of entries) file(accounts, entry)
    }
    return accounts.get(account) ?? []
  }

  function once<Answer>(question: readonly unknown[], answer: () => Answer): Answer {
    const key = JSON.stringify(question)
    if (!known.has(key)) known.set(key, answer())
    return known.get(key) as Answer
  }

  /** Up to the end of the day, or up to a time of it. Without a day, of all entries. */
  function bal(
    account: string,
    day?: string | null,
    time?: string | null,
    branches?: string | readonly string[] | null,
  ) {
    return once(['bal', account, day, time, branches], () => balanceAt(touching(account), account, day, time, branches))
  }

  function flow(
    account: string,
    first?: string | null,
    last?: string | null,
    branches?: string | readonly string[],
  ): Flow {
    const open = first ? bal(account, isoAdd(first, -1), null, branches) : 0
    const within = rows({ acct: account, ...given({ d0: first ?? undefined, d1: last ?? undefined, br: branches }) })
    const total = (side: 'from' | 'to') =>
      within.reduce((sum, entry) => sum + (entry[side] === account ? entry.amt : 0), 0)
    const [into, out] = [total('to'), total('from')]
    return { open, in: into, out, close: open + into - out }
  }

  /** Newest first. */
  function rows(filter: BookFilter = {}): BookEntry[] {
    const found = once(['rows', filter], () => {
      const source = filter.acct ? touching(filter.acct) : entries
      return inOrder(source.filter((entry) => matches(entry, filter))).reverse()
    })
    return [...found]
  }

  return {
    KIND,
    CLEAR,
    START,
    HIST,
    TODAY: clock.iso,
    get NOWT() {
      return clock.hm()
    },

    post,
    valid,
    fixId,
    rows,
    bal,
    flow,
    isoAdd,
    touching,
    /** The entry's place in the order of arrival. */
    placeOf(entry: BookEntry) {
      places ??= new WeakMap(entries.map((entry, place) => [entry, place]))
      return places.get(entry) ?? entries.length
    },
    name: (account: string | null | undefined) => nameOf(account, names),
    own: isOwn,
    brOf: (account: string | undefined) => branchOf(account, names),
    accts: (ids: readonly string[] = options.branches()) => [
      ...ids.flatMap((branch) => [...options.tillsOf(branch).map(({ id }) => drawerOf(id)), safeOf(branch)]),
      'bank',
    ],
    /** Problems, in English: they are for whoever keeps the program. */
    check: () => checkBook(entries),

    get all() {
      return [...entries]
    },
    /** The entries themselves, in the order of their arrival. */
    list: () => entries,
    get n() {
      return entries.length
    },
    get ver() {
      return version
    },

    clearSeed() {
      entries = entries.filter(({ seed }) => !seed)
      places = undefined
      for (const [id, { seed }] of fixed) if (seed) fixed.delete(id)
      accounts = undefined
      changed()
    },

    /** Entries changed where they stand. */
    refresh() {
      accounts = undefined
      changed()
    },

    /** Takes an entry that another PC wrote. Its number moves this window's own numbers on; a fixed id counts once. */
    add(entry: BookEntry) {
      if (fixed.has(entry.id)) return
      if (!isFixed(entry.id)) {
        const number = Number(entry.id.slice(entry.id.lastIndexOf('-') + 1).replace(/\D/g, ''))
        counter = Math.max(counter, number)
      }
      append(entry)
    },
  }
}

function file(accounts: Map<string, BookEntry[]>, entry: BookEntry) {
  for (const account of [entry.from, entry.to]) {
    const filed = accounts.get(account)
    if (filed) filed.push(entry)
    else accounts.set(account, [entry])
  }
}

/** Calendar days are counted in UTC, where each has 24 hours. */
export function isoAdd(day: string, days: number) {
  const date = new Date(`${day}T00:00:00Z`)
  date.setUTCDate(date.getUTCDate() + days)
  return date.toISOString().slice(0, 10)
}
