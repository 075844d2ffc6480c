// What happened in an account's pharmacy, day by day. Every report asks here, and the cash book waits for it.
import { html, type Markup } from '../../markup.ts'
import type { Language, Pair } from '../../wording/pair.rules.ts'
import type { CustomerReturn } from '../branches/branch-record.rules.ts'
import type { Branches } from '../branches/branches.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import type { Invoice } from '../counter/invoice.rules.ts'
import type { InvoiceDays } from '../counter/invoice-days.rules.ts'
import type { TeamEntry, Who } from '../signin/who.rules.ts'
import type { Items } from '../stock/items.rules.ts'
import type { SessionModel } from '../tills/session.rules.ts'
import type { TillDevices } from '../tills/till-devices.rules.ts'
import { HERE } from '../tills/tills.rules.ts'
import { type Calendar, createCalendar, type DayRange } from './calendar.rules.ts'
import { type AccountDay, dayRecord, type SellerRow } from './day-record.rules.ts'
import { type DayFilter, filtered, isFilter } from './filtered.rules.ts'
import { seatsOf } from './till-split.rules.ts'

export interface DayRecordOptions {
  clock: PharmacyClock
  language: () => Language
  branches: Pick<Branches, 'MAIN' | 'openBranches'>
  days: Pick<InvoiceDays, 'past' | 'invV'>
  devices: TillDevices
  items: Pick<Items, 'P' | 'DB' | 'title'>
  team: () => readonly TeamEntry[]
  who: Pick<Who, 'whoId' | 'whoName'>
  /** Who works on this PC. */
  session: () => Pick<SessionModel['SES'], 'who' | 'since'>
}

export type DayRecords = ReturnType<typeof createDayRecords>

const OTHERS: Pair = ['غيرهم (ليسوا في القائمة الآن)', 'Others (not listed now)']
const NOBODY: Pair = ['—', '—']

/**
 * Builds the reports' figures in layers: rec makes and keeps the record of one branch and day, val
 * reads totals from it, series adds up branches for each day, and agg adds up the days.
 */
