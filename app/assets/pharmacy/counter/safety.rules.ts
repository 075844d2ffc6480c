// What a pharmacist must know before a basket is handed over, and who has answered for it.
import type { Alert, Patient } from '../../drugs/check.rules.ts'
import type { DrugList } from '../../drugs/drug-list.rules.ts'
import type { IconName } from '../../icons.ts'
import { half, type Language, type Pair } from '../../wording/pair.rules.ts'
import type { Customer } from '../customers/customers.rules.ts'
import type { Items } from '../stock/items.rules.ts'
import type { Sale } from './sale.rules.ts'

export interface SafetyNote {
  look: 'moderate' | 'minor' | 'nodata'
  icon: IconName
  title: string
  text: Pair
}

export interface Safety {
  /** In the order of the lines. */
  ids: string[]
  /** With an account: the names of unlisted items, which nothing can check. */
  other: string[]
  /** The worst first. */
  alerts: Alert[]
  notes: SafetyNote[]
  /** Items that could not be checked. */
  nodata: string[]
  severe: boolean
  state: 'ok' | 'loading' | 'down'
}

export interface SafetyOptions {
  /** With an account. */
  real: boolean
  language: () => Language
  items: Pick<Items, 'isCtl' | 'isCold' | 'bname'>
  drugs: Pick<DrugList, 'drug' | 'check' | 'unchecked' | 'isSevere'>
  customer: (id: string) => Customer | undefined
  /** Whether a prescription waits for the customer. */
  hasPrescription: (pid: string) => boolean
  /** Whether somebody may dispense in spite of severe alerts. */
  maySevere: (person: string | null | undefined) => boolean
}

export type SafetyRules = ReturnType<typeof createSafety>

export function createSafety(options: SafetyOptions) {
  const { real, language, items, drugs, customer, hasPrescription, maySevere } = options

  /** Nothing here may pass for a check that wasn't made: with an account, only the drug library checks. */
  function check(sale: Sale): Safety {
    const ids = sale.lines.map(({ id }) => id)
    const other = real ? [...new Set((sale.other ?? []).map(({ name }) => name))] : []
    const alerts = real || !ids.length ? [] : drugs.check(ids, customer(sale.pid) as Patient)
    return {
      ids,
      other,
      alerts,
      notes: notesOf(sale, ids, other),
      nodata: real ? [] : drugs.unchecked(ids),
      severe: drugs.isSevere(alerts),
      state: real && ids.length ? 'down' : 'ok',
    }
  }

  function notesOf({ pid }: Sale, ids: string[], other: string[]) {
    const notes: SafetyNote[] = []
    if (other.length) {
      const title = other.join(language() === 'ar' ? '، ' : ', ')
      notes.push({ look: 'nodata', icon: 'circle-help', title, text: other.length > 1 ? UNLISTED_MANY : UNLISTED_ONE })
    }
    for (const id of ids) {
      const row = drugs.drug(id)
      const title = row ? items.bname(row) : id
      if (items.isCtl(id)) notes.push({ look: 'moderate', icon: 'lock', title, text: real ? PAPER : REGISTER })
      if (items.isCold(id)) notes.push({ look: 'minor', icon: 'snowflake', title, text: COLD })
    }
    const prescribed = ids.filter((id) => drugs.drug(id)?.rx).length
    if (prescribed && !hasPrescription(pid)) {
      const title = `${half(['أدوية تُصرف بوصفة', 'Prescription-only items'], language())}: ${prescribed}`
      notes.push({ look: 'minor', icon: 'file-text', title, text: NO_PRESCRIPTION })
    }
    return notes
  }

  /** What the acknowledgement answers for: it changes with the severe alerts. */
  const ackSig = ({ alerts }: Pick<Safety, 'alerts'>) =>
    alerts
      .filter((alert) => drugs.isSevere([alert]))
      .map((alert) => [alert.sev, alert.a, 'b' in alert ? alert.b : ''].join('~'))
      .sort()
      .join('|')

  return {
    check,
    ackSig,
    maySevere,

    ackGive(sale: Sale, state: Safety, person: string | null) {
      Object.assign(sale, { ack: true, ackSig: ackSig(state), ackBy: person, ackAny: false, ackSrv: null })
    },

    ackDrop(sale: Sale) {
      Object.assign(sale, { ack: false, ackSig: null, ackBy: null })
    },

    /** Drops an acknowledgement of other alerts than the present ones. An unfinished check says nothing about it. */
    ackCheck(sale: Sale, state = check(sale)) {
      if (!sale.ack || state.state !== 'ok') return
      if (!state.severe || sale.ackSig !== ackSig(state)) Object.assign(sale, { ack: false, ackSig: null })
    },

    /** Whether the acknowledgement lets a sale with severe alerts pass. */
    sevOk({ ack, ackBy, ackSig: signature, ackSrv }: Sale) {
      if (!ack || !real) return ack
      return (!!ackSrv && ackSrv.by === ackBy && ackSrv.sig === signature) || maySevere(ackBy)
    },
  }
}

/** The worst alert that names each item, by item id. */
export function worstAlerts(alerts: readonly Alert[]) {
  const worst = new Map<string, Alert['sev']>()
  for (const alert of alerts) {
    for (const id of 'b' in alert ? [alert.a, alert.b] : [alert.a]) if (!worst.has(id)) worst.set(id, alert.sev)
  }
  return worst
}

const MOST_REMEMBERED = 60

/** Remembers acknowledged alerts in the customer's record. Answers whether any was. */
export function okdKeep(customer: Customer | undefined, keys: readonly unknown[], who: string, when: string) {
  const sound = keys.filter((key): key is string => typeof key === 'string' && /^[^<>"]{1,200}$/.test(key))
  if (!customer || !sound.length) return false
  const { okd } = customer
  const known = okd && typeof okd === 'object' && !Array.isArray(okd) ? okd : {}
  const all = { ...known, ...Object.fromEntries(sound.map((key) => [key, { by: String(who), at: String(when) }])) }
  const newest = Object.entries(all).sort(([, one], [, other]) => compare(String(other.at), String(one.at)))
  customer.okd = Object.fromEntries(newest.slice(0, MOST_REMEMBERED))
  return true
}

const compare = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0)

const UNLISTED_ONE: Pair = ['صنف غير مدرج: لم يُفحص. راجعه يدوياً.', 'An unlisted item: not checked. Check it by hand.']
const UNLISTED_MANY: Pair = [
  'أصناف غير مدرجة: لم تُفحص. راجعها يدوياً.',
  'Unlisted items: not checked. Check them by hand.',
]
const REGISTER: Pair = [
  'دواء مراقَب — تُسجَّل الوصفة وهوية المستلم في سجل الأدوية المراقبة.',
  'Controlled medicine — record the prescription and the collector’s ID in the controlled-drugs register.',
]
const PAPER: Pair = [
  'دواء مراقَب — تحقّق من الوصفة وهوية المستلم وسجّلهما في سجلك الورقي.',
  'Controlled medicine — check the prescription and the collector’s ID and write them in your paper register.',
]
const COLD: Pair = ['سلسلة تبريد — يُسلَّم مع كيس تبريد.', 'Cold chain — hand over with a cool bag.']
const NO_PRESCRIPTION: Pair = [
  'لا توجد وصفة مرتبطة بهذا البيع — تحقّق من الوصفة الورقية.',
  'No prescription is linked to this sale — check the paper prescription.',
]
