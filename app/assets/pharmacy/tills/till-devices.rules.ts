// The tills of a branch as the shift figures see them.
import { half, type Language, type Pair } from '../../wording/pair.rules.ts'
import type { ShiftBaseline } from './shift-figures.rules.ts'
import { HERE, SHARED_TILL } from './tills.rules.ts'

export interface TillDevice {
  id: string
  /** The branch. */
  unit: string
  /** May carry its place: "Till 1 — entrance". */
  name: Pair
  /** The person on it. */
  who?: string | Pair | null
  here?: 0 | 1
}

export interface TillDevices {
  tillsOf(branch: string): readonly TillDevice[]
  /** This PC's. */
  here(): TillDevice
}

/** What happened on a till since it was last counted. */
export interface TillMove {
  who?: string | null
  /** hh:mm */
  at?: string
  /** Who holds the drawer of the locked till. */
  locked?: string | null
  /** The float that it was opened with. */
  opened?: { amt: number; at: string; by: string | Pair; re?: ShiftBaseline | 1 | null } | null
  /** Count differences, and what they were at the branch's last hand-over. */
  adj?: number
  adj0?: number
  from?: string | null
  charged?: string | null
}

const BUILT_IN: TillDevice = { id: SHARED_TILL, unit: HERE, name: ['كاشير 1', 'Till 1'], who: 'fenra', here: 1 }

/** For a page whose organisation lists no tills. */
export const oneTill = (): TillDevices => {
  const till = { ...BUILT_IN }
  return { tillsOf: (branch) => (branch === HERE ? [till] : []), here: () => till }
}

export const primaryOf = (devices: TillDevices, branch: string) =>
  branch === HERE ? devices.here() : devices.tillsOf(branch)[0]

export const shortTillName = ({ name }: Pick<TillDevice, 'name'>): Pair => [
  name[0].split(' — ')[0] ?? '',
  name[1].split(' — ')[0] ?? '',
]

export const tillName = (till: TillDevice | undefined, language: Language) => (till ? half(till.name, language) : '—')
