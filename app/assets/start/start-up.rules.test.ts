/*
 * Runs the start page's decision through a table of situations, without a browser. Each case names
 * only what differs from a default PC; the loop at the end fills in the rest, calls decide, turns
 * the result into a few words and compares them with the case's own. A new rule is therefore
 * covered by adding a row, and a new kind of result needs its words in wordsFor.
 */
import assert from 'node:assert/strict'
import { test } from 'node:test'
import { createAccount } from '../../../journeys/account.ts'
import { decide, type First, type Situation } from './start-up.rules.ts'

const { account: pharmacist, place } = createAccount({ kind: 'pharmacy' })
const second = createAccount({ kind: 'lab' }).place
/**
 * Same person, other workplaces: the uid stays, so decide still matches the cached account to the
 * user.
 */
const withPlaces = (...places: (typeof place)[]) => ({ ...pharmacist, places })
const profile = { locked: false, credential: 'pin' as const, account: pharmacist }

/**
 * The query is left out because a case writes it as text, which the loop parses.
 */
type Given = Partial<Omit<Situation, 'query'>>

/** A server, and the account of somebody signed in. */
const signedIn = (account = pharmacist, cached: typeof account | null = account): Given => ({
  offline: null,
  client: { configured: true, cached },
  user: account.uid,
})
/**
 * The cached account can outlive the session: user is null, which means asked and nobody there,
 * while undefined means not asked yet.
 */
const guest = (cached: typeof pharmacist | null = null): Given => ({
  ...signedIn(pharmacist, cached),
  user: null,
})

interface Case extends Given {
  query?: string
  /** The step, or what else happens; after a bar, the steps that "Back" leads to. */
  shows: string
}

/**
 * The order of checks in decide shows in these rows. Damaged stores come before everything, then a
 * missing client, then an offline account, then the server's user and account. In the last group
 * the cache is null, so the account field decides: absent gives 'ask account', a record opens its
 * one workplace, and null gives 'signin, failed'. For a workplace asked by address, the query and
 * picked must agree: with the id in the query alone, the list is shown.
 */
const cases: Record<string, Case> = {
  'a new PC': { shows: 'welcome' },
  'a browser without the shell': { offline: undefined, shows: 'noserver' },
  'a browser that keeps nothing': { client: undefined, shows: 'noserver' },
  'damaged data': { stores: { bad: true, keys: [], sound: () => true }, shows: 'dbbad' },
  'a store that somebody could not read': {
    query: 'db=1',
    stores: { bad: false, keys: ['one', 'two'], sound: (key) => key === 'one' },
    shows: 'dbbad',
  },
  'a store that can be read again': { query: 'db=1', shows: 'welcome' },

  'an offline account': { offline: profile, shows: 'offline' },
  'a locked one': { offline: { ...profile, locked: true, account: null }, query: 'local=1', shows: 'offline' },
  'an offline account that wants its list': { offline: profile, query: 'switch=1', shows: 'offline, its account' },
  'an offline account that the shell cannot read': { offline: { ok: false, error: 'shell' }, shows: 'dbbad' },

  'a guest': { ...guest(), shows: 'welcome' },
  'a guest who knows the program': { ...guest(), isUsed: true, shows: 'signin' },
  'a guest who changes the workplace': { ...guest(), query: 'switch=1', shows: 'signin' },
  'a guest without internet whose account is known': {
    ...guest(pharmacist),
    query: 'switch=1',
    isOnline: false,
    shows: 'account',
  },
  'a sign-out that was cut off': { ...guest(pharmacist), query: 'signout', shows: 'signout | account' },
  'before the client was asked who is signed in': { ...guest(), user: undefined, shows: 'ask user' },

  'one workplace': { ...signedIn(), shows: `open ${place.id}` },
  'one workplace, after "change"': { ...signedIn(), query: 'switch=1', shows: 'account' },
  'several workplaces': { ...signedIn(withPlaces(place, second)), shows: 'account' },
  'no workplace yet': { ...signedIn(withPlaces()), shows: 'who' },
  'a new workplace beside another': { ...signedIn(), query: 'new', shows: 'who | account' },
  'the workplace that another page asked for': {
    ...signedIn(withPlaces(place, second)),
    query: `pick=${second.id}`,
    picked: second.id,
    shows: `open ${second.id} | account`,
  },
  'an address that was copied': { ...signedIn(), query: `pick=${place.id}`, shows: 'account' },
  'a workplace of somebody else': { ...signedIn(), query: 'pick=other', picked: 'other', shows: 'account' },
  'a kind that does not open yet': { ...signedIn(), query: 'soon=1', opens: () => false, shows: `soon ${place.id}` },
  'a kind that opens by now': { ...signedIn(), query: 'soon=1', shows: 'account' },

  'another account than the one known here': { ...signedIn(pharmacist, null), shows: 'ask account' },
  'its account from the server': { ...signedIn(pharmacist, null), account: pharmacist, shows: `open ${place.id}` },
  'no answer from the server': { ...signedIn(pharmacist, null), account: null, shows: 'signin, failed' },
}

// The expected words are part of the test's name, so a failing row can be told from the report.
for (const [name, { query = '', shows, ...given }] of Object.entries(cases)) {
  test(`${name}: ${shows}`, () => {
    // The defaults describe a new PC in the shell: one sound store, no offline account, a client
    // without a server. The case is spread last and wins even with undefined, which is how
    // "without the shell" takes away the null of offline.
    const first = decide({
      query: new URLSearchParams(query),
      picked: null,
      stores: { bad: false, keys: ['one'], sound: () => true },
      client: { configured: false, cached: null },
      offline: null,
      isUsed: false,
      isOnline: true,
      opens: () => true,
      ...given,
    })
    // Some results have no history, and an empty one adds no bar. A 'who' step with one visit
    // behind it reads "who | account".
    const back = 'hist' in first && first.hist?.length ? ` | ${first.hist.map(({ step }) => step)}` : ''
    assert.equal(wordsFor(first) + back, shows)
  })
}

/**
 * After the three returns only 'soon' and 'place' remain, and 'place' is told as "open" with the
 * id.
 */
function wordsFor(first: First) {
  if (first.to === 'step') return first.step + (first.failed ? ', failed' : '')
  if (first.to === 'offline') return first.showAccount ? 'offline, its account' : 'offline'
  if (first.to === 'ask') return `ask ${first.what}`
  return first.to === 'soon' ? `soon ${first.place.id}` : `open ${first.id}`
}
