// Goods come into stock here, pack by pack: a scan opens a row, Enter leads through it, and the whole delivery is saved
// at once.
import './entry.css'
import { draw } from '../../../draw.ts'
import { FRACTION } from '../../../forms/entries.rules.ts'
import { addProposals } from '../../../forms/proposals.ts'
import { on } from '../../../shell/dispatch.ts'
import { offer } from '../../../shell/offer.ts'
import { latinDigits, num, numBad, parseN } from '../../../wording/numbers.rules.ts'
import type { Pair } from '../../../wording/pair.rules.ts'
import type { Model } from '../../core/model.ts'
import type {} from '../../core/ph.ts'
import { heardOn } from '../../counter/scanner.ts'
import { findKnown } from '../item-proposals.ts'
import {
  createEntry,
  type EntryField,
  type EntryRow,
  type Fault,
  isBarcode,
  OPTIONAL,
  packsOf,
  sameRow,
  WRONG_BARCODE,
} from './entry.rules.ts'
import { helpExpiry, readExpiry } from './expiry.rules.ts'
import { type Found, findMedicines, fromList, ownItem, proposeMedicines } from './find.ts'
import { findKept, keepRows } from './kept-rows.ts'
import { type EntryView, entryFoot, entryRows, faultShown, NAMES, outputs } from './table.ts'

export { entryActions, entryPanel } from './table.ts'

/** Keys follow each other faster than a disk needs to be told of each. */
const KEEP_AFTER = 400

/**
 * `addStockEntry` sets this and `entry` before it registers any handler; the functions below rely
 * on both.
 */
let model: Model
let entry: ReturnType<typeof createEntry>
/** Newest first. */
let rows: EntryRow[] = []
/** In stock already, but the disk hasn't taken it yet. */
let unwritten: EntryRow[] = []
/** From an earlier run of the page. Its last changes of the stock may arrive after them. */
const returned = new Set<string>()
/**
 * By row number. A fault stays until its row is edited, filled anew, taken in or removed.
 */
const faults = new Map<string, Fault>()
/** Rows that were saved one by one since the last whole delivery. */
let single = { items: 0, packs: 0, total: 0 }
/**
 * Whether the optional fields are unfolded; one flag for the table, not one per row.
 */
let hasMore = false
/** The row that somebody works in. */
let current: string | undefined
/**
 * Set while a write is due, which also tells `takeIn` that the disk is behind.
 */
let keepTimer: ReturnType<typeof setTimeout> | undefined

const search = () => PH.$('#entQ') as HTMLInputElement
const panel = () => PH.$('[data-panel="inv:entry"]') as HTMLElement
/**
 * A field counts as switched on as long as no setting says otherwise.
 */
const isOn = (field: (typeof OPTIONAL)[number]) => PH.ui?.on('inventory', 'entryFields', field) ?? true
/**
 * The shortcuts belong to this tab alone and rest while a dialog is open.
 */
const listens = () => PH.shown('inventory') && PH.tabOn('inv:entry') && !PH.$('dialog[open]')

/**
 * Wires the table to the page: clicks and typing through `on`, the search through proposals, scans
 * through `heardOn`. Kept rows come back with the first `phlive`.
 */
export function addStockEntry(theModel: Model) {
  model = theModel
  entry = createEntry({ ...model, isOn })
  offer({
    cuSections: (screen: string) =>
      screen === 'inventory'
        ? [
            {
              ...{ kind: 'list' as const, key: 'entryFields' },
              title: TAV.t('حقول إدخال المخزون الاختيارية', 'Optional stock-entry fields'),
              ids: OPTIONAL.map((id) => ({ id, label: PH.T(NAMES[id]) })),
            },
          ]
        : [],
  })
  const count = Object.assign(document.createElement('span'), { id: 'entCount', className: 'count', hidden: true })
  PH.$('[data-tabs="inv"] > [data-tab="entry"]')?.append(count)
  on({
    typing: [['[data-ent]', typeIn]],
    choices: [['[data-ent]', leaveField]],
    actions: [
      ['#entManual', () => addRow({ isTyped: true }, 'bc')],
      ['#entClear', clear],
      ['#entAll', saveAll],
      ['#entWrong', showFirstFault],
      ['[data-ent-more]', toggleMore],
      ['[data-ent-save]', (control) => saveRow(rowOf(control))],
      ['[data-ent-x]', (control) => remove(rowOf(control))],
    ],
  })
  addProposals(panel(), {
    field: 'entQ',
    find: (typed) => proposeMedicines(model, typed),
    choose: (key) => choose(findMedicines(model, search().value).find((hit) => hit.key === key)?.found),
    enter,
  })
  followFocus()
  // Before the search takes Ctrl Enter for its own.
  document.addEventListener('keydown', readShortcut, true)
  // After the scanner, whose Enter is no person's.
  document.addEventListener('keydown', readEnter)
  document.addEventListener('uichange', () => render())
  // `keep` takes a copy of the rows and answers with the way back to it; `take` receives the code.
  heardOn.set('inventory', { keep, take: scan })
  addEventListener('pagehide', keepNow)
  PH.extra.push(() => render())
  document.addEventListener('phlive', restore, { once: true })
}

