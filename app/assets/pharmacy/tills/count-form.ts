// Counting the drawer, note by note, before its shift is closed or somebody else takes it over. What should be in it shows
// only once the count was checked.
import './count.css'
import { draw } from '../../draw.ts'
import { html, ico, ltr, type Markup } from '../../markup.ts'
import { dialogHead } from '../../shell/dialog-head.ts'
import { on } from '../../shell/dispatch.ts'
import { offer } from '../../shell/offer.ts'
import { worded } from '../../shell/screens.ts'
import { latinDigits, parseN } from '../../wording/numbers.rules.ts'
import { safeOf } from '../book/accounts.rules.ts'
import type { FigureText } from '../core/figures.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import { closedWords, closeShift, splitCount } from './close.rules.ts'
import { drawerWords, type Notes } from './count.rules.ts'
import { largeAmount, outcome } from './count-outcome.ts'
import { countWords, receiverNote, receivers } from './count-words.ts'
import type { Confirmation } from './hand-over-pins.rules.ts'
import { heardOthers } from './heard-others.ts'
import { shortTillName } from './till-devices.rules.ts'

declare module '../../shell/ph.ts' {
  interface PageShell {
    /** The dialog that counts the drawer, for those who open it. */
    zForm: typeof zForm
  }
}

declare global {
  interface DocumentEventMap {
    /** A shift was closed: the till, and who was signed in on it. */
    'ph:shiftclose': CustomEvent<{ dev: string; who: string | null }>
  }
}

/** The whole amount, then each banknote, then the card terminal; beside them the outcome. */
const markup =
  () => html`<dialog class="dlg w drawer-count" id="dlg-shiftClose" data-cap="sales" aria-labelledby="zTitle">
  ${dialogHead('zTitle')}
  <div class="dlg-b">
    <div class="drawer-notes">
      <div class="whole"><label for="zCount">${worded(['المعدود في الدرج (د.ع)', 'Counted in the drawer (IQD)'])}</label>${amountField('zCount', html`autofocus`)}</div>
      <div id="zGrid">${NOTES.map(noteRow)}
        <div class="total"><span>${worded(['مجموع الأوراق', 'Banknotes total'])}</span><output class="num" id="zTotal"></output></div></div>
      <div class="terminal" id="zCardF"><label for="zCard">${worded(['مجموع جهاز البطاقة', 'Card terminal total'])}</label>${amountField('zCard')}</div>
    </div>
    <div class="outcome">
      <div class="empty" id="zHint">${ico('eye-off')}<b>${worded(['عُدّ الدرج أولاً', 'Count the drawer first'])}</b><span id="zHintText"></span></div>
      <div id="zRes" role="status"></div>
      <div id="zToF">
        <div class="field"><label for="zTo">${worded(['من يستلم الجهاز', 'Who takes the device over'])}</label><select class="in" id="zTo"></select><small id="zToNote"></small></div>
        <div id="zConf"></div>
      </div>
      <div id="zKeepF">
        <label for="zKeep">${worded(['يبقى في الدرج', 'Stays in the drawer'])}</label>${amountField('zKeep')}
        <span>${worded(['إلى الخزنة', 'To the safe'])}</span><output id="zDep"></output>
        <small id="zKeepNote"></small>
      </div>
      <button class="btn p" type="button" id="zMatch">${worded(['مطابقة', 'Check'])}<kbd>F9</kbd></button>
    </div>
  </div>
  <div class="dlg-f"><span id="zWho"></span>
    <button class="btn" type="button" data-close>${worded(['إلغاء', 'Cancel'])}</button>
    <button class="btn p" type="button" id="zOk"><span id="zOkText"></span><kbd>F9</kbd></button></div>
</dialog>`

const amountField = (id: string, more?: Markup) =>
  html`<input class="in" id="${id}" dir="ltr" inputmode="numeric" data-money autocomplete="off" ${more}>`

