// Codes that people type or scan: of a prescription or a lab order (12 characters), and of a workplace's card (10).

const LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'

export interface SharedCode {
  type: 'item' | 'card'
  code: string
}

/** A new code of a prescription or a lab order, from 12 random bytes. */
export const itemCode = (random: Uint8Array) => Array.from(random, (byte) => LETTERS[byte & 31]).join('')

export const cleanCode = (typed: string) => typed.replace(/[^A-Za-z0-9]/g, '').toUpperCase()

/** Empty without an address that links begin with. */
export function linkOf(base: string, code: string, type: string) {
  const start = base.replace(/\/+$/, '')
  return start && `${start}/${type === 'card' ? 'u' : 'r'}/${cleanCode(code)}`
}

export function parseLink(text: string): SharedCode | null {
  const trimmed = text.trim()
  const [, way, linked] = /\/([ru])\/([A-Za-z0-9-]{8,24})(?=[/?#]|$)/.exec(trimmed) ?? []
  const code = cleanCode(linked ?? (/^[A-Za-z0-9\s-]{8,30}$/.test(trimmed) ? trimmed : ''))
  if (!code) return null
  if (way) return { type: way === 'u' ? 'card' : 'item', code }
  if (code.length === 12) return { type: 'item', code }
  return code.length === 10 ? { type: 'card', code } : null
}

/** Whether a version is the server's oldest accepted one or a later one. */
export function isRecent(mine: string, oldest: string) {
  const parts = (version: string) => version.split('.', 3).map((part) => Number(part) || 0)
  const [own, accepted] = [parts(mine), parts(oldest)]
  for (const place of [0, 1, 2]) {
    const difference = (own[place] ?? 0) - (accepted[place] ?? 0)
    if (difference) return difference > 0
  }
  return true
}
