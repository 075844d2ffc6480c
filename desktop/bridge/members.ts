// The page's side of the bridge, made from the contract.
import type { IpcRenderer } from 'electron'
import { type Boxed, type Call, type Calls, isCall } from './call.ts'

export type PageIpc = Pick<IpcRenderer, 'invoke' | 'send' | 'sendSync' | 'on' | 'removeListener'>

/** An object of values and functions. Where a call has a neutral answer, its function never raises. */
export function createMembers(calls: Calls, ipc: PageIpc) {
  const members: Record<string, unknown> = {}
  // An entry that is no call is a group and gets an object of its own, at any depth:
  // `wa.holder.get` is reached through two of these rounds.
  for (const [name, entry] of Object.entries(calls)) {
    members[name] = isCall(entry) ? createMember(entry, ipc) : createMembers(entry, ipc)
  }
  return members
}

function createMember(call: Call, ipc: PageIpc): unknown {
  const { pass } = call
  switch (call.way) {
    case 'constant':
      return call.value
    case 'field':
      // Asked once, while the members are made, and kept as a plain value: a later change in the
      // shell doesn't show, and the page waits for the answer.
      return askNow(ipc, call, [])
    case 'sync':
      return (...given: unknown[]) => askNow(ipc, call, given)
    case 'request':
      return async (...given: unknown[]) => {
        try {
          // `pass` runs inside the try, so arguments that can't be converted also end in the
          // neutral answer.
          return unbox(call, await ipc.invoke(call.channel, ...pass(...given)))
        } catch (reason) {
          // Tests for the member, not its value, because a neutral answer may itself be null or
          // undefined, as in `db.ver`. The contract's own object is returned each time, so it must
          // not be changed.
          if ('neutral' in call) return call.neutral
          throw reason
        }
      }
    case 'message':
      return (...given: unknown[]) => {
        try {
          ipc.send(call.channel, ...pass(...given))
        } catch {
          // The page is closing.
        }
      }
    case 'event':
      return (listener: unknown) => subscribe(ipc, call.channel, listener)
  }
}

function subscribe(ipc: PageIpc, channel: string, listener: unknown) {
  // Without a function nothing is subscribed, yet the caller still gets something to call for
  // unsubscribing.
  if (typeof listener !== 'function') return () => {}
  const heard = (_event: unknown, news: unknown) => {
    try {
      listener(news)
    } catch {
      // One bad listener must not stop the later events.
    }
  }
  ipc.on(channel, heard)
  // Removal needs the same `heard` that was added; the page's listener was never registered
  // itself. Subscribing one listener twice makes two subscriptions, each ended by its own
  // function.
  return () => void ipc.removeListener(channel, heard)
}

function askNow(ipc: PageIpc, call: Extract<Call, { way: 'sync' | 'field' }>, given: unknown[]) {
  try {
    return unbox(call, ipc.sendSync(call.channel, ...call.pass(...given)))
  } catch (reason) {
    if ('neutral' in call) return call.neutral
    throw reason
  }
}

function unbox({ channel }: Call, answer: Boxed | undefined) {
  // Looks for the member, so that false, null and undefined count as answers. `{ failed: 'x' }`
  // raises 'x', and no box at all raises an error that names the channel.
  if (answer && 'value' in answer) return answer.value
  throw new Error(answer?.failed ?? `${channel} was not answered`)
}
