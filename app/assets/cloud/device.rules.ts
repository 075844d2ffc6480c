// Whose data a device holds, and what outlasts a change of its owner.
import type { Kind } from './account.rules.ts'
import type { SafeStorage } from './safe-storage.rules.ts'

/** The workplace and the person that a page runs for, and the device's epoch at its start. */
export interface Owner {
  wp: string
  who: string
  ep: string
}

export interface LiveNames {
  /** The workplace's broadcast channel. */
  bc: string
  /** Its live store. */
  ls: string
}

export const LIVE: Record<Kind, LiveNames> = {
  pharmacy: { bc: 'tavrel.pharmacy', ls: 'tavrel.ph.live' },
  clinic: { bc: 'tavrel.clinic', ls: 'tavrel.clinic.live' },
  lab: { bc: 'tavrel.lab', ls: 'tavrel.lab.live' },
}

const LASTING = [
  /^tavrel\.(theme|lang|onboarded|auth|account|lockd|reserve)$/,
  /^tavrel\.pin\.(wait|tries|[0-9a-f-]{36})$/,
  /^tavrel\.cloud\.(device|on|skew|epoch|own)$/,
  // Work on its way to the server.
  /^tavrel\.(cloud\.(out|bad|early)|pf\.out|cat\.(out|lift)|clinic\.hw|wa\.inflight)\./,
  /^tavrel\.(ph|doc|lab|desk|clinic)\.(theme|mini|ui|dev|devid|stnok|quick)$/,
]

/** What names the new owner stays when the earlier one's data goes. */
const SPARED = ['tavrel.cloud.wp', 'tavrel.cloud.who', 'tavrel.cloud.kvkeys']

/** Whether a key belongs to the workplace that the device holds, and goes with it. */
export const isDataKey = (key: string) => key.startsWith('tavrel.') && !LASTING.some((lasting) => lasting.test(key))

function isOwner(stamp: string | null, { wp, who, ep }: Owner) {
  const stored = readStamp(stamp)
  return String(stored?.wp) === wp && String(stored?.who) === who && String(stored?.ep) === ep
}

/**
 * Removes what was written for another workplace or person, and marks the device's data as this owner's.
 * "kept": they could not be removed, and the device stays theirs.
 */
export function takeOver(storage: SafeStorage, owner: Owner): 'ours' | 'wiped' | 'kept' {
  const stamp = storage.read('tavrel.cloud.own')
  if (isOwner(stamp, owner)) return 'ours'
  const foreign = readStamp(stamp) !== undefined
  if (foreign) {
    // Records that could not be removed must not pass for those of the new owner.
    const gone = Object.values(LIVE).map(({ ls }) => storage.write(ls, null))
    if (gone.includes(false)) return 'kept'
    for (const key of storage.keys()) if (isDataKey(key) && !SPARED.includes(key)) storage.write(key, null)
    storage.write('tavrel.cloud.full', '1')
  }
  storage.write('tavrel.cloud.own', JSON.stringify(owner))
  return foreign ? 'wiped' : 'ours'
}

/**
 * The database knows a later workplace or person than the page's storage, which lost its latest writes with the power.
 * What the storage still holds of the earlier one goes, and its stamp with it: the records are the later one's own.
 */
export function forgetEarlierOwner(storage: SafeStorage) {
  for (const key of storage.keys()) {
    const isRecords = Object.values(LIVE).some(({ ls }) => ls === key)
    if (isDataKey(key) && !isRecords && !SPARED.includes(key)) storage.write(key, null)
  }
  storage.write('tavrel.cloud.own', null)
  storage.write('tavrel.cloud.full', '1')
}

/** Network records of another kind of workplace: a pharmacy has no use for a lab's, nor a lab for prescriptions. */
export function removeForeignRecords(storage: SafeStorage, kind: Kind) {
  const foreign = { pharmacy: 'tavrel.net.lab', lab: 'tavrel.net.rx', clinic: undefined }[kind]
  if (!foreign) return
  for (const key of storage.keys()) if (key.startsWith(foreign)) storage.write(key, null)
}

function readStamp(text: string | null): Partial<Owner> | undefined {
  try {
    const stamp = JSON.parse(text ?? 'null')
    return stamp && typeof stamp === 'object' ? stamp : undefined
  } catch {
    return undefined
  }
}
