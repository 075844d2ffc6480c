import { elements } from '../draw.ts'
import { html, type Markup } from '../markup.ts'
import { type Dock, isRtl, placeAt } from './instance.ts'
import {
  ARM,
  allTargets,
  middleOf,
  nextTarget,
  type Point,
  previewOf,
  REACH,
  type Scene,
  type Side,
  type Target,
  targetAt,
} from './target.rules.ts'

/** Pixels from the press until it is a drag and no click. */
const THRESHOLD = 5

interface Live {
  scene: Scene
  target?: Target
  /** The host's place in the window. */
  origin: Point
  ghostWidth: number
  /** Every place it may go to, when the keyboard carries it. */
  places?: Target[]
}

/** A panel on its way to another place, by pointer or by keyboard. */
export class Drags {
  #dock: Dock
  #live?: Live
  #stop?: AbortController

  constructor(dock: Dock) {
    this.#dock = dock
  }

  press(id: string, press: PointerEvent, source?: Element) {
    const dock = this.#dock
    if (!dock.editing() || press.button !== 0 || !Object.hasOwn(dock.options.panels, id)) return
    this.#end()
    this.#stop = new AbortController()
    const { signal } = this.#stop
    const move = (event: PointerEvent) => {
      const distance = Math.abs(event.clientX - press.clientX) + Math.abs(event.clientY - press.clientY)
      if (!this.#live && distance < THRESHOLD) return
      this.#live ??= this.#begin(id, source)
      const { origin, scene } = this.#live
      const point = { x: event.clientX - origin.x, y: event.clientY - origin.y }
      this.#show(targetAt(point, scene), point)
    }
    const release = () => {
      if (this.#live) swallowClick()
      this.#drop()
    }
    addEventListener('pointermove', move, { signal })
    addEventListener('pointerup', release, { signal })
    addEventListener('pointercancel', () => this.#end(), { signal })
  }

  #begin(id: string, source?: Element, keys?: Markup): Live {
    const dock = this.#dock
    const { host, panels } = dock.options
    dock.menu.close()
    document.body.classList.add('dk-dragging')
    source?.setAttribute('data-dk-src', '')
    const ghost = this.#part('.dk-ghost')
    ghost.replaceChildren(elements(html`<i data-icon="grip-vertical"></i><span>${dock.nameOf(id)}</span>${keys}`))
    TAV.icons(ghost)
    ghost.hidden = false
    // Each answer repairs and measures a whole tree, and a drag asks at every move.
    const allowed = new Map<string, boolean>()
    const { left, top } = host.getBoundingClientRect()
    return {
      origin: { x: left + host.clientLeft, y: top + host.clientTop },
      ghostWidth: ghost.offsetWidth || 120,
      scene: {
        id,
        isDocked: dock.inTree(id),
        area: dock.area ?? { x: 0, y: 0, w: 0, h: 0 },
        stacks: dock.laid?.stacks ?? [],
        panels,
        rtl: isRtl(),
        isAllowed(anchor, zone) {
          const key = `${zone} ${anchor ?? ''}`
          const known = allowed.get(key) ?? dock.canMove(id, anchor, zone)
          allowed.set(key, known)
          return known
        },
      },
    }
  }

  #show(target: Target | undefined, point: Point) {
    const live = this.#live as Live
    live.target = target
    this.#placeGhost(live, point)
    const preview = this.#part('.dk-prev')
    const compass = this.#part('.dk-cz')
    preview.hidden = !target
    compass.hidden = !target?.anchor
    if (!target) return
    placeAt(preview, previewOf(target))
    const text = this.#textOf(target)
    if (preview.textContent !== text) preview.textContent = text
    if (!target.anchor) return
    const { x, y } = middleOf(target.rect)
    const reach = ARM + REACH
    placeAt(compass, { x: x - reach, y: y - reach, w: 2 * reach, h: 2 * reach })
    for (const marker of compass.children as HTMLCollectionOf<HTMLElement>) {
      const side = marker.dataset.z as Side
      marker.hidden = !target.sides.includes(side)
      marker.classList.toggle('on', side === target.side)
    }
  }

  /** Beside the pointer, in reading direction, and inside the host. */
  #placeGhost({ ghostWidth, scene }: Live, point: Point) {
    const { w, h } = this.#dock.size()
    const x = scene.rtl ? point.x - 14 - ghostWidth : point.x + 14
    const left = Math.max(4, Math.min(x, w - ghostWidth - 4))
    const top = Math.max(4, Math.min(point.y + 10, h - 36))
    this.#part('.dk-ghost').style.translate = `${Math.round(left)}px ${Math.round(top)}px`
  }

