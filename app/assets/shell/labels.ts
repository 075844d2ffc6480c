// Screens name their icon buttons with one of a few English words; the page speaks and shows them in its language.
import type { Pair } from '../wording/pair.rules.ts'

const WORDS: Partial<Record<string, Pair>> = {
  Notifications: ['الإشعارات', 'Notifications'],
  Sidebar: ['الشريط الجانبي', 'Sidebar'],
  Close: ['إغلاق', 'Close'],
  Message: ['الرسالة', 'Message'],
  Search: ['بحث', 'Search'],
  Menu: ['القائمة', 'Menu'],
  More: ['المزيد', 'More'],
}
const NAMES = ['aria-label', 'title']
/**
 * Finds elements that still carry an English word, and those marked earlier, whose text may be
 * Arabic by now.
 */
const LABELLED = NAMES.flatMap((name) => [
  `[data-en-${name}]`,
  ...Object.keys(WORDS).map((word) => `[${name}="${word}"]`),
]).join()

/**
 * Changes that come within this time of the first share one pass.
 */
const PACE_MS = 120

export function speakLabels() {
  let isWaiting = false
  const later = () => {
    if (isWaiting) return
    isWaiting = true
    setTimeout(() => {
      isWaiting = false
      wordLabels()
    }, PACE_MS)
  }
  document.addEventListener('DOMContentLoaded', () => {
    wordLabels()
    // Attributes aren't observed, so the names written by `wordLabels` don't set off another pass.
    new MutationObserver(later).observe(document.body, { childList: true, subtree: true })
  })
  document.addEventListener('langchange', wordLabels)
}

function wordLabels() {
  for (const element of PH.$$(LABELLED)) {
    for (const name of NAMES) {
      const written = element.getAttribute(name) ?? ''
      // Somebody may have given the element another name since.
      const remembered = element.getAttribute(`data-en-${name}`) ?? ''
      // A title "Close" is remembered and becomes "إغلاق" in Arabic. Back in English that text is
      // no key of `WORDS`, but the remembered pair includes it, so "Close" returns. A new name
      // such as "Delete" matches neither and is left alone.
      const english = WORDS[written] ? written : WORDS[remembered]?.includes(written) ? remembered : ''
      const word = WORDS[english]
      if (!word) continue
      element.setAttribute(`data-en-${name}`, english)
      if (written !== PH.T(word)) element.setAttribute(name, PH.T(word))
    }
  }
}
