// The way out of an offline account: its workplace closes in every window until the account's own PIN is typed.
import type {} from '../cloud/boot.ts'
import type {} from '../cloud/client/client.ts'
import type {} from '../cloud/live/live.ts'
import type {} from '../toolkit/toolkit.ts'

export function lockAccount() {
  TAVBOOT.cloud(async (client) => {
    // A locked workplace takes nothing more.
    for (const layer of globalThis.TAVLIVE?.layers ?? []) {
      layer.sweep()
      layer.flush()
    }
    const answer = await client.signOut()
    if (answer.ok) location.replace('start.html')
    else TAV.toast(TAV.t(...answer.error), 'info')
  })
}
