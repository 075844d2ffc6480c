// Whatever a click convention makes clickable is reached with Tab and pressed with Enter or Space, like a button.

const CLICKABLE =
  '[data-go], [data-toast], [data-lang], [data-menu], [data-mini], [data-theme-toggle], [data-dlg], [data-close], ' +
  '[data-tabgo], [data-tabs] > .tab, .chips:is([data-single], [data-multi]) .chip'
const NATIVE = 'button, a[href], input, select, textarea, summary'

export function openToKeyboard() {
  makeReachable(document.documentElement)
  // Screens draw their rows again and again.
  new MutationObserver((changes) => {
    for (const { addedNodes } of changes) {
      for (const node of addedNodes) if (node instanceof Element) makeReachable(node)
    }
  }).observe(document.documentElement, { childList: true, subtree: true })

  document.addEventListener('keydown', (event) => {
    const { target, key } = event
    if (event.defaultPrevented || (key !== 'Enter' && key !== ' ')) return
    if (!(target instanceof HTMLElement) || !target.matches(CLICKABLE) || target.matches(NATIVE)) return
    event.preventDefault() // Space would scroll
    if (!event.repeat) target.click()
  })
}

function makeReachable(root: Element) {
  for (const element of [root, ...root.querySelectorAll(CLICKABLE)]) {
    if (!element.matches(CLICKABLE) || element.matches(NATIVE)) continue
    if (!element.hasAttribute('tabindex')) element.setAttribute('tabindex', '0')
    // A row stays a row, and what holds controls of its own is no button.
    const isButton = !element.matches('tr, td, th, li, [role]') && !element.querySelector(`${NATIVE}, [tabindex]`)
    if (isButton) element.setAttribute('role', 'button')
  }
}
