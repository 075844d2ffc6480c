// The settings tab of this PC: what it is in the pharmacy, whose account it has, and its printers.
import './device.css'
import type {} from '../../cloud/boot.ts'
import type {} from '../../cloud/desktop.ts'
import { draw } from '../../draw.ts'
import { html, ltr } from '../../markup.ts'
import type {} from '../core/ph.ts'
import type {} from '../identity/identity.ts'
import { addPrinters } from './printers.ts'

/** A sample pharmacy stands on no PC of its own. */
export function install() {
  const account = globalThis.TAVACCOUNT
  if (!account) return
  // Without a right of its own: whoever has the account also sets up the PC.
  PH.addTab(
    'set',
    'device',
    'monitor-smartphone',
    ['هذا الجهاز', 'This device'],
    html`<div class="card cells" id="devFacts"></div>
      <section class="card" id="devPrinters" hidden></section>`,
    drawFacts,
  )
  const shell = globalThis.tavrelDesktop
  if (!shell) return
  addPrinters(shell.printers, PH.$('#devPrinters') as HTMLElement)
  void shell.info().then((info) => {
    version = info?.version ?? version
    drawFacts()
  })

  function drawFacts() {
    const container = PH.$('#devFacts')
    if (!container || !account) return
    const { name, login, offline } = account
    const { short, city } = PHID.place
    const program = shell
      ? html`${TAV.t('إصدار التطبيق', 'App version')} ${ltr(version)}`
      : TAV.t('نسخة المتصفح', 'Browser version')
    const kind = offline ? TAV.t('حساب دون إنترنت على هذا الحاسوب', 'Offline account on this PC') : ltr(login)
    draw(
      container,
      html`${fact(TAV.t('هذا الجهاز', 'This device'), PH.devName(PH.MYTILL), program)}
        ${fact(TAV.t('الحساب', 'Account'), name, kind)}
        ${fact(TAV.t('الصيدلية', 'Pharmacy'), PH.T(short), city)}`,
    )
  }
}

let version = '—'

const fact = (label: string, value: string, note: unknown) =>
  html`<div><span class="l">${label}</span><b class="v">${value}</b><small>${note}</small></div>`
