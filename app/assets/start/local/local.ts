// `TAVSTARTLOCAL`: an account that the shell keeps on this PC. It is made, opened and recovered here, and goes on from here.

import type { LocalAccount, OfflineStatus } from '../../cloud/local-account.rules.ts'
import type {} from '../../cloud/local-account.ts'
import { safeStorage as storage } from '../../cloud/safe-storage.ts'
import { chosenLanguage } from '../../language.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { addSteps } from '../column.ts'
import { showTyped } from '../fields.ts'
import type { StartApi } from '../start.ts'
import type { StartState, StepName } from '../state.ts'
import { nameFault, pinFault, recovery } from './entries.rules.ts'
import { refusalText } from './refusals.rules.ts'
import { localSteps } from './steps.ts'
import { wayOf } from './way.rules.ts'

/**
 * The cast is loose: it is also used for a form and for a text element, where only what all
 * elements share may be touched.
 */
const field = (id: string) => document.getElementById(id) as HTMLInputElement

/**
 * Without `TAVLOCAL` nothing is added and `TAVSTARTLOCAL` stays unset, which the column allows for
 * when it renders.
 */
export function install() {
  const local = globalThis.TAVLOCAL
  if (local) addLocalSteps(local)
}

/**
 * `api` and `state` stay unset until `wire` is called, so `route` and the form handlers can work
 * only after that.
 */
