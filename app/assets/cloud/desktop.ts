import type { Bridge } from '../../../desktop/bridge/contract.ts'

declare global {
  /** The shell's side of the application. Absent in an ordinary browser, and with it every feature that needs it. */
  var tavrelDesktop: Bridge | undefined
}
