// Which workplaces this build opens, and the terms that its people agree to.
import type { Kind, Place } from './account.rules.ts'
import { createKeptList } from './kept.rules.ts'
import type { SafeStorage } from './safe-storage.rules.ts'

/** Without an address they are named in plain text. */
const TERMS = {
  v: '2026-11-25',
  terms: '',
  privacy: '',
}

const KINDS: Record<'desktop' | 'web', readonly Kind[]> = {
  desktop: ['pharmacy'],
  web: ['pharmacy', 'clinic', 'lab'],
}

interface ReleaseOptions {
  storage: SafeStorage
  build: keyof typeof KINDS
  /** The application runs from its source. */
  dev: boolean
  /** In a development run, "all" opens every kind from now on and "release" ends that. */
  apps?: string | null
}

const APPS = 'dorvani.apps'

export type Release = ReturnType<typeof createRelease>

export function createRelease({ storage, build, dev, apps }: ReleaseOptions) {
  if (dev && apps === 'all') storage.write(APPS, 'all')
  if (dev && apps === 'release') storage.write(APPS, null)
  const kept = createKeptList(storage)

  const all = () => dev && storage.read(APPS) === 'all'
  const open = (kind: string) => all() || KINDS[build].some((opened) => opened === kind)

  return {
    kinds: KINDS,
    dev,
    /** Whether every kind opens, for development. */
    all,
    /** Whether this build opens a kind of workplace. */
    open,
    kept: kept.has,
    keep: kept.keep,
    opens: ({ id, kind }: Pick<Place, 'id' | 'kind'>) => open(kind) || kept.has(id),
    roleOpen: (role: string) => open(KIND_OF_ROLE[role] ?? role),
    terms: TERMS,
    /** The consent's name among the data of a sign-up. */
    consentField: 'terms',
  }
}

const KIND_OF_ROLE: Record<string, Kind> = { doctor: 'clinic', secretary: 'clinic', owner: 'pharmacy' }

interface ConsentRecord {
  /** Of the terms. */
  v: string
  at: string
  lang: string
}

interface ConsentOptions {
  storage: SafeStorage
  release: Pick<Release, 'terms' | 'consentField'>
  now: () => number
  language: () => string
}

export type Consent = ReturnType<typeof createConsent>

export function createConsent({ storage, release, now, language }: ConsentOptions) {
  const get = () => readConsent(storage.read(CONSENT))

  return {
    /** Answers whether the consent was stored. */
    accept() {
      const consent: ConsentRecord = {
        v: release.terms.v,
        at: new Date(now()).toISOString(),
        lang: language().slice(0, 2) || 'ar',
      }
      return storage.write(CONSENT, JSON.stringify(consent))
    },
    get,
    /** Whether the terms in force were accepted. */
    ok: () => get()?.v === release.terms.v,
    /** What a sign-up carries of it. */
    meta(): Record<string, ConsentRecord> {
      const consent = get()
      return consent ? { [release.consentField]: { v: consent.v, at: consent.at, lang: consent.lang } } : {}
    },
  }
}

const CONSENT = 'dorvani.consent'

function readConsent(text: string | null): ConsentRecord | null {
  try {
    const consent = JSON.parse(text ?? 'null')
    return consent && typeof consent === 'object' ? consent : null
  } catch {
    return null
  }
}