function addLocalSteps(local: LocalAccount) {
  let api: StartApi
  let state: StartState
  let credential: 'pin' | 'password' = 'pin'
  /** What was typed last and found wrong. */
  let wrong: string | undefined

  addSteps(localSteps(), { localForgot: paintForgot })
  // On the window, after the document's listener has left only digits.
  addEventListener('input', showTyped)

  // The steps are added above before this is offered, because `wire` looks up their forms by id.
  globalThis.TAVSTARTLOCAL = {
    wire(given, record) {
      api = given
      state = record
      api.onSubmit('fLocalCreate', create)
      api.onSubmit('fLocalUnlock', unlock)
      api.onSubmit('fLocalForgot', recover)
    },
    route,
    paint(step: StepName) {
      // Any other step empties the recovery code and the new PIN, so neither waits in a hidden
      // form. Setting a value fires no input event, hence the call that redraws the rings.
      if (step !== 'localForgot') field('lfCode').value = field('lfPin').value = ''
      showTyped()
    },
  }

  // Takes the page to where the status leads and tells whether it did. False means there is
  // nothing to go on with, as for no status or a failed one, and the page is left as it was.
  function route(status: OfflineStatus, showAccount = false) {
    const way = wayOf(status, showAccount)
    if (!way) return false
    if (way.to === 'localUnlock') {
      // Kept for `unlock`, which must send the secret under the right name.
      credential = way.credential
      askFor(credential)
      api.show(way.to)
      return true
    }
    local.restore()
    // The account goes into the state before a step shows, because the painter of the account step
    // reads it from there.
    Object.assign(state, { signed: true, acct: way.account })
    api.markUsed()
    if (way.to === 'workplace') api.openPlace(way.id)
    else api.show(way.to)
    return true
  }

  /** Whoever has just signed in is not asked for the PIN of a screen that was left locked as well. */
  function goOn(status: OfflineStatus) {
    storage.write('tavrel.lockd', null)
    route(status)
  }

  /** Older accounts have a password. */
  function askFor(secret: typeof credential) {
    // One input serves both kinds. `data-digits` has to go for a password, or the page's typing
    // handler would strip its letters.
    const input = field('luSecret')
    const isPin = secret === 'pin'
    input.maxLength = isPin ? 6 : 72
    input.inputMode = isPin ? 'numeric' : 'text'
    input.toggleAttribute('data-digits', isPin)
    api.say(input.labels?.[0] ?? null, isPin ? ['الرمز السري', 'PIN'] : ['كلمة المرور', 'Password'])
  }

  function create(form: HTMLFormElement) {
    const [name, pin] = [field('lcName'), field('lcPin')]
    // Checks everything before giving up, so that all faults show at once and not one per attempt.
    // Each check must yield exactly `false` on a fault; `accepts` passes on what `api.err`
    // returns.
    const checks = [
      accepts(form, 'name', nameFault(name.value), name),
      accepts(form, 'pin', pinFault(pin.value), pin),
      api.consent(form),
    ]
    if (checks.includes(false)) return
    const answer = local.call('create', { name: name.value.trim(), pin: api.lat(pin.value), lang: chosenLanguage() })
    if (!answer.ok) return api.err(form, 'form', refusalText(answer.error))
    // Emptied only after success; a refusal leaves the entry for another try.
    pin.value = ''
    route(answer)
  }

  // Sends the secret as a PIN, with its digits made Latin, or as a password exactly as typed.
  function unlock(form: HTMLFormElement) {
    const secret = field('luSecret')
    const given = credential === 'pin' ? { pin: api.lat(secret.value) } : { password: secret.value }
    const answer = local.call('unlock', given)
    if (!answer.ok) {
      // One Enter too many must not hide that it was wrong.
      const isSameAgain = answer.error === 'wait' && secret.value === wrong
      // A refusal named like the credential means that the secret itself was wrong. Say 111111 is
      // refused with `pin` and remembered: Enter again brings `wait`, yet the text still says the
      // PIN is wrong. With 222222 the text about waiting shows.
      if (answer.error === credential) wrong = secret.value
      return api.err(form, 'form', refusalText(isSameAgain ? credential : answer.error), secret)
    }
    secret.value = ''
    goOn(answer)
  }

  function recover(form: HTMLFormElement) {
    const [code, pin] = [field('lfCode'), field('lfPin')]
    const typed = code.value.trim()
    const missing: Pair = ['اكتب الرمز أو كلمة الاسترداد', 'Type the code or the recovery password']
    const checks = [
      accepts(form, 'code', typed ? undefined : missing, code),
      accepts(form, 'pin', pinFault(pin.value), pin),
    ]
    if (checks.includes(false)) return
    // `recovery` names the entry: “DVR1.x.y” goes as a token, anything else as a code.
    const answer = local.call('recover', { pin: api.lat(pin.value), ...recovery(typed) })
    if (answer.ok) {
      code.value = pin.value = ''
      // The answer to `recover` isn't used for the way on; the status is read afresh.
      goOn(local.status())
    } else if (answer.error === 'wait') api.err(form, 'form', refusalText('wait'))
    else {
      // Shadows the outer `wrong`, so what `unlock` remembers stays untouched.
      const wrong: Pair = ['الرمز أو كلمة الاسترداد غير صحيحة', 'The code or the recovery password is wrong']
      api.err(form, 'code', wrong, code)
    }
  }

  // True without a fault; otherwise shows it in its slot and returns the result of `api.err`.
  function accepts(form: Element, slot: string, fault: Pair | undefined, input: HTMLInputElement) {
    return !fault || api.err(form, slot, fault, input)
  }

  // Runs each time the step shows and on a change of language, so it asks anew which ways there
  // are and sets each part both ways.
  function paintForgot() {
    const answer = local.call('recoveryInfo')
    const ways = answer.ok ? answer : undefined
    field('lfAsk').value = ways ? `${ways.device} ${ways.challenge}` : ''
    api.say(field('lfHow'), howToRecover(ways))
    api.say(field('lfCode').labels?.[0] ?? null, codeName(ways))
    // Where nothing that is typed could bring the PIN back, only starting over is left. Enter must not begin that.
    const canType = answer.ok || answer.error !== 'missing'
    const form = field('fLocalForgot')
    for (const part of form.querySelectorAll<HTMLElement>('.field, [type="submit"]')) part.hidden = !canType
    // Must follow the loop, which would otherwise show this field again. Without a challenge there
    // is nothing to read out to support.
    if (!ways?.challenge) field('lfAsk').closest('.field')?.setAttribute('hidden', '')
    if (!canType) document.getElementById('stBack')?.focus()
  }
}

/** Without a challenge support can sign no code. */
type Ways = { code: boolean; challenge: string } | undefined

/**
 * Words the ways that are open: none known, support only, the recovery password only, or both.
 */
function howToRecover(ways: Ways): Pair {
  if (!ways) {
    return [
      'هذه النسخة لا تدعم استعادة الرمز. حدّث البرنامج أو تواصل مع الدعم.',
      'This version cannot recover the PIN. Update the app or contact support.',
    ]
  }
  if (!ways.code) return ['برمز من الدعم.', 'With a code from support.']
  return ways.challenge
    ? [
        'بكلمة استرداد النسخ الاحتياطي لهذا الحاسوب، أو برمز من الدعم.',
        'With this PC’s backup recovery password, or a code from support.',
      ]
    : ['بكلمة استرداد النسخ الاحتياطي لهذا الحاسوب.', 'With this PC’s backup recovery password.']
}

/**
 * Labels the entry to match the explanation above it. A recovery password with an empty challenge
 * gives “Recovery password”; with a challenge, both are named.
 */
function codeName(ways: Ways): Pair {
  if (!ways?.code) return ['رمز الدعم', 'Support code']
  return ways.challenge
    ? ['كلمة الاسترداد أو رمز الدعم', 'Recovery password or support code']
    : ['كلمة الاسترداد', 'Recovery password']
}