async function restore() {
  // Rows may have been typed during this wait, so the kept ones are put behind them instead of
  // replacing them.
  const kept = await findKept()
  for (const { no } of kept) returned.add(no)
  rows = [...rows, ...kept]
  // `dropTaken` draws by itself when it drops something; otherwise the returned rows still have to
  // be drawn.
  if (kept.length && !dropTaken()) render()
  document.addEventListener('phlive', dropTaken)
}

/** Rows that were saved in the last moment of an earlier run. Answers whether there were any. */
function dropTaken() {
  // Without returned rows there is no need to go through the batches of the whole stock.
  if (!rows.some(({ no }) => returned.has(no))) return false
  const left = entry.notInStock(rows)
  if (left.length === rows.length) return false
  rows = left
  keepSoon()
  render(true)
  return true
}

function keepNow() {
  // Cancels a write that is due, since this one covers it. The timer must become undefined, or
  // `keepSoon` would never start another.
  clearTimeout(keepTimer)
  keepTimer = undefined
  // Rows whose stock isn't on the disk are written along, so a reload can still bring them back.
  keepRows([...rows, ...unwritten])
}

function keepSoon() {
  // A running timer isn't restarted: during steady typing the rows are still written after 400 ms,
  // not only at the first pause.
  keepTimer ??= setTimeout(keepNow, KEEP_AFTER)
}

const rowOf = (control: Element) =>
  rows.find(({ no }) => no === control.closest<HTMLElement>('[data-row]')?.dataset.row)

const view = (): EntryView => ({ model, entry, rows, faults, single, isOn, hasMore })

/** `fresh` also where somebody types. */
function render(fresh = false) {
  draw(PH.$('#entRows') as Element, entryRows(view()), { fresh })
  renderFoot()
  markCurrent()
}

function renderFoot() {
  const tab = PH.$('#entCount') as HTMLElement
  // The badge follows the open rows, but the table also stays while rows saved singly have a sum
  // to show in the foot.
  tab.hidden = !rows.length
  tab.textContent = num(rows.length)
  ;(PH.$('#entTable') as HTMLElement).classList.toggle('none', !rows.length && !single.items)
  draw(PH.$('#entFoot') as Element, entryFoot(view()))
}

function markCurrent() {
  for (const row of PH.$$('#entRows > [data-row]')) row.classList.toggle('at', row.dataset.row === current)
}

/** The row grows when the focus comes, but not under a pointer that still presses. */
function followFocus() {
  let isPressed = false
  const follow = () => {
    const at = document.activeElement?.closest<HTMLElement>('#entRows > [data-row]')?.dataset.row
    // When the whole window loses the focus the current row stays, so it doesn't fold while
    // somebody looks elsewhere.
    if (isPressed || at === current || !document.hasFocus()) return
    current = at
    markCurrent()
  }
  panel().addEventListener('pointerdown', () => (isPressed = true), true)
  for (const event of ['pointerup', 'pointercancel']) {
    document.addEventListener(event, () => {
      isPressed = false
      // Looks at the focus once the pointer event is through, making up for what was held back
      // during the press.
      setTimeout(follow)
    })
  }
  panel().addEventListener('focusin', follow)
  // During `focusout` the next field doesn't have the focus yet. Looking at once would find no row
  // and fold the one being worked in.
  panel().addEventListener('focusout', () => setTimeout(follow))
}

