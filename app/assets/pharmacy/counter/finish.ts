// From "pay" to the recorded sale.
import { offer } from '../../shell/offer.ts'
import type {} from '../core/ph.ts'
import { type CompletionOptions, completeSale as complete, type SafetyNotes } from './complete.rules.ts'
import type {} from './safety.ts'
import type { Sale } from './sale.rules.ts'
import { say } from './say.ts'
import { missingOnShelf } from './shelf.rules.ts'

declare module '../../shell/ph.ts' {
  interface PageShell extends FinishMembers {
    /** Redeems loyalty points on a sale. Where it is present, sales earn points. */
    onRedeem?(sale: Sale): void
  }
}

type FinishMembers = ReturnType<typeof finishMembers>

export function addFinish(completion: CompletionOptions) {
  offer(finishMembers(completion))
}

function finishMembers(completion: CompletionOptions) {
  return {
    /** Pays the current sale. */
    finalize(): void {
      PH.finish(PH.sale())
    },

    /** Completes the sale, or opens the safety dialog whose confirmation goes on to complete it. */
    finish(sale: Sale): void {
      const reason = PH.block(sale)
      if (reason) TAV.toast(reason, 'info')
      if (reason || !PH.onShelf(sale)) return
      const state = PH.safety(sale)
      PH.ackCheck(sale, state)
      if (state.state !== 'ok' || (state.severe && !PH.sevOk(sale))) PH.openSafety(true)
      else PH.completeSale()
    },

    /** Whether every line can still be taken from the stock. If not, it says so, and cuts lines to what is left. */
    onShelf(sale: Sale): boolean {
      const missing = missingOnShelf(sale, completion)
      if (missing) {
        PH.renderPOS()
        say(missing)
      }
      return !missing
    },

    /** Records the current sale and puts an empty one in its place. */
    completeSale(): void {
      const sale = PH.sale()
      const notes = PH.DEMO ? {} : safetyNotes(sale)
      if (!notes) PH.openSafety(true)
      else if (completion.session.ses().who) record(sale, completion, notes)
      else askWhoWorks()
    },
  }
}

function record(sale: Sale, completion: CompletionOptions, notes: SafetyNotes) {
  const result = complete(sale, completion, notes)
  if ('refused' in result) {
    say(result.refused)
    return
  }
  PH.renderAll()
  TAV.toast(PH.T(result.done))
  PH.clearSearch(true)
}

/** What the sold record says of the safety check; nothing when the check doesn't let the sale pass. */
function safetyNotes(sale: Sale): SafetyNotes | undefined {
  const unchecked = sale.unck
  sale.unck = null // one attempt uses it up
  const state = PH.safety(sale)
  if (state.state !== 'ok') {
    if (!unchecked) return
    const why = unchecked.why === 'loading' ? 'loading' : 'down'
    return { unchk: { why, by: PH.session().who ?? '', t: PH.NOWT() } }
  }
  if (!state.severe) return {}
  if (!PH.sevOk(sale)) return
  const n = state.alerts.filter((alert) => TAVDB.isSevere([alert])).length
  const by = sale.ackAny ? { any: 1 as const } : { by: sale.ackBy ?? '' }
  return { ackd: { ...by, n, k: PH.ackSig(state).slice(0, 300), data: '' } }
}

function askWhoWorks() {
  say(['لا مستخدم على هذا الجهاز — اختر من يعمل عليه', 'Nobody is signed in on this device — pick who works on it'])
  PH.changeUser()
}
