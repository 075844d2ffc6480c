import { html, type Markup } from './markup.ts'

/** The only place where markup becomes elements. */
export function elements(markup: Markup): DocumentFragment {
  const template = document.createElement('template')
  template.innerHTML = String(markup)
  return template.content
}

export interface DrawOptions {
  /** Every block is made anew, even where somebody types: for a form that must come back empty. */
  fresh?: boolean
}

type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement

interface Block {
  node: ChildNode
  /** Its markup; empty when it shows something older. */
  source: string
  /** What its fields held when it was drawn. */
  fields: [field: Field, entry: string][]
}

/** The names and the markup of the blocks that a piece of markup makes: while it stays the same it isn't parsed again. */
type Outline = { name: string; source: string }[]

interface Piece {
  text: string
  outline: Outline
  nodes(): ChildNode[]
}

interface Drawing {
  markup: Markup
  outlines: Map<string, Outline>
  blocks: Map<string, Block>
  /** A block still shows something older, because somebody is at work in it. */
  waits: boolean
}

const drawings = new WeakMap<Element, Drawing>()
const waiting = new Set<Element>()
let views: Set<string> | undefined
let pressed: Node | null = null
/** The field whose change is told while the focus leaves it. What the focus moves to may stand beside it. */
let left: Node | null = null

/**
 * Makes the children of a container equal to the markup, block by block. A block is a direct child, known by its
 * `data-key` or else by its place: it stays as it is, with all that other modules did to it, until its markup changes,
 * and is then replaced whole.
 *
 * A field that holds something else than was drawn counts as changed, so that a refused entry doesn't stay. An entry
 * that must outlive the next drawing therefore belongs in the data that the markup is made from.
 *
 * A block waits while somebody types in it or presses something in it: replacing it would lose the undo or the click.
 */
export function draw(container: Element, markup: Markup, { fresh = false }: DrawOptions = {}) {
  views?.add(container.closest('.view')?.id.replace(/^v-/, '') ?? '')
  watchPeople()
  const before = drawings.get(container)
  if (before && !fresh && isUnchanged(before, markup)) return
  if (!before) container.replaceChildren()
  const focused = container.contains(document.activeElement) ? focusedControl() : null

  const blocks = new Map<string, Block>()
  let waits = false
  const pieces = piecesOf(markup, before?.outlines)
  for (const { key, source, make } of blocksOf(pieces ?? [wholeOf(markup)])) {
    const old = before?.blocks.get(key)
    const stays = old && !fresh && old.source === source && isAsDrawn(old)
    const inUse = old && !fresh && !stays && isInUse(old.node)
    if (inUse) waits = true
    blocks.set(key, inUse ? { ...old, source: '' } : stays ? old : make())
  }
  const leaving = fresh
    ? []
    : [...(before?.blocks ?? [])].filter(([key, { node }]) => !blocks.has(key) && isInUse(node))
  const after: Drawing = {
    markup,
    outlines: new Map(pieces?.map(({ text, outline }) => [text, outline])),
    blocks: withLeaving(blocks, leaving, before),
    waits: waits || leaving.length > 0,
  }

  arrange(container, before, after)
  drawings.set(container, after)
  if (after.waits) waiting.add(container)
  else waiting.delete(container)
  if (focused && !focused.isConnected) refocus(focused, before, after)
}

/** Runs a render function and answers the views that it drew into, "" for what lies outside every view. */
export function viewsDrawnBy(render: () => void): Set<string> {
  const outer = views
  const found = new Set<string>()
  views = found
  try {
    render()
  } finally {
    views = outer
    for (const view of found) outer?.add(view)
  }
  return found
}

/** Text between elements is a block too: it keeps neighbours apart. */
function* blocksOf(pieces: Piece[]) {
  const times = new Map<string, number>()
  for (const { outline, nodes } of pieces) {
    for (const [i, { name, source }] of outline.entries()) {
      const time = times.get(name) ?? 0
      times.set(name, time + 1)
      yield { key: `${name} ${time}`, source, make: () => blockOf(nodes()[i] as ChildNode, source) }
    }
  }
}

function blockOf(node: ChildNode, source: string): Block {
  const fields = node instanceof Element ? [...node.querySelectorAll<Field>('input, select, textarea')] : []
  return { node, source, fields: fields.map((field) => [field, entryOf(field)]) }
}

/** Nothing when the pieces can't be parsed one by one. */
function piecesOf({ pieces }: Markup, known: Drawing['outlines'] = new Map()) {
  if (!pieces) return undefined
  const read: Piece[] = []
  for (const piece of pieces) {
    const text = String(piece)
    const outline = known.get(text)
    let nodes = outline ? undefined : nodesOf(piece)
    if (!outline && !nodes) return undefined
    read.push({
      text,
      outline: outline ?? outlineOf(nodes ?? []),
      nodes: () => {
        nodes ??= nodesOf(piece) ?? []
        return nodes
      },
    })
  }
  return read
}

function wholeOf(markup: Markup): Piece {
  const nodes = [...elements(markup).childNodes]
  return { text: String(markup), outline: outlineOf(nodes), nodes: () => nodes }
}

