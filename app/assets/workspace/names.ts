// A screen's name, icon and count, as its side-bar entry shows them.
import { elements } from '../draw.ts'
import { iconNamed } from '../toolkit/icons.ts'
import type { Pair } from '../wording/pair.rules.ts'

/** Screens without a side-bar entry. */
const unlisted: Partial<Record<string, { name: () => Pair; icon: string; like?: string; titledBy?: string }>> = {
  report: { name: () => ['تقرير', 'Report'], icon: 'chart-column', like: 'reports', titledBy: '#repTitle' },
  drug: { name: () => ['صفحة الدواء', 'Drug page'], icon: 'pill', titledBy: '#dpTitle' },
  account: {
    // A function, so that the sign-in is looked up whenever the name is asked for.
    name: () => [isSignedIn() ? 'حسابي' : 'حسابي والمؤسسات', 'My account'],
    icon: 'circle-user-round',
  },
}

/**
 * Tries the title drawn on an unlisted screen, then its fixed name; for other screens the side-bar
 * entry, then the heading, and at last the screen's own key.
 */
export function nameOf(screen: string): Pair {
  const own = ownOf(screen)
  if (own) {
    const title = own.titledBy && PH.$(own.titledBy)?.textContent?.trim()
    // The drawn title exists in one language only, so it serves for both.
    return title ? [title, title] : own.name()
  }
  const label = entryOf(screen)?.querySelector<HTMLElement>(':scope > span:not(.count)')
  return bothHalves(label ?? PH.$(`#v-${CSS.escape(screen)} h1`)) ?? [screen, screen]
}

export function iconOf(screen: string): Node {
  const own = ownOf(screen)
  // An unlisted screen may borrow the picture of another entry, as report does from reports.
  const picture = entryOf(own ? (own.like ?? '') : screen)?.firstElementChild
  // A copy, since inserting the picture itself would take it out of the side bar.
  if (picture instanceof SVGElement) return picture.cloneNode(true)
  // An entry whose picture is not an SVG may carry the icon's name in data-icon.
  const placeholder = picture instanceof HTMLElement ? picture.dataset.icon : undefined
  return elements(iconNamed(placeholder ?? own?.icon ?? 'square'))
}

/** Empty when there is nothing to count. */
export function countOf(screen: string) {
  const badge = entryOf(screen)?.querySelector<HTMLElement>('.count')
  const count = badge && !badge.hidden ? badge.textContent.trim() : ''
  return count === '0' ? '' : count
}

/**
 * Only own keys count; a screen called "constructor" would otherwise find something inherited.
 */
const ownOf = (screen: string) => (Object.hasOwn(unlisted, screen) ? unlisted[screen] : undefined)

const entryOf = (screen: string) => PH.$(`.side .nav-item[data-go="${CSS.escape(screen)}"]`)

const isSignedIn = () => Boolean((globalThis as { PHID?: { on?: unknown } }).PHID?.on)

function bothHalves(element: HTMLElement | null): Pair | undefined {
  // A heading may carry a note after its words.
  const words = Array.from(element?.childNodes ?? [], (node) => (node.nodeName === 'SMALL' ? '' : node.textContent))
  const text = words.join('').trim()
  const { ar, en } = element?.dataset ?? {}
  // The text fills in for a language without its data attribute. Undefined, not an empty pair,
  // lets nameOf fall back to the screen's key.
  return text || ar || en ? [ar ?? text, en ?? text] : undefined
}