function focusField({ no }: EntryRow, field: EntryField) {
  // The row is marked before the focus is set, because a field that is still hidden can't take it.
  current = no
  markCurrent()
  const control = PH.$(`[data-row="${no}"] [data-ent="${field}"]`) as HTMLInputElement | null
  control?.focus()
  // Selecting lets the next key replace the old value. The category is a select element and has no
  // such method.
  if (control instanceof HTMLInputElement) control.select()
  control?.closest('tr')?.scrollIntoView({ block: 'nearest' })
}

/**
 * Time in base 36 plus 32 random bits, so that two windows adding a row in the same millisecond
 * hardly meet. The number later becomes the batch number.
 */
const makeNumber = () =>
  `R-${model.clock.ms().toString(36)}-${crypto.getRandomValues(new Uint32Array(1))[0]?.toString(36)}`.toUpperCase()

function addRow(found: Partial<EntryRow>, field?: EntryField, into?: EntryRow) {
  clearSearch()
  PH.setTab('inv', 'entry')
  // Finds another row with the same item, barcode or list entry; `into` itself doesn't count.
  const same = sameRow(rows, { ...found, no: into?.no })
  // The row to fill: `into` if given, else a hand-typed row that this find now identifies, else
  // none and a new one is made.
  const typed = !into && same?.isTyped && !found.isTyped ? same : into
  if (same && same !== typed) {
    if (into) tell(['هذا الصنف في سطر إدخال آخر', 'This item is already in another entry row'])
    return focusField(same, 'q')
  }
  const item = found.id ? model.items.P[found.id] : undefined
  const row: EntryRow = typed ?? { no: makeNumber(), name: '', bc: '', cat: '', exp: '' }
  if (!typed) rows.unshift(row)
  // Read before `Object.assign` writes the find over them, so that a typed category and strip
  // count can be put back.
  const { cat, strips } = row
  Object.assign(row, { isTyped: undefined, isUnknown: undefined }, found)
  // Of a new item the person knows better.
  if (!item) Object.assign(row, { cat: cat || row.cat, strips: strips ?? row.strips })
  else {
    // Fills in the last purchase price only for those who may see costs, and `??=` leaves a typed
    // one alone.
    if (PH.can('cost')) row.cost ??= item.buy || item.cost || undefined
    if (item.loc !== '—') row.loc ||= item.loc
  }
  faults.delete(row.no)
  keepSoon()
  render(true)
  // Leads to the first thing that is missing: the name of a typed row, the category of a new item
  // without one, else the quantity.
  focusField(row, field ?? (row.isTyped && !row.name ? 'name' : row.id || row.cat ? 'q' : 'cat'))
}

function clearSearch() {
  search().value = ''
  // Setting the value fires no event, so the proposals have to be told that the field is empty.
  search().dispatchEvent(new InputEvent('input', { bubbles: true }))
}

const choose = (found?: Found) => found && addRow(found)

function enter(typed: string, wasOpen: boolean) {
  const text = typed.trim()
  const code = latinDigits(text)
  if (!text) return
  // A code of four digits or more is looked up as a barcode, even where digits were meant as a
  // name.
  if (isBarcode(code)) return addCode(code)
  const [first] = findMedicines(model, text)
  if (first && !first.fuzzy) return choose(first.found)
  // Similar names are chosen by hand. Who has seen them and presses Enter means another medicine.
  if (first && !wasOpen) return search().dispatchEvent(new InputEvent('input', { bubbles: true }))
  // Reached when nothing was found, or by Enter while similar names were already in view.
  addRow({ isTyped: true, name: text })
}

/** A barcode that was scanned, or typed into a row of its own. */
function addCode(code: string, into?: EntryRow) {
  // Own items come before the drug list; a code found in neither opens a row for a new item that
  // keeps it.
  const known = findKnown(model, code)
  const drug = known && 'item' in known ? model.items.DB.drug(known.item) : undefined
  if (drug) return addRow(ownItem(model.items, drug), undefined, into)
  if (known && 'record' in known) return addRow(fromList(known.record), undefined, into)
  const field = into?.name ? 'cat' : 'name'
  addRow({ isTyped: true, isUnknown: true, bc: code }, field, into)
}

