// The menu of the top bar's shift chip: who is on which till, and what can be done with this one.
import './shift-menu.css'
import { draw } from '../../draw.ts'
import type { IconName } from '../../icons.ts'
import { html, ico, ltr, type Markup } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import type {} from '../../toolkit/toolkit.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { addPopup, openBelow, walk } from '../../workspace/popup.ts'
import { worksAlone } from '../core/frame.ts'
import type {} from '../core/ph.ts'
import { openShift } from './open-shift.ts'
import { drawShiftChip } from './shift-chip.ts'
import type { TillUser } from './till-users.rules.ts'

declare module '../../shell/ph.ts' {
  interface PageShell {
    /** Opens the shift menu; for "users" the change of user in its place. */
    shMenu(view?: 'users'): void
  }
}

interface Entry {
  act: 'users' | 'handover' | 'lock' | 'shift'
  icon: IconName
  label: Pair
  note?: Pair
  /** Why it can't be chosen now. */
  rests?: Pair | false
}

const STATES = {
  open: { dot: '', word: ['مفتوحة', 'Open'] },
  locked: { dot: 'w', word: ['مقفل', 'Locked'] },
  closed: { dot: 'o', word: ['مغلقة', 'Closed'] },
} satisfies Record<TillUser['state'], { dot: string; word: Pair }>

export const NO_SHIFT: Pair = ['لا وردية مفتوحة على هذا الجهاز', 'No shift is open on this device']
const NO_USER: Pair = ['لا مستخدم على هذا الجهاز', 'Nobody is signed in on this device']

/** Answers what opens it. */
export function addShiftMenu() {
  const chip = PH.$('#shiftChip') as HTMLButtonElement
  const menu = addPopup(html`<div class="pop ws-pop sh-menu" id="shMenu" tabindex="-1">
    <div class="sh-tills" id="shTills"></div>
    <div class="menu" id="shActs" role="menu" aria-labelledby="shiftChip"></div>
  </div>`)
  const [tills, acts] = ['shTills', 'shActs'].map((id) => document.getElementById(id)) as [HTMLElement, HTMLElement]
  const { show, close } = openBelow(chip, menu, 'menu')

  chip.addEventListener('click', () => {
    if (PH.scope !== PH.HERE) TAV.go('cash')
    else if (menu.hidden) open()
    else close()
  })
  menu.addEventListener('keydown', (event) => {
    if (event.key === 'Escape' || event.key === 'Tab') close()
    else if (!walk(acts, event.key)) return
    event.preventDefault()
  })
  // Before the entry's own act, whose dialog gives the focus back to the chip.
  acts.addEventListener('click', ({ target }) => (target as Element).closest('[data-shm]') && close())
  on({
    actions: [
      ['[data-shm="handover"]', () => PH.openHandover()],
      ['[data-shm="shift"]', openShift],
    ],
  })
  document.addEventListener('scopechange', close)
  PH.extra.push(drawShiftChip, () => menu.hidden || drawMenu())
  return (view?: 'users') => (view === 'users' ? PH.changeUser() : open())

  function open() {
    drawMenu()
    show()
    walk(acts, 'Home')
  }

  function drawMenu() {
    draw(tills, tillList())
    draw(acts, html`${entries().map(entryMarkup)}`)
  }
}

function tillList() {
  const showsCash = Boolean(PH.session().who) && PH.can('reports')
  return html`<small>${TAV.t('من يعمل على أي جهاز', 'Who is on which till')}</small>
    <ul>${PH.devWho().map((till) => tillRow(till, showsCash))}</ul>
    ${showsCash && html`<small class="end">${TAV.t('المتوقع في كل درج (د.ع)', 'Expected in each drawer (IQD)')}</small>`}`
}

function tillRow({ name, who, state, heldBy, since, expected, here }: TillUser, showsCash: boolean) {
  const { dot, word } = STATES[state]
  const holder = state === 'locked' && heldBy && PH.firstName(PH.whoName(heldBy))
  const user = who ? PH.T(PH.whoName(who)) : holder ? TAV.t(`الدرج بعهدة ${holder}`, `Drawer held by ${holder}`) : '—'
  return html`<li class="${here && 'on'}">
    <i class="dot ${dot}"></i>
    <span><b>${PH.T(name)}</b>${here && html`<small>${TAV.t('هذا الجهاز', 'This device')}</small>`}</span>
    <span>${user}<small>${PH.T(word)}${state !== 'closed' && html` · ${TAV.t('منذ', 'since')} ${ltr(since)}`}</small></span>
    ${showsCash && html`<b class="num">${state === 'closed' ? '—' : PH.num(expected)}</b>`}
  </li>`
}

function entries(): (Entry | 'line')[] {
  const isOpen = PH.shift.open
  const noUser = !PH.session().who && NO_USER
  const noShift = !isOpen && NO_SHIFT
  const others: Entry[] = [
    {
      act: 'users',
      icon: 'users',
      label: ['تبديل المستخدم', 'Change user'],
      note: ['برمز الدخول — الدرج نفسه أو تسليم بعدّ', 'With a PIN — same drawer, or a counted hand-over'],
    },
    {
      act: 'handover',
      icon: 'arrow-left-right',
      label: ['تسليم الجهاز', 'Hand the device over'],
      note: ['عدّ الدرج وتسجيل الفرق', 'Count the drawer, record the difference'],
      rests: noUser || noShift,
    },
  ]
  return [
    ...(worksAlone() ? [] : others),
    {
      act: 'lock',
      icon: 'lock',
      label: ['قفل الجهاز', 'Lock the device'],
      note: ['الدرج يبقى بعهدتك حتى تعود برمزك', 'The drawer stays with you until you return with your PIN'],
      rests: noUser || (PH.DEMO && noShift),
    },
    'line',
    {
      act: 'shift',
      icon: 'wallet',
      label: isOpen ? ['إغلاق الوردية', 'Close shift'] : ['فتح وردية', 'Open shift'],
      rests: noUser,
    },
  ]
}

function entryMarkup(entry: Entry | 'line'): Markup {
  if (entry === 'line') return html`<hr>`
  const { act, icon, label, note, rests } = entry
  const right = act === 'users' || act === 'lock' ? html`data-nocap` : html`data-cap="sales"`
  return html`<button type="button" role="menuitem" data-shm="${act}" ${right} ${rests && html`disabled title="${PH.T(rests)}"`}>
    ${ico(icon)}<span>${PH.T(label)}${note && html`<small>${PH.T(note)}</small>`}</span>
  </button>`
}
