// Finding records of the current organisation, and how they are named and counted.
import { type CountOptions, count, type Noun } from '../wording/nouns.rules.ts'
import { whole } from '../wording/numbers.rules.ts'
import { half, type Language, type Pair } from '../wording/pair.rules.ts'
import { COUNTED, SHARE, TYPES } from './constants.rules.ts'
import type { Lists } from './lists.rules.ts'
import type { Link, LinkState, ShareKind, Unit, UnitType } from './records.rules.ts'

/**
 * Every search runs over the live arrays, so an edit shows in the next call without any index to
 * refresh. `language` is a function for the same reason. The members use no `this` and can be
 * spread into the organisation or passed on alone.
 */
export function createLookups(lists: Lists, language: () => Language) {
  const unit = (id: string) => lists.units.find((each) => each.id === id) ?? null
  const person = (id: string) => lists.people.find((each) => each.id === id) ?? null
  const internal = () => lists.units.filter((each) => each.on && !each.ext)
  const groupsOf = (unitId: string) => lists.groups.filter((group) => group.units.includes(unitId))

  const t = (ar: string, en: string) => half([ar, en], language())
  const T = (text: Pair | string | null | undefined) => (typeof text === 'string' ? text : half(text, language()))

  /** The name of a person or of a name pair; an id that names nobody as it is. */
  function pname(who: string | Pair | null | undefined) {
    // The id itself stands in for a missing person, so a stale reference stays readable.
    return T(typeof who === 'string' ? (person(who)?.name ?? who) : who)
  }

  // A link has no direction: either unit may be stored as `a`.
  const linkBetween = (a: string, b: string) =>
    lists.links.find((link) => (link.a === a && link.b === b) || (link.a === b && link.b === a)) ?? null

  const counted = (n: unknown, noun?: string | Noun, options?: NounOptions) => countL(language(), n, noun, options)

  return {
    t,
    T,
    unit,
    person,
    group: (id: string) => lists.groups.find((each) => each.id === id) ?? null,
    link: (id: string) => lists.links.find((each) => each.id === id) ?? null,
    doc: (id: string) => lists.docs.find((each) => each.id === id) ?? null,
    sec: (id: string) => lists.secs.find((each) => each.id === id) ?? null,
    docByKey: (key: string) => lists.docs.find((each) => each.key === key) ?? null,
    pname,
    // Falls through on an empty name: the manager's record, then the name kept without a record,
    // then the owner's.
    mgrName: (unit: Unit) => pname(unit.mgr) || T(unit.mgrN) || T(unit.owner),
    /** The organisation's own units that are switched on. */
    internal,
    groupsOf,
    ungrouped: () => internal().filter((each) => groupsOf(each.id).length === 0),
    linksOf: (unitId: string, state?: LinkState) =>
      lists.links.filter((link) => (link.a === unitId || link.b === unitId) && (!state || link.st === state)),
    linkBetween,
    // `unitId` must be one of the link's two ends; for any other id the answer would be end `a`.
    other: (link: Link, unitId: string) => unit(link.a === unitId ? link.b : link.a),
    /** What two units may share. */
    shareKeys(a: Unit, b: Unit) {
      // Sorting makes the key independent of the argument order: a pharmacy and a clinic give
      // `clinic-pharmacy` both ways round.
      const pair = [a.type, b.type].sort().join('-')
      return SHARE.filter(({ pairs }) => pairs.length === 0 || pairs.includes(pair))
    },
    shares(a: string, b: string, kind: ShareKind) {
      const link = linkBetween(a, b)
      return link?.st === 'active' && link.share[kind] === 1
    },
    countL,
    count: counted,
    frac: (a: number, b: number) => t(`${a} من ${b}`, `${a} of ${b}`),
    /** "2 pharmacies · 1 lab" */
    countsTxt(units: Unit[]) {
      const types = (Object.keys(TYPES) as UnitType[]).map((type) => {
        const size = units.filter((each) => each.type === type).length
        // A type without units yields false, which the filter below drops, so no "0 labs" appears.
        return size > 0 && counted(size, type)
      })
      return types.filter(Boolean).join(' · ')
    },
  }
}

interface NounOptions extends CountOptions {
  /** The Arabic dual after another noun: "جهازين". */
  gen?: boolean
}

/**
 * Handles one case itself and leaves the rest to `count`: exactly 2, in Arabic, with `gen` and
 * without `bare`, where the dual ending changes, as from جهازان to جهازين. A noun name that
 * `COUNTED` doesn't hold counts as no noun.
 */
function countL(language: Language, n: unknown, noun?: string | Noun, { gen, bare }: NounOptions = {}) {
  const record = typeof noun === 'string' ? (COUNTED as Partial<Record<string, Noun>>)[noun] : noun
  if (record && gen && !bare && language === 'ar' && whole(n) === 2) return record.ar[1].replace(/ان$/, 'ين')
  return count(n, record, language, { bare })
}