/** What a scanner has typed into a field goes again, with all that followed from it. */
function keep() {
  // A deep copy, because typing changes the row objects in place.
  const before = structuredClone(rows)
  return () => {
    for (const row of rows) {
      const old = before.find(({ no }) => no === row.no)
      if (!old) continue
      // Fields that came after the copy have to go too, and `Object.assign` removes none. The row
      // object itself stays the same, so references to it still hold.
      for (const name of Object.keys(row)) delete row[name as keyof EntryRow]
      Object.assign(row, old)
    }
  }
}

function scan(code: string, target: Element) {
  // A scan into an empty barcode field fills that row. Anywhere else, also on a filled barcode, it
  // counts as another pack.
  const row = target.matches('[data-ent="bc"]') ? rowOf(target) : undefined
  addCode(code, row && !row.bc ? row : undefined)
}

function typeIn(control: HTMLInputElement, event: Event) {
  const row = rowOf(control)
  if (!row) return
  const field = control.dataset.ent as EntryField
  if (field === 'exp') {
    // Help comes first, so that the row stores the completed text and not the raw keys.
    helpTyping(control, event as InputEvent)
    row.exp = control.value
    // Typing again means the expiry isn't finished, so it isn't yet shown as wrong for being
    // incomplete.
    row.isLeft = undefined
  } else if (field === 'bc') {
    row.bc = latinDigits(control.value).replace(/\D/g, '')
    // Writing the value moves the caret to the end, so it is only done where something was taken
    // out.
    if (control.value !== row.bc) control.value = row.bc
    row.isUnknown = undefined
  } else if (field === 'name' || field === 'cat' || field === 'loc') row[field] = control.value
  else row[field] = control.value.trim() ? parseN(control.value) : undefined
  faults.delete(row.no)
  keepSoon()
  follow(row, field)
}

function helpTyping(control: HTMLInputElement, { inputType = '' }: InputEvent) {
  const typed = control.value
  // The caret is kept by its distance from the end, as help adds text before it: "5" becomes "05/"
  // and the caret goes from 1 to 3, still at the end.
  const fromEnd = typed.length - (control.selectionEnd ?? typed.length)
  const isDeleting = inputType.startsWith('delete')
  // Pasting and dropping have input types that begin with "insertFrom".
  const text = helpExpiry(typed, { isDeleting, isPaste: inputType.startsWith('insertFrom') })
  if (text === typed) return
  control.value = text
  const place = Math.max(0, text.length - fromEnd)
  control.setSelectionRange(place, place)
}

/** Shows what follows from an entry without drawing the row anew. */
function follow(row: EntryRow, typed?: EntryField) {
  // A row can consist of several elements with the same number, so outputs and fields are looked
  // for in all of them.
  const parts = PH.$$(`[data-row="${row.no}"]`)
  const find = (selector: string) => parts.flatMap((part) => PH.$(selector, part) ?? [])[0]
  for (const [name, markup] of Object.entries(outputs(view(), row))) {
    const place = find(`[data-out="${name}"]`)
    if (place) draw(place, markup)
  }
  const price = find('[data-ent="price"]') as HTMLInputElement | undefined
  // Left alone while somebody types in it, or an emptied price would fill up again under their
  // hands. A suggestion of 0 shows as empty.
  if (price && !row.price && typed !== 'price') price.value = num(entry.suggested(row) ?? 0).replace(/^0$/, '')
  price?.classList.toggle('typed', !!row.price)
  const fault = faultShown(view(), row)
  for (const control of parts.flatMap((part) => PH.$$('[data-ent]', part))) {
    control.ariaInvalid = fault?.field === control.dataset.ent ? 'true' : null
  }
  for (const part of parts) part.classList.toggle('bad', !!fault)
  renderFoot()
}

function leaveField(control: HTMLInputElement) {
  const row = rowOf(control)
  if (!row) return
  // An expiry that was passed over empty doesn't count as left, so it isn't marked before a save.
  if (control.dataset.ent === 'exp') row.isLeft = row.exp !== ''
  // `clearFraction` has already updated the row when it answers true.
  if (!clearFraction(control)) follow(row)
}

/** Nobody means 12 packs by 12.5. Answers whether there was a fraction; a key that saves doesn't leave the field. */
function clearFraction(control: Element | null) {
  const row = control && rowOf(control)
  if (!row || !(control instanceof HTMLInputElement) || control.inputMode !== 'numeric') return false
  const field = control.dataset.ent as EntryField
  // Expiry and barcode may have a numeric keyboard too, but neither is a count.
  if (field === 'exp' || field === 'bc' || !numBad(control.value)) return false
  control.value = ''
  row[field as 'q'] = undefined
  tell(FRACTION)
  // `stopsAtFraction` recognises this very refusal, so the value must stay the shared constant.
  faults.set(row.no, { field, refusal: FRACTION })
  follow(row)
  return true
}

