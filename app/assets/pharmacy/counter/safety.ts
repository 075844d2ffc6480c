// The safety of the current sale: the line over the basket, and the dialog in which somebody answers for severe alerts
// before the sale is completed.
import { draw } from '../../draw.ts'
import type { InteractionAlert } from '../../drugs/check.rules.ts'
import { html, ico, type Markup } from '../../markup.ts'
import { dialogHead } from '../../shell/dialog-head.ts'
import { on } from '../../shell/dispatch.ts'
import { offer } from '../../shell/offer.ts'
import { worded } from '../../shell/screens.ts'
import { half } from '../../wording/pair.rules.ts'
import { HERE_SCOPE, MANAGER_RANK, rankOf } from '../signin/who.rules.ts'
import type { DrugRow } from '../stock/items.rules.ts'
import { onKey } from './keys.ts'
import { counter } from './model.ts'
import { openPrescription } from './prescription.ts'
import { createSafety, type Safety, type SafetyNote, type SafetyRules } from './safety.rules.ts'
import { say } from './say.ts'

/**
 * Types `PH.maySevere`, which addSafety puts on the shell.
 */
declare module '../../shell/ph.ts' {
  interface PageShell extends Pick<SafetyRules, 'maySevere'> {}
}

/**
 * Unset until addSafety has run; importers see the value once it is assigned.
 */
export let safety: SafetyRules

/** The press that paid must not confirm the dialog that it opened. */
const DEAF_MS = 350

/** What confirming the dialog leads on to, when it was opened on the way to completing the sale. */
let next: (() => void) | undefined
/**
 * When the dialog was last opened, on the clock of `performance.now()`. readKey measures DEAF_MS
 * from it.
 */
let openedAt = 0

/**
 * These three are looked up on each call, because the elements don't exist until addSafety has
 * added the dialog.
 */
const dialog = () => PH.dlg('safety') as HTMLDialogElement
const tick = () => PH.$('#sfAck') as HTMLInputElement
const confirmButton = () => PH.$('#sfOk') as HTMLButtonElement

/**
 * The order matters: the rules are made before anything uses them, and the dialog is added before
 * its close listener is attached.
 */
export function addSafety() {
  safety = createSafety({
    real: !PH.DEMO,
    language: () => TAV.lang,
    items: PH,
    drugs: TAVDB,
    customer: (id) => PH.PATIENTS[id],
    hasPrescription: (pid) => openPrescription(pid) !== undefined,
    // Pharmacists are known by their staff record, which an account doesn't have yet.
    maySevere: (person) => PH.DEMO || (!!person && rankOf(ORG?.roleOf(person, HERE_SCOPE)) >= MANAGER_RANK),
  })
  offer({ maySevere: safety.maySevere })
  PH.addDialog(dialogMarkup())
  // openSafety is wrapped here so that the pressed element isn't passed to it as `confirmed`.
  on({
    actions: [
      ['[data-act="safety"]', () => openSafety()],
      ['[data-swap]', ({ dataset }) => swap(dataset.swap ?? '')],
      ['#sfOk', confirm],
    ],
    choices: [['#sfAck', acknowledge]],
  })
  onKey({ safety: () => openSafety() })
  document.addEventListener('keydown', readKey)
  // The browser sends the close event a little after closing. If the dialog has been opened again
  // by then, `next` belongs to the new opening and must stay.
  dialog().addEventListener('close', () => {
    if (!dialog().open) next = undefined
  })
  document.addEventListener('langchange', () => {
    if (dialog().open) drawDialog()
  })
}

/** `confirmed`: what follows on the way to completing the sale. */
export function openSafety(confirmed?: () => void) {
  // Set before drawing, since showConfirm picks the button's label by it.
  next = confirmed
  const { severe } = drawDialog()
  // An open dialog is only redrawn: its focus and its opening time stay as they were.
  if (dialog().open) return
  openedAt = performance.now()
  PH.openDlg('safety')
  // Not on the button: the key that paid may still be held down.
  if (next) (severe ? tick() : (PH.$('#sfBody') as HTMLElement)).focus()
}

/**
 * Checks the current sale afresh on each drawing and hands the result back, so that openSafety can
 * choose where the focus goes.
 */
function drawDialog() {
  const sale = PH.sale()
  const state = safety.check(sale)
  draw(PH.$('#sfBody') as Element, html`${findings(state)}${state.notes.map(noteBox)}`)
  const row = PH.$('#sfAckRow') as HTMLElement
  row.hidden = !state.severe
  // While severe alerts stand and the box has the focus, its tick is left as the user set it. In
  // the other cases it follows the sale.
  if (!state.severe || document.activeElement !== tick()) tick().checked = sale.ack
  showConfirm(state)
  return state
}

/**
 * An unfinished check comes first, so that its empty list of alerts never reads as a good result.
 * When there are only notes, the alert list is skipped and just the items without data are shown
 * above them.
 */
