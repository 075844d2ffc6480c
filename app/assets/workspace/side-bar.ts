// Fits the side bar to the height of the window: groups fold from the last one up, until all entries show.

/** A group that was folded for want of room, not by the user. */
const FOLDED = 'data-ws-auto'

export const isRailOn = () => Boolean(PH.$('.shell')?.matches('.mini')) && innerWidth > 700

export function fitSideBar() {
  const list = PH.$('.side-nav')
  if (!list) return
  for (const group of PH.$$(`[${FOLDED}]`, list)) {
    group.ariaExpanded = 'true'
    group.removeAttribute(FOLDED)
  }
  if (!PH.$('.shell')?.matches('.mini')) {
    for (const group of PH.$$('.nav-group', list).reverse()) {
      if (list.scrollHeight <= list.clientHeight + 1) break
      if (group.hidden || group.ariaExpanded === 'false' || entriesOf(group)?.querySelector('.active')) continue
      group.ariaExpanded = 'false'
      group.setAttribute(FOLDED, '')
    }
  }
  cueMore()
}

export function entriesOf(group: Element) {
  const list = group.nextElementSibling
  return list?.matches('.nav-sub') ? list : null
}

export function keepSideBarFit() {
  let isWaiting = false
  const fitSoon = () => {
    if (isWaiting) return
    isWaiting = true
    setTimeout(() => {
      isWaiting = false
      PH.navFit()
    })
  }
  for (const event of ['viewchange', 'uichange', 'rightschange', 'langchange', 'DOMContentLoaded']) {
    document.addEventListener(event, fitSoon)
  }
  addEventListener('resize', fitSoon)
  PH.$('.side-nav')?.addEventListener('scroll', cueMore, { passive: true })
  document.addEventListener('click', ({ target }) => {
    if (!(target instanceof Element)) return
    if (target.closest('[data-mini]')) fitSoon()
    const group = target.closest('.nav-group')
    if (!group) return
    group.removeAttribute(FOLDED)
    setTimeout(cueMore)
  })
  document.addEventListener('DOMContentLoaded', () => {
    globalThis.ORG?.on?.('orgchange', () => setTimeout(fitSoon, 30))
  })
}

/** Shows that more entries lie below. */
function cueMore() {
  const list = PH.$('.side-nav')
  list?.classList.toggle('more', list.scrollHeight - list.clientHeight - list.scrollTop > 6)
}