/** The suggested price must not take the place of a typed one unseen: the first press of "Save" only leads there. */
function stopsAtFraction(among: readonly EntryRow[]) {
  const row = among.find(({ no }) => faults.get(no)?.refusal === FRACTION)
  const fault = row && faults.get(row.no)
  if (!fault) return false
  show(row, fault)
  // After `show`, which sets the fault again. With it gone, the second press of "Save" gets
  // through.
  faults.delete(row.no)
  return true
}

function readShortcut(event: KeyboardEvent) {
  const { key, ctrlKey, repeat } = event
  const isSave = key === 'Enter' && ctrlKey
  if (!(isSave || key === 'F2') || !listens()) return
  event.preventDefault()
  // Listening in the capture phase and stopping here keeps the key from the search and from
  // `readEnter`, which would otherwise act on the same press.
  event.stopPropagation()
  if (!isSave) search().focus()
  else if (!repeat) {
    // The focus stays in the field, so no change event has checked its value yet.
    clearFraction(document.activeElement)
    saveAll()
  }
}

function readEnter(event: KeyboardEvent) {
  const { key, target, repeat, isComposing, defaultPrevented } = event
  // An Enter that ends an input method's composition, or that another listener has used, isn't
  // meant for the row.
  if (key !== 'Enter' || isComposing || defaultPrevented || !(target instanceof HTMLElement)) return
  if (!target.dataset.ent || !listens()) return
  event.preventDefault()
  // A held key is swallowed but doesn't run on through the fields into a save.
  if (!repeat) next(target)
}

function next(control: HTMLElement) {
  const row = rowOf(control)
  if (!row || clearFraction(control)) return
  // An invalid barcode stops here, and a valid one is looked up. Once it was found nowhere,
  // `isUnknown` lets the same Enter move on.
  if (control.dataset.ent === 'bc' && row.bc) {
    if (!isBarcode(row.bc)) return show(row, WRONG_BARCODE)
    if (!row.isUnknown) return addCode(row.bc, row)
  }
  // Folded and switched-off fields are skipped, so Enter follows what is in view; on the last
  // field it saves.
  const fields = PH.$$(`[data-row="${row.no}"] [data-ent]`).filter((field) => field.checkVisibility())
  const following = fields[fields.indexOf(control) + 1]
  if (!following) return void saveRow(row)
  following.focus()
  if (following instanceof HTMLInputElement) following.select()
}

const tell = (said: Pair) => TAV.toast(PH.T(said), 'info')

function show(row: EntryRow, fault: Fault, isTold = true) {
  faults.set(row.no, fault)
  // Marks the expiry as left, so that an unfinished one is now shown as wrong.
  if (fault.field === 'exp') row.isLeft = true
  // Another window may have made an item of it meanwhile: Enter looks it up again.
  if (fault.field === 'bc') row.isUnknown = undefined
  // A fault in a folded field has to be unfolded before `focusField` can reach it.
  if ((OPTIONAL as readonly string[]).includes(fault.field)) hasMore = true
  render(true)
  focusField(row, fault.field)
  if (isTold) tell(fault.refusal)
}

async function saveRow(row: EntryRow | undefined, isTold = true) {
  // The stock may have gained this row's batch meanwhile; the row is then dropped here and fails
  // the `includes` check.
  dropTaken()
  if (!row || !rows.includes(row) || stopsAtFraction([row])) return
  const { faults: found, apply } = entry.plan([row])
  const [fault] = found
  if (fault?.isExpired) return takeExpired(row)
  if (fault) return show(row, fault, isTold)
  takeIn([row], apply)
  const packs = packsOf(row)
  // Added up for the foot of the table until a whole delivery or "clear" starts again from 0.
  single = { items: single.items + 1, packs: single.packs + packs, total: single.total + totalOf(row) }
  redraw()
  const bonus = row.bonus ? TAV.t(` (منها بونص ${num(row.bonus)})`, ` (${num(row.bonus)} of them bonus)`) : ''
  const said = `${TAV.t('أُضيف إلى المخزون:', 'Added to stock:')} ${row.name} · ${PH.count(packs, 'pack')}${bonus}`
  if (entry.isExpired(row)) TAV.toast(`${said} · ${PH.T(BLOCKED)}`, 'info')
  else TAV.toast(said)
  search().focus()
}

