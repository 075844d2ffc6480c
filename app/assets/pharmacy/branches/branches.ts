// The branches of the pharmacy, and what the page knows of each.
import { offer } from '../../shell/offer.ts'
import type { Model } from '../core/model.ts'
import { RXST } from './branch-record.rules.ts'
import { type BranchPlace, DAYW } from './branches.rules.ts'

type Members = ReturnType<typeof members>

declare module '../../shell/ph.ts' {
  interface PageShell extends Members {
    /** Absent in a pharmacy of one branch. */
    BRANCHES?: BranchPlace[]
  }
}

export function install(model: Model) {
  offer(members(model))
  offer({ BRANCHES: model.places })
}

function members({ branches }: Model) {
  const { MAIN: _main, others: _others, splitOf: _split, isAll: _all, openBranches: _open, ...overBranches } = branches
  return { ...overBranches, RXST, DAYW }
}
