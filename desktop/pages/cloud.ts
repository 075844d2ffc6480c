// The one server that the pages may talk to.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'

/** The pages' configuration module, as a path on their origin. */
export const CONFIGURATION = '/assets/cloud/config.js'

export interface Configuration {
  url: string
  /** The publishable key, which every page may know. */
  key: string
}

/** Where a live development run may take its cloud from. */
const LIVE_HOSTS = [/^[a-z0-9-]+\.supabase\.co$/]

/** The cloud's origin; empty when neither the live configuration nor the page files name one. */
export function readCloud(root: string, live?: Configuration) {
  return originOf(live?.url ?? addressIn(join(root, CONFIGURATION)))
}

/** What a page's scripts may connect to. */
export function connections(cloud: string, installed: boolean) {
  const reached = cloud.startsWith('https:') || (isLocal(cloud) && !installed)
  return reached ? ["'self'", cloud, socketForm(cloud)] : ["'self'"]
}

/** The same origin as a web socket names it. */
export const socketForm = (cloud: string) => cloud.replace(/^http/, 'ws')

/** The release's cloud for a live development run, or the reason why the file is refused. */
export function readLiveConfiguration(file: string): Configuration | { refused: string } {
  let read: unknown
  try {
    read = JSON.parse(readFileSync(file, 'utf8'))
  } catch {
    return { refused: 'it is missing or is not JSON' }
  }
  const { url, key } = Object(read) as Partial<Record<string, unknown>>
  const address = typeof url === 'string' ? URL.parse(url) : null
  if (
    typeof url !== 'string' ||
    address?.protocol !== 'https:' ||
    !LIVE_HOSTS.some((form) => form.test(address.host))
  ) {
    return { refused: '"url" is not an https address of the cloud backend' }
  }
  if (typeof key !== 'string' || !key) return { refused: '"key" is missing' }
  if (isSecret(key)) return { refused: '"key" is a secret one: pages may only know the publishable key' }
  return { url, key }
}

function addressIn(module: string) {
  try {
    return /(?<![\w$])url["']?\s*:\s*(["'`])(.*?)\1/.exec(readFileSync(module, 'utf8'))?.[2] ?? ''
  } catch {
    return ''
  }
}

function originOf(address: string) {
  const url = URL.parse(address)
  return url && /^https?:$/.test(url.protocol) ? url.origin : ''
}

const isLocal = (cloud: string) => /^http:\/\/(127\.0\.0\.1|localhost)(:\d+)?$/.test(cloud)

/** Older keys are signed tokens, which name their role only in the encoded middle part. */
function isSecret(key: string) {
  const claims = Buffer.from(key.split('.')[1] ?? '', 'base64url').toString()
  return /secret|service_role/i.test(key) || /service_role/i.test(claims)
}
