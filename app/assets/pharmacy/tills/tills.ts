// The tills of the pharmacy, who works on them, and their shifts.
import { offer } from '../../shell/offer.ts'
import { addFigures } from '../core/figures.ts'
import type { Model } from '../core/model.ts'
import { addCash } from './cash.ts'
import { addCashSettings } from './cash-settings.ts'
import { checkCloses } from './close-check.rules.ts'
import { addCountForm, untoldWhileCounting } from './count-form.ts'
import { dayFigures } from './day-figures.ts'
import { drawerFigures } from './drawer-figures.ts'
import { addOpenShift } from './open-shift.ts'
import { bookForCheck, checkShifts } from './shift-check.rules.ts'
import { addShiftMenu } from './shift-menu.ts'
import { shortTillName } from './till-devices.rules.ts'
import { tillUsers } from './till-users.rules.ts'

type Members = ReturnType<typeof members>

/**
 * Merges the names that members() returns into the page shell's type. A name added there is typed
 * without a second list, and one removed there stops compiling wherever it is still used.
 */
declare module '../../shell/ph.ts' {
  interface PageShell extends Members {}
}

export function install(model: Model) {
  offer(members(model))
  // PH.devCheck is read here, not when the checks run, so the members must be offered first. The
  // default PH.scIds() waits until the second check is called without ids.
  PH.checks.push(PH.devCheck, (ids = PH.scIds()) =>
    checkCloses({ clock: model.clock, branches: model.branches, book: model.money.book }, ids),
  )
  // A key found in both sets takes the drawer's figure, because that set is spread last.
  addFigures(untoldWhileCounting({ ...dayFigures, ...drawerFigures }))
  addCash(model)
  addCountForm(model)
  addOpenShift(model)
  addCashSettings(model)
  offer({ shMenu: addShiftMenu() })
}

/**
 * Values are copied once, at install. day and shift stay current because they are objects changed
 * in place; a number that gets reassigned, such as tills.profit, would freeze if it were copied
 * here.
 */
function members(model: Model) {
  const { clock, tills, session, shifts, dayParts, devices, branches, drawers, closes, journal, money } = model
  const { HERE, MULTI, MYTILL, day, shift, INVOICES, objOf, tillIds, drw, drawer, shvOf } = tills
  const { actLog, meName, sesLog, session: sessionOfToday, shSegs, lockHolder, usersHere } = session
  const { shv, devShift, devRows, zRows, zDevLines, devOfName } = shifts
  const { zKey, zOk, zNeeds, zPending, zApprove } = closes
  const { TCFG, TLIST } = drawers
  return {
    ...{ HERE, MULTI, MYTILL, day, shift, INVOICES, objOf, tillIds, drw, drawer, shvOf },
    ...{ actLog, meName, sesLog, session: sessionOfToday, shSegs, lockHolder, usersHere },
    ...{ shv, devShift, devRows, zRows, zDevLines, devOfName, amOf: dayParts.amOf },
    ...{ zKey, zOk, zNeeds, zPending, zApprove, TCFG, TLIST },
    /** Where a branch's shifts, its day and the cash book contradict one another. */
    devCheck: (branchIds?: string[]) =>
      checkShifts(
        {
          ...{ clock, branches, devices, views: shifts },
          sold: () => journal.SOLD,
          book: () => bookForCheck(money, clock.yiso),
        },
        branchIds,
      ),
    devWho: () => tillUsers(shifts, devices),
    /** A till's name without its place. */
    devName(id: string) {
      // The first till with this id in an open branch wins, and "Till 1 — entrance" comes out as
      // "Till 1". An id found in none gives a dash. tillsOf is passed unbound, so it must not rely
      // on `this`.
      const till = branches
        .openBranches()
        .flatMap(devices.tillsOf)
        .find((each) => each.id === id)
      return till ? PH.T(shortTillName(till)) : '—'
    },
  }
}
