// Opens a workplace: what this build opens, the device's PIN, then its data and its page.
import type { Place } from '../cloud/account.rules.ts'
import type {} from '../cloud/release.ts'
import { safeStorage as storage } from '../cloud/safe-storage.ts'
import type {} from '../lock/lock.ts'
import { html, ico } from '../markup.ts'
import { worded } from '../worded.ts'
import { lock, unlock } from './busy.ts'
import { client } from './client.ts'
import { addSteps, render, set, show, showBack, state } from './column.ts'
import { via } from './moves.rules.ts'
import { message } from './pieces.ts'
import { clearErrs, err, say, sec } from './slots.ts'

/**
 * Holds the uid of the account that was left locked, not a plain yes or no, so the lock of one
 * account doesn't ask for a PIN under another.
 */
const LOCKED = 'tavrel.lockd'

/**
 * Has to run before a workplace is opened, because open() and the painter below use the elements
 * of this step without checking that they exist.
 */
export function install() {
  addSteps(
    html`<section class="st-form" data-step="open" hidden>
      <h1 id="opTitle">${worded(['جارٍ تجهيز بياناتك…', 'Getting your data ready…'])}</h1>
      <p><bdi id="opName"></bdi> <span id="opCount"></span></p>
      <div id="opBar" class="st-bar" role="progressbar" aria-labelledby="opTitle"></div>
      ${message('form')}
      <button class="btn p" id="opRetry" type="button" hidden>${ico('rotate-ccw')}${worded(['إعادة المحاولة', 'Try again'])}</button>
    </section>`,
    {
      open() {
        part('opName').textContent = placeOf(state.openId)?.name ?? ''
      },
    },
  )
}

/**
 * The order matters: a workplace that this build can't open is turned away before anybody is asked
 * for a PIN, and its data is requested only after the PIN. An id that the account doesn't list
 * skips the first check and goes on to the PIN.
 */
export function openPlace(id: string) {
  const place = placeOf(id)
  if (place && !TAVRELEASE.opens(place)) return showSoon(place)
  askPin(() => void open(id))
}

/** A workplace of a kind that this build doesn't open yet. */
export function showSoon(place: Place) {
  set('soon', { place, openId: '' })
  // With two or more workplaces "Back" leads to the list of the account; with one there is nothing
  // to choose, so there is no way back. The history changes after set() has drawn the step, hence
  // the separate showBack().
  state.hist = (state.acct?.places.length ?? 0) > 1 ? via('account') : []
  showBack()
}

/** The pharmacy was left locked: who opens it again needs the account's PIN. */
function askPin(then: () => void) {
  const { acct } = state
  // Goes straight on without an account, when the stored uid is missing or another one, or when no
  // PIN is set.
  if (!acct || storage.read(LOCKED) !== acct.uid || !TAVPIN.has()) return then()
  unlock() // a form that led here can be used again behind the pad
  TAVLOCK.pin({
    who: { n: acct.name || acct.login || acct.email || '' },
    title: TAV.t('الجهاز مقفل — أدخل الرمز', 'Locked — enter the PIN'),
    check: (pin) => TAVPIN.check(pin),
    onOk() {
      // Cleared before going on, so that the next opening doesn't ask again.
      storage.write(LOCKED, null)
      then()
    },
    onCancel() {
      if (state.step !== 'account') show('account')
    },
  })
}

/**
 * Writes the step into the state directly, so the history stays as it was and "Back" after a
 * failure leads to where the person came from. A second attempt runs through here too, which is
 * why the old error, the button and the count are reset first.
 */
async function open(id: string) {
  Object.assign(state, { openId: id, step: 'open' })
  const section = sec('open') as HTMLElement
  clearErrs(section)
  part('opRetry').hidden = true
  part('opBar').hidden = false
  say(part('opCount'))
  render(false)
  lock()
  // Without a client the answer is undefined, and the code below treats that like a refusal.
  const answer = await client()?.choose(id, (count) => say(part('opCount'), [`· ${count} سجلّ`, `· ${count} records`]))
  // Replaces the history entry, so the browser's own Back doesn't return to this page. The
  // controls stay locked while the next page loads.
  if (answer?.ok && answer.url) return location.replace(answer.url)
  unlock()
  part('opBar').hidden = true
  part('opRetry').hidden = false
  err(section, 'form', answer?.error)
  if (!state.hist.length && state.acct?.places.length) state.hist = via('account')
  showBack()
  // Comes after the button is shown, since a hidden element can't take the focus.
  part('opRetry').focus()
}

const placeOf = (id: string) => state.acct?.places.find((place) => place.id === id)
const part = (id: string) => document.getElementById(id) as HTMLElement
