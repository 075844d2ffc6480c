// The keys of the counter's main actions: what a press is called, and which key an action may have.
import type { Pair } from '../../wording/pair.rules.ts'

/** In the order in which they are listed and looked up, each with its usual key. */
export const KEY_ACTIONS = {
  search: { usual: 'F2', label: ['البحث عن دواء', 'Search for a medicine'] },
  discount: { usual: 'F3', label: ['تطبيق خصم', 'Apply a discount'] },
  cust: { usual: 'F4', label: ['تحديد الزبون', 'Choose the customer'] },
  hold: { usual: 'F6', label: ['تعليق الفاتورة الحالية', 'Hold this invoice'] },
  pay: { usual: 'F7', label: ['تغيير نوع الدفع', 'Change payment type'] },
  ret: { usual: 'F8', label: ['إرجاع / استرجاع', 'Return / refund'] },
  done: { usual: 'F9', label: ['إتمام البيع', 'Complete the sale'] },
} as const satisfies Record<string, { usual: string; label: Pair }>

export type KeyAction = keyof typeof KEY_ACTIONS

export const keyActions = Object.keys(KEY_ACTIONS) as KeyAction[]

const RESERVED: Partial<Record<string, Pair>> = {
  F1: ['هذه القائمة', 'this list'],
  F5: ['المتصفح: تحديث الصفحة', 'the browser: reload'],
  F10: ['السلامة الدوائية', 'medication safety'],
  F11: ['المتصفح: ملء الشاشة', 'the browser: full screen'],
  F12: ['المتصفح', 'the browser'],
  'Ctrl+W': ['المتصفح: إغلاق التبويب', 'the browser: close tab'],
  'Ctrl+T': ['المتصفح: تبويب جديد', 'the browser: new tab'],
  'Ctrl+N': ['المتصفح: نافذة جديدة', 'the browser: new window'],
  'Ctrl+Tab': ['المتصفح: التبويب التالي', 'the browser: next tab'],
  'Ctrl+Z': ['التراجع', 'undo'],
  'Ctrl+L': ['ملصقات الجرعة', 'dosage labels'],
  'Alt+W': ['إغلاق تبويب الشاشة', 'close the screen tab'],
}

/** What a keyboard event tells. */
export interface KeyPress {
  key: string
  code: string
  ctrlKey: boolean
  metaKey: boolean
  altKey: boolean
  shiftKey: boolean
}

/** What a press is called; empty for one that no action can have. */
export function nameOfPress({ key, code, ctrlKey, metaKey, altKey, shiftKey }: KeyPress) {
  const ctrl = ctrlKey || metaKey
  if (key === 'Tab' && ctrl && !altKey) return 'Ctrl+Tab'
  if (shiftKey || (ctrl && altKey)) return ''
  if (!ctrl && !altKey) return /^F[1-9]\d?$/.test(key) ? key : ''
  // By its place, so that an Arabic layout gives the same letter.
  const letter = code ? /^Key([A-Z])$/.exec(code)?.[1] : /^[a-z]$/i.exec(key)?.[0].toUpperCase()
  return letter ? `${ctrl ? 'Ctrl' : 'Alt'}+${letter}` : ''
}

/** The key of every action. Only keys that differ from the usual ones are stored. */
export function currentKeys(stored: unknown) {
  const own = (stored ?? {}) as Partial<Record<KeyAction, unknown>>
  const keyOf = (action: KeyAction) => {
    const key = own[action]
    return typeof key === 'string' && key ? key : KEY_ACTIONS[action].usual
  }
  return Object.fromEntries(keyActions.map((action) => [action, keyOf(action)])) as Record<KeyAction, string>
}

/** What is stored once the action has the key. */
export function storedWith(stored: unknown, action: KeyAction, key: string) {
  const keys = { ...currentKeys(stored), [action]: key }
  return Object.fromEntries(
    keyActions.filter((each) => keys[each] !== KEY_ACTIONS[each].usual).map((each) => [each, keys[each]]),
  )
}

/** Why the action can't have the key. */
export function refusalOf(action: KeyAction, key: string, keys: Record<KeyAction, string>): Pair | undefined {
  if (!key) {
    return ['اختر مفتاحاً من F2 إلى F9، أو Ctrl / Alt مع حرف', 'Choose a key from F2 to F9, or Ctrl / Alt with a letter']
  }
  const reason = RESERVED[key]
  if (reason) return [`${key} محجوز: ${reason[0]}`, `${key} is reserved: ${reason[1]}`]
  if (key.startsWith('F') && Number(key.slice(1)) > 10) {
    return ['مفاتيح الوظائف المتاحة: F2 إلى F9', 'Function keys on offer: F2 to F9']
  }
  const other = keyActions.find((each) => each !== action && keys[each] === key)
  if (!other) return undefined
  const [ar, en] = KEY_ACTIONS[other].label
  return [`${key} مستعمل لـ «${ar}»`, `${key} is already used for “${en}”`]
}
