import type { Pair } from '../../wording/pair.rules.ts'

/** Tells the person what a rule of the counter did otherwise than asked. */
export function say(message: Pair | undefined) {
  if (message) TAV.toast(PH.T(message), 'info')
}
