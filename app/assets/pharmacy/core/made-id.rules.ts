// Ids of records that two PCs may make at the same moment.

export interface IdOptions {
  /** This run of the page; none without a live layer. */
  runTag: () => string | undefined
  ms: () => number
  random?: () => number
}

/** A letter for the kind, the page's run, the time, and something random. */
export const madeId = (prefix: string, { runTag, ms, random = Math.random }: IdOptions) =>
  `${prefix}${runTag() ?? ''}${ms().toString(36)}${random().toString(36).slice(2, 5).padEnd(3, '0')}`