const noteRow = (note: number) => html`<div><label for="zNote${note}" class="num">${PH.num(note)}</label><span>×</span>
  <input class="in" id="zNote${note}" data-z-note="${note}" dir="ltr" inputmode="numeric" maxlength="4" autocomplete="off">
  <output class="num" id="zSum${note}"></output></div>`

export type CountMode = 'close' | 'handover'

const NOTES = [50_000, 25_000, 10_000, 5000, 1000, 500, 250]
/** For so long after the outcome has come or changed, the key that showed it doesn't also confirm it. */
const LOOK_MS = 500

const zForm = { upd, close: () => void confirm(), setMode, conf: chooseConfirmation }

let model: Model
let dialog: HTMLDialogElement
let mode: CountMode = 'close'
/** Whoever opened the hand-over knows who takes the drawer. */
let receiver: string | undefined
let count: ReturnType<typeof emptyCount>
let isBusy = false
let mayConfirmFrom = 0
/** When the outcome came, until somebody goes on. */
let shownAt = Number.NEGATIVE_INFINITY
/** When the close or hand-over was recorded. */
let recordedAt = Number.NEGATIVE_INFINITY
/** The shift whose drawer is counted. */
let began: string | undefined

const emptyCount = () => ({
  notes: {} as Notes,
  /** The whole amount as typed before any note was: a scan into the notes, once taken back, leaves it as it was. */
  typed: 0,
  isShown: false,
  /** Somebody typed what stays in the drawer. Until then it is the usual float, also once a slip in the count is mended. */
  isKeepTyped: false,
  confirmation: 'holder' as Confirmation,
  /** What was expected at the check, and when the person last looked. */
  checked: 0,
  seen: 0,
})

const field = (id: string) => PH.$<HTMLInputElement>(`#${id}`) as HTMLInputElement
const place = (id: string) => PH.$(`#${id}`) as HTMLElement
const counted = () => parseN(field('zCount').value)
const isCounted = () => /\d/.test(latinDigits(field('zCount').value))

/** Takes the mark of a refused entry away with it. */
function fill(id: string, amount?: number) {
  const input = field(id)
  input.value = amount ? PH.num(amount) : ''
  input.ariaInvalid = null
  delete input.dataset.fraction
}

/** From these one could tell what should be in the drawer. */
const TELLING = [
  ...['drawer', 'opening', 'shCash', 'shOut', 'cashNote'],
  ...['dvOpening', 'dvCash', 'dvCashNote', 'dvOut', 'dvOutNote', 'dvDrawer'],
]

/** The figures of the page below the dialog: whoever counts sees these amounts only after the check. */
export function untoldWhileCounting(figures: Record<string, FigureText>) {
  const isCounting = () => !!dialog?.open && !count.isShown
  const untold = TELLING.map((name) => [name, () => (isCounting() ? '—' : figures[name]?.())])
  return { ...figures, ...Object.fromEntries(untold) }
}

export function addCountForm(all: Model) {
  model = all
  count = emptyCount()
  PH.addDialog(markup())
  dialog = PH.dlg('shiftClose') as HTMLDialogElement
  offer({ zForm })
  on({
    actions: [
      ['#zOk', zForm.close],
      ['#zMatch', () => check()],
      ['[data-z-conf]', ({ dataset }) => chooseConfirmation(dataset.zConf)],
    ],
    typing: [
      ['#zCount', upd],
      ['#zCard', upd],
      ['#zKeep', typeKeep],
      ['[data-z-note]', countNotes],
    ],
    choices: [
      // A press on a button says itself what comes next.
      ['#zCount', () => dialog.querySelector('button:active') || show()],
      ['#zTo', drawReceiver],
    ],
  })
  dialog.addEventListener('beforetoggle', (event) => {
    if (event.newState !== 'open') return
    if (!PH.shift.open) return event.preventDefault()
    began = shiftNow()
    fill('zCount')
    upd()
  })
  dialog.addEventListener('toggle', PH.bind)
  dialog.addEventListener('close', () => setMode('close'))
  dialog.addEventListener('cancel', (event) => isBusy && event.preventDefault())
  dialog.addEventListener('keydown', readKey)
  addEventListener('keydown', dropSecondPress, true)
  PH.extra.push(follow)
  // Redraws wait until no dialog is open.
  document.addEventListener('phlive', follow)
  document.addEventListener('langchange', () => dialog.open && drawReceivers(field('zTo').value))
}