function findings({ state, ids, alerts, nodata, notes }: Safety) {
  if (state !== 'ok') return notChecked(ids)
  if (alerts.length || !notes.length) return TAVDB.alertsHTML(alerts, { ids })
  return TAVDB.noDataHTML(nodata)
}

function notChecked(ids: string[]) {
  const names = ids.map(nameOf).join(TAV.t('، ', ', '))
  return box(
    'sev-nodata',
    ico('circle-help'),
    html`<b>${TAV.t('لم يُفحص', 'Not checked')}</b> ${names}`,
    TAV.t(
      'قاعدة الأدوية غير متاحة على هذا الجهاز الآن، فلم تُفحص التداخلات ولا الحساسية ولا الموانع. راجعها يدوياً قبل البيع.',
      'The drug database is not available on this device now, so interactions, allergies and contraindications were not checked. Check them by hand before selling.',
    ),
  )
}

const noteBox = ({ look, icon, title, text }: SafetyNote) =>
  box(`sev-${look}`, ico(icon), html`<b>${title}</b>`, PH.T(text))

const box = (look: string, icon: Markup, heading: Markup, text: string) =>
  html`<div class="alert long ${look}">${icon}<div><div>${heading}</div><p>${text}</p></div></div>`

/**
 * Without `next` the button merely closes the dialog. On the way to completing the sale its words
 * tell whether a check was made, and the key is shown because readKey obeys it only then.
 */
function showConfirm({ severe, state }: Safety) {
  const label = !next
    ? TAV.t('تم', 'Done')
    : state === 'ok'
      ? TAV.t('تأكيد وإتمام البيع', 'Confirm and complete the sale')
      : TAV.t('بيع دون فحص', 'Sell unchecked')
  draw(confirmButton(), html`<span>${label}</span>${next && html`<kbd>${PH.posKeys().done}</kbd>`}`)
  // An unfinished check has no alerts and so isn't severe, which leaves the button usable for
  // selling unchecked.
  confirmButton().disabled = severe && !tick().checked
}

/**
 * Unticking drops the acknowledgement at once. Ticking records it only for somebody who may
 * dispense in spite of severe alerts; the button itself follows the tick.
 */
function acknowledge({ checked }: HTMLInputElement) {
  const sale = PH.sale()
  const state = safety.check(sale)
  if (!checked) safety.ackDrop(sale)
  else if (PH.maySevere(PH.session().who)) safety.ackGive(sale, state, PH.session().who)
  showConfirm(state)
}

function readKey(event: KeyboardEvent) {
  if (!dialog().open || !next || PH.keyAct(event) !== 'done') return
  // Stopped even when the press is then ignored, so that the key does nothing else in the dialog.
  event.preventDefault()
  // A held key repeats and is ignored, as is a press 200 ms after opening. A click on a disabled
  // button does nothing, so an unticked severe warning still blocks the key.
  if (!event.repeat && performance.now() - openedAt > DEAF_MS) confirmButton().click()
}

function confirm() {
  const sale = PH.sale()
  const state = safety.check(sale)
  // Kept aside because closing the dialog clears `next`.
  const goOn = next
  if (state.severe) {
    if (!tick().checked) return
    // Signs the alerts found just now, which may differ from those at the time of ticking.
    safety.ackGive(sale, state, PH.session().who)
  }
  // Written before going on, so that the sale carries it when it is completed. At most 40 item ids
  // are kept.
  if (goOn && state.state !== 'ok') sale.unck = { why: state.state, ids: state.ids.slice(0, 40) }
  PH.closeDlg('safety')
  if (goOn) goOn()
  else PH.renderPOS()
}

/** `pair`: the item to take out and the one to sell in its place. */
function swap(pair: string) {
  // The text comes from replacement: “a:b” takes out item a and sells b.
  const [drop = '', add = ''] = pair.split(':')
  // Asked before anything is removed, so a refused replacement leaves the old item in the basket.
  if (!PH.sellable(add).length) return say(PH.add(add).refusal)
  counter.removeLine(drop)
  // A replacement that is already in the basket isn't added a second time.
  if (!PH.sale().lines.some(({ id }) => id === add)) PH.add(add, false)
  PH.renderPOS()
  if (dialog().open) drawDialog()
  TAV.toast(`${TAV.t('تم الاستبدال بـ ', 'Replaced with ')}${nameOf(add)}`)
}

const nameOf = (id: string) => {
  const row = PH.DB.drug(id)
  return row ? PH.bname(row) : id
}

/** Draws the line over the basket: the worst finding, and the way to all of them. */
export function renderSafety(state: Safety) {
  const line = PH.$('#safetyStrip') as HTMLElement
  const shown = safetyLine(state)
  line.hidden = !shown
  draw(line, html`${shown}`)
}

/**
 * The first case that applies wins: an empty basket, an unfinished check, the worst alert, the
 * first note, items without data, and last the good result. The good result is therefore reached
 * only with listed items, a finished check and nothing found. An empty basket without unlisted
 * items gives false, and renderSafety hides the line.
 */
