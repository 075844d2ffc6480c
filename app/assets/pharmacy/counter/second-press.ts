// A double click presses twice in one place, but the first press may have taken away what lay there: a result, a line,
// a dialog. The second counts only on the same control of the same record.
import { nameOf } from '../../draw.ts'

let last = { name: '', isCounter: false }

export function refuseStrayPresses() {
  for (const type of ['mousedown', 'click'] as const) addEventListener(type, judge, true)
}

function judge(event: MouseEvent) {
  const press = pressOn(event.target as Element)
  const isStray = event.detail > 1 && press.name !== last.name && (press.isCounter || last.isCounter)
  if (!isStray) last = press
  else {
    event.preventDefault()
    event.stopImmediatePropagation()
  }
}

function pressOn(target: Element) {
  const control = target.closest('button, a, input, select, textarea, [data-key]')
  const record = target.closest<HTMLElement>('[data-key]')?.dataset.key
  return { name: `${control && nameOf(control)} ${record}`, isCounter: target.closest('#v-pos') !== null }
}
