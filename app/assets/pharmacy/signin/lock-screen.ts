// The lock screen: while nobody works on the PC it covers everything below the top bar and lists who may. As a dialog it
// keeps every click and key from the page, and the scanner and all shortcuts rest below it as below any other.
import './lock-screen.css'
import { pinDigits } from '../../cloud/pin-digits.rules.ts'
import { draw } from '../../draw.ts'
import { takesPageAway } from '../../lock/boxes.ts'
import { html, ico, ltr, type Markup } from '../../markup.ts'
import type {} from '../../shell/ph.ts'
import type {} from '../../toolkit/toolkit.ts'
import { half, type Pair } from '../../wording/pair.rules.ts'
import type { Session } from '../tills/session-record.rules.ts'
import type { TillDevice } from '../tills/till-devices.rules.ts'
import type { PinRequests } from './pin-request.rules.ts'
import type { PinPeople } from './pins.rules.ts'

interface ScreenOptions {
  isSample: boolean
  ses: () => Session
  till: () => TillDevice
  /** hh:mm */
  time: () => string
  people: PinPeople
  isWoman: (person: string) => boolean
  isShiftOpen: () => boolean
  /** One button for each person; that of the asked one is pressed. */
  peopleList: (asked?: string) => Markup
  /** Asks the person's PIN. */
  pick: (person: string) => void
  pad: Pick<PinRequests, 'pinKey' | 'pinEnd' | 'pinRequest'>
}

/** Where the PIN pad stands while nothing but the lock screen asks for a PIN. */
export const besidePeople = () => (PH.$('dialog:modal:not(#tillLock)') ? null : PH.$('#tillLock[open] .lock-pad'))

/** Answers what shows the screen, draws it anew or takes it away. */
export function addLockScreen(options: ScreenOptions) {
  const { isSample, ses, till, people, isWoman, isShiftOpen, pad } = options
  PH.addDialog(html`<dialog class="till-lock" id="tillLock" closedby="none" aria-labelledby="lockTitle" aria-describedby="lockBy">
    <div>
      <header>${ico('lock')}<h1 id="lockTitle"></h1><p id="lockBy"></p></header>
      <div class="card">
        <div><div class="ch-people" id="lockPeople"></div><p id="lockHint"></p></div>
        <div class="lock-pad"></div>
      </div>
    </div>
  </dialog>`)
  const screen = PH.$('#tillLock') as HTMLDialogElement
  const part = (id: string) => screen.querySelector(`#${id}`) as HTMLElement
  /** Whose PIN was asked last. */
  let asked: string | undefined
  // Somebody closed every dialog of the page.
  screen.addEventListener('close', lockScreen)
  // On the way down, as the pad hears its digits: a barcode that begins here belongs to nobody else.
  addEventListener('keydown', readKey, true)
  return lockScreen

  function lockScreen() {
    const { who, lockBy } = ses()
    const isLocked = !who && (isShiftOpen() || (!isSample && Boolean(lockBy)))
    document.body.toggleAttribute('data-ph-locked', isLocked)
    if (!isLocked) return leave()
    asked = pad.pinRequest()?.who ?? (screen.open ? asked : undefined)
    drawScreen()
    if (!screen.open) screen.showModal()
    // Also once the pad has closed.
    if (besidePeople() && !pad.pinRequest()) chosenButton()?.focus()
  }

  /** Also when the PC was unlocked in another window. */
  function leave() {
    if (screen.open && screen.contains(PH.dlg('pin'))) pad.pinEnd()
    screen.close()
  }

  function drawScreen() {
    const [ar, en] = till().name
    part('lockTitle').textContent = TAV.t(`${ar} — مقفل`, `${en} — locked`)
    draw(part('lockBy'), lockedBy())
    draw(part('lockPeople'), options.peopleList(pad.pinRequest()?.who))
    part('lockHint').textContent = hint()
  }

  function lockedBy() {
    const { lockBy, lockAt = options.time() } = ses()
    if (!lockBy)
      return html`${TAV.t('الدرج مفتوح ولا مستخدم على الجهاز', 'The drawer is open and nobody is signed in')}`
    const name = half(people.person(lockBy)?.name, TAV.lang)
    const [locked, stays, under] = isWoman(lockBy)
      ? ['قفلته', 'الدرج مفتوح بعهدتها', 'the drawer is open under her name']
      : ['قفله', 'الدرج مفتوح بعهدته', 'the drawer is open under his name']
    const drawer = isShiftOpen() ? TAV.t(stays, under) : TAV.t('الوردية مغلقة', 'the shift is closed')
    return html`${TAV.t(locked, 'Locked by')} ${name} · ${ltr(lockAt)} — ${drawer}`
  }

  function hint() {
    const { lockBy } = ses()
    const alone: Pair = ['اختر اسمك ثم أدخل رمزك.', 'Pick your name, then enter your PIN.']
    if (people.usersHere().length < 2) return TAV.t(...alone)
    const pick: Pair = [
      `${alone[0]} صاحب القفل يعود إلى درجه مباشرة، وغيره يختار بين الدرج نفسه والتسليم بعدّ.`,
      `${alone[1]} The person who locked it goes straight back to the drawer; anyone else chooses between the same drawer and a counted hand-over.`,
    ]
    if (!lockBy) return TAV.t(...pick)
    const confirms = isWoman(lockBy) ? 'تؤكّده صاحبة العهدة برمزها' : 'يؤكّده صاحب العهدة برمزه'
    return TAV.t(
      `${pick[0]} العدّ ${confirms} أو يشهد عليه مدير آخر.`,
      `${pick[1]} A count is confirmed by the holder’s PIN or witnessed by another manager.`,
    )
  }

  function personButtons() {
    return [...screen.querySelectorAll<HTMLElement>('[data-ch-p]')]
  }

  /** The focused one, else whoever was asked last or locked the PC. */
  function chosenButton() {
    const buttons = personButtons()
    const next = asked ?? ses().lockBy
    const own = buttons.find(({ dataset }) => dataset.chP === next)
    return buttons.find((button) => button === document.activeElement) ?? own ?? buttons[0]
  }

  function readKey(event: KeyboardEvent) {
    const { key, ctrlKey, altKey, metaKey, repeat } = event
    if (screen.open && takesPageAway(event)) event.preventDefault()
    if (!screen.open || !besidePeople() || ctrlKey || altKey || metaKey) return
    // As everywhere else: digits that somebody left there would begin the next one's PIN.
    if (key === 'Escape') pad.pinEnd()
    if (pad.pinRequest()) return
    const digit = key.length === 1 ? pinDigits(key) : ''
    const step = { ArrowDown: 1, ArrowUp: -1 }[key]
    if (!digit && !step) return
    event.preventDefault()
    event.stopImmediatePropagation()
    const chosen = chosenButton()
    if (step) {
      const buttons = personButtons()
      buttons.at((buttons.indexOf(chosen as HTMLElement) + step) % buttons.length)?.focus()
    } else if (!repeat) {
      options.pick(chosen?.dataset.chP ?? '')
      pad.pinKey(digit)
    }
  }
}
