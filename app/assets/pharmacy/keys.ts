// The keys of the counter, while it is the shown view and no dialog is open.
import type {} from './ph.ts'

declare module '../shell/ph.ts' {
  interface PageShell {
    /** The action that the user's own choice of keys gives the pressed key; absent without such a choice. */
    keyAct?(event: KeyboardEvent): string | null
  }
}

const KEYS = {
  F1: 'keys',
  F2: 'search',
  F3: 'discount',
  F4: 'cust',
  F6: 'hold',
  F7: 'pay',
  F8: 'ret',
  F9: 'done',
} as const

type CounterAction = (typeof KEYS)[keyof typeof KEYS]

const actions: Partial<Record<string, (event: KeyboardEvent) => void>> = {}

/** The counter says here what its actions do. */
export function onKey(some: Partial<Record<CounterAction, (event: KeyboardEvent) => void>>) {
  Object.assign(actions, some)
}

export function readKeys() {
  document.addEventListener('keydown', (event) => {
    if (!PH.shown('pos') || PH.$('dialog[open]')) return
    const own = event.key !== 'F1' && PH.keyAct
    const action = own ? own(event) : (KEYS as Partial<Record<string, CounterAction>>)[event.key]
    const act = actions[action ?? '']
    if (!act) return
    event.preventDefault()
    act(event)
  })
}
