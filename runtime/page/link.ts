// Joins the page's own world with that of the preload script: copies go across, and functions can be called.
// Written into both worlds as text, together with the codec's functions.
import { swapParts } from './codec.ts'

// biome-ignore lint/suspicious/noExplicitAny: passes calls of any signature on
type Callable = (...args: any[]) => any

interface Call {
  /** The name of an offered function, or the number of one that was given across. */
  callee: string | number
  args: unknown[]
  /** The event that brings the outcome. */
  answer: string
}

type Outcome = { value: unknown } | { reason: unknown }

/** Stands for a function or a promise, which stay in their own world, or for a long text, which needn't be copied. */
interface Remote {
  '\0remote': 'function' | 'promise' | 'text'
  id: number
}

/**
 * The two sides speak through events of an element that only they hold. The browser copies what an event carries
 * when the other world reads it, so neither side ever holds an object of the other.
 */
export function createLink(channel: Element, side: 'page' | 'preload', offered: Record<string, Callable>) {
  const other = side === 'page' ? 'preload' : 'page'
  const given: Callable[] = []
  const numbers = new Map<Callable, number>()
  const promised = new Map<number, (outcome: Outcome) => void>()
  let promises = 0
  let texts = 0
  let calls = 0

  channel.addEventListener(side, (event) => {
    const { callee, args, answer } = (event as CustomEvent<Call>).detail
    let outcome: Outcome
    try {
      const called = typeof callee === 'number' ? given[callee] : callee === 'settle' ? settle : offered[callee]
      if (!called) throw new Error(`nothing answers "${callee}"`)
      outcome = { value: give(called(...(receive(args) as unknown[]))) }
    } catch (reason) {
      outcome = { reason }
    }
    post(answer, outcome)
  })

  function call(callee: string | number, ...args: unknown[]): unknown {
    const answer = `${side} ${++calls}`
    const answers: Outcome[] = []
    channel.addEventListener(answer, (event) => answers.push((event as CustomEvent<Outcome>).detail), { once: true })
    post(other, { callee, args: give(args) as unknown[], answer } satisfies Call)
    const [outcome] = answers
    // An event whose content cannot be copied arrives empty.
    if (!outcome) throw new Error('An object could not be cloned.')
    if ('reason' in outcome) throw outcome.reason
    return receive(outcome.value)
  }

  function post(name: string, detail: unknown) {
    channel.dispatchEvent(new CustomEvent(name, { detail }))
  }

  function give(value: unknown) {
    return swapParts(value, (part) => {
      if (typeof part === 'function') return { '\0remote': 'function', id: number(part as Callable) } satisfies Remote
      if (typeof part === 'string' && part.length > 10_000) return { '\0remote': 'text', id: hang(part) }
      if (!(part instanceof Promise)) return part
      const id = ++promises
      part.then((value) => call('settle', id, { value })).catch((reason) => call('settle', id, { reason }))
      return { '\0remote': 'promise', id } satisfies Remote
    })
  }

  function receive(value: unknown) {
    return swapParts(value, (part) => {
      if (typeof part !== 'object' || part === null || !('\0remote' in part)) return part
      const { '\0remote': kind, id } = part as Remote
      if (kind === 'function') return (...args: unknown[]) => call(id, ...args)
      if (kind === 'text') return takeDown(id)
      return new Promise((done, failed) => {
        promised.set(id, (outcome) => ('reason' in outcome ? failed(outcome.reason) : done(outcome.value)))
      })
    })
  }

  /** Both worlds see the text of an element, and the browser has it once. */
  function hang(text: string) {
    const holder = document.createElement('i')
    holder.id = `${side} ${++texts}`
    holder.textContent = text
    channel.append(holder)
    return texts
  }

  function takeDown(id: number) {
    const holder = channel.children.namedItem(`${other} ${id}`)
    holder?.remove()
    return holder?.textContent
  }

  function settle(id: number, outcome: Outcome) {
    promised.get(id)?.(outcome)
    promised.delete(id)
  }

  function number(called: Callable) {
    const known = numbers.get(called)
    if (known !== undefined) return known
    numbers.set(called, given.push(called) - 1)
    return given.length - 1
  }

  return call
}

/** Calls a function of the other world. */
export type CallAcross = ReturnType<typeof createLink>
