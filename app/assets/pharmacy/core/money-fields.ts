// `PH.moneyInput`: the page's amount fields, which group their digits as somebody types.

import { FRACTION } from '../../forms/entries.rules.ts'
import { offer } from '../../shell/offer.ts'
import { numBad } from '../../wording/numbers.rules.ts'
import { grouped, moveSelection } from './money-fields.rules.ts'
import type {} from './ph.ts'

declare module '../../shell/ph.ts' {
  interface PageShell {
    moneyInput: {
      /** Groups the digits of one field, when it is an amount field. */
      fmt(field: HTMLInputElement): void
      /** Groups those of every amount field inside the element, or on the page. */
      scan(root?: ParentNode): void
      /** What amount fields match. */
      sel: string
      ids: readonly string[]
    }
    /** Whether an amount field inside the element holds a fraction: it is then marked, focused and told about. */
    fracIn(inside: ParentNode | string): boolean
  }
}

/** Amount fields of the forms that don't carry `data-money`. */
const ids = [
  ...['eAmt', 'wdAmt', 'ctAmt', 'mAmt', 'dbAmt', 'ofSfAmt', 'ofOpAmt', 'hrLnAmt', 'hrPdAmt', 'hrAjAmt', 'hrBkAmt'],
  ...['hrSetMax', 'hrERate', 'oCash', 'tmAmt', 'spAmt', 'zCount', 'zCard', 'zKeep', 'ptLimit', 'iPrice', 'iCost'],
  ...['xiPrice', 'prCuPrice', 'sptCost'],
]
const sel = ['input[data-money]', ...ids.map((id) => `input#${id}`)].join()

export function groupAmounts() {
  offer({ moneyInput: { fmt, scan, sel, ids }, fracIn })
  // Before the listeners of the screens, which read the field.
  addEventListener('input', formatTarget, true)
  addEventListener('focusin', formatTarget, true)
  addEventListener('input', ({ target }) => {
    if (!(target instanceof HTMLInputElement) || target.dataset.fraction === undefined || numBad(target.value)) return
    delete target.dataset.fraction
    target.ariaInvalid = null
  })
  addEventListener(
    'toggle',
    ({ target }) => {
      if (target instanceof HTMLDialogElement && target.open) PH.moneyInput.scan(target)
    },
    true,
  )
}

function fracIn(inside: ParentNode | string) {
  const place = typeof inside === 'string' ? PH.$(inside) : inside
  const fields = [...(place?.querySelectorAll<HTMLInputElement>(sel) ?? [])]
  const field = fields.find(({ disabled, value }) => !disabled && numBad(value))
  if (!field) return false
  field.dataset.fraction = ''
  field.ariaInvalid = 'true'
  field.focus()
  TAV.toast(PH.T(FRACTION), 'info')
  return true
}

function formatTarget({ target }: Event) {
  if (target instanceof HTMLInputElement) PH.moneyInput.fmt(target)
}

function scan(root: ParentNode = document) {
  for (const field of root.querySelectorAll<HTMLInputElement>(sel)) PH.moneyInput.fmt(field)
}

function fmt(field: HTMLInputElement) {
  if (!field.matches(sel)) return
  const typed = field.value
  const text = grouped(typed)
  if (text === typed) return
  const selection = { start: field.selectionStart ?? typed.length, end: field.selectionEnd ?? typed.length }
  field.value = text
  if (document.activeElement !== field) return
  const { start, end } = moveSelection(typed, text, selection)
  field.setSelectionRange(start, end)
}
