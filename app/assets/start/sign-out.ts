// Leaving the account. An offline one is locked at once: its data is nowhere else and stays. An online one is signed out,
// which takes the workplace's data from this device, so that what is not on the server is shown first.
import { safeStorage as storage } from '../cloud/safe-storage.ts'
import { html } from '../markup.ts'
import { saveFile } from '../toolkit/save-file.ts'
import { worded } from '../worded.ts'
import { run } from './busy.ts'
import { client, type Left } from './client.ts'
import { addSteps, back, go, paint, show, state } from './column.ts'
import { onButton } from './controls.ts'
import { link } from './fields.ts'
import { message } from './pieces.ts'
import { leftFile, leftLine } from './sign-out.rules.ts'
import { err, say, sec } from './slots.ts'
import { startAnew } from './troubles.ts'

export function install() {
  addSteps(
    html`<section class="st-form" data-step="signout" hidden>
      <h1>${worded(['تسجيل الخروج؟', 'Sign out?'])}</h1>
      <p>${worded([
        'تسجيل الخروج يزيل بيانات مكان العمل من هذا الجهاز — ما لم يُرسل بعد يبقى محفوظاً ويُرسل عند دخولك التالي.',
        'Signing out removes the workplace’s data from this device — what has not been sent yet stays saved and is sent the next time you sign in.',
      ])}</p>
      <div class="st-form" id="soLeft" hidden>
        <p id="soLine" role="status"></p>
        <button class="btn" id="soSave" type="button">${worded(['حفظ نسخة', 'Save a copy'])}</button>
        <label class="check"><input class="ck" id="soOk" type="checkbox">${worded([
          'أفهم أنها تبقى على هذا الحاسوب فقط، حتى يُسجَّل الدخول بهذا الحساب هنا مرة أخرى.',
          'I understand: they stay on this PC only, until this account signs in here again.',
        ])}</label>
        ${message('left')}
      </div>
      ${message('form')}
      <button class="btn p" id="soYes" type="button" data-af>${worded(['تسجيل الخروج', 'Sign out'])}</button>
      <div class="st-links">${link(['إلغاء', 'Cancel'], html`id="soNo"`)}</div>
    </section>`,
    { signout: paintSignOut },
  )
  onButton('[data-signout]', (link) => {
    // From these two steps an online account is asked first. From elsewhere signOut runs at once,
    // and still leads to the question if the client answers that something is unsent.
    const asksFirst = !isOffline() && (state.step === 'account' || state.step === 'soon')
    if (asksFirst) go('signout')
    else void signOut(link)
  })
  // The browser sends this event to the other windows of the same origin, not to the one that
  // wrote, so a window doesn't react to its own lock.
  addEventListener('storage', followLock)
  onButton('#soYes', signOut)
  // The step can be the first one shown, with no history behind it. Cancel then starts the page
  // anew.
  onButton('#soNo', () => (state.hist.length ? back() : startAnew()))
  onButton('#soSave', () => {
    // Asked again at the click, so the file holds what is left now and not what was left when the
    // step was painted.
    const file = new Blob([leftFile(left(), new Date())], { type: 'application/json' })
    saveFile('dorvani-not-sent.json', file)
  })
}

/** Another window has locked the account: what shows here can no longer be done. */
function followLock({ key, newValue }: StorageEvent) {
  // A null newValue means that the key was removed. The signed flag keeps a window that has
  // already forgotten the person from doing it again.
  if (key === 'tavrel.account' && newValue === null && state.signed && isOffline()) forget()
}

/** The link's words: "Lock account" where nothing leaves this device. */
export function nameSignOut(section: Element | null) {
  const link = section?.querySelector('[data-signout]')
  if (link) say(link, isOffline() ? ['قفل الحساب', 'Lock account'] : ['تسجيل الخروج', 'Sign out'])
}

/**
 * Where TAVLOCAL is absent the comparison gives false, so the account counts as an online one.
 */
export const isOffline = () => globalThis.TAVLOCAL?.active === true

/**
 * Works in up to two rounds. The first asks without force; if the client answers 'unsent', the
 * sign-out step shows what is left. The second, from that step, forces the sign-out, but only with
 * the box ticked.
 */
async function signOut(button: HTMLButtonElement) {
  const section = sec(state.step)
  if (!section) return
  // The block is visible only if paintSignOut found changes, so nothing is forced that the person
  // was not shown.
  const force = state.step === 'signout' && !part('soLeft').hidden
  const confirmed = part('soOk') as HTMLInputElement
  if (force && !confirmed.checked) {
    return void err(section, 'left', ['أكّد أولاً للمتابعة', 'Confirm first to continue'], confirmed)
  }
  await run(section, button, async () => {
    const answer = await client()?.signOut({ force })
    // Unticked after every answer, so that a consent given once does not count for a later
    // attempt.
    confirmed.checked = false
    if (answer?.ok) return forget()
    // Also taken when there is no client: the answer is then undefined and the general message
    // shows.
    if (answer?.code !== 'unsent') return void err(section, 'form')
    if (state.step === 'signout') paint()
    else go('signout')
    // The step may just have changed, so the message goes to the sign-out section and not to the
    // one where the button was pressed.
    err(sec('signout') ?? section, 'form', answer.error)
  })
}

/** Nothing of the person stays on the page. */
function forget() {
  storage.write('tavrel.lockd', null)
  Object.assign(state, { signed: false, acct: null, place: null, role: '' })
  for (const form of document.querySelectorAll<HTMLFormElement>('#st form')) form.reset()
  // Drops the query, which start-up reads: a reload would otherwise act on it again.
  history.replaceState(null, '', location.pathname)
  // An offline account has its own steps. The sign-in step is shown only if route did not take
  // over.
  const isRouted = isOffline() && TAVSTARTLOCAL?.route(TAVLOCAL?.status() ?? null)
  if (!isRouted) show('signin')
}

/**
 * The sum decides: 0 unsent and 1 refused still shows the block. Hiding it also tells signOut not
 * to force.
 */
function paintSignOut() {
  const found = left()
  part('soLeft').hidden = found.unsent + found.refused === 0
  say(part('soLine'), leftLine(found))
}

const left = (): Left => client()?.left() ?? { unsent: 0, refused: 0, items: [] }
const part = (id: string) => document.getElementById(id) as HTMLElement
