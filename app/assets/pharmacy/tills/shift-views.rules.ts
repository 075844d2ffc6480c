// What a branch's current shift looks like, and what each of its tills should hold right now.

import { num } from '../../wording/numbers.rules.ts'
import { half, type Language, type Pair } from '../../wording/pair.rules.ts'
import type { Branches } from '../branches/branches.rules.ts'
import type { PharmacyClock } from '../core/clock.ts'
import type { Who } from '../signin/who.rules.ts'
import { type DayParts, type History, type MorningHalf, paidParts } from './day-parts.rules.ts'
import type { SessionModel } from './session.rules.ts'
import { closedShift, drw, type ShiftBaseline, type ShiftView, shvOf } from './shift-figures.rules.ts'
import {
  primaryOf,
  shortTillName,
  type TillDevice,
  type TillDevices,
  type TillMove,
  tillName,
} from './till-devices.rules.ts'
import { HERE, type Tills } from './tills.rules.ts'

export interface ShiftViewOptions {
  clock: Pick<PharmacyClock, 'real' | 'hm'>
  language: () => Language
  tills: Tills
  branches: Branches
  devices: TillDevices
  dayParts: DayParts
  session: Pick<SessionModel, 'ses' | 'meName'>
  who: Pick<Who, 'whoName' | 'whoId'>
  history?: () => History | undefined
  /** Live tables by till id. */
  moves?: Record<string, TillMove>
  floats?: Record<string, number>
  /** Rises whenever money moved between tills or their users changed. */
  moneyVersion?: () => number
}

export type BranchShift = ShiftView & {
  /** The holder. */
  by: Pair
  /** hh:mm, on the evening of a two-shift day. */
  end?: string
  am?: MorningHalf
}

export type TillView = ShiftView & {
  dev: string
  br: string
  /** The person on it. */
  who?: string
  by?: Pair
  /** Who opened it or last took it over. */
  openBy?: Pair
  /** Whose drawer the locked till holds. */
  heldBy?: string
  /** hh:mm, when the present user came. */
  userSince?: string
  /** 1 for the till of this PC. */
  live: 0 | 1
  /** Cash moved to other tills this shift, below zero. */
  fl: number
  state: 'open' | 'locked' | 'closed'
  sales: number
  /** What moved besides sales. */
  moves: number
  expected: number
}

/** A secondary till's part of the branch's shift. */
type TillPart = ShiftView & { who?: string; openBy?: Pair; n: number }

/** A view before its totals. */
type TillFigures = Omit<TillView, 'state' | 'sales' | 'moves' | 'expected'>

export type ShiftViews = ReturnType<typeof createShiftViews>

const USUAL_FLOAT = 100_000

