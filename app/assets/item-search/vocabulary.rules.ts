// Every word of the names that were searched has a number, so that a grade is found by its place in a list: a search
// looks up some 200,000 of them at each key.

export const vocabulary: string[] = []

const numbers = new Map<string, number>()

export function wordNumber(word: string) {
  let number = numbers.get(word)
  if (number === undefined) {
    number = vocabulary.push(word) - 1
    numbers.set(word, number)
  }
  return number
}
