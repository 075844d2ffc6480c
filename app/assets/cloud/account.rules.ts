// The signed-in account: as the device stores it, and as a page reads it.

export type Kind = 'pharmacy' | 'clinic' | 'lab'

/** One workplace of an account. Modules that read more of its fields add them here by declaration merging. */
export interface Place {
  id: string
  kind: Kind
  name?: string
  city?: string
  role: string
  manager?: boolean
  owner?: boolean
  people?: Person[]
}

export interface Person {
  /** Account id. */
  u: string
  name: string
  role: string
  manager?: boolean
}

/** What "tavrel.account" holds. */
export interface AccountRecord {
  v: 1
  uid: string
  offline?: boolean
  email?: string
  login?: string
  name?: string
  phone?: string
  lang?: string
  pin?: string
  /** Id of the workplace last opened. */
  current?: string | null
  places: Place[]
  orgs?: unknown[]
  offers?: unknown[]
  requests?: number
}

/** The page's account, changed in place when the account is read afresh. */
export interface PageAccount {
  uid: string
  offline: boolean
  email: string
  login: string
  name: string
  /** The name in both languages. */
  n: [ar: string, en: string]
  initial: string
  phone: string
  lang: string
  pin: string
  role: string
  manager: boolean
  owner: boolean
  demoId: string
  place: Place
  places: Place[]
  orgs: unknown[]
  offers: unknown[]
  requests: number
  people: Person[]
}

/** Nothing for a text that is no account record. */
export function readAccount(text: string | null): AccountRecord | undefined {
  try {
    const record = JSON.parse(text ?? 'null')
    return record?.v === 1 && record.uid && Array.isArray(record.places) ? record : undefined
  } catch {
    return undefined
  }
}

export const currentPlace = (account: AccountRecord | undefined) =>
  account?.places.find((place) => place.id === account.current)

export function createPageAccount(account: AccountRecord, place: Place, demoId: string): PageAccount {
  const { uid, email = '', phone = '', places } = account
  const name = account.name || (email.split('@')[0] ?? '')
  return {
    uid,
    offline: Boolean(account.offline),
    email,
    login: account.login || email || phone,
    name,
    n: [name, name],
    initial: initialOf(name),
    phone,
    lang: account.lang || 'ar',
    pin: account.pin || '',
    role: place.role,
    manager: Boolean(place.manager),
    owner: Boolean(place.owner),
    demoId,
    place,
    places,
    orgs: account.orgs ?? [],
    offers: account.offers ?? [],
    requests: Number(account.requests) || 0,
    people: place.people ?? [],
  }
}

/** The first letter after a doctor's title. */
export function initialOf(name: string) {
  const [first = ''] = name.trim().replace(/^(?:د\.|dr\b\.?)\s*/i, '')
  return first.toUpperCase()
}
