import type { Vocabulary } from './words.ts'

const LONGEST_LINE = 1200

/**
 * Keeps what is surely the program's own (its words, its files, short numbers) and marks the rest with "·":
 * a log can then be handed to the support staff without a patient's name or number in it.
 */
export function allow(text: string, vocabulary: Vocabulary) {
  return text
    .split(/\r?\n/)
    .map((line) => allowLine(line, vocabulary))
    .join('\n')
}

function allowLine(line: string, vocabulary: Vocabulary) {
  const time = TIME.exec(line)?.[0] ?? ''
  const rest = line
    .slice(time.length)
    .replace(ADDRESS_OR_TELEPHONE, '·')
    .replace(TOKEN, (token, file?: string, word?: string, other?: string) => {
      if (file) return isProgramFile(file, vocabulary) ? token : '·'
      if (word) return vocabulary.words.has(word) ? token : '·'
      return other ? '·' : token
    })
    .replace(/·[ ·]*·/g, '·')
    .replace(/(?:[ \t]?['"/.=:,()-]?·['"/.=:,()-]?){3,}/g, ' · ')
  return (time + rest).slice(0, LONGEST_LINE)
}

function isProgramFile(file: string, { words, files }: Vocabulary) {
  const name = file.replace(/:.*/, '')
  return words.has(name.replace(/\..*/, '')) || files.has(name) || /^[a-z\d-]{3,25}\.\w+:/.test(file)
}

const TIME = /^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(?:\.\d{1,9})?Z?(?!\w)/

/** An address is named apart, since a port after it keeps it from looking like a telephone number. */
const ADDRESS_OR_TELEPHONE = /(?<!\d)\d{1,3}(?:\.\d{1,3}){3}(?!\.?\d)|(?<![\w:])\+?\d[\d\s().-]{5,}\d(?![\w:])/g

/**
 * What a line is read into: at each place the first that fits. Together they take every character.
 * The three groups are a program file, a word and what is never kept; everything else stays as it is.
 */
const TOKEN = new RegExp(
  [
    /([a-z][\w-]{0,30}\.(?:js|cjs|mjs|ts|html)(?::\d{1,6}){0,2}(?![\w.]))/,
    /\d+(?:\.\d+)? ?(?:ms|s|MB|KB|GB|bytes|h|min|days|%)(?!\w)/,
    /\d{1,3}(?:\.\d{1,3}){2}(?![\w.])/,
    /([A-Za-z](?:[A-Za-z_-]*[A-Za-z])?(?![\w@]))/,
    /(?<!\d)\d{1,3}(?!\d)/,
    /[\t '":;,.()[\]/+=<>→%·!?|-]+/,
    /([\w-]+|[^\w\t '":;,.()[\]/+=<>→%·!?|-]+)/,
  ]
    .map((part) => part.source)
    .join('|'),
  'g',
)
