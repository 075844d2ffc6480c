// Someone other than the account holder at an account's PC: an operator, who sees less of the page.
import type { SafeStorage } from '../../cloud/safe-storage.rules.ts'
import type { SessionModel } from '../tills/session.rules.ts'
import type { Who } from './who.rules.ts'

export interface OperatorOptions {
  /** With an account. */
  real: boolean
  holder: string
  session: Pick<SessionModel, 'SES' | 'lock'>
  who: Pick<Who, 'opNow' | 'roleHere'>
  storage: SafeStorage
  holderHasPin: () => boolean
  page: OperatorPage
}

export interface OperatorPage {
  /** Whether there is something to mark yet. */
  isReady(): boolean
  /** Hides what the role may not use; nothing shows all of it again. */
  showOperator(role: string | undefined): void
  /** The boot gate lets nobody else's page open past the lock. */
  lockMark(): void
  later(run: () => void, milliseconds: number): void
  screen(): string
  openCounter(): void
}

const KEY = 'tavrel.ph.op'
const HIDDEN_SCREENS = ['settings', 'account', 'doctors', 'messages', 'wabulk', 'staff', 'team', 'brsettings']

export function createOperator({ real, holder, session, who, storage, holderHasPin, page }: OperatorOptions) {
  const { SES } = session

  /** Brings the page and its storage in line with who is on the PC. */
  function markOperator() {
    if (!real || !page.isReady()) return
    const operator = who.opNow()
    const lockedBy = !SES.who && SES.lockBy !== holder ? SES.lockBy : undefined
    storage.put(KEY, operator ?? lockedBy ?? null)
    page.showOperator(operator && (who.roleHere(operator) ?? 'op'))
    if (!operator) return
    page.later(() => who.opNow() && page.lockMark(), 400)
    if (HIDDEN_SCREENS.includes(page.screen())) page.openCounter()
  }

  return {
    markOperator,

    /** A page opened after an operator must not come up as the account holder's. */
    checkStart() {
      if (storage.read(KEY) && !who.opNow() && SES.who === holder && holderHasPin()) session.lock(holder)
      markOperator()
    },
  }
}
