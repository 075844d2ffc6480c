// Opening a shift: the drawer is counted first.
import { elements } from '../../draw.ts'
import { html } from '../../markup.ts'
import { dialogHead } from '../../shell/dialog-head.ts'
import { on } from '../../shell/dispatch.ts'
import { offer } from '../../shell/offer.ts'
import { worded } from '../../shell/screens.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type {} from '../core/ph.ts'
import { dialogsByAddress } from '../core/start.ts'
import { openWith } from './open-shift.rules.ts'

declare module '../../shell/ph.ts' {
  interface PageShell {
    openShift(): void
  }
}

const SAMPLE_FLOAT = 150_000
const SHIFTS: Pair = ['الورديات', 'Shifts']

const field = () => PH.$('#openFloat') as HTMLInputElement

export function install() {
  offer({ openShift })
  PH.addDialog(html`<dialog class="dlg" id="dlg-open" aria-labelledby="openTitle">
    ${dialogHead('openTitle')}
    <div class="dlg-b"><div class="field">
      <label for="openFloat" id="openLabel"></label>
      <input class="in" id="openFloat" data-money inputmode="numeric" autocomplete="off" aria-describedby="openHint">
      <small id="openHint">${worded(['عُدّ الدرج قبل الفتح — لا يبدأ البيع دون وردية.', 'Count the drawer before opening — sales cannot start without a shift.'])}</small>
    </div></div>
    <div class="dlg-f">
      <button class="btn" type="button" data-close>${worded(['إلغاء', 'Cancel'])}</button>
      <button class="btn p" type="button" data-act="shift-confirm">${worded(['فتح الوردية', 'Open shift'])}</button>
    </div>
  </dialog>`)
  PH.$('#shiftChip')?.after(
    elements(
      html`<button class="btn s" type="button" data-open-shift hidden>${worded(['فتح وردية', 'Open shift'])}</button>`,
    ),
  )
  on({
    actions: [
      ['[data-open-shift]', () => PH.openShift()],
      ['[data-act="shift-confirm"]', confirm],
    ],
  })
  field().addEventListener('keydown', (event) => {
    if (event.key === 'Enter' && !event.isComposing) confirm()
  })
  PH.extra.push(() => {
    const button = PH.$('.top [data-open-shift]')
    if (button) button.hidden = PH.shift.open || PH.scope !== PH.HERE
  })
  dialogsByAddress.shiftOpen = () => {
    if (PH.DEMO) PH.shift.open = false
    PH.openShift()
  }
}

function openShift() {
  if (PH.shift.open) return
  if (!PH.session().who) {
    const ask = 'لا مستخدم على هذا الجهاز — سجّل الدخول برمزك أولاً'
    TAV.toast(TAV.t(ask, 'Nobody is signed in on this device — sign in with your PIN first'), 'info')
    PH.changeUser()
    return
  }
  const [ar, en] = PH.tillHere()
  PH.$('#openTitle')?.replaceChildren(elements(worded([`فتح وردية — ${ar}`, `Open a shift — ${en}`])))
  PH.$('#openLabel')?.replaceChildren(
    elements(worded([`رصيد افتتاح درج ${ar} (د.ع)`, `Opening float in the drawer of ${en} (IQD)`])),
  )
  field().value = PH.DEMO ? PH.num(SAMPLE_FLOAT) : ''
  PH.openDlg('open')
  field().select()
}

function confirm() {
  if (PH.shift.open) return PH.closeDlg('open')
  if (!field().value.trim()) return field().focus()
  const float = PH.parseN(field().value)
  const name = PH.tillHere()
  const others = PH.devRows().filter(({ br, live, open }) => br === PH.HERE && !live && open)
  const isOpen = openWith(float, {
    clock: PH.CLK,
    till: { id: PH.MYTILL, name, shift: PH.shift },
    branch: PH.HERE,
    money: PH,
    balance: (account) => PH.book?.bal(account),
    elsewhere: PH.DEMO ? others.reduce((sum, { expected }) => sum + expected, 0) : 0,
    moves: PH.MV,
  })
  if (!isOpen) return
  PH.startLog(float)
  const [ar, en] = name
  const amount = PH.num(float)
  PH.actLog(
    [`فتح وردية على ${ar}`, `Opened a shift on ${en}`],
    [`رصيد الافتتاح ${amount}`, `opening balance ${amount}`],
    SHIFTS,
  )
  PH.closeDlg('open')
  PH.renderAll(true)
}
