// Fits the navigation around the screens to the space it has, and keeps the frame of the page still.
import { offer } from '../shell/offer.ts'
import { fitRows, keepRowsFit } from './overflow.ts'
import { addOverflowMenu } from './overflow-menu.ts'
import { addRailFlyout, closeFlyout } from './rail-flyout.ts'
import { addRailTip, hideTip } from './rail-tip.ts'
import { fitSideBar, isRailOn, keepSideBarFit } from './side-bar.ts'
import { keepSyncDetailsBesideRail } from './sync-details.ts'

declare module '../shell/ph.ts' {
  interface PageShell {
    /** Fits the side bar; to be called after a change of its entries. */
    navFit(): void
    /** Fits the rows of tabs and segments; to be called after a screen has drawn new ones. */
    wsFit(): void
  }
}

export function installFrame() {
  offer({ navFit: fitSideBar, wsFit: fitRows })
  readAddress()
  keepSideBarFit()
  keepRowsFit()
  addOverflowMenu()
  addRailTip()
  addRailFlyout()
  keepSyncDetailsBesideRail()
  watchRail()
  keepFrameStill()
}

function readAddress() {
  const mini = new URLSearchParams(location.search).get('mini')
  if (mini !== '0' && mini !== '1') return
  try {
    localStorage.setItem(PH.miniKey ?? 'tavrel.ph.mini', mini)
  } catch {} // the side bar is then narrow until the page closes
  PH.applyMini()
  if (mini === '1') PH.$('.shell')?.classList.add('mini')
}

/** What stands beside the rail goes with it. */
function watchRail() {
  const shell = PH.$('.shell')
  if (!shell) return
  let wasOn = isRailOn()
  new MutationObserver(() => {
    if (isRailOn() === wasOn) return
    wasOn = !wasOn
    hideTip()
    closeFlyout()
    PH.navFit()
  }).observe(shell, { attributeFilter: ['class'] })
}

/** Only what lies inside a screen scrolls. Focus and the browser's search would move the frame. */
function keepFrameStill() {
  const frame = 'html, body, .shell, .main, .top, .side, .content'
  addEventListener(
    'scroll',
    ({ target }) => {
      if (target !== document && !(target instanceof Element && target.matches(frame))) return
      if (scrollX || scrollY) scrollTo(0, 0)
      for (const element of document.querySelectorAll(frame)) {
        if (element.scrollTop || element.scrollLeft) element.scrollTo(0, 0)
      }
    },
    { capture: true, passive: true },
  )
}