function follow() {
  if (dialog.open && !isBusy && !leavePast()) upd()
}

function shiftNow() {
  const { id, d, t, n } = PH.drawerShift(PH.MYTILL) ?? {}
  return PH.shift.open ? (id ?? `${d} ${t} ${n}`) : undefined
}

/** Another window closed the shift or handed the drawer over: this count must not end the shift that follows. */
function leavePast() {
  if (shiftNow() === began) return false
  PH.closeDlg('shiftClose')
  const [ar, en] = [
    'انتهت هذه الوردية من نافذة أخرى — لم يُسجَّل هذا العدّ',
    'This shift was ended in another window — this count was not recorded',
  ]
  TAV.toast(TAV.t(ar, en), 'info')
  return true
}

/** Opens the count. A hand-over may know already who takes the drawer. */
export function openCount(why: CountMode, to?: string) {
  setMode(why, to)
  PH.openDlg('shiftClose')
}

function setMode(why: string, to?: string) {
  mode = why === 'handover' ? 'handover' : 'close'
  receiver = mode === 'handover' ? to : undefined
}

/** Draws what follows from the entries. A closed dialog starts anew. */
function upd() {
  if (!dialog.open) {
    count = emptyCount()
    fill('zCard')
    for (const note of NOTES) fill(`zNote${note}`)
    drawNotes()
    drawReceivers(receiver)
  }
  if (!isCounted()) {
    Object.assign(count, { isShown: false, isKeepTyped: false })
    mayConfirmFrom = 0
    // Nobody could correct an entry that is hidden now.
    fill('zKeep')
  }
  const { isShown } = count
  const isClose = mode === 'close'
  const words = countWords(mode, PH.lockHolder())
  draw(place('zTitle'), html`${PH.T(words.title)}`)
  draw(place('zOkText'), html`${PH.T(words.ok)}`)
  draw(place('zHintText'), html`${PH.T(words.hint)}`)
  draw(place('zWho'), whoCounts())
  place('zHint').hidden = isShown
  place('zCardF').hidden = !isClose
  place('zToF').hidden = isClose
  const match = place('zMatch') as HTMLButtonElement
  match.hidden = isShown
  match.disabled = !isCounted()
  ;(place('zOk') as HTMLButtonElement).disabled = !isShown
  drawOutcome()
  drawFloat()
  if (!isClose) drawReceiver()
}

function whoCounts() {
  const { dev, by, since } = PH.devShift()
  const parts = [PH.devName(dev), by && PH.T(by), since && html`${TAV.t('منذ', 'since')} ${ltr(since)}`]
  return html`${parts.filter(Boolean).map((part, place) => html`${place > 0 && ' · '}${part}`)}`
}

function countNotes(input: HTMLInputElement) {
  if (!Object.values(count.notes).some(Boolean)) count.typed = counted()
  count.notes[Number(input.dataset.zNote)] = parseN(input.value)
  const total = drawNotes()
  fill('zCount', total || count.typed)
  upd()
}

/** Answers their total. */
function drawNotes() {
  let total = 0
  for (const note of NOTES) {
    const sum = note * (count.notes[note] ?? 0)
    total += sum
    place(`zSum${note}`).textContent = sum ? PH.num(sum) : ''
  }
  place('zTotal').textContent = PH.num(total)
  return total
}

