// The PIN pad: the dialog that asks one person for their four digits, by keyboard, pointer or touch.
import { initialOf } from '../../cloud/account.rules.ts'
import { pinDigits } from '../../cloud/pin-digits.rules.ts'
import { timers } from '../../cloud/timers.ts'
import { draw } from '../../draw.ts'
import { html, ico, type Markup } from '../../markup.ts'
import { dialogHead } from '../../shell/dialog-head.ts'
import { on } from '../../shell/dispatch.ts'
import type {} from '../../shell/ph.ts'
import type {} from '../../toolkit/toolkit.ts'
import { half, type Pair } from '../../wording/pair.rules.ts'
import { createPinRequests, type PinRequest, type PinRequests } from './pin-request.rules.ts'
import type { PinPeople, StaffPins } from './pins.rules.ts'
import { ROLE_NAMES } from './who.rules.ts'

interface PadOptions {
  isSample: boolean
  /** The account holder's person id. */
  holder: string
  pins: StaffPins
  people: PinPeople
  /**
   * Taken from the parameter of createPinRequests itself, so the two types cannot drift apart.
   */
  gate?: Parameters<typeof createPinRequests>[0]['gate']
  /** A place in the page where the pad stands instead of above it. */
  place: () => Element | null
  /** Another question, or none, is open now. */
  changed: () => void
}

/**
 * Drawn in this order. Each string goes unchanged through data-pin to pinKey, which accepts the
 * ten digits, "clr" and "del" and ignores the rest.
 */
const KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', 'clr', '0', 'del']

const STEPS: Record<NonNullable<PinRequest['choosing']>, Pair> = {
  new: ['الرمز الجديد', 'New PIN'],
  again: ['أعد إدخال الرمز', 'Enter it again'],
}

