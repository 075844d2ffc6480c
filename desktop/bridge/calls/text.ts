/** An argument as text; the empty text when it is absent. */
export const text = (value: unknown) => (value === undefined || value === null ? '' : String(value))

/** An argument as text of at most so many characters. */
export const cut = (value: unknown, longest: number) => text(value).slice(0, longest)

/** An argument as the object it should be; empty when it is none. */
export const part = <T extends object>(value: unknown): Partial<T> =>
  value !== null && typeof value === 'object' ? value : {}

export const list = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
