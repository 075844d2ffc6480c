// Everything of the pharmacy that its PCs share, joined from its subjects, and the queue in which units wait for the live
// layer.
import { liveKey } from '../../cloud/live/live-key.rules.ts'
import type { LiveUnit } from '../../cloud/live/unit.rules.ts'
import type { Contributions } from '../book/contributions.rules.ts'
import { type BookUnitOptions, bookUnits } from '../book/units.rules.ts'
import { type BranchUnitOptions, branchUnits } from '../branches/units.rules.ts'
import { type CounterUnitOptions, counterUnits } from '../counter/units.rules.ts'
import { type CustomerUnitOptions, customerUnits } from '../customers/units.rules.ts'
import { type TeamRow, teamUnits } from '../signin/account-team.rules.ts'
import { type CatalogueUnitOptions, catalogueUnits } from '../stock/catalogue-units.rules.ts'
import type { Disposals } from '../stock/disposals.rules.ts'
import { type StockUnitOptions, stockUnits } from '../stock/units.rules.ts'
import type { Closes } from '../tills/closes.rules.ts'
import type { createDrawerSetting } from '../tills/drawer-setting.rules.ts'
import { type SessionUnitOptions, sessionUnits } from '../tills/session-units.rules.ts'
import { type TillUnitOptions, tillUnits } from '../tills/units.rules.ts'

interface UnitOptions
  extends BookUnitOptions,
    BranchUnitOptions,
    CatalogueUnitOptions,
    CounterUnitOptions,
    CustomerUnitOptions,
    SessionUnitOptions,
    StockUnitOptions,
    TillUnitOptions {
  /**
   * Two of the extended interfaces type this field differently. The interface has to declare it
   * again with a type that satisfies both, or it would not compile.
   */
  items: CatalogueUnitOptions['items'] & StockUnitOptions['items']
  writers: CounterUnitOptions['writers']
  closes: Closes
  disposals: Disposals
  drawers: ReturnType<typeof createDrawerSetting>
  contributions: Contributions
  team: TeamRow[]
}

/** In the order in which they are published: what others refer to comes first. */
export function pharmacyUnits(options: UnitOptions) {
  // Taken out of the rest because it is published much later, after the sessions, while the other
  // till units open the list.
  const { tills, ...ofTills } = tillUnits(options)
  // Pulled apart by name, since these units are spread over several places of the order below. A
  // unit added to the counter, the branches or the sessions is not published until it is named
  // here and there.
  const { inv, seq, ev, loy, cart } = counterUnits(options)
  const { ret, rx, rxi, brd } = branchUnits(options)
  const { ses, log } = sessionUnits(options)
  return {
    ...ofTills,
    ...catalogueUnits(options),
    ...stockUnits(options),
    ...customerUnits(options),
    ...{ inv, seq, ret },
    ...options.drawers.units,
    ...options.closes.units,
    ...{ rx, rxi, ev, loy, ...options.disposals.units, log, brd, cart, ses, tills },
    ...bookUnits(options),
    ...options.contributions.units,
    ...teamUnits(options.team, options.real),
  }
}

/** Units registered once the live layer has started don't travel. */
export function createUnitQueue(units: Record<string, LiveUnit>) {
  // Entries keep the order in which the object was filled, which carries the publishing order over
  // into the queue. The array is a copy: what is registered later never appears in the units
  // passed in.
  const liveDefs = Object.entries(units)
  return {
    liveDefs,
    liveReg<R>(name: string, unit: LiveUnit<R>) {
      // Goes to the end, after all the shared units. Names are not compared, so registering one
      // twice leaves two entries.
      liveDefs.push([name, unit as LiveUnit])
    },
    liveKey,
  }
}
