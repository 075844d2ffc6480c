// The dialogs that ask for something and carry it out. They all check, refuse, log, close and tell in the same way.
import { today } from '../dates/today.ts'
import { draw, elements } from '../draw.ts'
import { html, type Markup } from '../markup.ts'
import { allowed } from '../shell/capability.ts'
import { dialogHead } from '../shell/dialog-head.ts'
import { worded } from '../shell/screens.ts'
import type { Pair } from '../wording/pair.rules.ts'
import type { Answer, Done } from './answer.rules.ts'
import { type Entry, type Field, type Fields, FRACTION, readEntry, type Values } from './entries.rules.ts'
import { controlOf, type Follower, fieldMarkup, showFault, showFollower, typedIn } from './fields.ts'

export interface Form<F extends Fields> {
  title: Pair
  /** 420 wide, or 600 or 820. */
  size?: 'm' | 'w'
  /** In the order in which they are checked. */
  fields: F
  /** Where the fields stand, and what else does, when they don't just follow one another. */
  body?(fields: Record<keyof F, Markup>): Markup
  /** The fields that have no place beside the present entries. They are neither shown nor checked, and read as empty. */
  without?(values: Values<F>): (keyof F)[]
  /** What fields hold and say for as long as nobody types into them. Until then their entry counts as empty. */
  follows?(values: Values<F>): Followers<F>
  /** Said for all required fields that are empty, in place of the first one's own refusal. */
  missing?(fields: (keyof F)[]): Pair
  /** What follows from the present entries, in the foot. */
  sum?(values: Values<F>): Markup
  /** The field that has the focus at first, when that isn't the first one. */
  focus?: keyof F
  /** It comes filled in: what is still needed shows at once. */
  isFilled?: boolean
  submit: Pair
  submitId?: string
  /** The right that it needs. */
  cap?: string
  /** Submitting waits for this. A form that can say what is missing does that instead. */
  isReady?(values: Values<F>): boolean
  /** "Cancel" unless something else is said; false for none. */
  cancel?: Pair | false
  /** More buttons, before the others. */
  more?: Markup
  /**
   * The rule that carries it out with the checked values: it refuses and has changed nothing, or it has applied everything
   * and may say what to log and to tell. The form then closes, draws and tells.
   */
  act(values: Values<F>): Answer<keyof F> | Promise<Answer<keyof F>>
  /** It stays open and comes back empty, for the next one. */
  again?: boolean
  /** Draws what the act changed, when that is less than the shown screens. */
  redraw?(): void
}

export type Followers<F extends Fields> = { [Name in keyof F]?: Follower }

/**
 * Adds the dialog to the page and answers the function that opens it; `PH.openDlg` and `data-dlg` open it too. It is
 * described anew each time it opens, so that texts, choices and first values fit what it is opened for.
 */
