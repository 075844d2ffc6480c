// What pages ask of the offline account.
import type { AskOffline } from '../bridge/calls/offline.ts'
import { contract } from '../bridge/contract.ts'
import type { ShellBridge } from '../bridge/shell.ts'
import { isNamed, START_PAGE } from '../origin.ts'
import { ourWindows } from '../windows/ours.ts'
import type { Offline } from './offline.ts'

/**
 * Returns what `handle` gives without a change, and turns whatever it throws into an ordinary
 * answer for the page.
 */
export function answerOffline(bridge: ShellBridge, offline: Offline, note: (line: string) => void) {
  bridge.answer(contract.offline, (page, ...[action, data]: unknown[]) => {
    // Only the pairing gives or takes an invitation.
    if (action === 'invite' || action === 'join') return { ok: false, error: 'denied' }
    // Both actions need the start page itself as the asker, in the only window open. A second
    // window of ours, or `display` in the address, gives 'windows' before the service is called.
    if (action === 'bindUpgrade' || action === 'finish') {
      const isAlone = ourWindows().every(({ webContents }) => webContents === page)
      if (!isAlone || !isNamed(START_PAGE, page.getURL())) return { ok: false, error: 'windows' }
    }
    try {
      // The service itself looks at what arrives.
      return (offline.handle as (action: unknown, data: unknown) => ReturnType<AskOffline>)(action, data)
    } catch (reason) {
      // The page learns only 'storage'; the reason itself goes no further than this line.
      note(`offline: ${reason instanceof Error ? reason.message : reason}`)
      return { ok: false, error: 'storage' }
    }
  })
}