export function createShiftViews(options: ShiftViewOptions) {
  const { clock, language, tills, branches, devices, dayParts, session, who } = options
  const { moves = {}, floats = {}, moneyVersion = () => 0 } = options
  const splits = new Map<string, { version: number; record: unknown; parts: Map<string, TillPart> }>()
  const noUser: Pair = ['بلا مستخدم', 'no user']

  /** The branch's shift since it was last opened or handed over. */
  function shv(branch: string): BranchShift {
    if (tills.MULTI && branch === HERE) return { ...tills.aggShift(true), by: session.meName() }
    const record = branches.bd(branch)
    const shift = shvOf(record.shift)
    if (hasBaseline(record.shift)) return { ...shift, by: session.meName() }
    const am = dayParts.amOf(branch)
    const two = branches.TWO[branch]
    if (!am || !two) return { ...shift, by: record.by }
    return {
      ...shift,
      since: two.cut,
      end: two.end,
      opening: am.cnt,
      cash: shift.cash - am.cash,
      card: shift.card - am.card,
      credit: shift.credit - am.credit,
      out: shift.out - am.out,
      by: two.pm,
      am,
    }
  }

  /** The sample's invoices say which of the other tills took what. */
  function otherTills(branch: string) {
    if (clock.real) return new Map<string, TillPart>()
    const record = options.history?.()?.rec(branch, 0)
    const version = moneyVersion()
    const kept = splits.get(branch)
    if (kept && kept.version === version && kept.record === record) return kept.parts
    const parts = splitShift(branch, record?.sellDev ?? {})
    splits.set(branch, { version, record, parts })
    return parts
  }

  function splitShift(branch: string, sellDev: Record<string, number>) {
    const { shift, inv } = branches.bd(branch)
    const am = dayParts.amOf(branch)
    const start = am ? (dayParts.cutOf(branch) ?? '') : '00:00'
    const floatCap = am ? am.cnt : hasBaseline(shift) ? Number.MAX_SAFE_INTEGER : shift.opening
    const left = {
      cash: shift.cash - (am?.cash ?? 0),
      card: shift.card - (am?.card ?? 0),
      credit: shift.credit - (am?.credit ?? 0),
    }
    const listed = [...inv.filter(({ sold }) => !sold), ...branches.olderInv(branch)]
    const invoices = listed.filter(({ time }) => time && time >= start)
    const primary = primaryOf(devices, branch)?.id
    const parts = new Map<string, TillPart>()
    for (const [place, till] of devices.tillsOf(branch).entries()) {
      if (till.id === primary) continue
      const own = invoices.filter(({ no }) => sellDev[no] === place)
      const paid = paidParts(own, branches.splitOf(branch))
      for (const kind of ['cash', 'card', 'credit'] as const) {
        paid[kind] = Math.max(0, Math.min(paid[kind], left[kind]))
        left[kind] -= paid[kind]
      }
      parts.set(till.id, { ...holderOf(branch, till, start, floatCap), ...paid, n: own.length })
    }
    return parts
  }

  /** Who has the till, since when, and the float it began with. */
  function holderOf(branch: string, till: TillDevice, start: string, floatCap: number) {
    const spans = dayParts.spansOf(branch).filter(({ dev, to }) => dev === till.id && (!to || to > start))
    const [first, last] = [spans[0], spans.at(-1)]
    const { opened, adj = 0 } = moves[till.id] ?? {}
    const isOn = !!last && (!last.to || last.to >= clock.hm())
    const ownFloat = Math.min(floats[till.id] ?? USUAL_FLOAT, Math.max(0, Math.floor(floatCap / 2 / 250) * 250))
    return {
      ...closedShift(),
      open: isOn || !!opened,
      since: opened?.at ?? first?.from ?? '',
      opening: opened ? opened.amt : isOn ? ownFloat : 0,
      adj,
      who: isOn ? who.whoId(last.who) : undefined,
      openBy: opened ? who.whoName(opened.by) : first && who.whoName(first.who),
    }
  }

  function ownDrawer(till: TillDevice): TillFigures {
    const shift = shvOf(tills.objOf(till.id))
    const isMine = till.id === tills.MYTILL
    const record = session.ses()
    const user = (shift.open && (isMine ? record.who : tills.lastUsers.get(till.id))) || undefined
    const name = user ? who.whoName(user) : undefined
    const heldBy = isMine && shift.open && !user ? (record.lockBy ?? undefined) : undefined
    return { ...shift, dev: till.id, br: HERE, who: user, by: name, openBy: name, heldBy, live: isMine ? 1 : 0, fl: 0 }
  }

  function primaryTill(till: TillDevice, branch: string): TillFigures {
    const { am, end, by, ...shift } = shv(branch)
    const isHere = branch === HERE
    const record = session.ses()
    const opener = isHere ? record.log.findLast(({ kind }) => kind === 'open' || kind === 'handover') : undefined
    const user = (isHere ? record.who : shift.open && who.whoId(by)) || undefined
    return {
      ...shift,
      ...withoutOthers(shift, branch),
      dev: till.id,
      br: branch,
      who: user,
      by: user ? who.whoName(user) : isHere ? undefined : by,
      openBy: opener ? who.whoName(opener.who) : by,
      heldBy: isHere && shift.open && !user ? (record.lockBy ?? undefined) : undefined,
      live: isHere ? 1 : 0,
    }
  }

  /** The branch's shift is counted on its primary till: what the other tills took or hold comes off. */
  function withoutOthers(shift: ShiftView, branch: string) {
    const parts = [...otherTills(branch)]
    const sum = (figure: 'opening' | 'cash' | 'card' | 'credit' | 'adj') =>
      parts.reduce((total, [, part]) => total + part[figure], 0)
    const { re } = branches.bd(branch).shift
    if (typeof re !== 'object') {
      return {
        cash: shift.cash - sum('cash'),
        card: shift.card - sum('card'),
        credit: shift.credit - sum('credit'),
        adj: shift.adj - sum('adj'),
        fl: -sum('opening'),
      }
    }
    const floatsMoved = parts.reduce((total, [id]) => {
      const opened = moves[id]?.opened
      return total + (opened && isSame(opened.re, re) ? opened.amt : 0)
    }, 0)
    if (branch !== HERE) return { fl: -floatsMoved }
    const differences = parts.reduce((total, [id]) => total + (moves[id]?.adj ?? 0) - (moves[id]?.adj0 ?? 0), 0)
    const held = parts.reduce((total, [, part]) => total + (part.open ? drw(part) : 0), 0)
    return {
      adj: shift.adj - differences,
      opening: shift.opening - (held - differences) + floatsMoved,
      fl: -floatsMoved,
    }
  }

  function secondaryTill(till: TillDevice, branch: string): TillFigures {
    const { n: _, ...part } = otherTills(branch).get(till.id) ?? { ...closedShift(), n: 0 }
    const view = { ...part, dev: till.id, br: branch, live: 0, fl: 0 } as const
    const move = moves[till.id]
    if (!move || !('who' in move)) return { ...view, by: view.who ? who.whoName(view.who) : undefined }
    const user = (view.open && move.who) || undefined
    return {
      ...view,
      who: user,
      by: user ? who.whoName(user) : undefined,
      userSince: move.at,
      heldBy: user ? undefined : (move.locked ?? undefined),
    }
  }

  function tillView(till: TillDevice, branch: string): TillView {
    const isOwn = tills.MULTI && branch === HERE
    const isPrimary = till.id === primaryOf(devices, branch)?.id
    const view = isOwn ? ownDrawer(till) : isPrimary ? primaryTill(till, branch) : secondaryTill(till, branch)
    // Of another PC's own drawer only that PC knows whether it is locked.
    const hasUser = !!view.by || (isOwn && !view.live)
    return {
      ...view,
      state: view.open ? (hasUser ? 'open' : 'locked') : 'closed',
      sales: view.cash + view.card + view.credit,
      moves: view.coll - view.ret - view.out + view.adj + view.fl,
      expected: drw(view) + view.fl,
    }
  }

  const allBranches = () => [...new Set([HERE, ...branches.openBranches()])]
  const tillsIn = (ids: readonly string[]) =>
    ids.flatMap((branch) => devices.tillsOf(branch).map((till) => ({ till, branch })))
  const viewsIn = (ids: readonly string[]) => tillsIn(ids).map(({ till, branch }) => tillView(till, branch))

  return {
    shv,
    viewsIn,
    allBranches,

    /** This PC's till for no id, or for one that names no till. */
    devShift(id?: string) {
      const found = id ? tillsIn(allBranches()).find(({ till }) => till.id === id) : undefined
      return found ? tillView(found.till, found.branch) : tillView(devices.here(), HERE)
    },

    /** Cash expected in the other open drawers of this branch. With an account each till is counted by itself. */
    expectedElsewhere() {
      const others = clock.real ? [] : viewsIn([HERE]).filter(({ live, open }) => !live && open)
      return others.reduce((sum, { expected }) => sum + expected, 0)
    },

    /** The tills of the scope. */
    devRows: () => viewsIn(branches.scIds()),

    zRows: (ids: readonly string[] = branches.scIds()) =>
      tillsIn(ids).map(({ till, branch }) => {
        const { by, open, since, sales, cash, card, credit, opening, expected } = tillView(till, branch)
        const name = tillName(till, language())
        return {
          br: branch,
          dev: till.id,
          name,
          who: by,
          open,
          since,
          sales,
          cash,
          card,
          credit,
          opening,
          exp: expected,
        }
      }),

    /** Nothing for a branch of one till. */
    zDevLines(branch: string): [text: string, expected: string][] {
      const all = tillsIn([branch])
      if (all.length < 2) return []
      return all.map(({ till }) => {
        const { by, sales, open, expected } = tillView(till, branch)
        const name = half(shortTillName(till), language())
        const sold = `${half(['مبيعات', 'sales'], language())} ${num(sales)}`
        return [`${name} · ${half(by ?? noUser, language())} · ${sold}`, open ? num(expected) : '—']
      })
    },

    /** The till that a person is on. */
    devOfName(person: string | Pair) {
      const id = who.whoId(person)
      if (!id) return
      const view = viewsIn(allBranches()).find((one) => one.who === id && (one.open || one.live))
      return view && tillsIn([view.br]).find(({ till }) => till.id === view.dev)?.till
    },
  }
}

export const hasBaseline = ({ re }: { re?: unknown }) => !!re

/** A baseline that came back from another PC is another object. */
function isSame(a: ShiftBaseline | 1 | null | undefined, b: ShiftBaseline) {
  if (typeof a !== 'object' || !a) return false
  const fields = ['open', 'cash', 'card', 'credit', 'out', 'ret', 'adj', 'coll'] as const
  return fields.every((field) => (a[field] ?? 0) === (b[field] ?? 0))
}