export function createDayRecords(options: DayRecordOptions) {
  const { clock, branches, days, devices, items, who } = options
  const calendar: Calendar = createCalendar(options)
  const { iso, dmy } = calendar
  // By branch and day; a record whose signature no longer fits is replaced under the same key.
  const kept = new Map<string, { signature: string; record: AccountDay }>()

  // Only this branch has invoices here, today's in the live list and earlier ones under their ISO
  // date. Other branches and days without sales give an empty list.
  const invoicesOf = (branch: string, day: number): readonly Invoice[] => {
    if (branch !== HERE) return []
    return day === 0 ? branches.MAIN.inv : (days.past.get(iso(day)) ?? [])
  }
  // The catch-all row must stay last: dayRecord books whoever isn't found on the last place. It
  // also keeps the list from being empty.
  const staff = (branch: string) =>
    branch === HERE ? [...options.team(), { name: OTHERS, pid: undefined }] : [{ name: NOBODY, pid: undefined }]
  // Gives at least one till, because dayRecord divides by their number to place an invoice that
  // has no sold record.
  const tills = (branch: string) => {
    const listed = devices.tillsOf(branch)
    return listed.length ? listed : [{ id: `dev:${branch}`, unit: branch, name: ['الكاشير', 'Till'] as Pair }]
  }
  const devIx = (branch: string, till: string) => tills(branch).findIndex(({ id }) => id === till)

  /** Tells whether a list has changed, which is looked into only after invoices arrived. */
  const prints = new WeakMap<readonly Invoice[], { at: string; print: number }>()
  // Hashes the length, the last six characters of each number and each total, in list order.
  // Math.imul keeps the running value within 32 bits. While invV and the length stand still, the
  // known print is returned without reading the list.
  function printOf(invoices: readonly Invoice[]) {
    const at = `${days.invV()} ${invoices.length}`
    const known = prints.get(invoices)
    if (known?.at === at) return known.print
    let print = invoices.length
    for (const { no, total } of invoices) {
      for (const digit of no.slice(-6)) print = Math.imul(print, 31) + digit.charCodeAt(0)
      print = Math.imul(print, 33) ^ total
    }
    prints.set(invoices, { at, print })
    return print
  }

  // A count of -1 matches no list, so the first call groups the returns even when there are none.
  let returns = { count: -1, byDate: new Map<string, CustomerReturn[]>() }
  function returnsOn(date: string) {
    const all = branches.MAIN.ret
    // Grouped again only when the number of returns differs; the keys are dates as dmy writes
    // them, "09/11/2026".
    if (returns.count !== all.length) returns = { count: all.length, byDate: Map.groupBy(all, (one) => one.date) }
    return returns.byDate.get(date) ?? []
  }

  /** Made when it is first asked for, and again once its invoices, returns or staff have changed. */
  function rec(branch: string, day: number): AccountDay {
    const invoices = invoicesOf(branch, day)
    const returns = branch === HERE ? returnsOn(dmy(day)) : []
    const names = staff(branch).map(({ name }) => name[0])
    // Staff names are part of it because sellers are stored by their place in that list: a new
    // name can shift the places.
    const signature = [printOf(invoices), returns.length, ...names].join()
    const key = `${branch} ${day}`
    const known = kept.get(key)
    if (known?.signature === signature) return known.record
    const record = dayRecord({
      ...{ branch, day, invoices, returns, staff: staff(branch), tills: tills(branch), now: clock.min() },
      // An item that the catalogue lacks gives undefined, which dayRecord counts under "~".
      categoryOf: (item) => items.P[item]?.cat,
    })
    kept.set(key, { signature, record })
    return record
  }

  /** Sales, invoices and cost; with a filter also what had to be left out. */
  function val(record: AccountDay, filter?: DayFilter): readonly number[] {
    // Three figures without a usable filter, five with one; series starts from five zeros, so the
    // missing two stay 0.
    if (!filter || !isFilter(filter)) return [record.s, record.n, record.cost]
    const { s, n, cost, x, xa } = filtered(record, filter)
    return [s, n, cost, x, xa]
  }

  // Goes day by day and through all branches within each day, an order that rowsIn passes on to
  // its rows.
  function each(ids: readonly string[], [first, last]: DayRange, visit: Visit<void>) {
    for (let day = first; day <= last; day++) for (const branch of ids) visit(rec(branch, day), branch, day)
  }

  // One entry per day, even without sales: [-6, 0] gives seven, with k from -6 to 0. A range whose
  // last day precedes its first gives none.
  function series(ids: readonly string[], [first, last]: DayRange, filter?: DayFilter) {
    return Array.from({ length: Math.max(0, last - first + 1) }, (_, place) => {
      const k = first + place
      const totals = [0, 0, 0, 0, 0]
      for (const branch of ids) {
        for (const [at, figure] of val(rec(branch, k), filter).entries()) totals[at] = (totals[at] ?? 0) + figure
      }
      const [s = 0, n = 0, cost = 0, x = 0, xa = 0] = totals
      return { k, s, n, cost, x, xa }
    })
  }

  const sum = <T>(list: readonly T[], figure: (entry: T) => number = Number) =>
    list.reduce((total, entry) => total + figure(entry), 0)

  const dayInvs = (branch: string, day: number) => invoicesOf(branch, day).map((v) => ({ v, br: branch }))

  /** By its present number, or by one that it had before. */
  function invFind(no: string | null | undefined) {
    if (!no) return null
    const lists = [[clock.iso, branches.MAIN.inv] as const, ...days.past]
    // Present numbers are searched through all days before any former one, so an invoice that once
    // had this number can't hide the one that has it now.
    for (const carries of [(v: Invoice) => v.no === no, (v: Invoice) => !!v.was?.includes(no)]) {
      for (const [day, list] of lists) {
        const v = list.find(carries)
        if (v) return { v, br: HERE, k: calendar.kOf(day) }
      }
    }
    return null
  }

  function invLines(invoice: Invoice | string): InvoiceLine[] {
    // A number is looked up first. An unknown one, or an invoice without a sold record, gives no
    // lines.
    const sold = (typeof invoice === 'string' ? invFind(invoice)?.v : invoice)?.sold
    if (!sold) return []
    // The id hangs on the array as a property, so taking the line apart still yields just label,
    // packs and amount.
    const line = (label: Markup, packs: number, amount: number, id: string | null): InvoiceLine =>
      Object.assign([label, packs, amount] as const, { id })
    return [
      ...sold.lines.map(({ id, u, rev }) => {
        // An item no longer in the catalogue is labelled with its id. Packs are rounded to two
        // decimals: a third of a pack shows as 0.33.
        const drug = items.DB.drug(id)
        return line(drug ? items.title(drug) : html`${id}`, Math.round(u * 100) / 100, rev, id)
      }),
      ...(sold.other ?? []).map(({ name, q, rev }) => line(html`${name}`, q, rev, null)),
    ]
  }

  /** The day's sales of an item. */
  function soldOn(branch: string, item: string, day: number) {
    const { sell, by } = rec(branch, day)
    return invoicesOf(branch, day).flatMap(({ no, time, sold }) => {
      // An item may stand on several lines of one invoice; they are added up, and invoices that
      // come to 0 are left out.
      const q = sum(sold?.lines.filter(({ id }) => id === item) ?? [], ({ u }) => u)
      return q ? [{ no, time, q, by: by[sell[no] ?? -1]?.name ?? null }] : []
    })
  }

  return {
    ...calendar,
    rec,
    val,
    each,
    series,
    agg(ids: readonly string[], range: DayRange, filter?: DayFilter) {
      const all = series(ids, range, filter)
      const total = (figure: 's' | 'n' | 'cost' | 'x' | 'xa') => sum(all, (day) => day[figure])
      return { s: total('s'), n: total('n'), cost: total('cost'), x: total('x'), xa: total('xa') }
    },
    rowsIn<Row>(ids: readonly string[], range: DayRange, rows: (branch: string, day: number) => readonly Row[]) {
      const found: Row[] = []
      each(ids, range, (_record, branch, day) => found.push(...rows(branch, day)))
      return found
    },
    sum,
    staffOf: (branch: string) => staff(branch).map(({ name }) => name),
    allIds: branches.openBranches,

    tills,
    devIx,
    pidOf: (name: Pair) => who.whoId(name) ?? null,
    seatsOf: (branch: string, _day: number, sellers: number) => seatsOf(sellers, tills(branch).length),
    /** Who held which till; without an end while still there. */
    devSpans(branch: string, day: number) {
      const record = rec(branch, day)
      const now = clock.min()
      // The filter makes a new array, so sorting leaves the seats of the kept record in their
      // order.
      return record.seats
        .filter(({ n }) => n > 0)
        .sort((a, b) => a.dev - b.dev || a.from - b.from)
        .map(({ dev, by, from, to, s, n }) => {
          const { name } = record.by[by] as SellerRow
          // Today's seat that ends after the present minute is still held: with now at 600, an end
          // of 660 is given as null.
          const isOn = day === 0 && to > now
          return {
            ...{ dev: record.dev[dev]?.id ?? '', who: who.whoId(name), name },
            ...{ from: timeOf(from), to: isOn ? null : timeOf(to), s, n },
          }
        })
    },
    /** The till that sold an invoice. */
    devOf({ v, br }: { v: Invoice; br: string }) {
      // An invoice without a date counts as today's.
      const day = v.d ? calendar.kOf(v.d) : 0
      // The place in sellDev refers to the same till list that rec used; an invoice not found
      // there falls to the first till.
      return tills(br)[rec(br, day).sellDev[v.no] ?? 0]
    },
    devNow(_branch: string, till: string) {
      // The session tells only of this PC, so any other till gives null, as does this one while
      // nobody is signed in.
      const { who: user, since } = options.session()
      return user && till === devices.here().id ? { who: user, name: who.whoName(user), since } : null
    },

    dayInvs,
    invFind,
    invLines,
    soldOn,
    soldToday: (branch: string, item: string) => soldOn(branch, item, 0).map((sale) => ({ ...sale, live: true })),
  }
}

type Visit<Answer> = (record: AccountDay, branch: string, day: number) => Answer

/** Name, packs and amount; the item, where the catalogue has one. */
export type InvoiceLine = readonly [label: Markup, packs: number, amount: number] & { id: string | null }

/**
 * Minutes since midnight as a clock time: 545 gives "09:05".
 */
const timeOf = (minute: number) =>
  [Math.floor(minute / 60), minute % 60].map((part) => String(part).padStart(2, '0')).join(':')
