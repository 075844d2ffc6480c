/** What the page says until its first screen stands. */
export function sayUnfinished(ar: string, en: string) {
  const line = document.querySelector<HTMLElement>('#unfinished')
  if (!line) return
  line.textContent = ar
  line.dataset.en = en
}
