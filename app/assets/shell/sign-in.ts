// Who may open the page. It asks while the page's module runs, so that nothing shows before the lock.
import type {} from '../cloud/release.ts'
import { safeStorage as storage } from '../cloud/safe-storage.ts'
import type { LockOptions } from '../lock/lock.ts'
import { say } from '../lock/person.ts'
import { offer } from './offer.ts'
import type { WorkplacePage } from './shell.ts'
import { signedIn } from './whose.ts'

declare module './ph.ts' {
  interface PageShell {
    /** Locks the page until the person's PIN is typed. */
    lockNow(person: string): void
    /** Remembers who has signed in in this window. */
    signIn(person: string): void
  }
}

export function install(page: WorkplacePage) {
  const key = page.lockKey
  const account = globalThis.TAVACCOUNT
  offer({ signIn, lockNow: account ? () => void (TAVPIN.has() && TAVLOCK.lock(accountLock())) : lockSample })
  document.addEventListener('click', ({ target }) => {
    if (target instanceof Element && target.closest('[data-lock-now]')) PH.lockNow(page.person())
  })
  if (account) {
    resumeAccount()
    // The lock is the device's: it covers the other windows, too.
    addEventListener('storage', (change) => {
      if (change.key === key && change.newValue === account.uid) resumeAccount()
    })
  } else askSample()

  function accountLock(): LockOptions {
    return {
      key,
      id: account?.uid,
      who: { n: account?.n ?? '', av: account?.initial },
      check: TAVPIN.later.check,
      switchHref: 'start.html?switch=1',
      onUnlock: () => PH.signIn(account?.demoId ?? ''),
    }
  }

  /** Without a PIN, or for somebody else, nobody could open the lock that was left. */
  function resumeAccount() {
    if (storage.read(key) === account?.uid && TAVPIN.has()) TAVLOCK.resume(accountLock())
    else storage.put(key, null)
  }

  function lockSample(id: string) {
    const person = personOf(id)
    if (!person) return
    const { n, pin } = person
    // Whoever was locked out here may not be whom the address names.
    const onUnlock = () => {
      PH.signIn(id)
      askSample()
    }
    TAVLOCK.lock({ key, id, who: { n }, check: (typed) => typed === pin, onUnlock })
  }

  function askSample() {
    const locked = storage.read(key)
    if (personOf(locked)) return PH.lockNow(locked ?? '')
    const id = personToAsk(page)
    const person = personOf(id)
    if (!id || !person) return
    TAVLOCK.lock({
      who: { n: person.n },
      sub: say('أدخل الرمز للدخول', 'Enter the PIN to sign in'),
      check: (typed) => typed === person.pin,
      onUnlock: () => PH.signIn(id),
    })
  }
}

/** Nobody, when the right person has signed in in this window. */
function personToAsk({ person, asksUnnamed }: WorkplacePage) {
  const query = new URLSearchParams(location.search)
  const named = query.get('user')?.toLowerCase()
  if (personOf(named)) return named === signedIn() ? undefined : named
  const isTrial = ['dev', 'as', 'spec'].some((option) => query.has(option))
  if (asksUnnamed && !isTrial && !signedIn()) return person()
}

const personOf = (id: string | null | undefined) => (id && Object.hasOwn(PH.PEOPLE, id) ? PH.PEOPLE[id] : undefined)

function signIn(person: string) {
  try {
    sessionStorage.setItem('tavrel.signed', person)
  } catch {} // the next page asks again
}