/** Nothing when the piece leaves an element open: what follows would belong into it. */
function nodesOf(piece: Markup) {
  const nodes = [...elements(html`${piece}<!---->`).childNodes]
  return nodes.pop() instanceof Comment ? nodes : undefined
}

function outlineOf(nodes: ChildNode[]): Outline {
  return nodes.map((node) =>
    node instanceof Element
      ? { name: `=${node.getAttribute('data-key') ?? ''}`, source: node.outerHTML }
      : { name: node.nodeName, source: node.nodeValue ?? '' },
  )
}

const isUnchanged = ({ markup, blocks, waits }: Drawing, next: Markup) =>
  !waits && String(markup) === String(next) && [...blocks.values()].every(isAsDrawn)

const isAsDrawn = ({ fields }: Block) => fields.every(([field, entry]) => entryOf(field) === entry)

function entryOf(field: Field) {
  if (field instanceof HTMLSelectElement) return Array.from(field.selectedOptions, ({ index }) => index).join()
  return field.type === 'checkbox' || field.type === 'radio' ? String((field as HTMLInputElement).checked) : field.value
}

// What loses its undo or closes when it is replaced. Everything else only needs the focus back.
const BUSY =
  'textarea, select:open, [contenteditable]:not([contenteditable="false"]), ' +
  'input:not([type="checkbox"], [type="radio"], [type="button"], [type="submit"], [type="reset"])'

/** While a list is open, the focus is on one of its options. */
const focusedControl = () => document.activeElement?.closest('select') ?? document.activeElement

function isInUse(node: Node) {
  const focused = focusedControl()
  return node.contains(pressed) || node.contains(left) || (node.contains(focused) && Boolean(focused?.matches(BUSY)))
}

/** Blocks that left the markup while in use stay behind their old neighbours. */
function withLeaving(blocks: Map<string, Block>, leaving: [string, Block][], before: Drawing | undefined) {
  if (!leaving.length || !before) return blocks
  const order = [...blocks]
  const old = [...before.blocks.keys()]
  for (const [key, block] of leaving) {
    const neighbour = old[old.indexOf(key) - 1]
    order.splice(order.findIndex(([each]) => each === neighbour) + 1, 0, [key, { ...block, source: '' }])
  }
  return new Map(order)
}

function arrange(container: Element, before: Drawing | undefined, after: Drawing) {
  const staying = new Set(Array.from(after.blocks.values(), ({ node }) => node))
  for (const { node } of before?.blocks.values() ?? []) if (!staying.has(node)) node.remove()
  let next = container.firstChild
  for (const node of staying) {
    // A field that is moved loses its undo, so that the others make way.
    while (next && next !== node && node.parentNode === container && isInUse(node)) {
      const aside = next
      next = next.nextSibling
      container.moveBefore(aside, null)
    }
    if (node === next) next = next.nextSibling
    // Moved like this, an element keeps the focus.
    else if (node.parentNode === container) container.moveBefore(node, next)
    else container.insertBefore(node, next)
  }
}

/** Gives the focus to the element that took the place of the focused one. */
function refocus(lost: Element, before: Drawing | undefined, after: Drawing) {
  const [key = ''] = [...(before?.blocks ?? [])].find(([, { node }]) => node.contains(lost)) ?? []
  const block = after.blocks.get(key)?.node
  if (!(block instanceof HTMLElement)) return
  const name = nameOf(lost)
  const same = [block, ...block.querySelectorAll<HTMLElement>(lost.localName)].find((each) => nameOf(each) === name)
  if (!same) return
  const tabindex = lost.getAttribute('tabindex')
  if (tabindex !== null) same.setAttribute('tabindex', tabindex)
  same.focus({ preventScroll: true })
}

/** What an element keeps when it is drawn again: its kind, its name and what it is for. */
export function nameOf(element: Element) {
  const marks = [...element.attributes].filter(({ name }) => /^(id|name|data-.*)$/.test(name))
  return [element.localName, ...marks.map(({ name, value }) => `${name}=${value}`)].join(' ')
}

let watches = false

/** Draws what waited as soon as the focus has left, or the press is over. */
function watchPeople() {
  if (watches) return
  watches = true
  const press = (target: EventTarget | null) => {
    pressed = target instanceof Node ? target : null
  }
  // Both the new focus and the click of a press follow these events in the same task.
  addEventListener('focusout', () => waiting.size && setTimeout(drawWaiting), true)
  const leave = ({ target }: Event) => {
    if (document.activeElement !== document.body || !(target instanceof Node)) return
    left = target
    setTimeout(() => {
      left = null
      drawWaiting()
    })
  }
  addEventListener('change', leave, true)
  for (const end of ['pointerup', 'pointercancel']) {
    addEventListener(
      end,
      () =>
        setTimeout(() => {
          press(null)
          drawWaiting()
        }),
      true,
    )
  }
  addEventListener('pointerdown', ({ target }) => press(target), true)
  // The click has found its element, and what its handlers draw may show at once.
  addEventListener('click', () => press(null), true)
}

function drawWaiting() {
  for (const container of [...waiting]) {
    const drawing = drawings.get(container)
    if (drawing && container.isConnected) draw(container, drawing.markup)
    else waiting.delete(container)
  }
}
