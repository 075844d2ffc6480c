export const NO_MATCH = 9

/** How a search word meets a word of a name: 0 is equal, 4 a misspelt beginning. */
export function wordGrade(term: string, word: string) {
  if (term === word) return 0
  // 50 must not find 500.
  if (isNumber(term) || isNumber(word)) return NO_MATCH
  const at = word.indexOf(term)
  if (at >= 0) return at === 0 ? 1 : 2
  if (term.length >= 4 && oneEdit(term, word)) return 3
  if (term.length >= 5 && word.length > term.length && word[0] === term[0] && beginsLike(word, term)) return 4
  return NO_MATCH
}

function isNumber(word: string) {
  const first = word.charCodeAt(0)
  return first >= 48 && first <= 57
}

const beginsLike = (word: string, term: string) =>
  [0, -1, 1].some((more) => oneEdit(term, word.slice(0, term.length + more)))

/** Equal, or one letter put in, left out or replaced, or two neighbours swapped. */
function oneEdit(a: string, b: string) {
  if (Math.abs(a.length - b.length) > 1) return false
  let i = 0
  while (i < a.length && a[i] === b[i]) i++
  if (a.length > b.length) return a.slice(i + 1) === b.slice(i)
  if (a.length < b.length) return b.slice(i + 1) === a.slice(i)
  if (a.slice(i + 1) === b.slice(i + 1)) return true
  return a[i] === b[i + 1] && a[i + 1] === b[i] && a.slice(i + 2) === b.slice(i + 2)
}
