// `TAVSTART`: the start page's machine. It is one column of steps, of which one shows; the modules of the steps drive it
// through `api` and read `state`.
import type {} from '../cloud/leave-start.ts'
import type { OfflineStatus } from '../cloud/local-account.rules.ts'
import type {} from '../cloud/release.ts'
import { latinDigits } from '../wording/numbers.rules.ts'
import { install as account } from './account.ts'
import { install as accountType } from './account-type.ts'
import { onSubmit, run } from './busy.ts'
import { go, set, show, state } from './column.ts'
import { readControls } from './controls.ts'
import { install as opening, openPlace } from './opening.ts'
import { install as restore } from './restore.ts'
import { install as signOut } from './sign-out.ts'
import { clearErrs, err, say, sec } from './slots.ts'
import { startUp } from './start-up.ts'
import type { StepName } from './state.ts'
import { install as troubles } from './troubles.ts'
import { markUsed } from './used.ts'
import { install as welcome } from './welcome.ts'

declare global {
  var TAVSTART: { show: typeof show; state: typeof state; api: StartApi }
  /** The steps of an offline account. */
  var TAVSTARTLOCAL: StartLocal | undefined
}

export type StartApi = typeof api

export interface StartLocal {
  /** Once, before anything shows. */
  wire(api: StartApi, state: typeof globalThis.TAVSTART.state): void
  /** After every render, with the step that shows. */
  paint(step: StepName): void
  /**
   * Shows the step that an offline account needs, or opens its workplace; with `showAccount` it shows the account.
   * `manage` is what the pharmacy's settings ask for. Answers whether it took the page over.
   */
  route(status: OfflineStatus, showAccount?: boolean, manage?: string | null): boolean
}

const api = { go, set, show, run, onSubmit, err, clearErrs, say, sec, lat: latinDigits, consent, openPlace, markUsed }

/** Whether the form's terms are accepted; a form without the tick needs none. */
function consent(form: Element) {
  const box = form.querySelector<HTMLInputElement>('[data-consent]')
  if (!box) return true
  if (box.checked) {
    TAVCONSENT.accept()
    return true
  }
  return err(
    form,
    'consent',
    ['وافق على الشروط وسياسة الخصوصية للمتابعة', 'Agree to the terms and the privacy policy to continue'],
    box,
  )
}

/** The modules of the steps are installed before. */
export function install() {
  if (globalThis.TAVGO) return
  opening()
  welcome()
  accountType()
  account()
  signOut()
  restore()
  troubles()
  readControls()
  globalThis.TAVSTART = { show, state, api }
  // Later than the toolkit, which brings the page's language.
  document.addEventListener('DOMContentLoaded', () => {
    globalThis.TAVSTARTLOCAL?.wire(api, state)
    void startUp()
  })
}
