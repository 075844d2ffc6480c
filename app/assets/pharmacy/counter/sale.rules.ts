// The open sales of this PC: up to four baskets, one of them current.
import type { Pair } from '../../wording/pair.rules.ts'
import { type Customers, WALK_IN } from '../customers/customers.rules.ts'
import type { Items } from '../stock/items.rules.ts'
import { lineCount, type PaymentKind, type Sale, snapshot } from './sale-record.rules.ts'

export * from './sale-record.rules.ts'

export interface SalesOptions {
  items: Pick<Items, 'P' | 'sellable' | 'bname' | 'DB'>
  customers: Pick<Customers, 'PATIENTS'>
  /** The open sales of the sample pharmacy. */
  sample?: Sale[]
  /** Whether the counter's settings switch a payment type on; without them all are. */
  isPayOn?: (type: PaymentKind) => boolean
  preferredPay?: () => unknown
}

export type Sales = ReturnType<typeof createSales>

const MOST_OPEN = 4
const MOST_SNAPSHOTS = 30
const PAY_ORDER: readonly PaymentKind[] = ['cash', 'card', 'mixed', 'credit']

/** What returns a pair did something else than asked, or more: the pair says it to the person. */
export function createSales({ items, customers, sample, isPayOn, preferredPay }: SalesOptions) {
  const sales: Sale[] = sample ?? [emptySale(WALK_IN, 'cash')]
  let current = 0

  const sale = () => sales[current] as Sale
  const payOn = () => PAY_ORDER.filter((type) => type === 'cash' || (isPayOn?.(type) ?? true))
  const defPay = () => payOn().find((type) => type === preferredPay?.()) ?? 'cash'
  const newSale = (pid = WALK_IN) => emptySale(pid, defPay())

  function open() {
    current = sales.push(newSale()) - 1
  }

  function setPay(type: PaymentKind) {
    sale().pay = { type, rec: null }
  }

  /** Before each change of a basket. */
  function snap(changing = sale()) {
    delete changing.back
    changing.hist.push(snapshot(changing))
    if (changing.hist.length > MOST_SNAPSHOTS) changing.hist.shift()
  }

  return {
    /** Never empty. */
    sales,
    sale,
    cur: () => current,
    newSale,
    payOn,
    defPay,
    setPay,
    snap,

    /** Holds the current sale and goes on with an empty one, or opens it. */
    park(): Pair | undefined {
      if (!lineCount(sale())) return ['هذا البيع فارغ', 'This sale is empty']
      const empty = sales.findIndex((one) => !lineCount(one) && one.pid === WALK_IN)
      if (empty >= 0) current = empty
      else if (sales.length < MOST_OPEN) open()
      else return ['الحد الأقصى 4 بيوع مفتوحة', 'Up to 4 sales can be open']
    },

    openSale(index: number) {
      if (sales[index]) current = index
    },

    /** Only an empty sale beside others closes. */
    canClose: (closing: Sale) => sales.length > 1 && !lineCount(closing),
    closeSale(index: number) {
      const closing = sales[index]
      if (!closing || sales.length < 2 || lineCount(closing)) return
      sales.splice(index, 1)
      if (current > index || current === sales.length) current--
    },

    /** Opens a new one in place of the completed one. `back`: the change that is still to hand back. */
    renewSale(completed: Sale, back: number) {
      const index = sales.indexOf(completed)
      if (index >= 0) sales[index] = { ...newSale(), ...(back && { back }) }
    },

    /** For a customer chosen on another screen: the current sale is kept when there is room. */
    openForNext() {
      if (lineCount(sale()) && sales.length < MOST_OPEN) open()
    },

    nextPay() {
      const types = payOn()
      setPay(types[(types.indexOf(sale().pay.type) + 1) % types.length] ?? 'cash')
    },

    undo(): Pair | undefined {
      const undone = sale()
      const before = undone.hist.pop()
      if (!before) return ['لا تغيير للتراجع عنه', 'Nothing to undo']
      Object.assign(undone, JSON.parse(before), { ack: false, ackSig: null, discOk: null })
      forgetAmount(undone)
    },

    clearCart() {
      snap()
      Object.assign(sale(), { lines: [], other: [], disc: { type: 'pct', v: 0 }, discOk: null, ack: false })
      forgetAmount(sale())
    },

    setTier(tier: Sale['tier']) {
      if (sale().tier === tier) return
      snap()
      sale().tier = tier
      forgetAmount(sale())
    },

    setNote(typed: string) {
      sale().note = typed.trim().slice(0, 120)
    },

    /** Takes lines that can no longer be sold out of every sale. A held sale tells of them once it is current. */
    dropUnsellable(): Pair | undefined {
      for (const one of sales) {
        const gone = one.lines.filter(({ id }) => !items.sellable(id).length)
        if (!gone.length) continue
        one.lines = one.lines.filter((line) => !gone.includes(line))
        one.gone = [...new Set([...(one.gone ?? []), ...gone.map(({ id }) => id)])]
      }
      const { gone } = sale()
      if (!gone) return
      delete sale().gone
      const names = gone.map((id) => {
        const row = items.DB.drug(id)
        return row ? items.bname(row) : id
      })
      return [
        `أُزيل من السلة — لا تشغيلة قابلة للبيع: ${names.join('، ')}`,
        `Removed from the cart — no sellable batch: ${names.join(', ')}`,
      ]
    },

    /** Takes over the open sales that this PC stored. A value without a usable sale changes nothing. */
    restore(stored: { sales?: unknown; cur?: unknown } | null | undefined) {
      const listed: Partial<Sale>[] = Array.isArray(stored?.sales) ? stored.sales : []
      const usable = listed
        .filter((one) => customers.PATIENTS[one?.pid ?? ''] && Array.isArray(one.lines))
        .slice(0, MOST_OPEN)
        .map((one) => ({
          ...newSale(),
          ...one,
          lines: (one.lines ?? []).filter((line) => items.P[line?.id]),
        }))
      if (!usable.length) return
      sales.splice(0, sales.length, ...usable)
      current = Math.min(Math.max(0, Math.trunc(Number(stored?.cur)) || 0), sales.length - 1)
    },

    /** One empty sale in place of all. */
    startEmpty() {
      sales.splice(0, sales.length, newSale())
      current = 0
    },
  }
}

export function emptySale(pid: string, pay: PaymentKind): Sale {
  return {
    pid,
    lines: [],
    other: [],
    disc: { type: 'pct', v: 0 },
    ack: false,
    pay: { type: pay, rec: null },
    tier: 'r',
    note: '',
    hist: [],
  }
}

/** The total changed: what was typed as received no longer answers it. */
function forgetAmount(changed: Sale) {
  changed.pay = { type: changed.pay.type, rec: null }
}
