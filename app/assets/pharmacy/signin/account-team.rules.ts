// The staff list. An account's is its member list; its unit only travels between the windows of the sample.
import type { RowsUnit } from '../../cloud/live/unit.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { Member } from '../identity/members.rules.ts'
import type { TeamEntry } from './who.rules.ts'

export interface TeamRow extends TeamEntry {
  sex: 'f' | 'm'
  role: string
  /** Dinars sold. */
  sales: number
  /** When last seen, in words. */
  last?: Pair
}

export const accountTeam = (members: readonly Member[] = []): TeamRow[] =>
  members.map(({ id, name, owner, mgr, role }) => ({
    ...{ pid: id, name: [name, name] as const, sex: 'm', sales: 0, last: ['', ''] as const, on: 1 },
    role: owner || mgr ? 'manager' : role === 'pharm' ? 'pharmacist' : 'cashier',
  }))

export function teamUnits(team: TeamRow[], real: boolean) {
  const unit: RowsUnit<TeamRow> = {
    rows: () => team.map((member, place) => [String(place), member]),
    add(member, place) {
      team[Number(place)] = member
    },
    on: () => !real,
  }
  return { team: unit }
}
