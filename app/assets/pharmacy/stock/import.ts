// Brings many new items at once from a file.
import { draw } from '../../draw.ts'
import { addForm } from '../../forms/form.ts'
import { html, ico, ltr } from '../../markup.ts'
import { OTHER_ACTION } from '../../shell/capability.ts'
import { on } from '../../shell/dispatch.ts'
import { worded } from '../../shell/screens.ts'
import { saveFile } from '../../toolkit/save-file.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { CATS } from '../core/constants.rules.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import { type FileItem, readCatalogCsv, TEMPLATE } from './catalogue-file.rules.ts'
import { DFORMS } from './dosage-forms.rules.ts'
import { mayEditCatalogue } from './selection.ts'

/**
 * That is 2,097,152 bytes. A file of exactly this size is still taken.
 */
const MOST_BYTES = 2 * 1024 * 1024

/**
 * Set by `addImport`, which has to run before anything here looks up barcodes or imports.
 */
let model: Pick<Model, 'items' | 'newItems'>
/** Of the file that was read without a fault. */
let lines: FileItem[] = []

/** What is done to many items at once, beside the button that adds one. */
export const bulkMenu = () => html`<span class="dcs-mw" data-cap="catalog" data-tabonly="inv:items">
  <button class="btn q i" type="button" aria-label="More" title="More" data-dcs-more aria-haspopup="menu" aria-expanded="false">${ico('ellipsis')}</button>
  <div class="dcs-menu pop menu" role="menu" popover="manual" hidden>
    <button type="button" role="menuitem" data-dlg="import" data-here data-dcs-close>${ico('upload')}${worded(['استيراد CSV', 'Import CSV'])}</button>
    <button type="button" role="menuitem" id="invLabels" data-dcs-close>${ico('scan-barcode')}${worded(['ملصقات الباركود', 'Barcode labels'])}</button>
    <button type="button" role="menuitem" data-dcs-cust data-cap="custom">${ico('sliders-horizontal')}${worded(['تخصيص الشاشة', 'Customise this screen'])}</button>
  </div></span>`

export function addImport(given: Model) {
  model = given
  addForm('import', () => {
    // Lines left from an earlier file would make the form ready at once, so describing the form
    // starts with none.
    lines = []
    return {
      title: ['استيراد أصناف من CSV', 'Import items from CSV'],
      size: 'm',
      fields: {},
      body,
      isReady: () => lines.length > 0,
      submit: ['استيراد الأصناف', 'Import items'],
      cap: 'catalog',
      act: importItems,
    }
  })
  // The file field is handled twice: its action empties it through `forget`, and the choice that
  // follows is read by `previewImport`.
  on({
    actions: [
      ['#impTemplate', () => saveFile('dorvani-items.csv', new Blob([TEMPLATE], { type: TYPE }))],
      ['#impFile', (field) => forget(field as HTMLInputElement)],
    ],
    choices: [['#impFile', (field) => void previewImport(field)]],
  })
}

const TYPE = 'text/csv;charset=utf-8'

const HOW: Pair = [
  'املأ القالب واحفظه بصيغة CSV بترميز UTF-8. نسّق الباركود كنص للحفاظ على الأصفار في بدايته. اكتب yes أو no في عمود prescription_required. تبدأ الأصناف المستوردة برصيد صفر.',
  'Fill in the template and save it as UTF-8 CSV. Format barcodes as text to keep leading zeroes. Use yes or no in the prescription_required column. Imported items start with zero stock.',
]

const NO_FILE: Pair = ['اختر ملفاً…', 'Choose a file…']

const codes = (label: Pair, all: readonly string[]) =>
  html`<p><small>${worded(label)} ${ltr(all.join(', '))}</small></p>`

const body = () => html`<p>${worded(HOW)}</p>
  ${codes(['رموز الفئات:', 'Category codes:'], Object.keys(CATS))}
  ${codes(
    ['العمود الاختياري dosage_form:', 'Optional column dosage_form:'],
    DFORMS.map(([form]) => form),
  )}
  <div><button class="btn" type="button" id="impTemplate">${ico('download')}${worded(['تنزيل قالب CSV', 'Download CSV template'])}</button></div>
  <div class="field"><label for="impFile">${worded(['ملف CSV', 'CSV file'])}</label>
    <span class="in file">${ico('file-text')}<span id="impName">${worded(NO_FILE)}</span>
      <input type="file" id="impFile" accept=".csv,text/csv" aria-describedby="impStatus"></span></div>
  <p class="msg" id="impStatus" role="status"></p>`

