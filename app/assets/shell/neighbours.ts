// What the page shell reads of modules that a page may lack. Their own files add the rest by declaration merging.
import type { Pair } from '../wording/pair.rules.ts'

declare global {
  /** The organisation model. */
  var ORG: Organisation | undefined
  /** The picker of conditions, allergies and current medicines. */
  var CLINPICK: ClinicalPicker | undefined
}

export interface Organisation {
  /** Whether the organisation being viewed is the one of this device's unit. */
  atHome(): boolean
  /** The id of the person whose view is shown. */
  viewer(): string
  /** "org", "g:" and a group's id, or "u:" and a unit's id. */
  scope(): string
  can(person: string | undefined, capability: string, scope?: string): boolean
}

export interface ClinicalPicker {
  open(options: PickOptions): void
}

export interface PickOptions {
  kind: string
  items: unknown[]
  src?: unknown
  title?: Pair | string
  initialQuery?: string
  onChange?(items: unknown[]): void
  onClose?(items: unknown[]): void
}
