import type { Session } from 'electron'
import { socketForm } from './cloud.ts'

const GRANTED = ['clipboard-sanitized-write', 'fullscreen', 'notifications']

export interface GuardOptions {
  /** The cloud's origin; empty when there is none. */
  cloud: string
  /** Starts cut off from the cloud. */
  offline: boolean
}

/** What the pages may do outside their own origin. Answers the switch that cuts them off from the cloud. */
export function guardSession(session: Session, { cloud, offline }: GuardOptions) {
  session.setPermissionRequestHandler((_page, permission, answer) => answer(GRANTED.includes(permission)))
  session.setPermissionCheckHandler((_page, permission) => GRANTED.includes(permission))
  if (!cloud) return { cutOff: undefined }

  // Records of patients and sales must not stay in the browser's disk cache.
  session.webRequest.onHeadersReceived({ urls: [`${cloud}/*`] }, ({ responseHeaders = {} }, answer) => {
    const kept = Object.entries(responseHeaders).filter(([name]) => name.toLowerCase() !== 'cache-control')
    answer({ responseHeaders: { ...Object.fromEntries(kept), 'Cache-Control': ['no-store'] } })
  })

  /** The local network stays as it is. */
  async function cutOff(on: boolean) {
    const urls = [`${cloud}/*`, `${socketForm(cloud)}/*`]
    session.webRequest.onBeforeRequest({ urls }, on ? (_request, answer) => answer({ cancel: true }) : null)
    if (on) await session.closeAllConnections()
    return on
  }

  if (offline) cutOff(true)
  return { cutOff }
}
