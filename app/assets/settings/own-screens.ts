// Screens that are arranged in a way of their own, such as the pharmacy's counter.
import type { Section } from './model.ts'

export interface OwnScreen {
  /** What its card on the Appearance page is called. */
  title(): string
  /** In place of what every other view offers. */
  sections(): Section[]
  /** Turns what is set into the screen. */
  apply(): void
  /** Where its customise button stands, as the last. */
  buttonPlace(): Element | null
  /** Its sections were drawn. */
  drawn?(): void
}

/** By the names of their views. */
export const ownScreens: Partial<Record<string, OwnScreen>> = {}
