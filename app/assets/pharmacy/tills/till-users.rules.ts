// Who is on which till of this branch.
import type { Pair } from '../../wording/pair.rules.ts'
import type { ShiftViews, TillView } from './shift-views.rules.ts'
import { shortTillName, type TillDevices } from './till-devices.rules.ts'
import { HERE } from './tills.rules.ts'

export interface TillUser {
  /** The till. */
  dev: string
  /** Without its place. */
  name: Pair
  /** The person on it. */
  who?: string
  state: TillView['state']
  /** Cash in the drawer; 0 with a closed shift. */
  expected: number
  /** Whose drawer the locked till holds. */
  heldBy?: string
  /** hh:mm, when the shift began; empty when it is closed. */
  since: string
  /** This PC's. */
  here: boolean
}

export function tillUsers(shifts: Pick<ShiftViews, 'viewsIn'>, devices: TillDevices): TillUser[] {
  const here = devices.here()
  const tills = [here, ...devices.tillsOf(HERE)]
  return shifts.viewsIn([HERE]).map(({ dev, who, open, state, expected, heldBy, since }) => {
    const till = tills.find(({ id }) => id === dev) ?? here
    return {
      ...{ dev, who, state, heldBy, name: shortTillName(till), here: dev === here.id },
      expected: open ? expected : 0,
      since: open ? since : '',
    }
  })
}
