import { type NameForm, name } from './name.rules.ts'
import { vocabulary, wordNumber } from './vocabulary.rules.ts'
import { NO_MATCH, wordGrade } from './word-grade.rules.ts'

/** Grades names against a typed text. It remembers the grade of each word that it meets. */
export function matcher(typed: unknown) {
  const { text, words } = name(typed)
  const terms = [...new Set(words)]
  const graders = terms.map(grader)

  /** The best grade of each term over words given by their numbers; nothing when a term meets none. */
  function gradesOf(words: readonly number[]) {
    if (!terms.length) return
    const grades: number[] = []
    for (const best of graders) {
      const grade = best(words)
      if (grade === NO_MATCH) return
      grades.push(grade)
    }
    return grades
  }

  /** The score from the terms' best grades; `begins` when a name begins with the whole text. */
  function combine(grades: readonly number[], begins: boolean) {
    const worst = Math.max(...grades)
    if (worst >= NO_MATCH) return Infinity
    return 100 * worst + (begins ? 1 : 20) + grades.reduce((sum, grade) => sum + grade, 0)
  }

  function scoreOf(names: readonly NameForm[], grades: readonly number[]) {
    // Only such grades can belong to a name that equals the text or begins with it.
    if (grades.every((grade) => grade === 0) && names.some((one) => one.text === text)) return 0
    const begins = (grades[0] ?? NO_MATCH) <= 1 && names.some((one) => one.text.startsWith(text))
    return combine(grades, begins)
  }

  return {
    text,
    terms,
    grades: (form: NameForm) => graders.map((best) => best(form.words.map(wordNumber))),
    gradesOf,
    combine,
    scoreOf,
    /** Lower is better, Infinity is no match. */
    score(names: readonly NameForm[]) {
      const grades = gradesOf(names.flatMap((one) => one.words.map(wordNumber)))
      return grades ? scoreOf(names, grades) : Infinity
    },
  }
}

/** Answers the best grade of one term over some words. */
function grader(term: string) {
  // One more than the grade; 0 where the word was not graded yet, or came later than this list.
  const known = new Uint8Array(vocabulary.length + ROOM)
  return (words: readonly number[]) => {
    let best = NO_MATCH
    for (const word of words) {
      let grade = (known[word] || 0) - 1
      if (grade < 0) {
        grade = wordGrade(term, vocabulary[word] as string)
        known[word] = grade + 1
      }
      if (grade === 0) return 0
      if (grade < best) best = grade
    }
    return best
  }
}

const ROOM = 50_000
