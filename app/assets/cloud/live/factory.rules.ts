// `TAVLIVE`: makes a page's live layers, one for each live store.
import { createLayer } from './layer.rules.ts'
import type { LayerOptions, LiveHost, LiveLayer } from './options.rules.ts'
import { canon, clean, replace } from './screen.rules.ts'
import { shape } from './shape.rules.ts'

export type Live = ReturnType<typeof createLive>

export function createLive(host: LiveHost) {
  const layers: LiveLayer[] = []

  return {
    v: 2 as const,
    layers,
    /** The layer of the store, which exists once: its first options count. */
    create(options: LayerOptions) {
      if (!options?.key) throw new Error('TAVLIVE.create: no store key')
      const known = layers.find(({ key }) => key === options.key)
      if (known) return known
      const made = createLayer(options, host)
      layers.push(made)
      return made
    },
    /** The device goes over to another workplace: what the page holds reaches the outbox of its own. */
    lastOut() {
      let sent = 0
      for (const layer of layers) {
        try {
          sent += layer.lastOut()
        } catch (reason) {
          host.error('live lastOut', reason)
        }
      }
      return sent
    },
    clean,
    shape,
    canon,
    replace,
  }
}
