// From "pay" to the recorded sale.
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import { type PrescriberId, prescribers } from '../prescriptions/sample.ts'
import { type CompletionOptions, completeSale as complete, type SafetyNotes } from './complete.rules.ts'
import { counter } from './model.ts'
import { openSafety, safety } from './safety.ts'
import type { Sale } from './sale.rules.ts'
import { say } from './say.ts'
import { clearSearch } from './search.ts'
import { missingOnShelf } from './shelf.rules.ts'

declare module '../../shell/ph.ts' {
  interface PageShell {
    /** Redeems loyalty points on a sale. Where it is present, sales earn points. */
    onRedeem?(sale: Sale): void
  }
}

let completion: CompletionOptions

export function addFinish({ counter, branches, ...models }: Model) {
  completion = {
    ...models,
    ...{ basket: counter, pricing: counter, sales: counter, numbers: counter.numbers },
    queue: branches,
    prescriber: (id) => (PH.DEMO ? prescribers[id as PrescriberId]?.n : undefined),
    account: globalThis.TAVACCOUNT?.uid,
    hasLoyalty: () => !!PH.onRedeem,
  }
}

/** Pays the current sale, by way of the safety dialog when somebody must answer for it. */
export function finalize() {
  const sale = PH.sale()
  if (!mayPay(sale)) return
  const state = safety.check(sale)
  safety.ackCheck(sale, state)
  if (state.state !== 'ok' || (state.severe && !safety.sevOk(sale))) askForSafety()
  else completeSale()
}

const askForSafety = () => openSafety(() => mayPay(PH.sale()) && completeSale())

/** If not, it says why. Lines are cut to what is left in the stock. */
function mayPay(sale: Sale) {
  const { total } = counter.calc(sale)
  const told = Number(PH.$<HTMLElement>('#paySums [data-total]')?.dataset.total)
  if (total !== told) {
    PH.renderPOS()
    say([
      `تغيّر الإجمالي من ${PH.num(told)} إلى ${PH.num(total)}. أخبر الزبون ثم أتمّ البيع`,
      `The total changed from ${PH.num(told)} to ${PH.num(total)}. Tell the customer, then complete the sale`,
    ])
    return false
  }
  const reason = counter.block(sale)
  if (reason) {
    TAV.toast(reason, 'info')
    return false
  }
  const missing = missingOnShelf(sale, completion)
  if (missing) {
    PH.renderPOS()
    say(missing)
  }
  return !missing
}

/** Records the current sale and puts an empty one in its place. */
function completeSale() {
  const sale = PH.sale()
  const notes = PH.DEMO ? {} : safetyNotes(sale)
  if (!notes) askForSafety()
  else if (completion.session.ses().who) record(sale, notes)
  else askWhoWorks()
}

function record(sale: Sale, notes: SafetyNotes) {
  const result = complete(sale, completion, notes)
  if ('refused' in result) {
    say(result.refused)
    return
  }
  PH.live.fast?.()
  PH.renderAll()
  TAV.toast(PH.T(result.done))
  clearSearch(true)
}

/** What the sold record says of the safety check; nothing when the check doesn't let the sale pass. */
function safetyNotes(sale: Sale): SafetyNotes | undefined {
  const unchecked = sale.unck
  sale.unck = null // one attempt uses it up
  const state = safety.check(sale)
  if (state.state !== 'ok') {
    if (!unchecked) return
    const why = unchecked.why === 'loading' ? 'loading' : 'down'
    return { unchk: { why, by: PH.session().who ?? '', t: PH.CLK.hm() } }
  }
  if (!state.severe) return {}
  if (!safety.sevOk(sale)) return
  const n = state.alerts.filter((alert) => TAVDB.isSevere([alert])).length
  const by = sale.ackAny ? { any: 1 as const } : { by: sale.ackBy ?? '' }
  return { ackd: { ...by, n, k: safety.ackSig(state).slice(0, 300), data: '' } }
}

function askWhoWorks() {
  say(['لا مستخدم على هذا الجهاز — اختر من يعمل عليه', 'Nobody is signed in on this device — pick who works on it'])
  PH.changeUser()
}
