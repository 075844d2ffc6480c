/*
 * Connects the approval rules to the page; each helper is looked up on PH or TAV only when called.
 */
import { createApprovals } from '../signin/approvals.rules.ts'

/** What the counter asks a manager for. */
export const approvals = createApprovals({
  pins: { apprName: (by) => PH.apprName(by), apprAny: (by) => PH.apprAny(by) },
  askPin: (ask) => PH.askPin(ask),
  meName: () => PH.meName(),
  num: (amount) => PH.num(amount),
  actLog: (...entry) => PH.actLog(...entry),
  toast: (text, kind) => TAV.toast(PH.T(text), kind),
})
