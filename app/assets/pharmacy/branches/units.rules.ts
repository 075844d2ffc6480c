// How the branch's returns and prescriptions travel, and the other branches of the sample.
import type { ListUnit, MapUnit } from '../../cloud/live/unit.rules.ts'
import type { Writers } from '../identity/writers.rules.ts'
import type { BranchRecord, CustomerReturn, Prescription, PrescriptionDetails } from './branch-record.rules.ts'
import type { Branches } from './branches.rules.ts'

export interface BranchUnitOptions {
  branches: Pick<Branches, 'MAIN' | 'RX' | 'rxDetails' | 'others'>
  writers: Pick<Writers, 'mayName'>
}

export function branchUnits({ branches, writers }: BranchUnitOptions) {
  const ret: ListUnit<CustomerReturn> = {
    arr: () => branches.MAIN.ret,
    // Returns with the same number but a different `dv` get separate keys: number RET-1 with `dv`
    // x gives RET-1~x. If `k0` is set, it takes the place of the number.
    key: ({ no, k0, dv }) => (dv ? `${k0 ?? no}~${dv}` : no),
    front: true,
    cold: 0,
    dels: false,
    shape: {
      ...{ no: 's', date: isDate, inv: 's', amt: 'n+', item: 'p', why: 'p', by: 'p' },
      ...{ 'it?': [isLine], 'rc?': 'n+' },
    },
    // A return without `who` passes; otherwise the writer must be allowed to use that name. The
    // text is the result for a refusal.
    ok: ({ who }, _current, _key, writer) =>
      !who || writers.mayName(writer, who) || 'the return names a cashier who did not write it',
  }
  const rx: ListUnit<Prescription> = {
    arr: () => branches.RX,
    key: ({ no }) => no,
    front: true,
    cold: 0,
    dels: false,
  }
  const rxi: MapUnit<PrescriptionDetails> = { map: () => branches.rxDetails, dels: false }
  const brd: MapUnit<BranchRecord> = { map: () => branches.others, dels: false }
  return { ret, rx, rxi, brd }
}

/**
 * Accepts the form 08/11/2026 and refuses 2026-11-08.
 */
const isDate = (date: unknown) => typeof date === 'string' && /^\d\d\/\d\d\/\d{4}$/.test(date)
/**
 * An item id, then a quantity of zero or more; a line without a quantity fails, as undefined is
 * not >= 0.
 */
const isLine = (line: unknown) => Array.isArray(line) && typeof line[0] === 'string' && line[1] >= 0
