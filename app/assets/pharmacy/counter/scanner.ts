// A barcode scanner types wherever the focus is: into the field of an open dialog, or as presses on a button.
import { counterListens } from './keys.ts'
import { say } from './say.ts'
import { createScanner } from './scanner.rules.ts'

/** Fields that a barcode is meant for. It takes the place of what they held, and they are told by a "scan" event. */
const FOR_BARCODES = 'input[data-barcode]'
/** It takes what is scanned anywhere in its dialog. */
const HEARD = 'input[data-barcode="heard"]'
/** Fields in which people type as many digits as a barcode has. One keeps the focus for a moment after its dialog has closed. */
const LONG_NUMBERS = 'dialog[open] :is([type="tel"], #cSearch)'

interface Hearer {
  /** Answers how to take back what is typed from now on. */
  keep(): () => void
  take(code: string, target: Element): void
}

/** Other screens that take what is scanned on them, whatever holds the focus there. */
export const heardOn = new Map<string, Hearer>()

function hearerNow() {
  if (PH.$('dialog[open]') || document.documentElement.matches('.mlocked')) return
  for (const [view, hearer] of heardOn) if (PH.shown(view)) return hearer
}

/** `take` gets what is scanned at the counter. Any other field gets its own text back. */
export function readScanner(home: () => HTMLInputElement, take: (code: string) => void) {
  const scanner = createScanner()
  let takeBackAll = () => {}
  let takeBackScan = () => {}

  function read(event: KeyboardEvent) {
    const { key, timeStamp, target } = event
    const isSale = counterListens()
    if (event.repeat || !(target instanceof Element)) return
    const hearer = isSale ? undefined : hearerNow()
    if (!isSale && !hearer && !target.matches(FOR_BARCODES) && !PH.$('dialog[open]')) return
    const code = scanner.read(key, timeStamp, {
      amongLongNumbers: target.matches(LONG_NUMBERS),
      amongAmounts: target.matches(PH.moneyInput.sel),
    })
    if (scanner.isFirst() || scanner.isAfterRest()) {
      const field = keep(target)
      const rest = hearer?.keep()
      takeBackScan = () => {
        field()
        rest?.()
      }
      if (scanner.isFirst()) takeBackAll = takeBackScan
    }
    // A closed list would choose what begins with the digit.
    if (target instanceof HTMLSelectElement && /^\d$/.test(key)) event.preventDefault()
    if (!code && !scanner.isSecondEnd()) return
    event.preventDefault()
    event.stopImmediatePropagation()
    if (!code) return
    const takeBack = scanner.isAfterTyping() ? takeBackScan : takeBackAll
    if (hearer) {
      takeBack()
      return hearer.take(code, target)
    }
    if (target instanceof HTMLInputElement && target.matches(FOR_BARCODES)) return fill(target, code)
    if (target !== home()) takeBack()
    const heard = target.closest('dialog')?.querySelector<HTMLInputElement>(HEARD)
    if (heard) return fill(heard, code)
    if (isSale) take(code)
    else say(NOT_ADDED)
  }
  // Before a focused button takes the Enter for a press.
  document.addEventListener('keydown', read, true)
}

const NOT_ADDED = [
  'هذه النافذة لا تأخذ الباركود: لم يُضف الصنف الممسوح',
  'This window takes no barcodes: the scanned item was not added',
] as const

/** Answers how to take back what a scanner types from now on, with all that followed from it in the sale. */
function keep(field: Element) {
  if (!(field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement)) return () => {}
  const { value } = field
  const sale = PH.sale()
  const before = { ...sale, pay: { ...sale.pay }, hist: [...sale.hist] }
  return () => {
    if (field.value === value) return
    write(field, value)
    Object.assign(sale, before)
  }
}

function fill(field: HTMLInputElement, code: string) {
  write(field, code)
  field.dispatchEvent(new Event('scan', { bubbles: true }))
}

function write(field: HTMLInputElement | HTMLTextAreaElement, text: string) {
  field.value = text
  field.dispatchEvent(new InputEvent('input', { bubbles: true }))
}
