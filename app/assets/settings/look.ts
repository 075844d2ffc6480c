// The marks of the look on the page: on its root for the whole device, on each view for its density.
// The head script of the page sets those of the root from the same document before the first paint.

/** From this width on a view has room to spare, in px. */
const WIDE = 1600

export function applyLook() {
  const { dataset } = document.documentElement
  const { font, density, accent } = PH.ui.state().g
  mark('cuFont', font, 'm')
  mark('cuDensity', density === 'compact' && density, false)
  mark('cuAccent', accent, 'green')

  function mark(name: string, value: unknown, usual: unknown) {
    if (value && value !== usual) dataset[name] = String(value)
    else delete dataset[name]
  }
}

/**
 * As last laid out; 0 while it is hidden. A change is told before it is painted. Measured in the middle of a script, the
 * page would be laid out for it.
 */
const widthOf = new WeakMap<Element, number>()
const widths = new ResizeObserver((changes) => {
  for (const { target, borderBoxSize } of changes) {
    widthOf.set(target, borderBoxSize[0]?.inlineSize ?? 0)
    applyDensity(target as HTMLElement)
  }
})
const watched = new WeakSet<Element>()

export function applyDensity(view: HTMLElement) {
  const density = densityOf(view)
  const classes = view.classList
  const changes = classes.contains('cu-compact') !== (density === 'compact')
  classes.toggle('cu-compact', density === 'compact')
  classes.toggle('cu-comfy', density === 'comfortable')
  if (changes) PH.ui.later?.()
  if (watched.has(view)) return
  watched.add(view)
  widths.observe(view)
}

function densityOf(view: HTMLElement) {
  const chosen = PH.ui.get(`${screenOf(view)}.density`) || PH.ui.get('g.density')
  if (chosen !== 'auto') return chosen
  const width = widthOf.get(view)
  if (width) return width >= WIDE ? 'compact' : 'comfortable'
  if (view.classList.contains('cu-compact')) return 'compact'
  return view.classList.contains('cu-comfy') && 'comfortable'
}

export const views = () => [...document.querySelectorAll<HTMLElement>('.content > .view')]

export const screenOf = (view: Element) => view.id.replace(/^v-/, '')
