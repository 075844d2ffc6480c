// The links of the side bar: their order inside their groups, which are hidden, and which are pinned at the top.

/** What a link is for someone who arranges the side bar. */
export interface NavLink {
  id: string
  element: HTMLElement
  /** The list it belongs to: the side bar's own for a link without a group. */
  home: HTMLElement
  /** Its group's name; nothing for a link that stands alone. */
  group?: string
  /** Neither hidden nor pinned. */
  fixed: boolean
}

/** The list that each link was first seen in. The order of first sight is the one that a reset brings back. */
const homes = new Map<HTMLElement, HTMLElement>()
let pins: HTMLElement | undefined

export const linksInPage = () => [...document.querySelectorAll<HTMLElement>('.side-nav .nav-item[data-go]')]

export function navLinks(): NavLink[] {
  for (const element of linksInPage()) {
    if (!homes.has(element) && element.parentElement) homes.set(element, element.parentElement)
  }
  for (const element of homes.keys()) if (!element.isConnected) homes.delete(element)
  return Array.from(homes, ([element, home]) => {
    const id = element.dataset.go ?? ''
    return { id, element, home, group: home.dataset.grp, fixed: isFixed(id) }
  })
}

export function isFixed(id: string) {
  return ['dashboard', 'pos', 'settings', PH.wsPin].includes(id)
}

/** The pinned links that the page still has, in their order. */
export function pinned() {
  const ids = PH.ui.get('nav.pin')
  return Array.isArray(ids) ? ids.map(String) : []
}

export function applySideNav() {
  const nav = document.querySelector('.side-nav')
  if (!nav) return
  const links = navLinks()
  const pinBox = placePins(nav, links)
  const { o: order, off } = PH.ui.list(
    'nav',
    'items',
    links.map(({ id }) => id),
  )
  const byId = new Map(links.map((link) => [link.id, link]))
  const inPins = pinned()
    .flatMap((id) => byId.get(id) ?? [])
    .filter(({ fixed }) => !fixed)

  for (const group of nav.querySelectorAll<HTMLElement>('.nav-sub[data-grp]')) {
    const own = order
      .flatMap((id) => byId.get(id) ?? [])
      .filter((link) => link.home === group && !inPins.includes(link))
    arrange(group, own)
  }
  const end = nav.querySelector(':scope > :is(.nav-group, [data-go="settings"])')
  for (const link of links) {
    const returns = link.element.parentElement === pinBox && !inPins.includes(link)
    if (returns) nav.insertBefore(link.element, end)
  }
  arrange(pinBox, inPins)
  pinBox.hidden = !inPins.length

  for (const { id, element, fixed } of links) element.hidden = !fixed && off[id] === true
  for (const group of nav.querySelectorAll<HTMLElement>('.nav-sub[data-grp]')) {
    const empty = !group.querySelector('.nav-item:not([hidden])')
    group.classList.toggle('cu-off', empty)
    const heading = group.previousElementSibling
    if (heading instanceof HTMLElement && heading.matches('.nav-group')) heading.hidden = empty
  }
}

function placePins(nav: Element, links: NavLink[]) {
  if (pins?.isConnected) return pins
  pins = document.createElement('div')
  pins.id = 'cuPins'
  pins.className = 'nav-pins'
  const alone = links.filter(({ home }) => home === nav)
  const before = ['pos', PH.wsPin].flatMap((id) => alone.find((link) => link.id === id) ?? [])[0] ?? alone[0]
  if (before) before.element.after(pins)
  else nav.prepend(pins)
  return pins
}

/** Moves only what stands elsewhere, so that a focused link keeps the focus. */
function arrange(list: Element, links: NavLink[]) {
  links.forEach(({ element }, place) => {
    if (list.children[place] !== element) list.insertBefore(element, list.children[place] ?? null)
  })
}