  #textOf({ anchor, zone, side }: Target) {
    if (!anchor) return TAV.t('أعلى الشاشة', 'Top of the screen')
    if (side !== 'c') return ''
    const name = this.#dock.nameOf(anchor)
    return zone === 'back'
      ? TAV.t(`إعادة إلى ${name}`, `Back into ${name}`)
      : TAV.t(`تبويب مع ${name}`, `Tab with ${name}`)
  }

  /** Carries a panel by keyboard: an arrow to the next place, Enter to drop it, Escape to leave it. Answers whether it took the key. */
  key(id: string, { key, ctrlKey }: KeyboardEvent) {
    const side = ARROWS[key]
    const isCarried = Boolean(this.#live?.places)
    if (isCarried && (key === 'Enter' || key === ' ')) this.#drop()
    else if (side && (ctrlKey || isCarried)) this.#carry(id, side)
    else {
      if (isCarried && key === 'Tab') this.#end()
      return false
    }
    return true
  }

  #carry(id: string, direction: Exclude<Side, 'c'>) {
    if (!this.#live) {
      this.#live = this.#begin(id, undefined, html`<kbd>Enter</kbd>`)
      this.#live.places = allTargets(this.#live.scene)
    }
    const { scene, target, places = [], ghostWidth } = this.#live
    const own = scene.stacks.find(({ p }) => p.includes(id))?.rect ?? scene.area
    const next = nextTarget(places, middleOf(target ? previewOf(target) : own), direction) ?? target
    if (!next) return this.#end()
    // The name lies clear of the compass and of what the place says.
    const { x, y, w, h } = previewOf(next)
    this.#show(next, {
      x: x + w / 2 + (scene.rtl ? 1 : -1) * (14 + ghostWidth / 2),
      y: next.side === 'c' ? y : y + h - 50,
    })
  }

  #drop() {
    const live = this.#live
    this.#end()
    if (live?.target) this.#dock.move(live.scene.id, live.target.anchor, live.target.zone)
  }

  /** Leaves the panel where it was. Answers whether one was on its way. */
  cancel() {
    const live = this.#live
    this.#end()
    // The button is still down: its release would click what lies under the pointer.
    if (live && !live.places) addEventListener('pointerup', swallowClick, { once: true, capture: true })
    return Boolean(live)
  }

  #end() {
    this.#stop?.abort()
    if (!this.#live) return
    this.#live = undefined
    document.body.classList.remove('dk-dragging')
    for (const part of ['.dk-prev', '.dk-cz', '.dk-ghost']) this.#part(part).hidden = true
    for (const source of document.querySelectorAll('[data-dk-src]')) source.removeAttribute('data-dk-src')
  }

  #part(name: string) {
    return this.#dock.controls?.effects.querySelector(name) as HTMLElement
  }
}

const ARROWS: Partial<Record<string, Exclude<Side, 'c'>>> = {
  ArrowLeft: 'left',
  ArrowRight: 'right',
  ArrowUp: 'top',
  ArrowDown: 'bottom',
}

/** The click that a release produces comes before the next task. */
function swallowClick() {
  const swallow = (click: Event) => {
    click.preventDefault()
    click.stopImmediatePropagation()
  }
  addEventListener('click', swallow, { once: true, capture: true })
  setTimeout(() => removeEventListener('click', swallow, { capture: true }))
}