/**
 * Called without a status it empties the line. The text goes in as `textContent`, so nothing in it
 * is taken for markup.
 */
function say(status?: Pair, look = 'e') {
  const line = PH.$('#impStatus') as HTMLElement
  line.className = `msg ${look}`
  line.replaceChildren()
  if (status) line.textContent = PH.T(status)
}

function setLines(field: HTMLInputElement, read: FileItem[]) {
  // Has to be set before the event at the end, because `isReady` looks at these lines when the
  // form asks.
  lines = read
  const name = field.files?.[0]?.name
  draw(PH.$('#impName') as Element, name ? html`${name}` : worded(NO_FILE))
  // The form asks again whether it is ready.
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

/** Without this the browser wouldn't tell that the same file was chosen again, mended. */
function forget(field: HTMLInputElement) {
  // Emptying the value empties `files` too, so `setLines` below finds no name and shows the prompt
  // to choose a file again.
  field.value = ''
  say()
  setLines(field, [])
}

/**
 * Clears what the last file left, checks the size, reads the file and then shows either a refusal
 * or the count. `lines` is filled only at the end, so the form can't be submitted while a file is
 * being read or after it was refused.
 */
async function previewImport(field: HTMLInputElement) {
  say()
  setLines(field, [])
  const file = field.files?.[0]
  if (!file) return
  if (file.size > MOST_BYTES) return say(['الحد الأقصى للملف 2 ميغابايت.', 'The file limit is 2 MB.'])
  const answer = await readFile(file)
  // Reading takes time, and meanwhile another file may have been chosen or the field emptied. The
  // late answer of the first file is then dropped, or it would replace the lines of the second.
  if (field.files?.[0] !== file) return
  if ('refusal' in answer) return say(answer.refusal)
  setLines(field, answer.lines)
  const count = PH.count(answer.lines.length, 'item')
  say([`جاهز للاستيراد · ${count}`, `Ready to import · ${count}`], 'ok')
}

/**
 * Turns what is thrown while reading into a refusal. `previewImport` is started without anybody
 * waiting for it, so an error passed on from here would reach no one who could tell the person.
 */
async function readFile(file: File): Promise<ReturnType<typeof readCatalogCsv>> {
  try {
    // With `fatal`, bytes that aren't UTF-8 throw a TypeError, which the catch below tells apart
    // from other faults. The decoder also drops a byte order mark at the start, so it doesn't
    // stick to the first column's name.
    const text = new TextDecoder('utf-8', { fatal: true }).decode(await file.arrayBuffer())
    return readCatalogCsv(text, takenBarcodes())
  } catch (reason) {
    if (reason instanceof TypeError) return { refusal: OTHER_ENCODING }
    console.error('The file could not be read', reason)
    return { refusal: ['تعذّرت قراءة الملف. اختره من جديد.', 'The file could not be read. Choose it again.'] }
  }
}

/** Read as UTF-8 all the same, every Arabic name would be lost. */
const OTHER_ENCODING: Pair = [
  'الملف ليس بترميز UTF-8. احفظه من Excel بنوع «CSV UTF-8».',
  'The file is not in UTF-8. Save it from Excel as “CSV UTF-8”.',
]

/**
 * Items without a barcode add nothing, so a line with an empty barcode doesn't clash with them.
 */
const takenBarcodes = () => new Set(Object.values(model.items.P).flatMap((item) => item?.bc || []))

/**
 * Takes in all lines or none. `takeIn` gives the refusals and a separate `apply`, which is called
 * only when no line was refused.
 */
function importItems() {
  if (!mayEditCatalogue()) return { refusal: OTHER_ACTION }
  // Collected afresh, because items may have been added since the preview checked the file.
  const taken = takenBarcodes()
  const { refusals, apply } = model.newItems.takeIn(lines)
  if (lines.some(({ barcode }) => taken.has(barcode)) || refusals.some(Boolean)) {
    // Comes before the message, since `forget` empties the status line as well.
    forget(PH.$('#impFile') as HTMLInputElement)
    say([
      'تغيّر المخزون. راجع الباركودات واختر الملف من جديد.',
      'Inventory changed. Check the barcodes and choose the file again.',
    ])
    return { refusal: 'told' as const }
  }
  const count = PH.count(apply().length, 'item')
  // Once taken in, the lines are dropped so that they can't be submitted a second time.
  lines = []
  PH.live?.fast?.()
  return { told: [`تم الاستيراد · ${count}`, `Imported · ${count}`] satisfies Pair }
}
