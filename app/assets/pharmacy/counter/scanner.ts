// A barcode scanner types wherever the focus is.
import { counterListens } from './keys.ts'
import { createScanner } from './scanner.rules.ts'

/** A field that isn't meant for barcodes gets its own text back. */
export function readScanner(home: () => HTMLInputElement, take: (code: string) => void) {
  const scanner = createScanner()
  let field: HTMLInputElement | undefined
  let before = ''

  function read(event: KeyboardEvent) {
    if (event.repeat || !counterListens()) return
    const code = scanner.read(event.key, event.timeStamp)
    if (scanner.isFirst()) {
      field = event.target instanceof HTMLInputElement ? event.target : undefined
      before = field?.value ?? ''
    }
    if (!code) return
    event.preventDefault()
    event.stopImmediatePropagation()
    if (field && field !== home()) {
      field.value = before
      field.dispatchEvent(new InputEvent('input', { bubbles: true }))
    }
    take(code)
  }
  // Before a focused button takes the Enter for a press.
  document.addEventListener('keydown', read, true)
}
