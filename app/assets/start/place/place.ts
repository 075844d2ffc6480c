// Creating a workplace: who somebody is there, then its name and its city.
import type {} from '../../cloud/client/client.ts'
import type {} from '../../cloud/local-account.ts'
import { onSubmit } from '../busy.ts'
import { addSteps, go, paint, state } from '../column.ts'
import { onButton } from '../controls.ts'
import { openPlace } from '../opening.ts'
import { err, say } from '../slots.ts'
import { runCityList } from './city-list.ts'
import { headingOf, kindOf, type Role, readPlace, WORDING } from './place.rules.ts'
import { placeSteps } from './steps.ts'

/**
 * Also fetches the select, the heading and the button; the cast is only a convenience, so use just
 * what the element at hand really has.
 */
const field = (id: string) => document.getElementById(id) as HTMLInputElement

/**
 * The steps are added first, since the lines after it look up their elements.
 */
export function install() {
  addSteps(placeSteps(), { place: paintPlace })
  runCityList(field('plCity'))
  // Painting reveals the field for another specialty, and only then can it take the focus.
  field('plSpec').addEventListener('change', () => {
    paint()
    if (field('plSpec').value === 'other') field('plOther').focus()
  })
  onButton('[data-role]', ({ dataset }) => go('place', { role: dataset.role as Role, mode: 'create' }))
  onSubmit('fPlace', create)
}

/** Without a chosen role it is what this build opens. */
function role(): Role {
  // "owner" is a role of the state but not one that this form can make, so it falls through to the
  // default like an empty role.
  if (state.role && state.role !== 'owner') return state.role
  return TAVRELEASE.open('clinic') ? 'doctor' : 'pharmacy'
}

/**
 * Runs for the step "place" and again when the specialty changes, so everything here must bear
 * repeating; it sets texts and visibility and leaves the entries alone.
 */
function paintPlace() {
  const kind = kindOf(role())
  const { name, phone, create } = WORDING[kind]
  say(field('plHeading'), headingOf(role()))
  say(labelOf('plName'), name)
  say(labelOf('plPhone'), phone)
  say(field('plOk'), create)
  show('plSpec', kind === 'clinic')
  show('plOther', kind === 'clinic' && field('plSpec').value === 'other')
}

/** The label's text, without the quiet word after it. */
const labelOf = (id: string) => field(id).labels?.[0]?.firstElementChild ?? null

/**
 * Hides the whole box around the field, so that its label goes with it.
 */
function show(id: string, isShown: boolean) {
  const box = field(id).closest<HTMLElement>('.field')
  if (box) box.hidden = !isShown
}

/**
 * Checks the entries, creates the workplace, adds its phone, then opens it. A fault or a refused
 * creation ends it early with the entries still in the form.
 */
async function create(form: HTMLFormElement) {
  const inputs = {
    name: field('plName'),
    spec: field('plSpec'),
    other: field('plOther'),
    city: field('plCity'),
    phone: field('plPhone'),
  }
  const { faults, place, phone } = readPlace(role(), {
    name: inputs.name.value,
    specialty: inputs.spec.value,
    otherSpecialty: inputs.other.value,
    city: inputs.city.value,
    phone: inputs.phone.value,
  })
  // All faults are shown at once, each in its own slot and with its input.
  for (const [slot, fault] of faults) err(form, slot, fault, inputs[slot])
  const cloud = globalThis.TAVCLOUD
  if (faults.length || !cloud) return
  const answer = await cloud.createWorkplace(place)
  if (!answer.ok) return err(form, 'form', answer.error)

  if (phone) {
    const changed = await cloud.updateWorkplace({ phone })
    // The workplace is there all the same; its phone can be given in the settings.
    if (!changed.ok) console.error(`start: the new workplace has no phone: ${changed.code}`)
  }
  const acct = cloud.cached() ?? answer.account
  // The state must hold the new account before openPlace() runs, as that looks the workplace up
  // there. The emptied history keeps "Back" from returning to a form that has already been sent.
  Object.assign(state, { acct, place: acct.places.find(({ id }) => id === answer.place.id), hist: [] })
  for (const input of [inputs.name, inputs.phone]) input.value = ''
  // An offline account may be led elsewhere first; only if route() doesn't take over is the
  // workplace opened here.
  if (TAVLOCAL?.active && TAVSTARTLOCAL?.route(TAVLOCAL.status())) return
  openPlace(answer.place.id)
}