/** Shows the outcome, and leads to what is to do next. */
function check() {
  if (!show()) return
  const next = mode === 'close' ? field('zKeep') : whoIsAsked()
  next?.focus()
  if (next instanceof HTMLInputElement) next.select()
}

/** Who takes the drawer or, where that is known, who confirms the count. */
const whoIsAsked = () => dialog.querySelector<HTMLInputElement>('#zTo:enabled, #zConf :checked')

function show() {
  if (!isCounted() || PH.fracIn(dialog)) return false
  if (!count.isShown) {
    const { expected } = PH.devShift()
    Object.assign(count, { isShown: true, checked: expected, seen: expected })
    shownAt = performance.now()
  }
  upd()
  PH.bind()
  return true
}

function drawOutcome() {
  const box = place('zRes')
  box.hidden = !count.isShown
  if (!count.isShown) return draw(box, html``)
  const shift = PH.devShift()
  const terminal = mode === 'close' ? terminalTotal() : undefined
  draw(box, outcome({ shift, cnt: counted(), terminal, hasChanged: shift.expected !== count.checked }))
}

function terminalTotal() {
  const { value } = field('zCard')
  return value.trim() ? parseN(value) : null
}

function typeKeep() {
  count.isKeepTyped = true
  drawFloat()
}

function drawFloat() {
  const isShown = mode === 'close' && count.isShown
  place('zKeepF').hidden = !isShown
  if (!isShown) return
  const keep = field('zKeep')
  const cnt = counted()
  const usual = PH.floatKeep(PH.devShift().dev)
  if (!count.isKeepTyped) keep.value = PH.num(Math.min(usual, cnt))
  const { dep } = splitCount(cnt, parseN(keep.value))
  const [float, safe] = [PH.num(usual), PH.num(PH.book.bal(safeOf(PH.HERE)) + dep)]
  draw(place('zDep'), largeAmount(dep))
  draw(
    place('zKeepNote'),
    html`${TAV.t(
      `رصيد هذا الجهاز المعتاد ${float} (الإعدادات › عام).\nخزنة الفرع بعد الإيداع: ${safe}`,
      `This till’s usual float is ${float} (Settings › General).\nThe branch safe after the deposit: ${safe}`,
    )}`,
  )
}

function drawReceivers(chosen = '') {
  const list = place('zTo') as HTMLSelectElement
  draw(
    list,
    html`<option value="">${TAV.t('اختر…', 'Choose…')}</option>${receivers().map(
      ({ id, text }) => html`<option value="${id}" ${id === chosen && html`selected`}>${PH.T(text)}</option>`,
    )}`,
    { fresh: true },
  )
  list.value = chosen
  list.disabled = !!receiver
}

function drawReceiver() {
  const to = field('zTo').value
  const note = receiverNote(to)
  place('zToNote').hidden = !note
  draw(place('zToNote'), html`${note && PH.T(note)}`)
  const holder = PH.lockHolder()
  draw(place('zConf'), html`${holder && PH.confOpts(count.confirmation, holder, to, 'data-z-conf')}`)
}

function chooseConfirmation(chosen?: string) {
  count.confirmation = chosen === 'witness' ? 'witness' : 'holder'
  drawReceiver()
}

async function confirm() {
  if (isBusy || leavePast()) return
  if (performance.now() < mayConfirmFrom || PH.fracIn(dialog) || !PH.shift.open || !count.isShown) return
  isBusy = true
  try {
    await heardOthers()
    if (leavePast()) return
    const { expected } = PH.devShift()
    if (expected !== count.seen) return lookAgain(expected)
    if (mode === 'close') recordClose()
    else await recordHandOver()
  } finally {
    isBusy = false
    if (!dialog.open) recordedAt = performance.now()
  }
}