/** Adds the dialog to the page. */
export function addPinPad({ isSample, holder, pins, people, gate, place, changed }: PadOptions): PinRequests {
  // Must come before the lookup below, which needs the markup to be in the page.
  PH.addDialog(padMarkup())
  const dialog = PH.dlg('pin') as HTMLDialogElement
  const part = (id: string) => dialog.querySelector(`#${id}`) as HTMLElement
  const say = (text: Pair | undefined) => half(text, TAV.lang)
  const toast = (text: Pair, kind?: 'info') => TAV.toast(say(text), kind)
  // Read once, when the pad is added. Both the sample workplace and ?pindemo=1 are needed.
  const showsPins = isSample && new URLSearchParams(location.search).get('pindemo') === '1'

  const requests = createPinRequests({ isSample, pins, people, gate, show, toast, timers })
  on({
    clicks: [
      ['[data-pin]', ({ dataset }) => stopAfter(() => requests.pinKey(dataset.pin ?? ''))],
      ['[data-pin-who]', ({ dataset }) => stopAfter(() => requests.pinWho(dataset.pinWho ?? ''))],
      ['[data-pin-x]', () => stopAfter(requests.pinEnd)],
    ],
  })
  // However the dialog was closed, its question must end, or whoever awaits the answer would wait
  // on. After a right PIN no request is open any more and pinEnd does nothing.
  dialog.addEventListener('close', () => {
    // Told late: the next question may be open already.
    if (!dialog.open) requests.pinEnd()
  })
  // Before anybody else, since shortcuts of the page must not hear a PIN.
  addEventListener('keydown', type, true)
  document.addEventListener('langchange', () => {
    const request = requests.pinRequest()
    if (request) drawRequest(request)
  })
  return requests

  function show(request: PinRequest | undefined) {
    if (!request) {
      PH.closeDlg('pin')
      return changed()
    }
    // Drawn before opening, so that the pad does not come up with the previous question. If it is
    // open already, as after a further digit, the dialog is not moved, the focus stays untouched
    // and changed() is not called.
    drawRequest(request)
    if (dialog.open) return
    // Asked anew at each opening. Appending moves the one dialog to its host, or back to the body.
    const host = place()
    ;(host ?? document.body).append(dialog)
    if (host) dialog.show()
    else PH.openDlg('pin')
    changed()
    part('pinPad').querySelector('button')?.focus()
  }

  function drawRequest({ who, need, title, note, candidates, digits, error, tries, choosing }: PinRequest) {
    const name = say(people.person(who)?.name ?? [who, who])
    // Somebody who may not work at this branch has no role here, and the name then stands alone
    // unless a new PIN is being chosen.
    const role = people.usersHere().find(({ id }) => id === who)?.role
    const below = choosing ? STEPS[choosing] : role && ROLE_NAMES[role]
    const byNeed: Pair = need === 'manager' ? ['موافقة مدير', 'Manager approval'] : ['رمز الدخول', 'PIN']
    draw(part('pinPad'), html`${KEYS.map(keyMarkup)}`)
    part('pinTitle').textContent = say(title ?? byNeed)
    part('pinNote').textContent = note ? say(note) : ''
    part('pinNote').hidden = !note
    part('pinMgr').hidden = !candidates.length
    draw(
      part('pinMgr'),
      html`${candidates.map(
        (each) => html`<button type="button" data-pin-who="${each.id}" aria-pressed="${each.id === who}">
          <b>${say(each.name)}</b><small>${say(each.tag ?? ROLE_NAMES[each.role])}</small>
        </button>`,
      )}`,
    )
    draw(
      part('pinWho'),
      html`<span class="av" aria-hidden="true">${initialOf(name)}</span>
        <span><b>${name}</b>${below && ` · ${say(below)}`}</span>`,
    )
    // With two digits typed, places 0 and 1 are on and 2 and 3 are off.
    draw(part('pinDots'), html`${[0, 1, 2, 3].map((place) => html`<i class="${place < digits.length && 'on'}"></i>`)}`)
    part('pinErr').textContent = error ? say(error) : ''
    // A redraw for another language must not shake again: after the first wrong PIN tries is 1 and
    // shaken becomes 1, so the same error stays still. The next digit clears the error and puts
    // shaken back to 0.
    if (error && tries !== shaken) shake()
    shaken = error ? tries : 0

    const demo = showsPins && who !== holder ? pins.PINS[who] : undefined
    part('pinDemo').hidden = !demo
    part('pinDemo').textContent = say([`رمز العرض التجريبي لهذا الشخص: ${demo}`, `Demo PIN of this person: ${demo}`])
  }

  function type(event: KeyboardEvent) {
    const { key, target } = event
    if (!dialog.open || event.ctrlKey || event.altKey || event.metaKey) return
    // Named keys are longer than one character, so "F1" is not taken for a 1.
    const digit = key.length === 1 ? pinDigits(key) : ''
    // Typed out of habit after the PIN, Enter must not press the "1" that has the focus.
    const isHabit = key === 'Enter' && target instanceof Element && target.matches('[data-pin]')
    if (!digit && key !== 'Backspace' && !isHabit) return
    event.preventDefault()
    event.stopImmediatePropagation()
    // A digit held down counts once, while a held Backspace goes on deleting. Both are swallowed
    // above either way.
    if (isHabit || (digit && event.repeat)) return
    requests.pinKey(digit || 'del')
  }

  // The class goes once the animation ends, since adding a class that is still there would not
  // start it again.
  function shake() {
    const moved = part('pinDots')
    moved.classList.add('shake')
    moved.addEventListener('animationend', () => moved.classList.remove('shake'), { once: true })
  }
}

function stopAfter(act: () => void) {
  act()
  return 'stop' as const
}

/** The try whose error was shown last. */
let shaken = 0

/**
 * Just the frame: drawRequest fills the empty elements by their ids, so an id changed here must
 * change there too.
 */
function padMarkup(): Markup {
  return html`<dialog class="dlg pin-pad" id="dlg-pin" aria-labelledby="pinTitle">
    ${dialogHead('pinTitle', undefined, html`data-pin-x`)}
    <div class="pin">
      <p id="pinNote"></p>
      <div id="pinMgr" hidden></div>
      <div id="pinWho"></div>
      <div class="pin-dots" id="pinDots" aria-hidden="true"></div>
      <span class="mlock-e" id="pinErr" role="alert"></span>
      <div class="pin-keys" id="pinPad"></div>
      <small id="pinDemo" hidden></small>
    </div>
  </dialog>`
}

function keyMarkup(key: string) {
  const marks = {
    clr: { icon: ico('x'), label: TAV.t('مسح', 'Clear') },
    del: { icon: ico('delete'), label: TAV.t('حذف رقم', 'Delete a digit') },
  }
  // A digit has no entry, so it is drawn as its own label; the two icon keys need a spoken one.
  const mark = marks[key as keyof typeof marks]
  if (!mark) return html`<button type="button" data-pin="${key}">${key}</button>`
  return html`<button type="button" data-pin="${key}" aria-label="${mark.label}" title="${mark.label}">${mark.icon}</button>`
}
