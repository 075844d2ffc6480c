// The dialog that sells something by name and price, outside the stock.
import { draw } from '../../draw.ts'
import { html } from '../../markup.ts'
import { dialogHead } from '../../shell/dialog-head.ts'
import { on } from '../../shell/dispatch.ts'
import { worded } from '../../shell/screens.ts'
import { counter } from './model.ts'
import { clearSearch, searchField } from './search.ts'
import { readUnlisted } from './unlisted.rules.ts'

const field = (id: string) => PH.$(`#${id}`) as HTMLInputElement
const entry = () =>
  readUnlisted({ name: field('xiName').value, price: field('xiPrice').value, q: field('xiQty').value }, PH.DEMO)

export function addUnlistedDialog() {
  PH.addDialog(dialogMarkup())
  on({
    typing: [['#xiName, #xiPrice, #xiQty', update]],
    actions: [
      ['[data-act="other"]', open],
      ['#xiOk', add],
    ],
  })
  PH.dlg('xitem')?.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' || event.isComposing || event.repeat) return
    if (event.target instanceof Element && event.target.closest('button')) return
    event.preventDefault()
    add()
  })
  document.addEventListener('langchange', update)
}

/** What was searched for in vain is the name. */
function open() {
  const searched = searchField().value.trim().slice(0, 60)
  field('xiName').value = searched
  field('xiPrice').value = ''
  field('xiQty').value = '1'
  update()
  PH.openDlg('xitem')
  field(searched ? 'xiPrice' : 'xiName').focus()
}

function update() {
  const { item, isValid, isRounded } = entry()
  field('xiOk').disabled = !isValid
  const total = html`<span>${isRounded ? TAV.t('يُقرَّب السعر إلى أقرب 250', 'The price is rounded to the nearest 250') : TAV.t('الإجمالي', 'Total')}</span>
    <b>${TAV.money(item.price * item.q)}</b>`
  draw(field('xiSum'), isValid ? total : html``)
}

function add() {
  const { item, isValid } = entry()
  if (!isValid) return
  counter.addUnlisted(item)
  PH.closeDlg('xitem')
  clearSearch(true)
  PH.renderPOS()
}

function dialogMarkup() {
  return html`<dialog class="dlg" id="dlg-xitem" aria-labelledby="xiTitle">
    ${dialogHead('xiTitle', ['صنف غير مدرج', 'Unlisted item'])}
    <div class="dlg-b">
      <div class="field"><label for="xiName">${worded(['الاسم', 'Name'])}<span class="req">*</span></label>
        <input class="in" id="xiName" maxlength="60" autocomplete="off" dir="auto"></div>
      <div class="pair">
        <div class="field"><label for="xiPrice">${worded(['السعر', 'Price'])}<span class="req">*</span></label>
          <div class="in"><input id="xiPrice" dir="ltr" inputmode="numeric" maxlength="10" autocomplete="off" data-money>
            <small>${worded(['د.ع', 'IQD'])}</small></div></div>
        <div class="field"><label for="xiQty">${worded(['الكمية', 'Quantity'])}</label>
          <input class="in" id="xiQty" dir="ltr" inputmode="numeric" maxlength="5" autocomplete="off"></div>
      </div>
      <p class="msg">${worded([
        'يُباع بالاسم والسعر، لا يدخل في أرصدة المخزون، ويظهر في التقارير ضمن «أصناف أخرى».',
        'Sold by name and price. It does not move the stock counts; reports show it under “other items”.',
      ])}</p>
    </div>
    <div class="dlg-f"><span class="xi-sum" id="xiSum" role="status"></span>
      <button class="btn p" type="button" id="xiOk">${worded(['إضافة إلى البيع', 'Add to the sale'])}</button></div>
  </dialog>`
}
