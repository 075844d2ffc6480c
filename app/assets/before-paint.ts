/**
 * Puts a step that measures the page off until the browser draws it, however often it is asked for until then. In the
 * middle of a script, measuring lays out the whole page once more.
 */
export function beforePaint(step: () => void) {
  let isPlanned = false
  return () => {
    if (isPlanned) return
    isPlanned = true
    requestAnimationFrame(() => {
      isPlanned = false
      step()
    })
  }
}
