// The statement of a till's current shift: what its drawer held, and what went in and out since.
import { half, type Language, type Pair } from '../../wording/pair.rules.ts'
import type { ShiftMarker } from '../tills/till-state.rules.ts'
import { drawerOf } from './accounts.rules.ts'
import { signed } from './balances.rules.ts'
import type { Book } from './book.rules.ts'
import { type BookEntry, type EntryKind, KIND, momentOf } from './entry.rules.ts'

/**
 * The end is the opening plus what came in less what went out. Entries marked zc are in none of
 * these figures.
 */
export interface DrawerLines {
  dev: string
  /** What the drawer held when the shift began. */
  open: number
  lines: DrawerLine[]
  inSum: number
  outSum: number
  end: number
  /** The entries behind the lines. */
  rows: BookEntry[]
}

export interface DrawerLine {
  dir: 'in' | 'out'
  kind: EntryKind
  amt: number
  /** Entries, and invoices of cash sales. */
  n: number
  inv: number
  /** The accounts on the other side. */
  other: string[]
  label: string
}

type LineKey = `${DrawerLine['dir']} ${EntryKind}`

/** In the order in which the lines stand. */
const LABELS: Partial<Record<LineKey, Pair>> = {
  'in sale': ['المبيعات النقدية', 'Cash sales'],
  'in collect': ['تسديدات ديون نقداً', 'Debts collected in cash'],
  'in cashin': ['إيداع نقدي', 'Cash put in'],
  'in float': ['تحويل رصيد من ', 'Float from '],
  'in xfer': ['إيداع من الخزنة', 'Put in from the safe'],
  'in contrib': ['من المالك', 'From the owner'],
  'in diff': ['زيادة عند العدّ', 'Over at a count'],
  'out refund': ['مردود للزبائن نقداً', 'Refunded to customers in cash'],
  'out expense': ['مصاريف', 'Expenses'],
  'out salary': ['رواتب', 'Salaries'],
  'out advance': ['سلف', 'Advances'],
  'out wd': ['مسحوبات المالك', 'Owner’s withdrawals'],
  'out suppay': ['دفعات موردين', 'Supplier payments'],
  'out float': ['تحويل رصيد إلى ', 'Float to '],
  'out cashout': ['سحب نقدي', 'Cash taken out'],
  'out deposit': ['إيداع في الخزنة', 'Deposited in the safe'],
  'out xfer': ['سحب إلى الخزنة', 'Taken out to the safe'],
  'out diff': ['عجز عند العدّ', 'Short at a count'],
}
/**
 * The order of LABELS is the order of the statement, so moving a label there moves its line.
 */
const ORDER = Object.keys(LABELS)

export interface StatementOptions {
  till: string
  marker: ShiftMarker
  /** With an account, where entries carry their shift. */
  real: boolean
  language: Language
  /** A till's name without its place. */
  tillName: (till: string) => Pair
}

/**
 * Splits the account's entries into those of the shift and the rest. The rest add up to the
 * opening; those of the shift become one line for each direction and kind.
 */
export function drawerLines(book: Pick<Book, 'touching' | 'placeOf'>, options: StatementOptions): DrawerLines {
  const { till, marker, real } = options
  const account = drawerOf(till)
  const start = momentOf(marker)
  const isOfShift = (entry: BookEntry) => {
    // The shift id alone decides here, whatever the time of the entry.
    if (real && marker.id) return entry.sh === marker.id
    const moment = momentOf(entry)
    // Times go only to the minute. Within the starting minute the place of arrival decides: with
    // marker.n at 1, the entry at place 0 is before the shift and the one at place 1 is in it.
    return moment > start || (moment === start && book.placeOf(entry) >= marker.n)
  }
  const rows: BookEntry[] = []
  let open = 0
  for (const entry of book.touching(account)) {
    if (!isOfShift(entry)) open += signed(entry, account)
    else if (!entry.zc) rows.push(entry)
  }
  // A pair without a label has index -1 and so stands before all the others.
  const lines = linesOf(rows, account).sort((a, b) => ORDER.indexOf(keyOf(a)) - ORDER.indexOf(keyOf(b)))
  // Labels wait until the lines are complete, because a float names every till on its other side.
  for (const line of lines) line.label = labelOf(line, options)
  const sum = (dir: DrawerLine['dir']) => lines.reduce((total, line) => total + (line.dir === dir ? line.amt : 0), 0)
  const [inSum, outSum] = [sum('in'), sum('out')]
  return { dev: till, open, lines, inSum, outSum, end: open + inSum - outSum, rows }
}

function linesOf(rows: readonly BookEntry[], account: string) {
  const lines = new Map<string, DrawerLine>()
  for (const { from, to, kind, amt, inv, ref } of rows) {
    const dir = to === account ? 'in' : 'out'
    const key = keyOf({ dir, kind })
    // The fresh line is shared with the map, so the additions below reach it without another set.
    const line = lines.get(key) ?? { dir, kind, amt: 0, n: 0, inv: 0, other: [], label: '' }
    lines.set(key, line)
    line.amt += amt
    line.n++
    // An entry may stand for several invoices and then gives their number, even zero. Without one
    // it counts as a single invoice if it has a ref.
    if (kind === 'sale') line.inv += inv ?? (ref ? 1 : 0)
    const other = dir === 'in' ? from : to
    if (!line.other.includes(other)) line.other.push(other)
  }
  return [...lines.values()]
}

const keyOf = ({ dir, kind }: Pick<DrawerLine, 'dir' | 'kind'>): LineKey => `${dir} ${kind}`

function labelOf(line: DrawerLine, { language, tillName }: StatementOptions) {
  const label = half(LABELS[keyOf(line)] ?? KIND[line.kind] ?? [line.kind, line.kind], language)
  if (line.kind !== 'float') return label
  // Floats of 20,000 to Till 2 and 30,000 to D9 make one line of 50,000, labelled "Float to Till
  // 2, D9".
  const tills = line.other.map((account) => half(tillName(account.replace('drawer:', '')), language))
  return label + tills.join(half(['، ', ', '], language))
}
