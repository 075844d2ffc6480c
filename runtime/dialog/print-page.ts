/*
 * Shows the print form and turns it into a choice of printer and copies. `askPrint` runs inside
 * the dialog page, where it is put as source text, so it can use only the page's globals and the
 * functions that are written there with it.
 */
import { element } from './elements.ts'

export interface PrintView {
  printers: { name: string; label: string }[]
  /** The printer that is chosen at first. */
  printer: string
  copies: number
  /** The paper's size, in words. */
  paper: string
}

export interface PrintChoice {
  /** Empty: a PDF file in place of a printer. */
  printer: string
  copies: number
}

/** In the page: answers with the chosen printer, or with null when the person gives up. */
export function askPrint(view: PrintView) {
  return new Promise<PrintChoice | null>((answer) => {
    const arabic = document.dir === 'rtl'
    // The empty value stands for the file, both here and in the answer.
    const toFile = new Option(arabic ? 'حفظ كملف PDF' : 'Save as PDF', '')
    const printer = element('select', {}, ...view.printers.map(({ name, label }) => new Option(label, name)), toFile)
    printer.value = view.printer
    const copies = element('input', { type: 'number', min: '1', max: '99', value: String(view.copies) })
    const print = () => {
      // An empty field gives NaN and so counts as 1. Then 2.4 becomes 2, 0 becomes 1 and 150
      // becomes 99.
      const count = Math.round(copies.valueAsNumber) || 1
      answer({ printer: printer.value, copies: Math.min(99, Math.max(1, count)) })
    }
    const main = element('button', { className: 'main', onclick: print })
    const follow = () => {
      copies.disabled = !printer.value
      const words = arabic ? ['طباعة', 'حفظ'] : ['Print', 'Save']
      main.textContent = words[printer.value ? 0 : 1] ?? ''
    }
    printer.onchange = follow
    // Needed once at the start, since the main button has no text until then.
    follow()

    document.body.replaceChildren(
      element(
        'main',
        { className: 'print' },
        element('label', {}, arabic ? 'الطابعة' : 'Printer', printer),
        element('label', {}, arabic ? 'النسخ' : 'Copies', copies),
        element('span', {}, arabic ? 'الورق' : 'Paper'),
        element('span', {}, view.paper),
      ),
      element('footer', {}, element('button', { onclick: () => answer(null) }, arabic ? 'إلغاء' : 'Cancel'), main),
    )
    document.onkeydown = (event) => {
      // Only the copies field needs this; a focused button is pressed by Enter anyway.
      if (event.key === 'Escape') answer(null)
      else if (event.key === 'Enter' && event.target === copies && !event.repeat) print()
    }
    main.focus()
  })
}