/** Another window sold or paid on this till since the person looked: nobody has seen the difference that this makes. */
function lookAgain(expected: number) {
  count.seen = expected
  mayConfirmFrom = performance.now() + LOOK_MS
  upd()
  const amount = PH.num(expected)
  TAV.toast(
    TAV.t(
      `تغيّر المتوقع في الدرج إلى ${amount} — راجع الفرق ثم أكّد`,
      `The drawer should now hold ${amount} — look at the difference, then confirm`,
    ),
    'info',
  )
}

function recordClose() {
  const { clock, session, devices, branches, money, tills } = model
  const { who } = PH.session()
  const closed = closeShift(
    {
      shift: PH.devShift(),
      ...{ cnt: counted(), float: parseN(field('zKeep').value), cardCnt: terminalTotal(), notes: count.notes },
      ...{ person: who ?? PHID.id, name: PH.meName() },
    },
    {
      ...{ clock, session, money, book: money.book, branch: branches.MAIN, holder: PHID.id, here: PH.HERE },
      till: { name: shortTillName(devices.here()), shift: tills.shift },
      isEvening: !!PH.shv(PH.HERE).am,
    },
  )
  if ('refused' in closed) {
    const [ar, en] = ['لم تُغلق الوردية — رفض الدفتر القيد: ', 'The shift was not closed — the book refused the entry: ']
    TAV.toast(TAV.t(ar, en) + closed.refused, 'info')
    return
  }
  const { record } = closed
  PH.actLog(['أغلق الوردية', 'Closed the shift'], drawerWords(record))
  // All of it at once: after a power cut the shift is either open or closed.
  PH.live.fast?.()
  // The page is laid out when the dialog closes: by then it should be drawn.
  PH.renderAll()
  PH.closeDlg('shiftClose')
  TAV.toast(PH.T(closedWords(record)))
  document.dispatchEvent(new CustomEvent('ph:shiftclose', { detail: { dev: record.dev, who } }))
  if (PH.DEMO) void PH.zPrint(record)
}

async function recordHandOver() {
  const to = field('zTo').value
  if (!to) {
    TAV.toast(TAV.t('اختر من يستلم الجهاز', 'Choose who takes the device over'), 'info')
    place('zTo').focus()
    return
  }
  const { notes, confirmation: confMode, seen: exp } = count
  if (await PH.handoverAsk(to, counted(), { notes: { ...notes }, confMode, exp })) return PH.closeDlg('shiftClose')
  const { expected } = PH.devShift()
  if (dialog.open && expected !== exp) lookAgain(expected)
}

/** Pressed twice to be sure: the counter would take the second press for a payment and hide what goes to the safe. */
function dropSecondPress(event: KeyboardEvent) {
  if (event.key !== 'F9' || dialog.open || performance.now() > recordedAt + LOOK_MS) return
  event.preventDefault()
  event.stopImmediatePropagation()
}

/** F9 is the green button. Enter goes on to the next field and never confirms by itself. */
function readKey(event: KeyboardEvent) {
  const { key, target, repeat } = event
  if (key === 'F9') {
    event.preventDefault()
    if (repeat || performance.now() < shownAt + LOOK_MS) return
    return count.isShown ? zForm.close() : void check()
  }
  // Whoever goes on has seen the outcome.
  shownAt = Number.NEGATIVE_INFINITY
  if (key !== 'Enter') return
  if (repeat) return event.preventDefault()
  if (!(target instanceof HTMLInputElement)) return
  event.preventDefault()
  if (target.id === 'zCard') return check()
  if (target.id === 'zCount') show()
  next(target)?.focus()
}

function next(from: HTMLInputElement) {
  const all = PH.$$<HTMLInputElement>('input:not([type="radio"]:not(:checked)), select', dialog).filter(
    (each) => !each.disabled && each.checkVisibility(),
  )
  if (from.id === 'zCount') return mode === 'close' ? field('zCard') : whoIsAsked()
  return all[all.indexOf(from) + 1] ?? place('zOk')
}
