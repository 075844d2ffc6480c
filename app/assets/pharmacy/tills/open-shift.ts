// Opening a shift: the drawer is counted first.
import { elements } from '../../draw.ts'
import type { Answer } from '../../forms/answer.rules.ts'
import { addForm } from '../../forms/form.ts'
import { html } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import { worded } from '../../shell/screens.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import { dialogsByAddress } from '../core/start.ts'
import { openCount } from './count-form.ts'
import { heardOthers } from './heard-others.ts'
import { openWith, surplusOf } from './open-shift.rules.ts'
import { shortTillName } from './till-devices.rules.ts'

/**
 * Registers the form that asks for the counted float and carries its answer into the till, the
 * cash book and the session log. addOpenShift has to run before openShift, because it fills the
 * `ask` that openShift calls. A submitted float goes through openOn to openWith, and the session
 * log starts once that has succeeded. The line under the form and the booking both take their
 * difference from surplusOf, fed by placeOf, so they follow one rule.
 */
const SAMPLE_FLOAT = 150_000
const SHIFTS: Pair = ['الورديات', 'Shifts']

let ask: () => void

export function addOpenShift(model: Model) {
  ask = addForm('open', () => {
    const [ar, en] = shortTillName(model.devices.here())
    return {
      title: [`فتح وردية — ${ar}`, `Open a shift — ${en}`],
      fields: {
        float: {
          kind: 'money',
          id: 'openFloat',
          label: [`رصيد افتتاح درج ${ar} (د.ع)`, `Opening float in the drawer of ${en} (IQD)`],
          unit: false,
          value: PH.DEMO ? SAMPLE_FLOAT : '',
          required: ['اكتب المبلغ الذي عددته في الدرج', 'Enter the amount that you counted in the drawer'],
          min: 0,
          hint: [
            'عُدّ الدرج قبل الفتح — لا يبدأ البيع دون وردية.',
            'Count the drawer before opening — sales cannot start without a shift.',
          ],
        },
      },
      sum: ({ float }) => html`${float > 0 && settledWith(float, model)}`,
      submit: ['فتح الوردية', 'Open shift'],
      cap: 'sales',
      // The float is settled again here from fresh figures; nothing worked out for the sum line is
      // passed on.
      act: ({ float }) => openOn(float, model),
      redraw: () => PH.renderAll(true),
    }
  })
  PH.$('#shiftChip')?.after(
    elements(
      html`<button class="btn s" type="button" data-open-shift data-cap="sales" hidden>${worded(['فتح وردية', 'Open shift'])}</button>`,
    ),
  )
  on({ actions: [['[data-open-shift]', openShift]] })
  // The markup starts hidden, and this callback shows the button while the shift is closed and the
  // page's scope is this PC's own branch.
  PH.extra.push(() => {
    const button = PH.$('.top [data-open-shift]')
    if (button) button.hidden = PH.shift.open || PH.scope !== PH.HERE
  })
  // The sample day starts with an open shift, for which openShift would bring up the closing
  // count; marking it closed first leads to the opening form.
  dialogsByAddress.shiftOpen = () => {
    if (PH.DEMO) PH.shift.open = false
    openShift()
  }
}

/** A slip of the hand would be booked, and be missing at the close: says what the drawer had, and who settles the rest. */
function settledWith(float: number, model: Model) {
  const { surplus, isOwners } = surplusOf(float, placeOf(model))
  // Adding the surplus back gives the book's balance: with 180,000 in the book and 150,000
  // counted, surplus is 30,000 and left 180,000. Without a book the surplus is 0 and nothing is
  // said.
  const left = float + surplus
  if (!left || !surplus) return
  const [had, rest] = [PH.num(left), PH.num(Math.abs(surplus))]
  if (surplus > 0) {
    return TAV.t(
      `كان في الدرج ${had} — يُسجَّل ${rest} إلى الخزنة`,
      `The drawer had ${had} — ${rest} is booked to the safe`,
    )
  }
  return isOwners
    ? TAV.t(`كان في الدرج ${had} — يُسجَّل ${rest} من المالك`, `The drawer had ${had} — ${rest} is booked from the owner`)
    : TAV.t(`كان في الدرج ${had} — يُسجَّل ${rest} من الخزنة`, `The drawer had ${had} — ${rest} is booked from the safe`)
}

/**
 * Built anew at each call, so that the till and branch are the current ones. `shift` is PH.shift
 * itself and not a copy: openWith writes the opening into it.
 */
const placeOf = ({ devices }: Model) => ({
  clock: PH.CLK,
  till: { id: PH.MYTILL, name: shortTillName(devices.here()), shift: PH.shift },
  branch: PH.HERE,
  balance: (account: string) => PH.book?.bal(account),
})

export function openShift() {
  if (PH.session().who) return PH.shift.open ? openCount('close') : ask()
  const toSignIn = 'لا مستخدم على هذا الجهاز — سجّل الدخول برمزك أولاً'
  TAV.toast(TAV.t(toSignIn, 'Nobody is signed in on this device — sign in with your PIN first'), 'info')
  PH.changeUser()
}

async function openOn(float: number, model: Model): Promise<Answer> {
  await heardOthers()
  // Other code can run during the wait above, so the shift may be open by now. Going on would
  // rebase its figures and settle the float a second time.
  if (PH.shift.open) return
  const { moves, session, shifts, contributions } = model
  const place = placeOf(model)
  const isOpen = openWith(float, {
    ...place,
    money: PH,
    elsewhere: shifts.expectedElsewhere(),
    moves,
    contributed: (entry) => contributions.contributed(entry, 'drawer'),
  })
  // On a refusal openWith has left the shift closed, so this must return before startLog, which
  // would end the current entry and add an opening one.
  if (!isOpen) return { refusal: 'told' }
  session.startLog(float)
  // All of it at once: after a power cut the shift is either closed or open.
  PH.live.fast?.()
  const [ar, en] = place.till.name
  const amount = PH.num(float)
  return {
    log: [
      [`فتح وردية على ${ar}`, `Opened a shift on ${en}`],
      [`رصيد الافتتاح ${amount}`, `opening balance ${amount}`],
      SHIFTS,
    ],
  }
}
