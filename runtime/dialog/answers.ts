import { appendFileSync, existsSync, readFileSync, writeFileSync } from 'node:fs'
import { headless } from '../browser.ts'

interface Question {
  title?: string
  message?: string
}

/**
 * Whether dialogs stay away, since no person could answer: there is no screen, or a test answers.
 * For that, DORVANI_DIALOGS names a JSON file with a list of answers. Each question takes the first one out of it,
 * and is cancelled when none is left. A log beside the file takes every dialog with its answer, one JSON line each.
 */
export const isAlone = () => headless || Boolean(process.env.DORVANI_DIALOGS)

export function answerAlone<Answer extends object>(call: string, question: Question, cancelled: Answer): Answer {
  const prepared = takeAnswer()
  if (!prepared) {
    console.log(`Nobody could answer, so it was cancelled: ${call} "${question.message ?? question.title ?? ''}"`)
  }
  const chosen = 'canceled' in cancelled ? { ...cancelled, canceled: false } : cancelled
  const answer = prepared ? { ...chosen, ...prepared } : cancelled
  noteDialog(call, question, answer)
  return answer
}

export function noteDialog(call: string, question: Question, answer?: object) {
  const file = process.env.DORVANI_DIALOGS
  if (file) appendFileSync(`${file}.log`, `${JSON.stringify({ call, ...question, answer })}\n`)
}

function takeAnswer(): object | undefined {
  const file = process.env.DORVANI_DIALOGS
  if (!file || !existsSync(file)) return undefined
  const [first, ...rest] = JSON.parse(readFileSync(file, 'utf8'))
  writeFileSync(file, JSON.stringify(rest))
  return first
}
