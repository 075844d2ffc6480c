// `TAVCLOUD`: the pages' one door to accounts and workplaces. This build reaches no server, so that only an account
// that lives on this PC can do anything; its operations go to `TAVLOCAL`.
import type { OfflineActions } from '../../../../desktop/bridge/calls/offline.ts'
import { type AccountRecord, initialOf, type Place, readAccount } from '../account.rules.ts'
import type {} from '../boot.ts'
import type { CloudClient } from '../cloud-loader.rules.ts'
import type {} from '../configuration.ts'
import { LIVE } from '../device.rules.ts'
import type {} from '../local-account.ts'
import { pinDigits } from '../pin-digits.rules.ts'
import type {} from '../release.ts'
import { addressOf } from '../route.rules.ts'
import { safeStorage as storage } from '../safe-storage.ts'
import type {} from '../stores.ts'
import { isRecent, itemCode, linkOf, parseLink, type SharedCode } from './codes.rules.ts'
import { type CloudResult, type Failure, fail, failOffline, NOT_SAVED, say, type Wording } from './results.rules.ts'

declare global {
  /** On the start page at once; on a workplace's page once it is idle (`TAVBOOT.cloud`). */
  var TAVCLOUD: CloudClient | undefined
}

declare module '../cloud-loader.rules.ts' {
  interface CloudClient extends Client {}
}

export interface AppInfo {
  /** The oldest version that the server accepts. */
  min_version: string
  /** What share links begin with. */
  links_base: string | null
}

/** What has not reached the server. */
export interface Left {
  unsent: number
  refused: number
  items: { what: string; key: string; data: string; why: string }[]
}

/** Nothing here raises or rejects. Without a server and without an offline account the answer is `config`. */
export interface Client {
  /** Whether there is a server to talk to. */
  readonly configured: boolean
  /** The device's own id. */
  readonly device: string
  status(): string
  /** The number of records that wait for the server. */
  pending(): number
  /** What a result's code says. */
  say(code: string): Wording
  session(): Promise<null>
  /** The server's own client, for other modules. */
  sb(): null
  /** Calls a function of the server for WhatsApp. */
  rpc(name: string, data?: object): Promise<{ ok: false; code: string; error: string }>
  appInfo(): Promise<CloudResult<AppInfo>>
  minVersionOk(mine?: string): boolean
  itemCode(): string
  linkOf(code: string, type?: string): string
  parseLink(text: string): SharedCode | null

  /** The account as this device stores it. */
  cached(): AccountRecord | null
  /** The account, read afresh and stored. */
  account(): Promise<AccountRecord | null>
  refresh(): Promise<AccountRecord | null>
  createWorkplace(
    wish: Parameters<OfflineActions['createPlace']>[0],
  ): Promise<CloudResult<{ account: AccountRecord; place: Place }>>
  /** Makes the workplace this device's own. `url` is the page that shows it. */
  choose(id: string, progress?: (records: number) => void): Promise<CloudResult<{ url: string; place: Place }>>
  /** Changes what is given. */
  updateWorkplace(change: Parameters<OfflineActions['place']>[0]): Promise<CloudResult>
  left(): Left
  /** Locks an offline account; every page of its workplace goes to the start page. */
  signOut(how?: { force?: boolean }): Promise<CloudResult>
  /** Changes what is given. `pin` is the one for the workplace's screens: four digits, or null for none. */
  updateProfile(change: { name?: string; phone?: string; lang?: string; pin?: string | null }): Promise<CloudResult>
  setPin(pin: string | null): Promise<CloudResult>
  /** Absent as long as nothing syncs with a server. */
  syncNow?(): unknown
}

export function install() {
  globalThis.TAVCLOUD ??= createClient()
}

const INFO = 'tavrel.cloud.info'
const DEVICE = 'tavrel.cloud.device'
const NOTHING_LEFT: Left = { unsent: 0, refused: 0, items: [] }

