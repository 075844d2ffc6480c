// Which step the start page shows, and where "Back" leads.
import type { StartState, StepName, Visit } from './state.ts'

export type Patch = Partial<StartState>

/** `render` shows the state's step anew; `clear` removes the messages of a step before it shows. */
export function createMoves(state: StartState, render: () => void, clear: (step: StepName) => void) {
  /** Shows the step and leaves the way back as it is. */
  function set(step: StepName, patch: Patch = {}) {
    clear(step)
    Object.assign(state, { step }, patch)
    render()
  }

  return {
    set,
    /** Shows the step; "Back" returns to the present one. */
    go(step: StepName, patch?: Patch) {
      if (state.step !== 'load' && state.step !== 'open') state.hist.push(here(state))
      set(step, patch)
    },
    /** Shows the step without a way back. */
    show(step: StepName, patch?: Patch) {
      state.hist = []
      set(step, patch)
    },
    back() {
      const before = state.busy ? undefined : state.hist.pop()
      if (before) set(before.step, before)
    },
  }
}

export const via = (step: 'account' | 'who'): Visit[] => [{ step, role: '', mode: 'create' }]

const here = ({ step, role, mode }: Visit): Visit => ({ step, role, mode })
