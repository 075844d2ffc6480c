// The copies that a PC without an account offers, in the shell's question and on the start page.
const MOST = 5

/**
 * Of copies that come newest first, the newest offline ones. Each workplace's last one goes before further ones of
 * another, which this PC may have been in for long since.
 */
export function offered<T extends { mode: string }>(copies: readonly T[], placeOf: (copy: T) => string | undefined) {
  const offline = copies.filter(({ mode }) => mode === 'offline')
  const firsts = Map.groupBy(offline, placeOf)
    .values()
    .map(([first]) => first)
  const chosen = [...new Set([...firsts, ...offline])].slice(0, MOST)
  return offline.filter((copy) => chosen.includes(copy))
}
