// The offline account of this PC: a person, the PIN that signs in, and one workplace. It lives without any cloud.
import { randomBytes } from 'node:crypto'
import { LIVE } from '../../app/assets/cloud/device.rules.ts'
import type {
  AskOffline,
  OfflineAction,
  OfflineActions,
  OfflineFault,
  OfflineProfile,
  OfflineRefusal,
} from '../bridge/calls/offline.ts'
import { part } from '../bridge/calls/text.ts'
import type { Database } from '../data/database.ts'
import {
  afterMiss,
  hashCredential,
  isPassword,
  isPin,
  isSameHash,
  mustWait,
  newSalt,
  type Tries,
} from './credential.ts'
import { readInvitation, writeInvitation } from './invitation.ts'
import { cutText, isKey, isUuid, newAccount, newPlace, type Profile, readName } from './profile.ts'
import { type Issuers, readSupportCode } from './support-code.ts'

export interface OfflineOptions {
  database: Pick<Database, 'usable' | 'kv' | 'lan' | 'remove'>
  /** This PC's device id. */
  device: () => string
  /** `open` raises for a text that the system doesn't open. */
  sealing: { seal(text: string): string; open(sealed: string): string }
  /**
   * With no issuers, no challenge is made for support, and recovery rests on the backup password
   * alone.
   */
  issuers: Issuers
  /** The recovery password of this PC's backups. Absent while there are none. */
  recoveryPassword?: { isSet(place: string): boolean; test(password: string, place: string): boolean }
  /** Stops sharing with the PCs of the local network. */
  stopSharing?: () => void
  note: (line: string) => void
  now?: () => number
}

export type Offline = ReturnType<typeof createOffline>

/** Rows of the device database. */
export const PROFILE = 'offline.profile'
/**
 * Misses and challenge of PIN recovery, kept apart from the misses of signing in, which stand in
 * the profile.
 */
const RECOVERY = 'offline.recover'
/**
 * Written when the account moves to the cloud. It says which account id became which, and for what
 * workplace.
 */
const HANDOFF = 'offline.handoff'
/** This PC's own: a backup must not bring another's. */
export const DEVICE_ROWS = [RECOVERY]

/** What says that this PC has a cloud account. */
const CLOUD_ROWS = ['tavrel.account', 'tavrel.auth', 'tavrel.cloud.wp']
/**
 * 32 letters, without I, O, 0 and 1, which are easily confused. 256 divides evenly by 32, so
 * taking a random byte modulo the length favours no letter.
 */
const CHALLENGE_LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'
const SUPPORT_CODE = 'DVR1'

type Recovery = Tries & { challenge?: string }
type Data = Record<string, unknown>
type Answers = { [A in OfflineAction]: ReturnType<OfflineActions[A]> | OfflineRefusal }

/**
 * Keeps no account in memory. Each call reads the profile row, changes its own copy and saves
 * that, so a failed save leaves the stored account as it was. Helpers that change a profile rely
 * on their caller to save it.
 */
