// How customers travel between devices: their records, and apart from them what each device counts for itself.
import type { CounterUnit, MapUnit, Writer } from '../../cloud/live/unit.rules.ts'
import type { ConditionEntry, Customer, Customers } from './customers.rules.ts'

export interface CustomerUnitOptions {
  customers: Pick<Customers, 'PATIENTS'>
  /** Whether the writer may acknowledge safety alerts; nothing while it can't be placed. */
  mayAcknowledge: (writer: Writer) => boolean | undefined
  /** Nothing for what is no condition. */
  normaliseCondition?: (entry: unknown) => ConditionEntry | null | undefined
  /** Turns older allergy and condition entries into picked ones. */
  normaliseCustomer?: (customer: Customer) => void
}

export const customerUnits = (options: CustomerUnitOptions) => ({
  pat: records(options),
  patn: balances(options.customers),
})

function records({ customers, mayAcknowledge, ...options }: CustomerUnitOptions): MapUnit<Customer> {
  const { PATIENTS } = customers
  return {
    map: () => PATIENTS,
    cold: 0,
    dels: false,
    omit: ['debt', 'points', 'buys'],
    keep: ({ ghost }) => !ghost,
    shape: { ar: 's', en: 's', 'meds?': 'a', 'allergies?': 'a', 'led?': 'a', 'notes?': 'a' },

    fix(received, current, _key, arrival) {
      received.meds ??= []
      received.allergies ??= []
      if (!arrival.live) return
      const may = mayAcknowledge(arrival.wu)
      if (may) return
      // While the writer can't be placed, only what is known here already stays as it is.
      if (may === undefined) arrival.again = true
      if (current?.okd) received.okd = current.okd
      else if (may === false) delete received.okd
    },

    add(received, id) {
      Object.assign(received, { debt: 0, points: 0, old: received.old ?? 0 })
      const normalise = options.normaliseCondition
      if (received.cond && normalise) {
        received.cond = received.cond.map(normalise).filter((entry) => entry !== null && entry !== undefined)
      }
      PATIENTS[id] = received
      options.normaliseCustomer?.(received)
    },
  }
}

/** Debts and points: two payments taken apart both count. */
function balances({ PATIENTS }: Pick<Customers, 'PATIENTS'>): CounterUnit {
  function find(name: string) {
    const split = name.lastIndexOf('|')
    const field = (['debt', 'points'] as const).find((field) => field === name.slice(split + 1))
    return [PATIENTS[name.slice(0, split)], field] as const
  }

  return {
    cold: 0,
    lim: 1_000_000_000,
    sum() {
      const sums: Record<string, number> = {}
      for (const [id, { debt, points }] of Object.entries(PATIENTS)) {
        sums[`${id}|debt`] = debt || 0
        sums[`${id}|points`] = points || 0
      }
      return sums
    },
    many: {
      each(visit, listed) {
        for (const { debt, points } of listed<Customer>('pat').records) {
          visit(debt || 0)
          visit(points || 0)
        }
      },
      names(places, listed) {
        const { keys } = listed('pat')
        return places.map((place) => `${keys[place >> 1]}|${place % 2 ? 'points' : 'debt'}`)
      },
      one(name) {
        const [customer, field] = find(name)
        return customer && field && (customer[field] || 0)
      },
    },

    /** The amount waits for a customer who hasn't arrived. */
    put(name, value) {
      const [customer, field] = find(name)
      if (!customer || !field) return false
      customer[field] = value
      return true
    },
  }
}
