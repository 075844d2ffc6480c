// What an account's page took from its day and its account stays as it was at the load, so that a change loads it anew.
import type {} from './identity.ts'

const LOOK_EVERY = 30_000
const TRY_AGAIN = 4_000

/** Loads the page again as soon as no dialog is open. What is in the baskets comes back. */
export function again() {
  if (document.querySelector('dialog[open]')) setTimeout(again, TRY_AGAIN)
  else location.reload()
}

/** A page left open over midnight goes on with the new day. */
export function followDay() {
  if (!PHNOW.real || new URLSearchParams(location.search).has('phday')) return
  const timer = setInterval(() => {
    if (PHNOW.isoOf(PHNOW.now()) === PHNOW.iso) return
    clearInterval(timer)
    PHID.again?.()
  }, LOOK_EVERY)
}
