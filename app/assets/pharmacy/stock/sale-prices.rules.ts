// Sale prices as margins over the purchase price: the organisation's, or a branch's own, and others for some categories.
import { latin } from '../../wording/numbers.rules.ts'
import type { Items } from './items.rules.ts'

export const PRICES = ['pack', 'strip', 'whole'] as const
export type PriceKind = (typeof PRICES)[number]

/** In percent over the purchase price. */
export type Margins = Record<PriceKind, number>

export interface MarginSet extends Margins {
  /** Prices are rounded up to so many dinars; 250 without it. */
  round?: number
  /** Other margins, by category. */
  cats: Partial<Record<string, Partial<Margins>>>
  /** Who last changed a branch's own margins. */
  by?: 'org' | 'branch'
}

export interface Pricing {
  org: MarginSet
  /** Margins of their own, by branch. The other branches follow the organisation. */
  br: Partial<Record<string, MarginSet>>
}

export type SalePrices = ReturnType<typeof createSalePrices>

export const STEPS = [250, 500, 1000]
export const LARGEST_MARGIN = 500

interface SalePriceOptions {
  /** This PC's branch. */
  here: string
  isSample: boolean
}

export function createSalePrices({ here, isSample }: SalePriceOptions) {
  const PRICING: Pricing = {
    org: {
      ...{ pack: 25, strip: 30, whole: 12, round: 250 },
      cats: { abx: { pack: 22 }, supp: { pack: 35, strip: 40, whole: 18 } },
    },
    br: isSample ? { karvesh: { pack: 28, strip: 32, whole: 12, round: 250, cats: {}, by: 'branch' } } : {},
  }
  const ownSet = (branch: string) => (Object.hasOwn(PRICING.br, branch) ? PRICING.br[branch] : undefined)
  const setOf = (branch: string) => ownSet(branch) ?? PRICING.org

  /** A branch's own margins, which begin as a copy of the organisation's. */
  function ownMargins(branch: string, by: 'org' | 'branch') {
    const known = ownSet(branch)
    if (known) return known
    const cats = Object.entries(PRICING.org.cats).map(([category, margins]) => [category, { ...margins }])
    const made: MarginSet = { ...PRICING.org, cats: Object.fromEntries(cats), by }
    PRICING.br[branch] = made
    return made
  }

  function priceRule(branch: string = here, category = ''): Margins & { round: number } {
    const { pack, strip, whole, round, cats } = setOf(branch)
    return { pack, strip, whole, ...(Object.hasOwn(cats, category) && cats[category]), round: round || 250 }
  }

  return {
    PRICING,
    priceRule,
    setOf,
    ownSet,
    ownMargins,

    /** What a pack bought at this price sells for: whole, by the strip, and wholesale. */
    priceFor(cost: number, strips: number, category?: string, branch?: string) {
      const m = priceRule(branch, category)
      const units = Math.max(1, strips || 1)
      const price = (amount: number, margin: number) => upTo(m.round, amount * (1 + margin / 100))
      const pack = price(cost, m.pack)
      return {
        pack,
        strip: units > 1 ? price(cost / units, m.strip) : pack,
        whole: Math.min(pack, price(cost, m.whole)),
        m,
      }
    },

    /**
     * Takes a typed margin over: of the organisation ("org") or of a branch, for one category or, without one, for all.
     * An empty text lets a category go back to the margin of the others.
     */
    setMargin(place: MarginPlace, typed: string, by: 'org' | 'branch') {
      const { scope, category, kind } = place
      const margin = readMargin(typed)
      if (margin === undefined && scope !== 'org' && !ownSet(scope)) return
      const set = scope === 'org' ? PRICING.org : ownMargins(scope, by)
      if (scope !== 'org') set.by = by
      if (!category) {
        if (margin !== undefined) set[kind] = margin
        return
      }
      const { [kind]: _old, ...others } = (Object.hasOwn(set.cats, category) && set.cats[category]) || {}
      const margins = margin === undefined ? others : { ...others, [kind]: margin }
      if (Object.keys(margins).length) set.cats[category] = margins
      else delete set.cats[category]
    },

    /** The branch follows the organisation again. */
    follow(branch: string) {
      delete PRICING.br[branch]
    },
  }
}

export interface MarginPlace {
  scope: string
  category: string
  kind: PriceKind
}

/** Works out the prices that nobody has typed. Answers how many items have another pack price now. */
export function reprice({ items, P }: Pick<Items, 'items' | 'P'>, { priceFor }: Pick<SalePrices, 'priceFor'>) {
  let changed = 0
  for (const { id } of items()) {
    const item = P[id]
    if (!item) continue
    const { pack, strip, whole } = priceFor(item.cost, item.strips, item.cat)
    if (!item.man?.pack) {
      if (item.price !== pack) changed++
      item.price = pack
    }
    if (!item.man?.strip) item.priceS = strip
    if (!item.man?.whole) item.price2 = whole
  }
  return changed
}

/** Over the purchase price, in percent. */
export const marginOf = (price: number, cost: number) => (cost > 0 ? ((price - cost) / cost) * 100 : 0)

/** "16.7%", "25%". */
export const percent = (margin: number) => `${margin.toFixed(1).replace(/\.0$/, '')}%`

/** The tolerance keeps an exact multiple where it is. */
const upTo = (step: number, amount: number) => Math.max(1, Math.ceil(amount / step - 1e-9)) * step

/** Nothing for an empty text. */
function readMargin(typed: string) {
  if (!typed.trim()) return
  const number = Number(latin(typed.replace(/[,،]/, '.')))
  return Math.min(LARGEST_MARGIN, Math.max(0, number || 0))
}
