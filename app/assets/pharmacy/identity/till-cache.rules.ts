// The tills of this pharmacy as this PC last saw them: the page reads them before its records have arrived.

export interface TillCache {
  /** 1 when PCs have drawers of their own. */
  on: 0 | 1
  /** Names by till id. */
  l: Record<string, string>
  /** This PC's till. */
  mine: string
}

/** The first till, which all PCs share. */
export const SHARED = 'D1'

/** A PC's own drawer. */
export const isOwnTill = (id: string) => /^D[a-z0-9]{5}$/.test(id)

export function readTillCache(stored: string | null): TillCache {
  const empty: TillCache = { on: 0, l: {}, mine: SHARED }
  try {
    const { on, l, mine } = JSON.parse(stored ?? '{}')
    if (typeof l !== 'object' || !l || Array.isArray(l)) return empty
    return { on: on ? 1 : 0, l, mine: typeof mine === 'string' && mine ? mine : SHARED }
  } catch {
    return empty
  }
}

export const currentTill = ({ on, l, mine }: TillCache) => (on && Object.hasOwn(l, mine) ? mine : SHARED)
