// The text by which a PC joins another's offline workplace. It holds the workplace's key, so that only pairing gives it.
import type { OfflinePlace } from '../bridge/calls/offline.ts'
import { part } from '../bridge/calls/text.ts'
import { isUuid, type OfflineAccount, readPlace } from './profile.ts'

const START = 'DVLAN1.'
const LONGEST = 4096

export function writeInvitation({ uid, places }: OfflineAccount) {
  const place = readPlace(places[0])
  return place && START + Buffer.from(JSON.stringify({ uid, place })).toString('base64url')
}

export function readInvitation(text: unknown): { uid: string; place: OfflinePlace } | undefined {
  if (typeof text !== 'string' || text.length > LONGEST || !/^DVLAN1\.[A-Za-z0-9_-]+$/.test(text)) return undefined
  try {
    const { uid, place } = part<{ uid: string; place: unknown }>(
      JSON.parse(Buffer.from(text.slice(START.length), 'base64url').toString()),
    )
    const read = readPlace(place)
    return isUuid(uid) && read ? { uid, place: read } : undefined
  } catch {
    return undefined
  }
}
