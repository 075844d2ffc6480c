// What the columns of a table are for, read from its head and some of its rows. Screens give no description of their
// tables, so that every table shows as cards without code of its own.

/** What a cell shows. */
export interface CellFacts {
  isNumeric: boolean
  hasText: boolean
  ticks: number
  /** A button, link or field, but no tick. */
  hasControl: boolean
  hasBadge: boolean
}

export interface ColumnFacts {
  label: string
  isShown: boolean
  isNumeric: boolean
  hasTick: boolean
  /** The cells of some rows. */
  sample: CellFacts[]
}

export interface Column {
  /** Its place in the table's head. */
  at: number
  label: string
  isShown: boolean
  isNumeric: boolean
  isTick: boolean
  isAction: boolean
  isStatus: boolean
  isDate: boolean
}

/** Places of columns. */
export interface Roles {
  /** Shown columns that hold data, not controls. */
  plain: Column[]
  title?: Column
  /** Stands below the title. */
  meta?: Column
  /** The most telling first. */
  figures: Column[]
  status?: Column
  incoming?: Column
  outgoing?: Column
  kind?: Column
  tick?: Column
  actions: Column[]
}

/** A label that begins with one of the words, as whole words. */
const begins = (words: string, end = String.raw`\s|$`) => new RegExp(`^(?:${words})(?=${end})`, 'i')

const STATUS = /^(الحالة|النتيجة|Status|State|Result)$/i
const DATE = begins('التاريخ|الوقت|اليوم|تاريخ|Date|Time|When|Day|Due')
const KIND = /^(النوع|Type|Kind)$/i
const INCOMING = begins('وارد|In', String.raw`\s|\(|$`)
const OUTGOING = begins('صادر|Out', String.raw`\s|\(|$`)
const MONEY =
  /^(الإجمالي|المجموع)|المبلغ|الرصيد|الصافي|المستحق|المتبقي|القيمة|المردود|الخسارة|سحبه|وضعه|مبيعات|المبيعات|Total|Amount|Balance|Net|Due|Remaining|Value|Refund|Loss|Sales/i
const QUANTITY =
  /المخزون|الكمية|العلب|الساعات|الفواتير|الطلبات|النقاط|Stock|Qty|Quantity|Packs|Hours|Invoices|Orders|Points/i

export function columnsFrom(facts: ColumnFacts[]): Column[] {
  return facts.map(({ label, isShown, isNumeric: hasMark, hasTick, sample }, at) => {
    const all = (test: (cell: CellFacts) => boolean) => sample.length > 0 && sample.every(test)
    const isNumeric = hasMark || all((cell) => cell.isNumeric)
    const isTick = hasTick || (!label && all((cell) => cell.ticks === 1 && !cell.hasText))
    const isAction =
      !isTick &&
      !label &&
      sample.some((cell) => cell.hasControl) &&
      sample.every((cell) => cell.hasControl || !cell.hasText)
    const badges = sample.filter((cell) => cell.hasBadge).length
    const isMarked = !isNumeric && !isAction && badges > 0 && badges * 2 >= sample.length
    return {
      at,
      label,
      isShown,
      isNumeric,
      isTick,
      isAction,
      isStatus: STATUS.test(label) || isMarked,
      isDate: DATE.test(label),
    }
  })
}

export function rolesOf(columns: Column[]): Roles {
  const shown = columns.filter((column) => column.isShown)
  const plain = shown.filter((column) => !column.isTick && !column.isAction)
  const [title, meta] = titleOf(plain)
  return {
    plain,
    title,
    meta,
    figures: plain
      .filter((column) => column.isNumeric && column !== title)
      .reverse()
      .sort((a, b) => weightOf(a) - weightOf(b)),
    status: plain.findLast((column) => column.isStatus && !column.isNumeric && column !== title && column !== meta),
    incoming: plain.find((column) => column.isNumeric && INCOMING.test(column.label)),
    outgoing: plain.find((column) => column.isNumeric && OUTGOING.test(column.label)),
    kind: plain.find((column) => KIND.test(column.label)),
    tick: shown.find((column) => column.isTick),
    actions: shown.filter((column) => column.isAction),
  }
}

/** A date says too little to be a title. */
function titleOf(plain: Column[]): [title?: Column, meta?: Column] {
  const [first, second] = plain
  if (first?.isDate) {
    const name = plain.find((column) => !column.isNumeric && !column.isStatus && !column.isDate)
    if (name) return [name, first]
  }
  return [first, second?.isDate && !second.isNumeric ? second : undefined]
}

const weightOf = ({ label }: Column) => (MONEY.test(label) ? 0 : QUANTITY.test(label) ? 1 : 2)

const LEDGERS = [
  'ofSfBody',
  'movesBody',
  'ctBody',
  'scMoveBody',
  'wdBody',
  'brTrBody',
  'ofLyTx',
  'dlLog',
  'ofStBody',
  'ptLedBody',
]
const TAKEN = /^((وارد|بيع آجل|مشتريات|سحبه|Credit sale|Purchases|Taken)(?=\s|\(|$)|In(?=\s*(\(|$)))/i
const GIVEN = begins('صادر|تسديد|مسدَّد|وضعه|Out|Payment|Paid|Put in', String.raw`\s|\(|$`)
const FROM_TO = /^(من|From).*[←→]/i

/** A list of movements is read down its columns, which cards would tear apart. */
export function isLedger(ids: (string | undefined)[], labels: string[]) {
  return (
    ids.some((id) => id && LEDGERS.includes(id)) ||
    (labels.some((label) => TAKEN.test(label)) && labels.some((label) => GIVEN.test(label))) ||
    labels.some((label) => FROM_TO.test(label))
  )
}

const SUM = /^(الإجمالي|المجموع|Total|Totals)(?=\s|:|$)/i

export const isTotal = (look: string, isLast: boolean, firstText: string) =>
  /(^|\s)(tot|total|sum|grand)(\s|$)/.test(look) || (isLast && SUM.test(firstText))
