// What a sale gives out of the customer's prescription in the pharmacy's own queue.
import type { Pair } from '../../wording/pair.rules.ts'
import type { Branches, Prescription } from '../branches/branches.rules.ts'
import { type Customers, WALK_IN } from '../customers/customers.rules.ts'
import type { Items } from '../stock/items.rules.ts'
import type { Basket } from './basket.rules.ts'
import type { Sale } from './sale.rules.ts'

export interface DispenseOptions {
  items: Pick<Items, 'P' | 'DB'>
  customers: Pick<Customers, 'PATIENTS'>
  basket: Pick<Basket, 'lineStrips'>
  queue: Pick<Branches, 'RX' | 'rxDetails'>
  /** A prescriber's name. */
  prescriber?: (id: string) => Pair | undefined
}

export interface Dispensed {
  prescription: Prescription
  /** How the sale leaves it. */
  changes: Pick<Prescription, 'st' | 'sub'> & {
    /** Packs given out so far, by item. */
    got: Record<string, number>
    dispAt: string
    /** Invoice number. */
    inv: string
    unseen: false
    fresh: false
  }
}

/** The customer's first prescription that is still to be filled. */
export function openPrescription(pid: string, { customers, queue }: Pick<DispenseOptions, 'customers' | 'queue'>) {
  if (pid === WALK_IN) return
  const current = customers.PATIENTS[pid]?.rx
  return queue.RX.find(({ no, st }) => st !== 'done' && (no === current || queue.rxDetails[no]?.pid === pid))
}

/** Nothing when the basket has none of the prescribed items. */
export function planDispensing(sale: Sale, no: string, time: string, options: DispenseOptions): Dispensed | undefined {
  const { items, basket, queue } = options
  const prescription = openPrescription(sale.pid, options)
  const details = prescription && queue.rxDetails[prescription.no]
  if (!details) return
  const packs = new Map(sale.lines.map((line) => [line.id, basket.lineStrips(line) / (items.P[line.id]?.strips || 1)]))
  const given = details.items.filter(([id]) => packs.has(id))
  if (!given.length) return

  const got = { ...(prescription.got as Record<string, number> | undefined) }
  for (const [id] of given) got[id] = (got[id] ?? 0) + (packs.get(id) ?? 0)
  // Ten strips of a tenth of a pack add up to slightly less than one.
  const missing = details.items.filter(([id, prescribed]) => (got[id] ?? 0) < prescribed - 1e-6).map(([id]) => id)
  return {
    prescription,
    changes: {
      st: missing.length ? 'part' : 'done',
      sub: missing.length ? partly(missing) : wholly(options.prescriber?.(details.doc)),
      ...{ got, dispAt: time, inv: no, unseen: false, fresh: false },
    },
  }

  function partly(left: string[]): Pair {
    const all = details?.items.length ?? 0
    const names = left.map((id) => items.DB.drug(id))
    return [
      `صُرف ${all - left.length} من ${all} · ${time} · الباقي: ${names.map((row, i) => row?.ar ?? left[i]).join('، ')}`,
      `${all - left.length} of ${all} dispensed · ${time} · left: ${names.map((row, i) => row?.en ?? left[i]).join(', ')}`,
    ]
  }

  function wholly(prescriber: Pair | undefined): Pair {
    const [ar, en] = prescriber?.map((name) => `${name} · `) ?? ['', '']
    return [`${ar}صُرفت ${time}`, `${en}dispensed ${time}`]
  }
}