function createClient(): Client {
  const configured = false
  const device = keepDeviceId()
  const local = () => (globalThis.TAVLOCAL?.active ? globalThis.TAVLOCAL : undefined)
  const cached = () => readAccount(storage.read('tavrel.account')) ?? null
  const isHurt = () => Boolean(globalThis.TAVSTORE?.bad || globalThis.TAVSTORE?.hurt)

  /** An operation of an offline account: nothing else can be done here, and every fault becomes an answer. */
  function withAccount<A extends unknown[], R>(work: (account: NonNullable<typeof TAVLOCAL>, ...args: A) => R) {
    return async (...args: A): Promise<Awaited<R> | Failure> => {
      const account = local()
      if (!account) return fail('config')
      try {
        return await work(account, ...args)
      } catch (reason) {
        console.warn('tavcloud', reason)
        return fail('other')
      }
    }
  }

  const readOffline = () => {
    const found = local()?.restore()
    return found && 'account' in found ? found.account : null
  }

  function info(): AppInfo {
    const kept = parse<Partial<AppInfo>>(storage.read(INFO))
    return { min_version: kept?.min_version ?? '0.0.0', links_base: kept?.links_base ?? null }
  }

  const updateProfile = withAccount(async (account, { pin, ...change }: Parameters<Client['updateProfile']>[0]) => {
    if (pin !== undefined && !(await keepPin(account, pin ?? ''))) return fail('other')
    const answer = account.call('profile', change)
    if (!answer.ok) return failOffline(answer.error)
    showAccount(readOffline())
    return DONE
  })

  return {
    configured,
    device,
    status: () => globalThis.TAVBOOT?.status() ?? 'off',
    pending: () => globalThis.TAVBOOT?.pending() ?? 0,
    say,
    session: async () => null,
    sb: () => null,
    rpc: async () => ({ ok: false, code: 'off', error: 'not configured' }),
    appInfo: withAccount(() => ({ ...DONE, ...info() })),
    minVersionOk: (mine) => !mine || isRecent(mine, info().min_version),
    itemCode: () => itemCode(crypto.getRandomValues(new Uint8Array(12))),
    linkOf: (code, type = 'item') => linkOf(info().links_base ?? globalThis.TAVCFG?.links ?? '', code, type),
    parseLink,

    cached,
    account: async () => readOffline(),
    refresh: async () => readOffline(),

    createWorkplace: withAccount((account, wish) => {
      if (!TAVRELEASE.open(wish.kind)) return fail('soon')
      const answer = account.call('createPlace', wish)
      if (!answer.ok) return failOffline(answer.error)
      const created = readOffline()
      const place = created?.places[0]
      return place ? { ...DONE, account: created, place } : fail('other')
    }),

    choose: withAccount((account, id) => {
      const found = cached()
      const place = found?.places.find((place) => place.id === id)
      if (!found || !place || isHurt()) return fail('other')
      if (!TAVRELEASE.opens(place)) return fail('soon')
      if (storage.read('tavrel.cloud.wp') === id && !TAVSTORE.sound(LIVE[place.kind].ls)) {
        location.replace('start.html?db=1')
        return fail('other')
      }
      account.choose(found, place)
      // The workplace's page would send the window back here at once, and so on without end.
      if (storage.read('tavrel.cloud.wp') !== id) return fail('other', NOT_SAVED)
      return { ...DONE, url: addressOf(place), place }
    }),

    updateWorkplace: withAccount((account, change) => {
      const answer = account.call('place', change)
      if (!answer.ok) return failOffline(answer.error)
      const place = readOffline()?.places[0]
      const shown = globalThis.TAVACCOUNT
      if (place && shown) Object.assign(shown.place, place)
      return DONE
    }),

    left: () => NOTHING_LEFT,

    signOut: withAccount((account) => {
      if (isHurt()) return fail('other')
      const boot = globalThis.TAVBOOT
      if (boot?.on && boot.leader) boot.saveOut(true, true)
      const answer = account.lock()
      return answer.ok ? DONE : failOffline(answer.error)
    }),

    updateProfile,
    setPin: (pin) => updateProfile({ pin }),
  }
}

const DONE = { ok: true } as const

/** The PIN for the workplace's screens, as a hash beside the account. False for what is no PIN, and when it isn't kept. */
async function keepPin(account: NonNullable<typeof TAVLOCAL>, typed: string) {
  const pin = pinDigits(typed)
  if (typed && !/^[0-9]{4}$/.test(pin)) return false
  const hash = pin && (await TAVPIN.later.make(pin))
  if (!account.keepPin(hash)) return false
  const shown = globalThis.TAVACCOUNT
  if (shown) shown.pin = hash
  return true
}

/** The open page goes on with the changed account. */
function showAccount(account: AccountRecord | null) {
  const shown = globalThis.TAVACCOUNT
  if (!account || !shown) return
  const { name = '', phone = '', lang = 'ar', pin = '' } = account
  Object.assign(shown, { name, n: [name, name], initial: initialOf(name), phone, lang, pin })
}

/** Made at the first start that finds none. Where nothing can be stored it lasts as long as the page. */
function keepDeviceId() {
  const kept = storage.read(DEVICE)
  if (kept) return kept
  const id = Math.random().toString(36).slice(2, 10) + Date.now().toString(36)
  storage.write(DEVICE, id)
  return id
}

function parse<T>(text: string | null): T | undefined {
  try {
    return JSON.parse(text ?? 'null') ?? undefined
  } catch {
    return undefined
  }
}
