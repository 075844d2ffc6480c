import { isRtl } from './popup.ts'

interface Actions {
  goTo(position: number): void
  step(places: 1 | -1): void
  closeFocused(): void
}

/** The page's own keys, all with Alt. They go by the place of the key, so that they work in either keyboard layout. */
export function watchKeys({ goTo, step, closeFocused }: Actions) {
  const actionOf = ({ code, ctrlKey, repeat }: KeyboardEvent) => {
    if (ctrlKey) {
      if (code === 'ArrowRight') return () => step(isRtl() ? -1 : 1)
      if (code === 'ArrowLeft') return () => step(isRtl() ? 1 : -1)
      return undefined
    }
    const digit = /^(?:Digit|Numpad)([1-8])$/.exec(code)?.[1]
    if (digit) return () => goTo(Number(digit) - 1)
    // A key held down would close one tab after another.
    if (code === 'KeyW') return () => repeat || closeFocused()
    return undefined
  }

  addEventListener(
    'keydown',
    (event) => {
      if (!event.altKey || event.shiftKey || event.metaKey || isBlocked()) return
      const act = actionOf(event)
      if (!act) return
      event.preventDefault()
      event.stopImmediatePropagation()
      act()
    },
    true,
  )
}

const isBlocked = () => document.documentElement.matches('.mlocked') || PH.$('dialog:modal') !== null
