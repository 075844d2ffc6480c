// What usually stays in a drawer at a close, and from which amount a payment to a supplier needs a manager's PIN.

export interface FloatOptions {
  /** Reads a setting of this PC. */
  setting: (path: string) => unknown
  /** The tills of the branch that has the till, else of this one. */
  neighbours: (till: string) => readonly { id: string }[]
}

const FIRST_TILL = 150_000
const OTHER_TILL = 100_000
const SUPPLIER_PAYMENT = 10_000_000

export const createFloats = ({ setting, neighbours }: FloatOptions) => ({
  floatKeep(till: string) {
    const kept = floatsIn(setting('g.floatKeep'))[till]
    return isAmount(kept) ? kept : neighbours(till)[0]?.id === till ? FIRST_TILL : OTHER_TILL
  },
  supPinMin() {
    const least = setting('g.supPinMin')
    return isAmount(least) ? least : SUPPLIER_PAYMENT
  },
})

/** By till id. */
export const floatsIn = (stored: unknown): Record<string, unknown> => ({ ...(stored as object | undefined) })

const isAmount = (value: unknown): value is number => Number.isFinite(value) && (value as number) >= 0
