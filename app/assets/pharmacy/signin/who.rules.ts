// Who a person id or a stored name stands for, and what that person may do at this branch.
import { half, type Language, type Pair } from '../../wording/pair.rules.ts'
import { MAXD } from '../core/constants.rules.ts'

/** The part of the organisation model that the pharmacy reads. */
export interface Organisation {
  people: readonly OrganisationPerson[]
  person(id: string): OrganisationPerson | null | undefined
  assignments: readonly { pid: string; role: string; scope: string }[]
  covers(scope: string, other: string): boolean
  /** The highest role that a person has over a scope. */
  roleOf(person: string, scope: string): string | null | undefined
  can?(person: string, capability: string, scope: string): boolean
}

export interface OrganisationPerson {
  id: string
  name: Pair
  sex?: string
}

export interface TeamEntry {
  pid?: string
  name: Pair
  /** The shift of a two-shift day: morning or evening. */
  sh?: 'm' | 'e' | '' | null
  on?: 0 | 1 | boolean
}

export interface WhoOptions {
  /** With an account. */
  real: boolean
  language: () => Language
  /** Person id of the account holder; in the sample its owner. */
  holder: string
  organisation?: () => Organisation | undefined
  team?: () => readonly TeamEntry[] | undefined
  /** Who is signed in on this PC. */
  currentUser: () => string | null | undefined
  isMgr?: (person: string) => boolean
  /** What the account record itself says. */
  accountIsManager?: () => boolean | undefined
}

export type Who = ReturnType<typeof createWho>

export const ROLE_NAMES: Record<string, Pair> = {
  owner: ['المالك', 'Owner'],
  gmgr: ['مدير مجموعة', 'Group manager'],
  umgr: ['مدير وحدة', 'Unit manager'],
  pharm: ['صيدلي', 'Pharmacist'],
  cash: ['كاشير', 'Cashier'],
}

const RANKS: Record<string, number> = { owner: 5, gmgr: 4, umgr: 3, pharm: 2, cash: 1 }
export const MANAGER_RANK = 3

/** This branch, in the organisation's words. */
export const HERE_SCOPE = 'u:main'
const NOBODY: Pair = ['—', '—']

export const rankOf = (role: string | null | undefined) => RANKS[role ?? ''] ?? 0

export const isPair = (value: unknown): value is Pair => Array.isArray(value)

export function createWho(options: WhoOptions) {
  const { real, language, holder, currentUser } = options
  const organisation = () => options.organisation?.()
  const teamEntry = (name: Pair) => options.team?.()?.find((entry) => entry.name[0] === name[0])
  const roleHere = (person: string | null | undefined) =>
    (person && organisation()?.roleOf(person, HERE_SCOPE)) || undefined
  const rankHere = (person: string | null | undefined) => rankOf(roleHere(person))

  const isManagerAccount = () => !real || (!!options.isMgr?.(holder) && options.accountIsManager?.() !== false)

  return {
    teamEntry,
    roleHere,
    rankHere,
    isManagerAccount,

    whoName(who: string | Pair | null | undefined): Pair {
      if (!who) return NOBODY
      if (isPair(who)) return who
      const name = organisation()?.person(who)?.name
      return name ? (teamEntry(name)?.name ?? name) : [who, who]
    },

    whoId(who: string | Pair | null | undefined) {
      if (!isPair(who)) return who || undefined
      return organisation()?.people.find(({ name }) => name[0] === who[0])?.id
    },

    /** Without the title: "Sinan" of "Dr. Sinan Rawi". */
    firstName: (name: Pair) =>
      half(name, language())
        .replace(/^(د\.|Dr\.)\s*/, '')
        .split(' ')[0] ?? '',

    roleText: (role: string | null | undefined) => half(ROLE_NAMES[role ?? ''], language()),

    /** Someone other than the account holder who uses this PC. */
    opNow() {
      const user = currentUser()
      return real && user && user !== holder ? user : undefined
    },

    /** Under whose name records are written. */
    recWho: () => (real ? holder : (currentUser() ?? holder)),

    isManagerHere: () => rankHere(currentUser()) >= MANAGER_RANK && isManagerAccount(),

    /** The most percent of discount that the current user may give without a manager's approval. */
    discountCap() {
      const user = currentUser()
      return user && organisation()?.can?.(user, 'discount', HERE_SCOPE) ? 100 : MAXD
    },
  }
}
