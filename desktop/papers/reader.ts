// Whose papers the person at this PC may see.
import type { Database } from '../data/database.ts'

export interface ReaderOptions {
  database: { kv: Pick<Database['kv'], 'get'> }
  /** The account of this PC's offline profile, null while it is locked. Nothing: there is no offline profile. */
  profileAccount?: () => unknown
  now?: () => number
}

/** Pages write these records, so that each member may be anything. */
interface Account {
  uid?: unknown
  current?: unknown
  places?: unknown
}

interface Place {
  id?: unknown
  kind?: unknown
  role?: unknown
  manager?: unknown
  owner?: unknown
  doctors?: unknown
}

/** Tells by a doctor's account id whether the person may have that doctor's papers. */
export type MayHave = (doctor: unknown) => boolean

/** Nothing when the person doesn't work in this clinic, or not now. */
export function findReader(clinic: unknown, options: ReaderOptions): MayHave | undefined {
  const { now = Date.now, database, profileAccount = () => undefined } = options
  const profile = profileAccount()
  const account = profile === undefined ? readJson(database.kv.get('tavrel.account')) : profile
  const { uid, current, places } = Object(account) as Account
  const place = (Array.isArray(places) ? places : [])
    .map((place): Place => Object(place))
    .find(({ id }) => id === clinic)
  if (!place || !isUuid(clinic) || typeof uid !== 'string' || current !== clinic || place.kind !== 'clinic') return
  if (database.kv.get('tavrel.cloud.who') !== uid || database.kv.get('tavrel.cloud.wp') !== clinic) return

  if (place.role === 'doctor') return (doctor) => doctor === uid
  if (place.role !== 'secretary') return
  const { doctors } = place
  if (place.manager || place.owner || !Array.isArray(doctors)) return () => true
  return (doctor) => doctors.some((entry) => serves(entry, doctor, now()))
}

/** A front desk's entry for a doctor: the account id, or that with the time until which it counts. */
function serves(entry: unknown, doctor: unknown, now: number) {
  if (typeof entry === 'string') return entry === doctor
  const { u, until } = Object(entry) as { u?: unknown; until?: string | number | null }
  return u === doctor && (until === undefined || until === null || new Date(until).getTime() > now)
}

export const isUuid = (value: unknown): value is string =>
  typeof value === 'string' && /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i.test(value)

function readJson(text = 'null'): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}