export function createOffline(options: OfflineOptions) {
  const { database, device, sealing, issuers, recoveryPassword, note, now = Date.now } = options
  const { kv } = database
  const stopSharing = () => options.stopSharing?.()

  /** An unreadable database is never taken for an absent account. */
  function readRow(key: string) {
    if (!database.usable()) throw new Error('the local database is not available')
    return kv.get(key)
  }

  // An absent row gives undefined; one that is not valid JSON throws.
  function readJson<T>(key: string): T | undefined {
    const text = readRow(key)
    return text === undefined ? undefined : JSON.parse(text)
  }

  const readProfile = () => readJson<Profile>(PROFILE)
  // kv.set gives undefined when nothing was stored. All pairs of one call belong together, and a
  // null value removes its row.
  const store = (pairs: Parameters<typeof kv.set>[0], remap?: Parameters<typeof kv.set>[1]) =>
    kv.set(pairs, remap) !== undefined
  const save = (profile: Profile) => store([[PROFILE, JSON.stringify(profile)]])
  const saveAndTell = (profile: Profile) =>
    save(profile) ? { ok: true as const, ...show(profile) } : refuse('storage')

  function status() {
    const profile = readProfile()
    return profile ? show(profile) : null
  }

  /** Puts a new PIN into the profile. */
  function setPin(profile: Profile, pin: string) {
    // Each PIN gets a fresh salt, so choosing the same PIN again still gives another hash.
    profile.salt = newSalt()
    profile.sealedHash = sealing.seal(hashCredential(pin, profile.salt))
    profile.credential = 'pin'
    // An earlier account's password hash was kept unsealed, and must not stay beside the new PIN.
    delete profile.hash
  }

  /** Why a PIN, or an earlier account's password, is not accepted. A wrong one counts, and the next try has to wait. */
  function findFault(profile: Profile, given: unknown): OfflineFault | '' {
    // Profiles without this field come from the time of passwords. The word serves as the fault
    // for a wrong entry too.
    const credential = profile.credential ?? 'password'
    const fits = credential === 'pin' ? isPin : isPassword
    // Input of the wrong form is refused before the wait and the count, so a slip in typing costs
    // nothing.
    if (!fits(given)) return credential
    if (mustWait(profile, now())) return 'wait'
    const stored = readHash(profile)
    // Nothing was compared, so this is no miss and sets no wait.
    if (stored === undefined) return 'sealed'
    if (!isSameHash(hashCredential(given, profile.salt), stored)) {
      // The miss is stored before the answer. If it can't be kept, the fault is 'storage', and the
      // caller does not learn that the PIN was wrong.
      return save({ ...profile, ...afterMiss(profile, now()) }) ? credential : 'storage'
    }
    // Cleared in this copy alone; unlock and confirm save it afterwards.
    forgetMisses(profile)
    return ''
  }

  // Undefined means that the seal did not open, which the caller must tell apart from a hash that
  // does not match.
  function readHash({ credential, hash = '', sealedHash = '' }: Profile) {
    if (credential !== 'pin') return hash
    try {
      return sealing.open(sealedHash)
    } catch (reason) {
      note(`offline: the PIN cannot be unsealed: ${reason instanceof Error ? reason.message : reason}`)
      return undefined
    }
  }

  const hasRecoveryPassword = ({ account }: Profile) => recoveryPassword?.isSet(account.places[0]?.id ?? '') === true

  // Sets a new PIN without the old one, on the word of a support code or of the backup password.
  // It works on a locked account, and leaves it unlocked.
  function recover(profile: Profile, { pin, token, code }: Data) {
    if (!isPin(pin)) return refuse('pin')
    const recovery = readJson<Recovery>(RECOVERY) ?? {}
    if (mustWait(recovery, now())) return refuse('wait')
    // The presence of a token picks the way: with one, the password is not looked at, even when
    // both are given.
    if (!(token === undefined ? takesPassword(profile, code) : takesCode(recovery, token))) {
      // The spread keeps the challenge, so a code that support is still signing stays good after a
      // miss.
      const missed = { ...recovery, ...afterMiss(recovery, now()) }
      if (!store([[RECOVERY, JSON.stringify(missed)]])) return refuse('storage')
      return refuse(token === undefined ? 'code' : 'token')
    }
    // Waits from wrong PINs go as well, or the new PIN could be refused with 'wait' at the next
    // sign-in.
    forgetMisses(profile)
    profile.locked = false
    setPin(profile, pin)
    // Both rows change in one write: the new PIN is never stored while the used challenge remains,
    // so a code serves once.
    const pairs: Parameters<typeof kv.set>[0] = [
      [PROFILE, JSON.stringify(profile)],
      [RECOVERY, null],
    ]
    return store(pairs) ? { ok: true as const, ...show(profile) } : refuse('storage')
  }

  function takesPassword(profile: Profile, code: unknown) {
    if (typeof code !== 'string' || !hasRecoveryPassword(profile)) return false
    return recoveryPassword?.test(code, profile.account.places[0]?.id ?? '') === true
  }

  function takesCode({ challenge }: Recovery, token: unknown) {
    // Without a stored challenge no code can fit, which is the case before recoveryInfo has made
    // one and after a recovery.
    if (typeof token !== 'string' || !challenge) return false
    const claim = readSupportCode(token.trim(), { prefix: SUPPORT_CODE, device: device(), issuers })
    // A valid signature is not enough: the claim must be meant for a PIN and name the challenge
    // kept here.
    return claim?.use === 'pin' && claim.challenge === challenge
  }

  /** What support signs a code for. It stays until a recovery succeeds; empty when it can't be kept. */
  function keepChallenge() {
    const recovery = readJson<Recovery>(RECOVERY) ?? {}
    // A challenge already handed out is given again. A new one at each request would make a code
    // now under way worthless.
    if (/^[A-Z2-9]{8}$/.test(recovery.challenge ?? '')) return recovery.challenge ?? ''
    const challenge = Array.from(randomBytes(8), (byte) => CHALLENGE_LETTERS[byte % CHALLENGE_LETTERS.length]).join('')
    return store([[RECOVERY, JSON.stringify({ ...recovery, challenge })]]) ? challenge : ''
  }

  function create({ name: asked, pin, lang }: Data): Answers['create'] {
    // Any one of the cloud rows counts as an account, also when the others are absent.
    if (readProfile() || CLOUD_ROWS.some((key) => readRow(key))) return refuse('exists')
    const name = readName(asked)
    if (!name || !isPin(pin)) return refuse('invalid')
    const profile: Profile = { account: newAccount(name, lang), locked: false, salt: '' }
    setPin(profile, pin)
    return saveAndTell(profile)
  }

  /** Moves the account to the cloud, with the workplace's records: all in one step or not at all. */
  function finish({ account, upgrade: bound }: Profile, given: Data) {
    const place = account.places[0]
    const cloud = part<{ uid: string; current: string }>(given.account)
    const session = part<{ user: { id: string }; access_token: string; refresh_token: string }>(given.session)
    const isBound =
      place &&
      bound &&
      cloud.uid === bound &&
      cloud.current === place.id &&
      part<{ id: string }>(session.user).id === bound
    if (!isBound || typeof session.access_token !== 'string' || typeof session.refresh_token !== 'string') {
      return refuse('upgrade')
    }
    // The second argument lets the same write replace the old account id by the new one in the
    // workplace's records. Split in two, a failure between them would leave records under an id
    // that no account has.
    const isSaved = store(
      [
        [PROFILE, null],
        [HANDOFF, JSON.stringify({ from: account.uid, to: bound, place: place.id })],
        ['tavrel.account', JSON.stringify(given.account)],
        ['tavrel.auth', JSON.stringify(given.session)],
        ['tavrel.cloud.wp', place.id],
        ['tavrel.cloud.who', bound],
        ['tavrel.cloud.on', '1'],
      ],
      { store: LIVE[place.kind].ls, from: account.uid, to: bound },
    )
    return isSaved ? DONE : refuse('storage')
  }

  function bindUpgrade(profile: Profile, { uid }: Data) {
    // The default makes the first request agree with itself. Afterwards the stored id stands:
    // bound to A, a request for A passes again and one for B is refused.
    const { account, upgrade = uid } = profile
    // A PC that joined by invitation can't move the workplace, and without a place there is
    // nothing to move.
    if (account.paired || !account.places.length || !isUuid(uid) || upgrade !== uid) return refuse('upgrade')
    profile.upgrade = uid
    // A repeated request keeps the time of the first.
    profile.upgradeAt ??= now()
    return save(profile) ? { ok: true as const, started: profile.upgradeAt } : refuse('storage')
  }

  function createPlace(profile: Profile, data: Data) {
    const { account } = profile
    // One workplace is the limit, whether created or joined.
    if (account.places.length) return refuse('exists')
    const place = newPlace(data)
    if (!place) return refuse('invalid')
    account.places = [place]
    account.current = place.id
    return saveAndTell(profile)
  }

  function join(profile: Profile, { invite }: Data) {
    const { account } = profile
    if (account.places.length) return refuse('exists')
    const invitation = readInvitation(invite)
    if (!invitation) return refuse('invite')
    const { uid, place } = invitation
    // The invitation's account id replaces this PC's own, so both PCs act under one id, while the
    // name stays. The paired mark is what bars this PC from bindUpgrade.
    Object.assign(account, { uid, places: [place], current: place.id, paired: true })
    return saveAndTell(profile)
  }

  function changeAccount(profile: Profile, data: Data) {
    const { account } = profile
    // A name that is not accepted keeps the old one, without a refusal.
    account.name = readName(data.name) ?? account.name
    if (data.phone !== undefined) account.phone = cutText(data.phone, 40)
    if (data.lang !== undefined) account.lang = data.lang === 'en' ? 'en' : 'ar'
    // This is the PIN for the workplace's screens, not the one that signs in. Null clears it; text
    // of another form is passed over.
    if (data.pin === null) account.pin = ''
    else if (typeof data.pin === 'string' && SCREEN_PIN.test(data.pin)) account.pin = data.pin
    return saveAndTell(profile)
  }

  // Fields that are missing or not text stay as they are. Kind, role and key are not taken from
  // the page here.
  function changePlace(profile: Profile, data: Data) {
    const place = profile.account.places[0]
    if (!place) return refuse('invalid')
    place.name = readName(data.name) ?? place.name
    if (typeof data.phone === 'string') place.phone = cutText(data.phone, 40)
    if (typeof data.city === 'string') place.city = cutText(data.city, 80)
    if (typeof data.specialty === 'string') place.specialty = cutText(data.specialty, 80)
    return saveAndTell(profile)
  }

  function unlock(profile: Profile, { pin, password }: Data) {
    // The profile decides which field is read, so an earlier account is still opened by its
    // password.
    const fault = findFault(profile, profile.credential === 'pin' ? pin : password)
    if (fault) return refuse(fault)
    profile.locked = false
    return saveAndTell(profile)
  }

  function lock(profile: Profile) {
    profile.locked = true
    // Sharing goes on when the lock could not be stored, since the account is then still open.
    if (!save(profile)) return refuse('storage')
    stopSharing()
    return DONE
  }

  /** Fails where nothing could bring the PIN back: no support code would be taken, and there is no password. */
  function recoveryInfo(profile: Profile) {
    const code = hasRecoveryPassword(profile)
    // An empty challenge tells the page that support can't help here and the password is the only
    // way.
    if (!issuers.size) return code ? { ok: true as const, device: device(), challenge: '', code } : refuse('missing')
    const challenge = keepChallenge()
    return challenge ? { ok: true as const, device: device(), challenge, code } : refuse('storage')
  }

  /** Removes every workplace's records. */
  function wipe() {
    for (const { ls } of Object.values(LIVE)) database.remove(ls)
    return database.lan.wipe()
  }

  // The order of the checks is the rule of access: status, handoff and create need no account;
  // recovery and unlocking need one that may be locked; the rest needs it unlocked.
  function handle(action: unknown, given?: unknown) {
    const data = part<Data>(given) as Data
    if (action === 'status') return status()
    // Answered only once the profile is gone, that is, after the move has been stored.
    if (action === 'handoff') return readProfile() ? null : (readJson<Answers['handoff']>(HANDOFF) ?? null)
    if (action === 'create') return create(data)
    const profile = readProfile()
    if (!profile) return refuse('missing')
    if (action === 'recoveryInfo') return recoveryInfo(profile)
    if (action === 'recover') return recover(profile, data)
    if (action === 'unlock') return unlock(profile, data)
    if (profile.locked) return refuse('locked')
    switch (action) {
      case 'lock':
        return lock(profile)
      case 'invite': {
        const invite = writeInvitation(profile.account)
        return invite ? { ok: true as const, invite } : refuse('invalid')
      }
      case 'join':
        return join(profile, data)
      case 'createPlace':
        return createPlace(profile, data)
      case 'profile':
        return changeAccount(profile, data)
      case 'place':
        return changePlace(profile, data)
      // The records must stand still while they move.
      case 'bindUpgrade':
        stopSharing()
        return bindUpgrade(profile, data)
      case 'finish':
        stopSharing()
        return finish(profile, data)
      // An unknown action gets here only with an unlocked account; before that it is 'missing' or
      // 'locked'.
      default:
        return refuse('invalid')
    }
  }

  return {
    handle: handle as AskOffline,
    status,
    // Looks for the row without parsing it, so a damaged profile still counts as present and can
    // be left.
    present: () => readRow(PROFILE) !== undefined,
    wipe,

    /** Asks for the PIN once more. Empty when it is right. */
    confirm(pin: unknown): OfflineFault | '' {
      const profile = readProfile()
      if (!profile || profile.locked || !profile.account.places.length) return 'denied'
      // The save also clears earlier misses. A right PIN that can't be saved therefore answers
      // 'storage', not empty.
      return findFault(profile, pin) || (save(profile) ? '' : 'storage')
    },

    /** The workplace's PCs have agreed on a new key. True only when it is kept. */
    saveKey(id: string, key: string) {
      const profile = readProfile()
      const place = profile?.account.places[0]
      // The place must be the one that the key was agreed for; by then this PC may have another,
      // or none.
      if (!profile || place?.id !== id || !isKey(key)) return false
      // The same key again is already kept, so it counts as success without a write.
      if (place.lanKey === key) return true
      place.lanKey = key
      return save(profile)
    },

    /** Removes the account and its workplace from this PC. Nothing is gone when it answers false. */
    forget() {
      if (!readProfile()) return false
      stopSharing()
      // The names of these rows are not fixed, so they are collected by their start before the one
      // write that removes them all.
      const shared = Object.keys(kv.all() ?? {}).filter((key) => key.startsWith('lan.sec.'))
      const rows = [PROFILE, HANDOFF, RECOVERY, ...CLOUD_ROWS, 'tavrel.cloud.who', 'tavrel.cloud.on', ...shared]
      // The records are wiped after the rows are gone. In the other order, a failed write would
      // leave an account whose records had been lost.
      if (!store(rows.map((key) => [key, null]))) return false
      wipe()
      return true
    },
  }
}

const DONE = { ok: true } as const
const refuse = (error: OfflineFault): OfflineRefusal => ({ ok: false, error })

/** The PIN for the workplace's screens: four digits, its hash, or none. */
const SCREEN_PIN = /^([0-9]{4}|h1\$[0-9]{1,7}\$[0-9a-f]{32}\$[0-9a-f]{64})?$/

/**
 * While locked, the page learns how to sign in but gets neither the name nor the workplace.
 */
function show({ locked, credential = 'password', account }: Profile): OfflineProfile {
  return { locked, credential, account: locked ? null : account }
}

/**
 * Changes the object it is given; the stored row follows when the caller saves.
 */
function forgetMisses(tries: Tries) {
  delete tries.failures
  delete tries.retryAt
}
