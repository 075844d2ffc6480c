// What a click, a typed text and a choice on a workplace page mean. Controls are known by their id or a data attribute,
// so that they work wherever they are drawn. Screens add their rows when they install.
import { conventions, readPresses } from './clicks.ts'

/** The control that a click belongs to: by a selector that it or something around it matches, or by a rule. */
type Control = string | ((target: Element) => HTMLElement | null | undefined | false)

type Act<E extends HTMLElement = HTMLElement> = (control: E, event: Event) => void

interface Rows {
  /** Each that matches runs, in order, up to one that ends the handling. */
  clicks?: [control: Control, act: Act, then?: 'stop'][]
  /** The innermost that matches runs, after all of `clicks`. */
  actions?: [control: Control, act: Act][]
  /** The one that matches the field itself runs at every change of its text. */
  typing?: [field: string, act: Act<HTMLInputElement>][]
  /** The one that matches the field itself runs when a choice was made. */
  choices?: [field: string, act: Act<HTMLInputElement & HTMLSelectElement>][]
}

const clicks: NonNullable<Rows['clicks']> = conventions.map(([marked, act]) => [marked, (control) => act(control)])
const actions: NonNullable<Rows['actions']> = []
const typing: NonNullable<Rows['typing']> = []
const choices: NonNullable<Rows['choices']> = []

export function on(rows: Rows) {
  clicks.push(...(rows.clicks ?? []))
  add(actions, rows.actions)
  add(typing, rows.typing)
  add(choices, rows.choices)
}

/** One of these runs at a time: a second for the same control would be dead. */
function add<C, A>(known: [control: C, act: A][], more: [control: C, act: A][] = []) {
  for (const row of more) {
    if (known.some(([control]) => control === row[0])) throw new Error(`${row[0]} has its meaning already`)
    known.push(row)
  }
}

export function readControls() {
  readPresses((target, event) => {
    // All are found before any is carried out, since that may draw the clicked element anew.
    const found = clicks.map(([control, act, then]) => ({ control: find(control, target), act, then }))
    const action = innermost(target)
    for (const { control, act, then } of found) {
      if (!control) continue
      act(control, event)
      if (then === 'stop') return
    }
    action?.act(action.control, event)
  })
  document.addEventListener('input', (event) => follow(typing, event))
  document.addEventListener('change', (event) => follow(choices, event))
}

function find(control: Control, target: Element) {
  return typeof control === 'string' ? target.closest<HTMLElement>(control) : control(target)
}

/** A row that can be clicked may hold buttons of its own. */
function innermost(target: Element) {
  let found: { control: HTMLElement; act: Act } | undefined
  for (const [row, act] of actions) {
    const control = find(row, target)
    if (control && (!found || (found.control !== control && found.control.contains(control)))) found = { control, act }
  }
  return found
}

function follow<E extends HTMLElement>(rows: [field: string, act: Act<E>][], event: Event) {
  const { target } = event
  if (!(target instanceof HTMLElement)) return
  const row = rows.find(([field]) => target.matches(field))
  row?.[1](target as E, event)
}
