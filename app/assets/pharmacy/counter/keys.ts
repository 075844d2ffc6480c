// The keys of the counter, while it is the shown view and nothing lies above it.
import type {} from '../../settings/settings.ts'
import { fill, offer } from '../../shell/offer.ts'
import type {} from '../core/ph.ts'
import { currentKeys, type KeyAction, keyActions, nameOfPress, refusalOf, storedWith } from './keys.rules.ts'

declare module '../../shell/ph.ts' {
  interface PageShell extends KeyMembers {}
}

type KeyMembers = typeof keyMembers

/** Where the changed keys of a role's counter are set. */
const SETTING = 'pos.keys'

const keyMembers = {
  /** The key of every action. */
  posKeys: () => currentKeys(PH.ui?.get(SETTING)),
  keyName: nameOfPress,
  /** The action that the pressed key stands for. */
  keyAct(event: KeyboardEvent) {
    const name = PH.keyName(event)
    const keys = PH.posKeys()
    return name ? keyActions.find((action) => keys[action] === name) : undefined
  },
  /** Answers why not, or an empty text. */
  setPosKey(action: KeyAction, key: string) {
    const refusal = refusalOf(action, key, PH.posKeys())
    if (refusal) return PH.T(refusal)
    if (PH.ui.set(SETTING, storedWith(PH.ui.get(SETTING), action, key))) return ''
    return TAV.t('قفله المدير لهذا الدور', 'Locked by the manager for this role')
  },
}

type Act = (event: KeyboardEvent) => void

/** The list of the keys and the safety check are found under these, whatever the others are. */
const FIXED = { F1: 'keys', F10: 'safety' } as const

const actions: Partial<Record<KeyAction | 'keys' | 'safety', Act>> = {}

/** The counter says here what its actions do. */
export function onKey(some: typeof actions) {
  fill(actions, some, 'The key of ')
}

/** Nothing typed below a dialog or the lock may reach the sale. */
export const counterListens = () =>
  PH.shown('pos') && !PH.$('dialog[open]') && !document.documentElement.matches('.mlocked')

export function readKeys() {
  offer(keyMembers)
  document.addEventListener('keydown', (event) => {
    // A key that has just closed a dialog was the dialog's.
    if (!counterListens() || (event.target as Element).closest('dialog')) return
    const action = FIXED[PH.keyName(event) as keyof typeof FIXED] ?? PH.keyAct(event)
    const act = action && actions[action]
    if (!act) return
    event.preventDefault()
    act(event)
  })
}
