// How modules grow `PH` and the page's open tables. A taken name is refused: the second module would silently break the
// first.
import type { PageShell } from './ph.ts'

/** Adds members to `PH`, getters as getters. The first call makes the object. */
export function offer<M extends Partial<PageShell>>(members: M & Record<Exclude<keyof M, keyof PageShell>, never>) {
  globalThis.PH ??= {} as PageShell
  fill(PH, members, 'PH.')
}

/** Lays a member over the one that `PH` has, which `make` is given. */
export function replace<Name extends keyof PageShell>(name: Name, make: (below: PageShell[Name]) => PageShell[Name]) {
  if (!Object.hasOwn(PH, name)) throw new Error(`PH.${name} is replaced before it is offered`)
  Object.defineProperty(PH, name, { value: make(PH[name]), writable: true, enumerable: true, configurable: true })
}

/** `kind`: what the entries are, for the refusal. */
export function fill<T extends object>(table: T, entries: Partial<T>, kind: string) {
  const added = Object.getOwnPropertyDescriptors(entries)
  for (const name in added) if (Object.hasOwn(table, name)) throw new Error(`${kind}${name} is there already`)
  Object.defineProperties(table, added)
}
