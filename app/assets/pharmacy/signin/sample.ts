// The ten people who work at the sample pharmacy's branches.
import { people } from '../../sample/people.ts'
import type { Pair } from '../../wording/pair.rules.ts'

export interface SampleStaff {
  /** Person id; none for staff who don't sign in. */
  pid?: keyof typeof people
  name: Pair
  sex: 'f' | 'm'
  role: 'manager' | 'pharmacist' | 'cashier' | 'cleaner' | 'guard'
  branch: 'main' | 'karvesh' | 'tolvan'
  /** Morning or evening, where the day has two shifts. */
  sh?: 'm' | 'e'
  /** 0 for someone who no longer works here. */
  on: 0 | 1
}

/** In the order in which lists show them. */
export const staff: SampleStaff[] = [
  { pid: 'fenra', name: people.fenra.n, sex: 'f', role: 'manager', branch: 'main', sh: 'm', on: 1 },
  { pid: 'semra', name: people.semra.n, sex: 'f', role: 'cashier', branch: 'main', sh: 'm', on: 1 },
  { pid: 'liret', name: people.liret.n, sex: 'f', role: 'pharmacist', branch: 'main', sh: 'e', on: 1 },
  { pid: 'yusen', name: people.yusen.n, sex: 'm', role: 'cashier', branch: 'main', on: 0 },
  { pid: 'tovel', name: people.tovel.n, sex: 'f', role: 'pharmacist', branch: 'karvesh', sh: 'm', on: 1 },
  { pid: 'dorvik', name: people.dorvik.n, sex: 'm', role: 'pharmacist', branch: 'karvesh', sh: 'e', on: 1 },
  { pid: 'orven', name: people.orven.n, sex: 'm', role: 'pharmacist', branch: 'tolvan', on: 1 },
  { pid: 'havin', name: people.havin.n, sex: 'f', role: 'cashier', branch: 'tolvan', on: 1 },
  { name: ['نجاة العزي', 'Najat Izzi'], sex: 'f', role: 'cleaner', branch: 'main', on: 1 },
  { name: ['جاسم اللامي', 'Jasim Lami'], sex: 'm', role: 'guard', branch: 'main', on: 1 },
]

/** The staff list of the main branch. */
export const sampleTeam = () =>
  staff.filter(({ branch, pid }) => branch === 'main' && pid).map((person) => ({ ...person, sales: 0 }))

/** By person id. */
export const samplePins = (): Record<string, string> =>
  Object.fromEntries(Object.entries(people).map(([id, { pin }]) => [id, pin]))
