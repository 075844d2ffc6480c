// What the page shell reads of modules that a page may lack. Their own files add the rest by declaration merging.
import type {} from '../org/org.ts'
import type { Pair } from '../wording/pair.rules.ts'

declare global {
  /** The picker of conditions, allergies and current medicines. */
  var CLINPICK: ClinicalPicker | undefined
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
