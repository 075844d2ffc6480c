// Binds the pharmacy to its live layer: what the page changes is kept and reaches the other windows, what they change
// is drawn without disturbing whoever types.

import type {} from '../../cloud/live/live.ts'
import type { LiveLayer } from '../../cloud/live/options.rules.ts'
import { timers } from '../../cloud/timers.ts'
import { offer } from '../../shell/offer.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import { createRedrawPace } from './redraw-pace.rules.ts'

/** The layer's members, which a page without one lacks. */
export interface PharmacyLive extends Partial<Omit<LiveLayer, 'on'>> {
  on: boolean
  layer?: LiveLayer
}

declare module '../../shell/ph.ts' {
  interface PageShell {
    live: PharmacyLive
    /** This run of the page, which its records carry, and this PC; only with a live layer. */
    liveTag?: string
    liveDev?: string
  }
}

const STORE = 'tavrel.ph.live'
const SEARCH = '#posSearch, [type="search"], .search *, .scan *'
const ENTRY =
  'textarea, select, [contenteditable], input:not([type="button"], [type="checkbox"], [type="radio"], [type="submit"], [type="range"])'
const TYPING_FOR = 2_500

export function install({ batches }: Model) {
  const query = new URLSearchParams(location.search)
  if (!globalThis.TAVLIVE || !(globalThis.TAVACCOUNT || query.get('live') === '1')) {
    offer({ live: { on: false } })
    return
  }
  if (!globalThis.TAVACCOUNT && [query.get('day'), query.get('ui')].includes('reset')) localStorage.removeItem(STORE)

  let typedAt = Number.NEGATIVE_INFINITY
  const pace = createRedrawPace({
    timers,
    isBusy: () => !!PH.$('dialog[open]') || isTyping(timers.ticks() - typedAt),
    redraw() {
      try {
        PH.renderAll()
      } catch (reason) {
        console.error('live redraw', reason)
      }
    },
  })
  const layer = globalThis.TAVLIVE.create({
    ...{ key: STORE, channel: 'tavrel.pharmacy', event: 'phlive', redraw: pace.ask },
    isMgr: (account) => PH.isMgrUid(account),
    mayName: (account, person) => PH.mayName(account, person),
  })
  offer({ live: { ...layer, layer, start }, liveTag: layer.tag, liveDev: layer.dev })

  function start() {
    if (layer.booted()) return
    for (const [name, unit] of PH.liveDefs) layer.reg(name, unit)
    layer.start()
    PH.extra.push(layer.soon)
    for (const event of ['click', 'change']) document.addEventListener(event, layer.soon)
    document.addEventListener('keyup', ({ key, target }) => {
      if (key === 'Enter' || !(target instanceof Element && target.matches(SEARCH))) layer.soon()
    })
  }

  document.addEventListener('phlive', batches.fixSync)
  document.addEventListener('close', pace.dialogClosed, { capture: true })
  document.addEventListener('keydown', () => (typedAt = timers.ticks()), { capture: true })
}

/** In a field that holds an entry, or where a key was pressed a moment ago. Searches may be drawn around. */
function isTyping(sinceKey: number) {
  const field = document.activeElement
  if (!field?.matches(ENTRY) || field.matches(SEARCH)) return false
  return sinceKey < TYPING_FOR || (!(field instanceof HTMLSelectElement) && 'value' in field && field.value !== '')
}
