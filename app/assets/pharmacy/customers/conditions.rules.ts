// Allergies and conditions in a customer's file: typed words, older keys, or what was picked from the catalogue.
import { half, type Language, type Pair } from '../../wording/pair.rules.ts'
import type { AllergyEntry, ConditionEntry, PickedEntry } from './customers.rules.ts'

export const ALLERGY: Partial<Record<string, Pair>> = {
  penicillin: ['بنسلين', 'Penicillin'],
  'x:sulfa': ['سلفا', 'Sulfa'],
}

/** The catalogue's picker, `CLINPICK`. */
export interface Picker {
  /** The family that an older key stands for. */
  fromOld(key: unknown): PickedEntry | null
  label(entry: AllergyEntry): string
}

export interface ConditionSetting {
  language: () => Language
  /** Nothing until the picker is loaded. */
  picker: () => Picker | undefined
  /** The medicines that customers take but don't buy here. */
  otherMedicines: () => Iterable<PickedEntry>
}

export function createConditions({ language, picker, otherMedicines }: ConditionSetting) {
  const alItem = (key: string) => picker()?.fromOld(key) ?? null

  /** An allergy in words. */
  function alTxt(entry: AllergyEntry) {
    const isKnown = typeof entry === 'string' ? entry in ALLERGY : Array.isArray(entry.n)
    const pick = picker()
    if (pick && !isKnown) return pick.label(entry)
    if (typeof entry === 'string') return half(ALLERGY[entry], language()) || entry.replace(/^x:/, '')
    return Array.isArray(entry.n) ? half(entry.n as Pair, language()) : String(entry.n ?? entry.id)
  }

  /** The same for an older key and for the family that it stands for. */
  function alId(entry: AllergyEntry) {
    return typeof entry === 'string' ? (alItem(entry)?.id ?? entry) : String(entry.id ?? '')
  }

  return {
    alItem,
    alTxt,
    alId,
    alHas: (list: readonly AllergyEntry[] | null | undefined, entry: AllergyEntry) =>
      !!list?.some((one) => alId(one) === alId(entry)),
    /** What a medicine is called that the drug list lacks. */
    medName(key: string) {
      for (const entry of otherMedicines()) if (entry.id === key) return alTxt(entry)
      return key.replace(/^sub:/, '#')
    },
  }
}

/** Nothing for what is no condition. */
export function condNorm(entry: unknown): ConditionEntry | null {
  if (typeof entry === 'string') return { ar: entry, en: entry, n: [entry, entry], since: '' }
  if (!entry || typeof entry !== 'object') return null
  const given = entry as Partial<ConditionEntry>
  const n: Pair = Array.isArray(given.n)
    ? [given.n[0], given.n[1]]
    : [given.ar || given.en || '', given.en || given.ar || '']
  return { ...given, n, ar: given.ar || n[0] || n[1], en: given.en || n[1] || n[0], since: given.since || '' }
}

/** Whether the safety check can read the condition. */
export function condPicked(entry: unknown) {
  const { dz, tp } = (typeof entry === 'object' && entry ? entry : {}) as { dz?: unknown; tp?: unknown }
  return [dz, tp].some((list) => Array.isArray(list) && list.length > 0)
}
