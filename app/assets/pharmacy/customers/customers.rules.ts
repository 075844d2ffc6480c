// The pharmacy's customers: one record each, by customer id.
import { half, type Language, type Pair } from '../../wording/pair.rules.ts'

export interface Customer {
  ar: string
  en: string
  /** "P-10601" */
  file?: string
  phone?: string
  sex?: 'm' | 'f'
  dob?: string
  /** Whole years. */
  age?: number
  /** Kilograms. */
  weight?: number
  /** Pregnant, breast-feeding or neither. */
  preg?: 'preg' | 'bf' | ''
  /** Items that the customer takes regularly. */
  meds: string[]
  rxm?: Record<string, RegularMedicine>
  /** Medicines taken but not sold here. */
  omeds?: PickedEntry[]
  allergies: AllergyEntry[]
  cond?: ConditionEntry[]
  /** Conditions in free text, of sample customers only. */
  chronic?: Pair
  /** Agreed to share diagnoses and medicines with linked workplaces. */
  consent?: boolean
  /** The day on which the customer was made or the allergies last changed. */
  checked?: string
  points: number
  /** Whole dinars owed. */
  debt: number
  /** Age of the oldest unpaid debt in days. */
  old: number
  led?: unknown[]
  /** The most that may be owed; 0 for no limit. */
  limit?: number
  /** The corporate account that purchases are billed to. */
  org?: string
  prov?: string
  addr?: string
  ins?: string
  docId?: string
  doc?: Pair
  notes?: unknown[]
  /** Safety alerts acknowledged for this customer. */
  okd?: Record<string, { by: string; at: string | number }>
  /** Came from a workplace that isn't linked automatically. */
  ext?: 1
  /** Stands for a customer whom an invoice names before the record has arrived. */
  ghost?: 1
  rx?: string | null
  last?: Pair
  buys?: unknown[]
}

export interface RegularMedicine {
  sig?: Pair
  doc?: string | Pair
  last?: string
  /** How long a refill lasts; 30 without it. */
  days?: number
}

export interface PickedEntry {
  id: string
  n?: Pair
  [field: string]: unknown
}

/** A built-in key, free words after "x:", or what was picked. */
export type AllergyEntry = string | PickedEntry

export interface ConditionEntry {
  ar: string
  en: string
  n: Pair
  since: string
  [field: string]: unknown
}

export interface CustomerOptions {
  language: () => Language
  /** Absent with an account. */
  sample?: Record<string, Customer>
  /** Marks this page's records among those of other devices; none in the sample. */
  runTag?: () => string | undefined
}

export type Customers = ReturnType<typeof createCustomers>

/** Who adds a customer: the counter, the patient form, or a received prescription. */
export type CustomerSource = 'counter' | 'form' | 'prescription'

export const WALK_IN = 'walkin'

const FIRST_FILE = 10_600
const SOURCES = {
  counter: { letter: 'n', sampleFile: FIRST_FILE },
  form: { letter: 'f', sampleFile: 10_700 },
  prescription: { letter: 'r', sampleFile: undefined },
}

export function createCustomers(options: CustomerOptions) {
  const runTag = () => options.runTag?.() ?? ''
  // Ids arrive from other devices: none may mean a member that every object has.
  const PATIENTS: Record<string, Customer> = Object.assign(Object.create(null), {
    [WALK_IN]: { ar: 'زبون عابر', en: 'Walk-in customer', meds: [], allergies: [], points: 0, debt: 0, old: 0 },
    ...options.sample,
  })
  const added = { counter: 0, form: 0, prescription: 0 }

  function nextFile() {
    const files = Object.values(PATIENTS).map(({ file }) => Number((file ?? '').replace(/\D/g, '')))
    return `P-${files.reduce((highest, file) => Math.max(highest, file), FIRST_FILE) + 1}`
  }

  return {
    PATIENTS,
    nextFile,

    /** How many customers the counter has added in this page. */
    get pseq() {
      return added.counter
    },

    /** The id and file number of a customer about to be added. */
    nextCustomer(source: CustomerSource) {
      const { letter, sampleFile } = SOURCES[source]
      let id: string
      do id = `${letter}${runTag()}${++added[source]}`
      while (PATIENTS[id])
      const file = runTag() || !sampleFile ? nextFile() : `P-${sampleFile + added[source]}`
      return { id, file }
    },

    /** In the language of the page. */
    nameOf(id: string) {
      const customer = PATIENTS[id]
      return customer ? half([customer.ar, customer.en], options.language()) : '—'
    },

    /** A name edited on a page of one language stands for both while both were equal. */
    rename(customer: Customer, name: string) {
      const isOneName = customer.ar === customer.en
      if (isOneName || options.language() === 'ar') customer.ar = name
      if (isOneName || options.language() === 'en') customer.en = name
    },

    /** Holds the place of a customer whom an invoice names. */
    expect(id: string) {
      PATIENTS[id] ??= { ar: '—', en: '—', meds: [], allergies: [], points: 0, debt: 0, old: 0, ghost: 1 }
    },
  }
}
