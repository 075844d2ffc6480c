// Acts on what start-up.rules.ts decides.
import type {} from '../cloud/local-account.ts'
import type {} from '../cloud/stores.ts'
import { client } from './client.ts'
import { set, state } from './column.ts'
import { openPlace, showSoon } from './opening.ts'
import { offerRestore } from './restore.ts'
import { err, sec } from './slots.ts'
import { decide, type First, type Situation } from './start-up.rules.ts'
import { showBroken } from './troubles.ts'
import { isUsed } from './used.ts'

/**
 * Gathers what the page knows, lets decide choose and acts on it. The order matters: the query is
 * parsed before takePick rewrites the address, so decide still sees the pick.
 */
export async function startUp() {
  offerRestore()
  if (globalThis.tavrelDesktop) {
    for (const link of document.querySelectorAll<HTMLElement>('[data-local-leave]')) link.hidden = false
  }
  const query = new URLSearchParams(location.search)
  const cloud = client()
  const situation: Situation = {
    query,
    picked: query.has('pick') ? takePick() : null,
    stores: TAVSTORE,
    client: cloud && { configured: cloud.configured, cached: cloud.cached() },
    offline: globalThis.TAVLOCAL?.status(),
    isUsed: isUsed(),
    isOnline: navigator.onLine,
    opens: TAVRELEASE.opens,
  }
  let first = decide(situation)
  // Each round fills the field that decide missed and asks it again. A null user means that nobody
  // is signed in, and a failed account call also becomes null, which leads to the sign-in step
  // with a message.
  while (first.to === 'ask' && cloud) {
    if (first.what === 'user') situation.user = (await cloud.session())?.user.id ?? null
    else situation.account = await cloud.account().catch(() => null)
    first = decide(situation)
  }
  act(first, situation)
}

function act(first: First, { offline, query }: Situation) {
  if (first.to === 'offline') return void TAVSTARTLOCAL?.route(offline ?? null, first.showAccount, query.get('manage'))
  if (first.to === 'ask') return
  if (first.to === 'step' && first.step === 'dbbad') return showBroken()
  // A result that carries an account marks the person as signed in, before any step that needs it
  // is opened.
  if (first.to !== 'step' || first.account) {
    state.signed = true
    state.acct = first.account ?? null
  }
  if (first.to === 'soon') return showSoon(first.place)
  state.hist = first.hist ?? []
  if (first.to === 'place') return openPlace(first.id)
  set(first.step)
  const section = sec(first.step)
  if (first.failed && section) err(section, 'form')
}

/** Read once: the address then says only that somebody changes the workplace. */
function takePick() {
  // With the address and the stored id both used up, a reload shows the list instead of opening
  // the workplace again. Storage that throws counts as no pick.
  history.replaceState(null, '', `${location.pathname}?switch=1`)
  try {
    const id = sessionStorage.getItem('tavrel.pick')
    sessionStorage.removeItem('tavrel.pick')
    return id
  } catch {
    return null
  }
}
