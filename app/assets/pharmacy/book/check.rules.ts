// Whether the cash book is sound.
import { isDrawer, isOwn } from './accounts.rules.ts'
import { signed } from './balances.rules.ts'
import { type BookEntry, isAmount, isKind } from './entry.rules.ts'

/**
 * An empty list means that nothing was found.
 */
export const checkBook = (entries: readonly BookEntry[]) => [...entries.flatMap(checkEntry), ...checkBalances(entries)]

/**
 * One entry can give several problems. A signature counts when the first half of the name is
 * there.
 */
function checkEntry({ id, amt, by, kind }: BookEntry) {
  return [
    ...(isAmount(amt) ? [] : [`book ${id} amount ${amt}`]),
    ...(by?.[0] ? [] : [`book ${id} unsigned`]),
    ...(isKind(kind) ? [] : [`book ${id} kind ${kind}`]),
  ]
}

/** No own account ends a day below zero. Drawers are compared with their shift figures instead. */
function checkBalances(entries: readonly BookEntry[]) {
  // Net change for each account and day. Times play no part: 500 out in the morning and 500 in at
  // noon make zero.
  const changes = new Map<string, Map<string, number>>()
  for (const entry of entries) {
    for (const account of [entry.from, entry.to]) {
      if (!isOwn(account) || isDrawer(account)) continue
      const days = changes.get(account) ?? new Map<string, number>()
      days.set(entry.d, (days.get(entry.d) ?? 0) + signed(entry, account))
      changes.set(account, days)
    }
  }
  return [...changes].flatMap(([account, days]) => {
    let balance = 0
    // Entries arrive in any order of days, so the days are sorted before the running sum;
    // otherwise a late arrival could show a false shortage.
    return [...days]
      .sort(([a], [b]) => (a < b ? -1 : 1))
      .flatMap(([day, change]) => {
        balance += change
        return balance < 0 ? [`book: ${account} below zero on ${day} (${balance})`] : []
      })
  })
}
