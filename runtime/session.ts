import { EventEmitter } from 'node:events'
import type { ClearStorageDataOptions, Session as ElectronSession } from 'electron'
import { knownSchemes, toBrowser } from './addresses.ts'
import { browser, pageOf } from './browser.ts'
import type { Cdp, Protocol as DevTools } from './cdp.ts'
import { Protocol } from './protocol.ts'
import { WebRequest } from './web-request.ts'

type PermissionCheck = NonNullable<Parameters<ElectronSession['setPermissionCheckHandler']>[0]>
type PermissionRequest = NonNullable<Parameters<ElectronSession['setPermissionRequestHandler']>[0]>
type Permission = Parameters<PermissionCheck>[1]

/** What pages share: storage, caches, permissions and the rules for their requests. */
export class Session extends EventEmitter {
  readonly protocol = new Protocol()
  readonly webRequest = new WebRequest()
  readonly #isDefault: boolean
  #context: Promise<string | undefined> | undefined
  #checkPermission: PermissionCheck | null = null
  #requestPermission: PermissionRequest | null = null

  constructor(isDefault: boolean) {
    super()
    this.#isDefault = isDefault
  }

  /** The browser's own name for this session; it has none for the default one. */
  context() {
    this.#context ??= this.#isDefault ? Promise.resolve(undefined) : createContext()
    return this.#context
  }

  setPermissionCheckHandler(handler: PermissionCheck | null) {
    this.#checkPermission = handler
  }

  setPermissionRequestHandler(handler: PermissionRequest | null) {
    this.#requestPermission = handler
  }

  /** The browser doesn't ask when a page wants something: the handlers are asked for everything beforehand. */
  async grantPermissions() {
    if (!this.#checkPermission && !this.#requestPermission) return
    const granted = Object.entries(PERMISSIONS).filter(([, permission]) => this.#grants(permission))
    browser.tell('Browser.grantPermissions', {
      permissions: granted.map(([name]) => name as DevTools.Browser.PermissionType),
      browserContextId: await this.context(),
    })
  }

  #grants(permission: Permission) {
    let granted = this.#checkPermission?.(null, permission, '', {} as never) ?? true
    this.#requestPermission?.(null as never, permission as never, (answer) => (granted &&= answer), {} as never)
    return granted
  }

  /** The process that holds the connections is started again by the browser. */
  async closeAllConnections() {
    const { processInfo } = await browser.send('SystemInfo.getProcessInfo')
    const network = processInfo.find(({ type }) => type === 'network.mojom.NetworkService')
    if (network) process.kill(network.id, 'SIGKILL')
  }

  clearCache = () => this.#clear((page) => page.send('Network.clearBrowserCache'))

  /** The browser keeps compiled code with the cache, and clears them together. */
  clearCodeCaches = (_options: object) => this.clearCache()

  clearStorageData({ origin, storages }: ClearStorageDataOptions = {}) {
    const origins = origin ? [toBrowser(origin)] : [...knownSchemes].map((scheme) => `https://app.${scheme}`)
    const storageTypes = storages?.map((storage) => STORAGES[storage]).join() ?? 'all'
    return this.#clear(async (page) => {
      for (const origin of origins) await page.send('Storage.clearDataForOrigin', { origin, storageTypes })
    })
  }

  /** The browser can't be told to: it was started so that it writes page storage within a second, and when it closes. */
  flushStorageData() {}

  /** Only pages can be told to clear something. This one opens where every new window waits: off the screen. */
  async #clear(work: (page: Cdp) => Promise<unknown>) {
    const browserContextId = await this.context()
    const page = { url: 'about:blank', newWindow: true, background: true, browserContextId }
    const { targetId } = await browser.send('Target.createTarget', page)
    const { sessionId } = await browser.send('Target.attachToTarget', { targetId, flatten: true })
    await work(pageOf(sessionId))
    await browser.send('Target.closeTarget', { targetId })
  }
}

const partitions = new Map<string, Session>()

export const session = {
  defaultSession: new Session(true),

  /** Its storage lasts until the app ends, also when the name asks for more. */
  fromPartition(name: string) {
    if (name === '') return session.defaultSession
    const known = partitions.get(name) ?? new Session(false)
    partitions.set(name, known)
    return known
  },
}

async function createContext() {
  const { browserContextId } = await browser.send('Target.createBrowserContext', { disposeOnDetach: true })
  return browserContextId
}

const PERMISSIONS: { [Name in DevTools.Browser.PermissionType]?: Permission } = {
  clipboardSanitizedWrite: 'clipboard-sanitized-write',
  clipboardReadWrite: 'clipboard-read',
  notifications: 'notifications',
  geolocation: 'geolocation',
  audioCapture: 'media',
  videoCapture: 'media',
  idleDetection: 'idle-detection',
  localFonts: 'local-fonts',
  midi: 'midi',
  windowManagement: 'window-management',
}

const STORAGES: Record<NonNullable<ClearStorageDataOptions['storages']>[number], DevTools.Storage.StorageType> = {
  cookies: 'cookies',
  filesystem: 'file_systems',
  indexdb: 'indexeddb',
  localstorage: 'local_storage',
  shadercache: 'shader_cache',
  serviceworkers: 'service_workers',
  cachestorage: 'cache_storage',
}
