// Who and what this pharmacy is, and its clock: the sample pharmacy, or the one of the page's account. All of it stays
// as it was when the page loaded; what changes it reloads the page.

import type { PageAccount } from '../../cloud/account.rules.ts'
import type {} from '../../cloud/boot.ts'
import type {} from '../../cloud/configuration.ts'
import type {} from '../../cloud/release.ts'
import { chosenLanguage } from '../../language.ts'
import { html, ltr, type Markup } from '../../markup.ts'
import type {} from '../../org/org.ts'
import { people, pharmacyNames, workplaces } from '../../sample/people.ts'
import { toDate } from '../../wording/dates.rules.ts'
import { half, type Pair } from '../../wording/pair.rules.ts'
import { createSampleClock, type PharmacyClock } from '../core/clock.ts'
import { createAccountClock } from './account-clock.rules.ts'
import { again, followDay } from './again.ts'
import { type Member, membersOf } from './members.rules.ts'
import { accountName, bareName, cleaned, createNameMap, workplaceName } from './names.rules.ts'
import { keepOnePharmacy } from './one-pharmacy.rules.ts'
import { currentTill, readTillCache, type TillCache } from './till-cache.rules.ts'

declare global {
  var PHID: PharmacyIdentity
  var PHNOW: PharmacyClock
  /** Screens that an account's pharmacy leaves out or reduces; absent in the sample. */
  var PHSKIP: Record<SkippedScreen, 1> | undefined
}

declare module '../../cloud/account.rules.ts' {
  interface Place {
    city?: string
    phone?: string
  }
}

export interface PharmacyIdentity {
  /** True with an account. */
  on: boolean
  /** Person id of who has signed in. */
  id: string
  me: Pair
  sex: 'f' | 'm'
  email: string
  phone: string
  place: Record<'name' | 'branch' | 'short' | 'org' | 'addr', Pair> & { city: string; phone: string }
  /** Sample names in a text, or in the texts of a list, become the account's. */
  fix<Value>(value: Value): Value
  /** Heads printouts. The line below the name is the sample's; an account has its city and phone there. */
  head(below?: unknown): Markup
  /** PCs on the local network: "w" this workplace's own, "n" those of linked workplaces. */
  lan(scope: 'w' | 'n'): LanPeer[]

  /** The rest only with an account. */
  team?: Member[]
  /** The person id of an account id. */
  pid?(account: string): string
  /** Where the member list is stored. */
  pkey?: string
  tillKey?: string
  tillCache?: TillCache
  /** Several tills run. */
  multi?: boolean
  till?: string
  /** Loads the page again once nobody is in a dialog. */
  again?(): void
}

export interface LanPeer {
  device: string
  scope: 'w' | 'n'
}

const SKIPPED = ['branches', 'network', 'offers', 'delivery', 'stockctl', 'feat', 'bookhist', 'print'] as const
type SkippedScreen = (typeof SKIPPED)[number]

export function install() {
  if (globalThis.PHID) return
  const account = globalThis.TAVACCOUNT
  if (account) openAccount(account)
  else {
    globalThis.PHID = sampleIdentity()
    globalThis.PHNOW = createSampleClock()
  }
}

function sampleIdentity(): PharmacyIdentity {
  const { branch, short, org, address: addr } = pharmacyNames
  const place = { name: workplaces.pharmacy, branch, short, org, addr, city: 'بغداد', phone: '0770 555 0142' }
  return {
    on: false,
    id: 'fenra',
    me: people.fenra.n,
    sex: 'f',
    email: '',
    phone: '',
    place,
    fix: (value) => value,
    head: (below) => html`<b>${half(place.name, chosenLanguage())}</b><br>${below}`,
    lan,
  }
}

function openAccount(account: PageAccount) {
  const { id, name, city, phone } = account.place
  const me = accountName(account)
  const workplace = workplaceName(name, chosenLanguage())
  const place = { name: workplace, short: bareName(workplace), city: cleaned(city), phone: cleaned(phone) }
  const pkey = `tavrel.ph.people.${id}`
  const tillKey = `tavrel.ph.tills.${id}`
  const { team, personId } = membersOf(account, me, stored(pkey))
  const tills = readTillCache(stored(tillKey))

  globalThis.PHID = {
    on: true,
    id: personId(account.uid),
    me: [me, me],
    sex: 'm',
    email: cleaned(account.email),
    phone: cleaned(account.phone),
    place: {
      name: [workplace, workplace],
      branch: [workplace, workplace],
      org: [workplace, workplace],
      short: [place.short, place.short],
      addr: [place.city, place.city],
      city: place.city,
      phone: place.phone,
    },
    fix: createNameMap(me, workplace),
    head: () =>
      html`<b>${workplace}</b>${place.city && html`<br>${place.city}`}${place.phone && html`<br>${ltr(place.phone)}`}`,
    lan,
    team,
    pid: personId,
    pkey,
    tillKey,
    tillCache: tills,
    multi: tills.on === 1,
    till: currentTill(tills),
    again,
  }
  globalThis.PHNOW = accountClock(account)
  keepLanguage(account.lang)
  nameWindow(workplace)
  globalThis.PHSKIP = Object.fromEntries(SKIPPED.map((screen) => [screen, 1])) as Record<SkippedScreen, 1>
  fillOrganisation(team, tills, place)
  followDay()
}

function nameWindow(workplace: string) {
  const title = document.querySelector('title')
  if (!title) return
  title.dataset.ar = `دورفاني صيدلية — ${workplace}`
  title.dataset.en = `Dorvani Pharmacy — ${workplace}`
  title.textContent = title.dataset[chosenLanguage()] ?? ''
}

/** A device without a choice of its own speaks the account's language from the next page on. */
function keepLanguage(language: string) {
  if (!language || stored('tavrel.lang')) return
  try {
    localStorage.setItem('tavrel.lang', language === 'en' ? 'en' : 'ar')
  } catch (reason) {
    console.warn('The language could not be kept', reason)
  }
}

function accountClock(account: PageAccount) {
  const isKnown = !account.offline || TAVTIME.skewed() !== null
  const isLocalCloud = /127\.0\.0\.1|localhost/.test(globalThis.TAVCFG?.url ?? '')
  const day = isLocalCloud ? new URLSearchParams(location.search).get('phday') : null
  return createAccountClock({
    pcTime: Date.now,
    ...(isKnown && { trustedTime: () => TAVTIME.now() }),
    day: toDate(day, new Date()),
  })
}

/** A page that can't show its organisation still sells. */
function fillOrganisation(
  team: Member[],
  tills: TillCache,
  place: { name: string; short: string; city: string; phone: string },
) {
  const organisation = globalThis.ORG
  if (!organisation) return
  try {
    const { id: me, email, phone } = PHID
    keepOnePharmacy(organisation, { ...place, team, tills, me, email, phone: phone || place.phone })
  } catch (reason) {
    console.error('The organisation could not be filled', reason)
  }
}

/** The cloud client may be absent, or fail while the network changes. */
function lan(scope: 'w' | 'n'): LanPeer[] {
  const cloud = (globalThis as { TAVCLOUD?: { lanPeers?(): LanPeer[] } }).TAVCLOUD
  try {
    const peers = (cloud?.lanPeers?.() ?? []).filter((peer) => peer.device && peer.scope === scope)
    return peers.filter(({ device }, i) => peers.findIndex((other) => other.device === device) === i)
  } catch {
    return []
  }
}

function stored(key: string) {
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}
