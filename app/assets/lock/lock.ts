// `TAVLOCK`: the two screens that ask for a PIN, a pad for one action and the lock over the whole page.
// While the lock is up the root has the class `mlocked`: shortcuts and notices of other modules rest then.
import type {} from '../cloud/boot.ts'
import type {} from '../cloud/release.ts'
import { safeStorage as storage } from '../cloud/safe-storage.ts'
import { elements } from '../draw.ts'
import { html } from '../markup.ts'
import { type Box, closeBox, openBox, raise, watchInput } from './boxes.ts'
import { askPin, type PadOptions } from './pad.ts'
import { namesOf, personMark, say, type Who } from './person.ts'
import { type Check, pinField, runPinField } from './pin-field.ts'
import { keepUserMenu } from './user-menu.ts'

declare global {
  var TAVLOCK: ScreenLock
  interface DocumentEventMap {
    /** The lock came down after a right PIN. */
    tavrelunlocked: CustomEvent
  }
}

export interface ScreenLock {
  pin(options: PadOptions): HTMLElement
  /** Covers the page until the right PIN is typed. A lock that is already up stays as it is. */
  lock(options: LockOptions): HTMLElement
  /** Locks again when the page was left locked; answers whether it was. */
  resume(options: LockOptions): boolean
  /** Forgets every lock that a page was left with. */
  clearAll(): void
  locked(): boolean
}

export interface LockOptions {
  /** Storage key, "tavrel.lock." and a name, by which the page locks again after a reload. */
  key?: string
  /** What the key holds. */
  id?: string
  who?: Who
  /** Stands under the name. */
  sub?: string
  /** Absent: no PIN is right. A test that asks elsewhere answers later. */
  check?: Check
  /** Where "Switch account" leads. */
  switchHref?: string
  onUnlock?(pin: string): void
}

const KEYS = 'tavrel.lock.'

let cover: Box | undefined

export function install() {
  globalThis.TAVLOCK = {
    pin: askPin,
    lock,
    resume(options) {
      const id = options.key ? storage.read(options.key) : null
      if (id !== null) TAVLOCK.lock({ id, ...options })
      return id !== null
    },
    clearAll() {
      for (const key of storage.keys()) if (key.startsWith(KEYS)) storage.write(key, null)
    },
    locked: () => cover !== undefined,
  }
  watchInput()
  addEventListener('popstate', stay, true)
  addEventListener('hashchange', stay, true)
  keepUserMenu()
}

function lock(options: LockOptions) {
  if (cover) return cover.element
  const { key, id = '1', who, check, onUnlock } = options
  if (key) storage.write(key, id)
  const element = elements(lockMarkup(options)).firstElementChild as HTMLDialogElement
  const onRight = (pin: string) => {
    unlock(key)
    onUnlock?.(pin)
  }
  const enter = runPinField(element, { names: namesOf(who), check, onRight })
  // In a sample workplace the next person chooses anew; an account stays locked until its PIN is typed.
  element.querySelector('a')?.addEventListener('click', () => {
    if (key && !globalThis.TAVBOOT?.on) storage.write(key, null)
  })
  for (const dialog of document.querySelectorAll<HTMLDialogElement>('dialog[open]:not(.mpin)')) dialog.close()
  markGate(true)
  document.documentElement.classList.add('mlocked')
  cover = { element, enter }
  openBox(cover, { below: true })
  dialogs.observe(document.body, { attributeFilter: ['open'], subtree: true })
  return element
}

function unlock(key: string | undefined) {
  if (!cover) return
  markGate(false)
  if (key) storage.write(key, null)
  dialogs.disconnect()
  document.documentElement.classList.remove('mlocked')
  closeBox(cover)
  cover = undefined
  document.dispatchEvent(new CustomEvent('tavrelunlocked'))
}

/** The start page asks for the PIN before it opens anything for an account that is marked. */
function markGate(isLocked: boolean) {
  const boot = globalThis.TAVBOOT
  if (boot?.on) boot.lockMark(isLocked)
}

/** A dialog that opens meanwhile waits below the lock. */
const dialogs = new MutationObserver(() => {
  raise()
  dialogs.takeRecords()
})

/** Going back must not change the page below the lock. */
function stay(event: Event) {
  if (!cover) return
  event.stopImmediatePropagation()
  if (event instanceof HashChangeEvent) history.replaceState(history.state, '', event.oldURL)
}

function lockMarkup({ who, sub, switchHref = 'index.html' }: LockOptions) {
  const line = sub ?? say('الجهاز مقفل — أدخل الرمز', 'Locked — enter the PIN')
  return html`<dialog class="mlock" closedby="none" aria-label="${line}">
    <div class="pin">
      ${personMark(who)}<p>${line}</p>${pinField()}
      <button class="btn p" type="button" data-try>${say('فتح', 'Unlock')}</button>
      <a href="${switchHref}">${say('تبديل الحساب', 'Switch account')}</a>
    </div>
  </dialog>`
}