export function addForm<F extends Fields, For = void>(name: string, describe: (asked?: For) => Form<F>) {
  PH.addDialog(html`<dialog class="dlg" id="dlg-${name}" aria-labelledby="${name}-title"></dialog>`)
  const dialog = PH.dlg(name) as HTMLDialogElement
  const submitButton = () => dialog.querySelector('[type="submit"]') as HTMLButtonElement
  const fieldOf = (field: keyof F) => dialog.querySelector(`[data-field="${String(field)}"]`) as HTMLElement
  let form: Form<F>
  let asked: For | undefined
  let isBusy = false

  dialog.addEventListener('beforetoggle', (event) => {
    if (event.newState !== 'open') return
    form = describe(asked)
    if (form.cap) {
      dialog.dataset.cap = form.cap
      if (!allowed(form.cap)) return event.preventDefault()
    }
    fill()
  })
  dialog.addEventListener('input', ({ target }) => {
    const field = (target as Element).closest<HTMLElement>('[data-field]')
    if (field) {
      showFault(field)
      field.toggleAttribute('data-own', typedIn(field) !== '')
    }
    follow()
  })
  // What follows again from the other entries shows once the focus has left.
  dialog.addEventListener('focusout', () => form.follows && setTimeout(() => dialog.open && follow()))
  dialog.addEventListener('focusin', ({ target }) => {
    if (target instanceof HTMLInputElement && target.closest('[data-follows]:not([data-own])')) target.select()
  })
  document.addEventListener('langchange', () => dialog.open && follow())
  dialog.addEventListener('submit', (event) => {
    event.preventDefault()
    if (!isBusy) void submit()
  })
  dialog.addEventListener('keydown', (event) => {
    // Enter takes a proposal over.
    const proposal = (event.target as Element).closest<HTMLElement>('[data-follows]:has([aria-required])')
    if (event.key === 'Enter' && proposal && typedIn(proposal)) proposal.dataset.own = ''
    // The Enter that opened the dialog may still be down.
    if (event.key === 'Enter' && event.repeat && !(event.target as Element).matches('textarea')) event.preventDefault()
  })
  // What is being carried out can't be called off any more.
  dialog.addEventListener('cancel', (event) => isBusy && event.preventDefault())
  dialog.addEventListener('click', (event) => isBusy && event.stopPropagation(), true)

  return (given?: For) => {
    if (dialog.open) return start(given)
    asked = given
    PH.openDlg(name)
    asked = undefined
  }

  function fill() {
    dialog.className = `dlg ${form.size ?? ''}`
    dialog.replaceChildren(elements(formMarkup(name, form)))
    follow()
    const focus = (form.isFilled && showFaults(read())[0]?.name) || form.focus
    if (focus) controlOf(fieldOf(focus)).autofocus = true
  }

  function showFaults(entries: ReturnType<typeof read>) {
    const faults = entries.flatMap(([name, { fault }]) => (fault ? [{ name, fault }] : []))
    for (const { name, fault } of faults) showFault(fieldOf(name), fault)
    return faults
  }

  /** Anew, in the open dialog. */
  function start(given?: For) {
    form = describe(given)
    fill()
    const first = (fields: string) => dialog.querySelector<HTMLInputElement>(`.dlg-b ${fields}`)
    ;(first('[autofocus]') ?? first(':is(input, select, textarea):enabled'))?.focus()
  }

  /** Draws what depends on the entries. */
  function follow() {
    for (const [field, follower] of Object.entries(form.follows?.(valuesOf(read())) ?? {})) {
      if (follower) showFollower(fieldOf(field), form.fields[field] as Field, follower)
    }
    const absent = form.without?.(valuesOf(read())) ?? []
    for (const field of Object.keys(form.fields)) fieldOf(field).hidden = absent.includes(field)
    const values = valuesOf(read())
    const sum = dialog.querySelector('.dlg-f > .sum')
    if (sum && form.sum) draw(sum, form.sum(values))
    submitButton().disabled = form.isReady?.(values) === false
  }

  function read() {
    return Object.entries(form.fields).map(([name, field]): [name: keyof F, entry: Entry] => {
      const place = fieldOf(name)
      // What follows from the other entries is nobody's own.
      if (place.matches('[data-follows]:not([data-own])')) return [name, readEntry(field, '', today())]
      if (place.hidden)
        return [name, readEntry({ ...field, required: undefined }, field.kind !== 'tick' && '', today())]
      return [name, readEntry(field, typedIn(place), today())]
    })
  }

  async function submit() {
    const entries = read()
    const faults = showFaults(entries)
    // A fraction in any amount comes before what is missing.
    const first = faults.find(({ fault }) => fault === FRACTION) ?? faults[0]
    if (first) {
      const missing = entries.flatMap(([name, { value, fault }]) =>
        fault && !value && !Number.isNaN(value) ? [name] : [],
      )
      return refuse((missing.includes(first.name) && form.missing?.(missing)) || first.fault, first.name)
    }

    const answer = await carryOut(valuesOf(entries))
    if (!answer) return
    if (answer.refusal === 'told') {
      if (answer.field) controlOf(fieldOf(answer.field)).focus()
      return
    }
    if (answer.refusal) {
      if (answer.field) showFault(fieldOf(answer.field), answer.refusal)
      return refuse(answer.refusal, answer.field)
    }
    // Only the pharmacy has an activity log.
    const { actLog } = PH as { actLog?(...entry: NonNullable<Done['log']>): void }
    if (answer.log) actLog?.(...answer.log)
    if (form.again) start()
    else PH.closeDlg(name)
    if (form.redraw) form.redraw()
    else PH.renderAll()
    if (answer.told) TAV.toast(PH.T(answer.told))
  }

  async function carryOut(values: Values<F>): Promise<Answer<keyof F>> {
    isBusy = true
    submitButton().ariaBusy = 'true'
    try {
      return (await form.act(values)) ?? {}
    } catch (reason) {
      console.error(`The form "${name}" failed`, reason)
      const [ar, en] = UNKNOWN
      TAV.toast(TAV.t(ar, en), 'info')
    } finally {
      isBusy = false
      submitButton().ariaBusy = null
    }
  }

  function refuse(reason: Pair, field?: keyof F) {
    TAV.toast(PH.T(reason), 'info')
    if (!field) return
    const control = controlOf(fieldOf(field))
    control.focus()
    if (control.matches('input')) control.select()
  }
}

const UNKNOWN: Pair = [
  'حدث خطأ غير متوقع — تحقّق مما سُجّل قبل أن تعيد المحاولة',
  'An unexpected error — check what was recorded before you try again',
]

const valuesOf = <F extends Fields>(entries: [keyof F, Entry][]) =>
  Object.fromEntries(entries.map(([name, { value }]) => [name, value])) as Values<F>

function formMarkup<F extends Fields>(name: string, form: Form<F>) {
  const { title, fields, body, sum, more, cancel = ['إلغاء', 'Cancel'], submit, submitId = `${name}-ok` } = form
  const all = Object.entries(fields)
  const drawn = all.map(([each, field]) => [each, fieldMarkup(name, each, field, all.length === 1)] as const)
  return html`<form novalidate>
    ${dialogHead(`${name}-title`, title)}
    <div class="dlg-b">${body ? body(Object.fromEntries(drawn) as Record<keyof F, Markup>) : html`<div class="form">${drawn.map(([, each]) => each)}</div>`}</div>
    <div class="dlg-f">${sum && html`<span class="sum" role="status"></span>`}${more}
      ${cancel && html`<button class="btn" type="button" data-close>${worded(cancel)}</button>`}
      <button class="btn p" type="submit" id="${submitId}">${worded(submit)}</button></div>
  </form>`
}
