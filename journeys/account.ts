// Puts a signed-in account on a test device, as the start page does when a workplace is opened.
import type { Page } from 'playwright-core'
import type { AccountRecord, Kind, Place } from '../app/assets/cloud/account.rules.ts'
import type {} from '../app/assets/cloud/boot.ts'
import type {} from '../app/assets/cloud/client/client.ts'
import type {} from '../app/assets/cloud/local-account.ts'
import { addressOf } from '../app/assets/cloud/route.rules.ts'
import type { Application } from './app.ts'

export interface AccountWish {
  kind: Kind
  /** "pharmacy", "doctor", "secretary", "lab", "owner", "manager" ...; the usual one of the kind when left out. */
  role?: string
  manager?: boolean
  owner?: boolean
  /** More of the account or of its workplace. */
  account?: Partial<AccountRecord>
  place?: Partial<Place>
}

const ROLES: Record<Kind, string> = { pharmacy: 'pharmacy', clinic: 'doctor', lab: 'lab' }

/** Who works in a pharmacy. */
export const staff = {
  owner: { kind: 'pharmacy', role: 'pharmacist', manager: true, owner: true },
  manager: { kind: 'pharmacy', role: 'pharmacist', manager: true },
  pharmacist: { kind: 'pharmacy', role: 'pharmacist' },
  cashier: { kind: 'pharmacy', role: 'cashier' },
} satisfies Record<string, AccountWish>

export function createAccount({ kind, role = ROLES[kind], manager = false, owner = false, ...more }: AccountWish) {
  const place: Place = {
    id: `${kind}-0001`,
    kind,
    name: { pharmacy: 'صيدلية النور', clinic: 'عيادة السلام', lab: 'مختبر الرافدين' }[kind],
    role,
    manager,
    owner,
    ...more.place,
  }
  const account: AccountRecord = {
    v: 1,
    uid: '7d0c5f7e-2f0b-4b61-9a53-0d5a1c1f0a01',
    email: 'zainab@example.com',
    name: 'زينب كريم',
    phone: '',
    lang: 'ar',
    pin: '',
    current: place.id,
    places: [place],
    ...more.account,
  }
  return { account, place }
}

/** The page-storage keys of a device that holds the account's workplace; also for `memoryStorage`. */
export function accountKeys(wish: AccountWish): Record<string, string> {
  const { account, place } = createAccount(wish)
  return {
    'tavrel.account': JSON.stringify(account),
    'tavrel.cloud.on': '1',
    'tavrel.cloud.wp': place.id,
    'tavrel.cloud.who': account.uid,
    'tavrel.cloud.epoch': '0',
    'tavrel.cloud.own': JSON.stringify({ wp: place.id, who: account.uid, ep: '0' }),
    // A kind that this build doesn't open yet still opens where it was in use before.
    'dorvani.kept': JSON.stringify({ v: 1, ids: [place.id], uids: [account.uid] }),
  }
}

/** Signs in on any open page of the application, and opens the workplace's own. */
export async function signIn(page: Page, wish: AccountWish) {
  const { account, place } = createAccount(wish)
  // Without the owner's stamp, so that the page which opens removes what another workplace has left.
  const { 'tavrel.cloud.own': _stamp, ...keys } = accountKeys(wish)
  await page.evaluate((keys) => {
    const boot = globalThis.TAVBOOT
    // A page of another workplace would keep its own marks.
    if (boot?.on) boot.wiping++
    for (const [key, value] of Object.entries(keys)) localStorage.setItem(key, value)
    if (boot?.on) boot.wiping--
  }, keys)
  await page.goto(new URL(addressOf(place), page.url()).href)
  return { account, place }
}

export const LOCAL_PERSON = { name: 'زينب كريم', pin: '482061', lang: 'ar' }
export const LOCAL_PHARMACY = { kind: 'pharmacy' as const, name: 'صيدلية النور', city: 'بغداد' }

/** Somebody's new pharmacy without internet, open. */
export async function openLocalPharmacy(app: Application) {
  const page = await app.page('start')
  const address = await page.evaluate(
    async ([person, wish]) => {
      TAVLOCAL?.call('create', person)
      TAVLOCAL?.restore()
      const created = await TAVCLOUD?.createWorkplace(wish)
      const opened = created?.ok && (await TAVCLOUD?.choose(created.place.id))
      return opened && 'url' in opened ? opened.url : JSON.stringify(created)
    },
    [LOCAL_PERSON, LOCAL_PHARMACY] as const,
  )
  await openPage(page, address)
  return page
}

/** Opens a page of a workplace. */
export async function openPage(page: Page, address: string) {
  await page.goto(new URL(address, page.url()).href)
  await page.waitForFunction(() => TAVBOOT.on)
}
