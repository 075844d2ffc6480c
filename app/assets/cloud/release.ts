// What a page knows before it opens a workplace: the release it belongs to, the right time, people's PINs.
import { bytesToHex } from '@noble/hashes/utils.js'
import type {} from './boot.ts'
import type {} from './desktop.ts'
import { createPins, type Pins } from './pin.rules.ts'
import { type Consent, createConsent, createRelease, type Release } from './release.rules.ts'
import { safeStorage as storage } from './safe-storage.ts'
import { createTrustedClock, type TrustedClock } from './time.rules.ts'

declare global {
  var TAVRELEASE: Release
  var TAVCONSENT: Consent
  var TAVTIME: TrustedClock
  var TAVPIN: Pins
}

export function install() {
  // The first call wins. A second one would put new objects in place of those that the page may
  // already hold.
  if (globalThis.TAVRELEASE) return
  const shell = globalThis.tavrelDesktop
  // Undefined in a plain browser, where the optional reads below then give a web build without the
  // shell's PIN call.
  globalThis.TAVRELEASE = createRelease({
    storage,
    build: shell || location.protocol === 'tavrel:' ? 'desktop' : 'web',
    dev: shell?.dev === true,
    apps: new URLSearchParams(location.search).get('apps'),
  })
  globalThis.TAVTIME = createTrustedClock({ now: Date.now, read: storage.read })
  globalThis.TAVCONSENT = createConsent({
    storage,
    release: TAVRELEASE,
    // Looked up at each call, unlike the release above, which is read at once and so has to exist
    // by now.
    now: () => TAVTIME.now(),
    language: () => document.documentElement.lang,
  })
  globalThis.TAVPIN = createPins({
    storage,
    now: Date.now,
    random: (count) => crypto.getRandomValues(new Uint8Array(count)),
    account: () => globalThis.TAVACCOUNT,
    deriveNow: shell?.derivePin,
    deriveLater,
  })
  // A browser sends this event only to the other windows of an origin, so a change of account made
  // by this page doesn't come through here.
  addEventListener('storage', ({ key }) => {
    if (key === 'tavrel.account') TAVPIN.refresh()
  })
}

/** Only a page with a safe origin has the browser's cryptography; the others derive by themselves. */
async function deriveLater(pin: string, salt: string, rounds: number) {
  // Answers an empty text instead of throwing, so the caller has to tell that from a result.
  if (!globalThis.crypto?.subtle) return ''
  const bytes = new TextEncoder()
  const key = await crypto.subtle.importKey('raw', bytes.encode(pin), 'PBKDF2', false, ['deriveBits'])
  // The salt counts as the UTF-8 bytes of its text, whatever it looks like. Decoding it first
  // would change every result.
  const settings = { name: 'PBKDF2', hash: 'SHA-256', salt: bytes.encode(salt), iterations: rounds }
  // 256 bits are 32 bytes, so the answer has 64 hex characters.
  return bytesToHex(new Uint8Array(await crypto.subtle.deriveBits(settings, key, 256)))
}
