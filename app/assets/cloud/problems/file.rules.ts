// The records that no other device has, as a file for whoever is to help.
import type { LiveLayer } from '../live/options.rules.ts'
import { SEP } from '../outbox.rules.ts'
import type { RefusedItem } from '../refused.rules.ts'
import { partsOf } from './names.rules.ts'

export const FILE = 'dorvani-sync-problems.json'

interface Contents {
  /** The workplace's id. */
  place: string
  now: Date
  refused: readonly RefusedItem[]
  layers: readonly Pick<LiveLayer, 'bad' | 'rec'>[]
}

export function writeProblems({ place, now, refused, layers }: Contents) {
  const file = {
    app: 'dorvani',
    place,
    at: now.toISOString(),
    refused: refused.map(({ id, e: [data, , made], why }) => {
      const [what, ...key] = partsOf(id)
      return { what, key: key.join(SEP), data, made: dateOf(made), why }
    }),
    setAside: layers.flatMap((layer) =>
      layer.bad().map(([what, key, why]) => ({ what, key, why, data: recordOf(layer, what, key) })),
    ),
  }
  return JSON.stringify(file, null, 1)
}

function recordOf(layer: Pick<LiveLayer, 'rec'>, what: string, key: string) {
  try {
    return layer.rec(what, key) ?? null
  } catch {
    return null
  }
}

/** The time came from outside: it may be none. */
function dateOf(time: number) {
  const date = new Date(time || Number.NaN)
  return Number.isNaN(date.getTime()) ? null : date.toISOString()
}
