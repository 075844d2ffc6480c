// A copy's rows as this PC needs them: what belongs to the PC stays with it, and nobody is signed in by a copy.
import { DatabaseSync } from 'node:sqlite'
import type { BackupOptions } from '../backup/copy.ts'
import type { Database } from '../data/database.ts'
import { openKeyValues } from '../data/key-values.ts'
import { MIRRORED_KEYS } from '../data/mirror.ts'
import type { Profile } from '../offline/profile.ts'

export interface Adjusting extends Pick<BackupOptions, 'safe' | 'deviceRows' | 'profileKey'> {
  /** This PC's present rows. Absent when its data can't be used. */
  present?: Database['kv']
  /** The copy was made on this PC. */
  sameDevice: boolean
  /** The copy is of the cloud account that is signed in here now. */
  sameAccount: boolean
  /** Of the offline account, when it came with a file from another PC. */
  pinHash?: string
}

const ACCOUNT = 'tavrel.account'
const SESSION = 'tavrel.auth'
const CLOCK = 'tavrel.cloud.skew'
/** By which the pages know this PC. */
const DEVICE_IDS = [...MIRRORED_KEYS].filter((key) => key === 'tavrel.cloud.device' || /\.dev(id)?$/.test(key))

type Pairs = Parameters<Database['kv']['set']>[0]

/** All of it or nothing. Leaves a single file without a log. */
export function adjustRows(file: string, options: Adjusting) {
  const connection = new DatabaseSync(file)
  try {
    connection.exec('pragma secure_delete = on; begin immediate')
    const rows = openKeyValues(connection, options.safe)
    rows.set(listChanges(rows.get, options))
    const session = rows.get(SESSION)
    // Earlier versions kept it in clear: a row that is written anew is sealed.
    if (session !== undefined) {
      rows.set([
        [SESSION, null],
        [SESSION, session],
      ])
    }
    rows.overtake(Number(options.present?.get('#n') ?? 0))
    connection.exec('commit; pragma journal_mode = delete')
  } finally {
    connection.close()
  }
}

function listChanges(read: (key: string) => string | undefined, options: Adjusting): Pairs {
  const { safe, deviceRows, profileKey, present, sameDevice, sameAccount, pinHash } = options
  const changes: Pairs = []
  const remove = (...keys: string[]) => changes.push(...keys.map((key): Pairs[0] => [key, null]))

  if (present || !sameDevice) changes.push(...deviceRows.map((key): Pairs[0] => [key, present?.get(key) ?? null]))
  if (present && sameAccount && sameDevice) {
    for (const key of [ACCOUNT, SESSION, CLOCK]) {
      const value = present.get(key)
      if (value !== undefined) changes.push([key, value])
    }
  } else if (present) remove(SESSION)
  if (!sameDevice) remove(SESSION, CLOCK, ...DEVICE_IDS)

  const text = read(profileKey)
  if (text !== undefined) {
    const profile: Profile = { ...JSON.parse(text), locked: true }
    if (pinHash !== undefined) profile.sealedHash = safe.seal(pinHash)
    changes.push([profileKey, JSON.stringify(profile)])
    remove(ACCOUNT, SESSION)
  }
  return changes
}
