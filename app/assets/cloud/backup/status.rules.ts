// What the shell tells of the copies of this PC's data, and how the pages put it into words.
import type { Pair } from '../../wording/pair.rules.ts'

interface Copy {
  id: string
  /** ms since 1970. */
  at: number
  kind: string
  /** Bytes. */
  size: number
  /** It was opened again and checked after it was made. */
  ok: boolean
}

/** `here`: of this workplace. */
export type ListedCopy = Copy & { mode: string; place: string; here: boolean }

export interface BackupStatus {
  ok: true
  /** A copy is being made. */
  busy: boolean
  /** The newest copy of this workplace. */
  last: Copy | null
  /** Why the last copy failed; empty after one that succeeded. */
  error: string
  /** Newest first. */
  list: ListedCopy[]
  /** Whether this workplace has a recovery password. */
  code: boolean
  /** The second folder; `at` is the time of the copy last written there, 0 before the first. */
  folder: { path: string; at: number; error: string } | null
}

/** What is to be said of the copies in one place. A time follows the text, where there is one. */
export interface Health {
  /** Amber: nothing has failed, yet nobody should rely on it. */
  tone: 'ok' | 'warn' | 'danger'
  text: Pair
  at?: number
}

const OLD_MS = 3 * 86_400_000

export function healthOf(status: BackupStatus | undefined, now: number): Health {
  if (!status) return { tone: 'warn', text: ['حالة النسخ غير معروفة', 'The state of the backups is not known'] }
  const { error, last } = status
  if (error) {
    const reason = FAULTS[error]
    const [ar, en] = reason ? [` — ${reason[0]}`, ` — ${reason[1]}`] : ['', '']
    return { tone: 'danger', text: [`آخر محاولة نسخ لم تنجح${ar}`, `The last backup did not succeed${en}`] }
  }
  if (!last) return { tone: 'warn', text: ['لا توجد نسخة احتياطية بعد', 'No backup yet'] }
  const { at } = last
  if (!last.ok) return { tone: 'warn', text: ['آخر نسخة لم تُفحص: ', 'The last copy was not checked: '], at }
  return now - at < OLD_MS
    ? { tone: 'ok', text: ['آخر نسخة مفحوصة: ', 'Last checked copy: '], at }
    : { tone: 'warn', text: ['آخر نسخة قديمة: ', 'The last copy is old: '], at }
}

export function folderHealth({ at, error }: NonNullable<BackupStatus['folder']>, now: number): Health {
  if (error) return { tone: 'danger', text: FAULTS[error] ?? [error, error] }
  if (!at) return { tone: 'warn', text: ['لا نسخة بعد', 'no copy yet'] }
  return { tone: now - at < OLD_MS ? 'ok' : 'warn', text: ['آخر نسخة ', 'last copy '], at }
}

export const sizeOf = (bytes: number) =>
  bytes > 1_000_000 ? `${(bytes / 1_000_000).toFixed(1)} MB` : `${Math.max(1, Math.round(bytes / 1000))} KB`

type Words = Partial<Record<string, Pair>>

export const KINDS: Words = {
  start: ['عند التشغيل', 'At start'],
  daily: ['يومية', 'Daily'],
  quit: ['عند الإغلاق', 'At close'],
  manual: ['يدوية', 'Manual'],
  before: ['قبل استعادة', 'Before a restore'],
}

export const MODES: Words = {
  offline: ['حساب دون إنترنت', 'Offline account'],
  cloud: ['حساب عبر الإنترنت', 'Online account'],
}

const FAULTS: Words = {
  other: ['هذه النسخة ليست لمكان العمل الحالي', 'This copy is not of the present workplace'],
  code: ['كلمة الاسترداد غير صحيحة أو غير محددة', 'The recovery password is wrong or not set'],
  short: ['10 أحرف على الأقل', 'At least 10 characters'],
  old: ['كلمة الاسترداد الحالية غير صحيحة', 'The present recovery password is wrong'],
  same: ['اختر مجلداً على قرص آخر', 'Choose a folder on another disk'],
  missing: ['القرص أو الفلاشة غير موصولة', 'The disk or USB is not plugged in'],
  disk: ['لا توجد مساحة كافية أو تعذّرت القراءة', 'Not enough space, or the disk could not be read'],
  write: ['تعذّرت الكتابة', 'Could not write'],
  damaged: ['الملف تالف', 'The file is damaged'],
  newer: ['النسخة من إصدار أحدث — حدّث البرنامج أولاً', 'This copy is from a newer version — update the app first'],
  kind: ['هذا ليس ملف نسخة احتياطية من دورفاني', 'This is not a Dorvani backup file'],
  storage: ['تعذّر الحفظ على هذا الحاسوب', 'Could not save on this PC'],
  denied: ['هذا للمدير أو المالك', 'For the manager or the owner'],
}

export const faultText = (word = ''): Pair => FAULTS[word] ?? ['تعذّر إتمام الطلب', 'Something went wrong']