const BLOCKED: Pair = ['منتهية ومحجوبة عن البيع', 'Expired and blocked from sale']

async function takeExpired(row: EntryRow) {
  const month = readExpiry(row.exp) ?? ''
  const may = await PH.confirmExpired([[row.name, month]])
  // While the dialog was open the row may have been removed or taken in.
  if (!rows.includes(row)) return
  if (!may) return focusField(row, 'exp')
  // The month is stored, not a mere yes: with another expired month typed later, `plan` asks
  // again.
  row.confirmed = month
  await saveRow(row)
}

/**
 * What the invoice asks for, so bonus packs add nothing: 10 at 6000 with 2 free make 60000.
 */
const totalOf = ({ q = 0, cost = 0 }: EntryRow) => q * cost

/**
 * First the rows are on the disk, then the stock, then the rows leave it: whenever the power fails, one of them is there.
 * Rows of both are told by their batch numbers.
 */
function takeIn(taken: readonly EntryRow[], apply: () => unknown) {
  // A due timer means that the last keys aren't kept yet, and they must be before the stock
  // changes.
  if (keepTimer) keepNow()
  apply()
  PH.live.fast?.()
  rows = rows.filter((row) => !taken.includes(row))
  // Only an answer of `false` holds the rows back for further writing. Otherwise the list is
  // emptied, with what earlier saves left in it.
  unwritten = PH.live.ok?.() === false ? [...unwritten, ...taken] : []
  for (const { no } of taken) faults.delete(no)
  keepSoon()
}

function redraw() {
  render(true)
  PH.renderAll()
}

/**
 * Takes in every row without a fault as one delivery. The top one of those left then goes through
 * `saveRow`, which leads to its fault, silently if a message about saved rows is already up.
 */
function saveAll() {
  dropTaken()
  if (!rows.length || stopsAtFraction(rows)) return
  // In the order in which they were typed.
  const { taken, apply } = entry.plan(rows.toReversed())
  if (taken.length) {
    takeIn(taken, apply)
    // These sums belong to the delivery that ends here.
    single = { items: 0, packs: 0, total: 0 }
    redraw()
    // Confirmed expired rows do come into stock, so the message says how many are blocked from
    // sale.
    const gone = taken.filter(entry.isExpired).length
    const blocked = gone ? ` · ${PH.T(BLOCKED)}: ${num(gone)}` : ''
    const said = rows.length
      ? TAV.t(
          `حُفظ ${num(taken.length)}، وبقي ${num(rows.length)} ينقصه شيء`,
          `${num(taken.length)} saved, ${num(rows.length)} still missing something`,
        )
      : `${TAV.t('أُضيف إلى المخزون:', 'Added to stock:')} ${PH.count(taken.length, 'item')}`
    if (blocked || rows.length) TAV.toast(said + blocked, 'info')
    else TAV.toast(said)
  }
  // A second message would take the place of this one; the row tells its own.
  if (rows.length) void saveRow(rows[0], !taken.length)
  else search().focus()
}

function showFirstFault() {
  const row = rows.find((one) => faultShown(view(), one))
  const fault = row && faultShown(view(), row)
  if (row && fault) focusField(row, fault.field)
}

function toggleMore() {
  hasMore = !hasMore
  const row = rows.find(({ no }) => no === current)
  render(true)
  // The strip count of an existing item comes from the item, so the focus goes to the next
  // optional field that is switched on.
  const first = OPTIONAL.find((field) => isOn(field) && !(field === 'strips' && row?.id))
  if (row) focusField(row, (hasMore && first) || 'q')
}

function remove(row: EntryRow | undefined) {
  rows = rows.filter((one) => one !== row)
  if (row) faults.delete(row.no)
  // Written at once rather than after the delay, so that a quick reload doesn't bring the removed
  // row back.
  keepNow()
  render(true)
  search().focus()
}

function clear() {
  rows = []
  faults.clear()
  single = { items: 0, packs: 0, total: 0 }
  // Empties the kept rows as well, except those in `unwritten`, whose stock still waits for the
  // disk.
  keepNow()
  render(true)
  search().focus()
}
