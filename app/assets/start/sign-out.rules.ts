// What a person hears of changes that are not on the server before they sign out.
import type { Pair } from '../wording/pair.rules.ts'
import type { Left } from './client.ts'

export function leftLine({ unsent, refused }: Left): Pair {
  const ar = [unsent && `${unsent} لم تُرسل بعد`, refused && `${refused} رفضها الخادم`].filter(Boolean)
  const en = [unsent && `${unsent} not sent yet`, refused && `${refused} refused by the server`].filter(Boolean)
  return [
    `تغييرات ليست على الخادم: ${ar.join('، ')}. احفظ نسخة منها قبل الخروج.`,
    `Changes that are not on the server: ${en.join(', ')}. Save a copy of them before signing out.`,
  ]
}

/** The copy that a person keeps of them. */
export function leftFile({ unsent, refused, items }: Left, now: Date) {
  const records = items.map(({ what, key, why, data }) => ({ what, key, why, data: readable(data) }))
  return JSON.stringify({ app: 'Dorvani', made: now.toISOString(), unsent, refused, records }, null, 1)
}

function readable(data: string): unknown {
  try {
    return JSON.parse(data)
  } catch {
    return data
  }
}
