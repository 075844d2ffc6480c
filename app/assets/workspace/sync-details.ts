/*
 * Places the details of the sync box beside the rail when the box opens there, and takes that
 * placement back otherwise. One capturing listener on the document does it, since `toggle` doesn't
 * bubble, and it looks the box up anew each time.
 */
import { placeSyncDetails } from './places.rules.ts'
import { stand } from './popup.ts'
import { hideTip } from './rail-tip.ts'
import { isRailOn } from './side-bar.ts'

/** The rail has no room for the details of the sync box: they open beside it. */
export function keepSyncDetailsBesideRail() {
  const box = () => PH.$<HTMLDetailsElement>('#syncBox')
  document.addEventListener(
    'toggle',
    ({ target }) => {
      if (!(target instanceof HTMLDetailsElement) || target !== box()) return
      hideTip()
      const details = PH.$('.sync-d', target)
      const side = target.closest('.side')
      if (!details || !side) return
      const isBeside = target.open && isRailOn()
      details.classList.toggle('ws-rail-pop', isBeside)
      if (!isBeside) {
        details.style.removeProperty('left')
        details.style.removeProperty('top')
        return
      }
      stand(details, (size, page, rtl) =>
        placeSyncDetails(target.getBoundingClientRect(), side.getBoundingClientRect(), size, page, rtl),
      )
    },
    true,
  )
  // Closing the box fires `toggle` again, which clears the class and the position.
  addEventListener('resize', () => box()?.removeAttribute('open'))
}