function safetyLine(state: Safety) {
  const { ids, other, alerts, notes, nodata } = state
  const unlisted =
    other.length > 0 && `${TAV.t('غير مدرج لم يُفحص: ', 'unlisted, not checked: ')}${other.join(TAV.t('، ', ', '))}`
  const notChecked = TAV.t('لم يُفحص', 'Not checked')
  if (!ids.length) return unlisted && strip('nodata', notChecked, '', unlisted)
  if (state.state !== 'ok') {
    const reason = TAV.t(
      'قاعدة الأدوية غير متاحة على هذا الجهاز الآن',
      'the drug database is not available on this device now',
    )
    // The count of 1 only brings up the details button, which shows no number for it.
    return strip('nodata', notChecked, '', reason, 1)
  }
  const [alert] = alerts
  const [note] = notes
  // Items without data count as one finding however many they are: 2 alerts, 1 note and 3 such
  // items make 4.
  const count = alerts.length + notes.length + (nodata.length ? 1 : 0)
  if (alert) {
    const word = TAVDB.SEV[alert.sev][TAV.lang]
    if (alert.sev === 'allergy') {
      const allergen = half(alert.alName, TAV.lang) || PH.alTxt(alert.allergen)
      const text = `${TAV.t('حساسية مسجّلة لدى المريض من ', 'the patient has a recorded allergy to ')}${allergen}`
      return strip('allergy', word, generic(alert.a), text, count)
    }
    // Alerts other than allergies name two items, and only these may offer a replacement.
    const { a, b, sev } = alert
    return strip(sev, word, `${generic(a)} + ${generic(b)}`, alert[TAV.lang].e, count, replacement(alert, ids))
  }
  if (note) return strip(note.look, '', note.title, PH.T(note.text), count)
  if (nodata.length) {
    const text =
      nodata.length > 1
        ? TAV.t('لم تُفحص؛ راجعها يدوياً', 'not checked; check them by hand')
        : TAV.t('لم يُفحص؛ راجعه يدوياً', 'not checked; check it by hand')
    const names = nodata.map(nameOf).join(TAV.t('، ', ', '))
    return strip('nodata', TAV.t('لا بيانات تداخلات', 'No interaction data'), names, text, 1)
  }
  return html`<div class="alert ok">${ico('shield-check')}<span>${TAV.t('فحص التداخلات: لا تداخلات معروفة', 'Interaction check: no known interactions')}</span></div>`
}

const generic = (id: string) => PH.DB.drug(id)?.[TAV.lang] ?? id

/**
 * Offered only while the item to take out is in the basket. The item to add must be in the drug
 * list, as its row is read without a test.
 */
function replacement({ alt }: InteractionAlert, ids: string[]) {
  if (!alt || !ids.includes(alt.drop)) return
  const row = PH.DB.drug(alt.add) as DrugRow
  return html`<button class="btn s" type="button" data-swap="${alt.drop}:${alt.add}">${TAV.t('استبدال بـ ', 'Replace with ')}${row[TAV.lang]}</button>`
}

/**
 * A `count` of 0 gives no details button, 1 gives a plain one and 3 adds “(3)”. Empty parts are
 * left out of the tooltip, so no dash stands alone.
 */
function strip(look: string, word: string, head: string, text: string, count = 0, action?: Markup) {
  const details = TAV.t('التفاصيل', 'Details')
  return html`<div class="alert sev-${look}" title="${[head, text].filter(Boolean).join(' — ')}">${ico('shield-alert')}
    ${word && html`<span class="badge sev-${look}">${word}</span>`}
    <p>${head && html`<b>${head}</b> — `}${text}</p>
    ${action}
    ${count > 0 && html`<button class="btn q s" type="button" data-act="safety">${details}${count > 1 && html` <span>(${PH.num(count)})</span>`}</button>`}</div>`
}

/**
 * The confirm button is empty here because showConfirm writes its label. The body's `tabindex` of
 * -1 lets openSafety focus it from code while the Tab key passes it by.
 */
function dialogMarkup() {
  return html`<dialog class="dlg m" id="dlg-safety" data-cap="sales" aria-labelledby="sfTitle">
    ${dialogHead('sfTitle', ['التداخلات الدوائية في هذا البيع', 'Drug interactions on this sale'])}
    <div class="dlg-b" id="sfBody" tabindex="-1"></div>
    <label class="sf-ack" id="sfAckRow" hidden><input class="ck" type="checkbox" id="sfAck">${worded([
      'راجعتُ التحذيرات الشديدة مع المريض أو الطبيب وأصرف على مسؤوليتي المهنية.',
      'I reviewed the severe warnings with the patient or the prescriber and I am dispensing on my professional responsibility.',
    ])}</label>
    <div class="dlg-f">
      <button class="btn" type="button" data-close>${worded(['العودة إلى البيع', 'Back to the sale'])}</button>
      <button class="btn p" type="button" id="sfOk"></button>
    </div>
  </dialog>`
}
