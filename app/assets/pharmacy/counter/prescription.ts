import { openPrescription as findOpen } from './dispense.rules.ts'

/** The number of the customer's first prescription that is still to be filled. */
export const openPrescription = (pid: string) => findOpen(pid, { customers: PH, queue: PH })?.no
