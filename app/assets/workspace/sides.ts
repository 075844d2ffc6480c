// Two screens side by side: the head of each pane, and the divider between them.
import { elements } from '../draw.ts'
import { html, ico } from '../markup.ts'
import { iconOf, nameOf } from './names.ts'
import { isRtl } from './popup.ts'
import { isSplit, otherSide, paneOf, RATIO, type Side } from './state.rules.ts'
import type { Workspace } from './workspace.ts'

/**
 * Adds the heads and the divider once, and draw() and sync() then only update them. The state
 * object is taken from the workspace here and read afresh at each call, so it must be changed in
 * place, not replaced.
 */
export function createSides(content: HTMLElement, ws: Workspace) {
  const { state } = ws
  content.append(
    elements(html`
      <div class="pane-h" data-ws-ph="0"></div>
      <div class="ws-div" id="wsDiv" role="separator" aria-orientation="vertical" tabindex="0"
        aria-valuemin="${RATIO.least}" aria-valuemax="${RATIO.most}"></div>
      <div class="pane-h" data-ws-ph="1"></div>`),
  )
  const heads = [...content.querySelectorAll<HTMLElement>(':scope > .pane-h')]
  const divider = content.querySelector('#wsDiv') as HTMLElement
  // What the heads were last drawn from; empty while the screens aren't split.
  let drawn = ''

  followFocus()
  readDivider()
  return { draw, sync, showRatio }

  function draw() {
    content.classList.toggle('ws-split', isSplit(state))
    content.dataset.focus = String(state.focus)
    showRatio()
    drawHeads()
  }

  function sync() {
    divider.ariaLabel = TAV.t(
      'الفاصل بين الشاشتين — الأسهم للتحريك، Enter للمنتصف',
      'Divider between the two screens — arrows move it, Enter centres it',
    )
    divider.title = TAV.t('اسحب لتغيير العرض — نقرتان للمنتصف', 'Drag to resize — double-click to centre')
    drawHeads()
  }

  function showRatio() {
    // Both shares add up to 100: a ratio of 60 gives 60fr and 40fr.
    content.style.setProperty('--ws-a', `${state.ratio}fr`)
    content.style.setProperty('--ws-b', `${100 - state.ratio}fr`)
    divider.ariaValueNow = String(Math.round(state.ratio))
  }

  function drawHeads() {
    const names = isSplit(state) ? state.panes.map((screen) => nameOf(screen ?? '')) : []
    // Holds all that the heads depend on. Drawing them without a change would replace the close
    // button and lose the focus on it. Leaving the split empties the key, so the next split draws
    // again.
    const wanted = names.length ? JSON.stringify([state.panes, TAV.lang, names]) : ''
    if (wanted === drawn) return
    drawn = wanted
    names.forEach((pair, side) => {
      const name = PH.T(pair)
      const closing = TAV.t('إغلاق هذه الجهة', 'Close this side')
      heads[side]?.replaceChildren(
        iconOf(state.panes[side as Side] ?? ''),
        elements(html`<span>${name}</span><button class="btn q i s" type="button" data-ws-px="${side}"
          title="${closing}" aria-label="${closing} — ${name}">${ico('x')}</button>`),
      )
    })
  }

  /** A press or the keyboard's focus inside a screen makes its pane the focused one. */
  function followFocus() {
    const follow = ({ target }: Event) => {
      const view = target instanceof Element && target.closest('.view.active')
      // A view's id is "v-" and its screen, so "v-report" gives "report".
      const side = view ? paneOf(state, view.id.slice(2)) : -1
      if (side >= 0) ws.focus(side as Side)
    }
    // Heard on the way down, so a press counts even if a handler inside the screen stops it.
    content.addEventListener('pointerdown', follow, true)
    content.addEventListener('focusin', follow)
    for (const head of heads) {
      const side = Number(head.dataset.wsPh) as Side
      head.addEventListener('click', ({ target }) => {
        // The button in head 0 passes side 1 to unsplit(). It must not also focus the side that is
        // being closed.
        if (target instanceof Element && target.closest('[data-ws-px]')) ws.unsplit(otherSide(side))
        else ws.focus(side)
      })
    }
  }

  function readDivider() {
    divider.addEventListener('pointerdown', (press) => {
      if (press.button !== 0) return
      press.preventDefault() // no text is selected on the way
      divider.focus()
      // Keeps the moves coming when the pointer leaves the thin divider. The capture also serves
      // as the sign of a drag: pointermove ignores pointers without it.
      divider.setPointerCapture(press.pointerId)
      document.body.classList.add('ws-sizing')
    })
    divider.addEventListener('pointermove', ({ pointerId, clientX }) => {
      if (!divider.hasPointerCapture(pointerId)) return
      const { left, right, width } = content.getBoundingClientRect()
      // The first pane's share, measured from the start side. With content from 200 to 1200, a
      // pointer at 800 gives 60, or 40 in a right-to-left page.
      ws.resize(((isRtl() ? right - clientX : clientX - left) / width) * 100)
    })
    // Comes after a release as well as a cancelled drag, so the sizing class goes either way and
    // the ratio is saved once, not at every move.
    divider.addEventListener('lostpointercapture', () => {
      document.body.classList.remove('ws-sizing')
      ws.save()
    })
    divider.addEventListener('dblclick', () => settleAt(RATIO.middle))
    divider.addEventListener('keydown', (event) => {
      // Leaves shortcuts such as Alt with an arrow to the browser.
      if (event.altKey || event.ctrlKey || event.metaKey) return
      // The first pane is on the right in a right-to-left page, so the sign turns to keep the
      // divider moving the way the arrow points. From 50, Shift and ArrowRight lead to 60, or to
      // 40 there.
      const step = (event.shiftKey ? 10 : 2) * (isRtl() ? -1 : 1)
      const ratio = {
        ArrowRight: state.ratio + step,
        ArrowLeft: state.ratio - step,
        Enter: RATIO.middle,
        Home: RATIO.middle,
      }[event.key]
      if (ratio === undefined) return
      event.preventDefault()
      settleAt(ratio)
    })
  }

  // For single steps, which have no end of a drag to save them.
  function settleAt(ratio: number) {
    ws.resize(ratio)
    ws.save()
  }
}
