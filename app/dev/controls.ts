/*
 * Builds the sample sections for colours, buttons, type, fields, choices and tabs as markup in the
 * page's language. The functions keep no state and attach no handlers: what a control shows is
 * fixed by its classes, attributes and sample values. Real attributes such as `disabled` stand for
 * themselves, while `is-hover`, `is-active` and `is-focus` depend on the rules that `showStates`
 * in components.ts copies after the sheet is in place. The ids and radio names are literals, so a
 * section can stand on a page only once.
 */
import { html, ico, ltr } from '../assets/markup.ts'
import { arabic, part, t } from './words.ts'

export function colours() {
  // Each entry is both the label of a swatch and the name of a custom property: `line2` is painted
  // with `var(--line2)`. Renaming a property in the styles means renaming it here too.
  const plain = ['chrome', 'page', 'sunken', 'card', 'hover', 'press', 'line', 'line2', 'field', 'ink3', 'ink2', 'ink']
  const accent = ['accent-soft', 'accent-soft2', 'accent-line', 'accent', 'accent-hover', 'accent-ink']
  // Backgrounds that need light text. A name in this set is written in the `card` colour and any
  // other in `ink`, so `ink3` gets `var(--card)` and `line` gets `var(--ink)`. A new strong colour
  // has to be added here as well, or its label is hard to read.
  const dark = new Set(['field', 'ink3', 'ink2', 'ink', 'accent', 'accent-hover', 'accent-ink'])
  const swatch = (name: string) =>
    html`<i style="background: var(--${name}); color: var(--${dark.has(name) ? 'card' : 'ink'})">${name}</i>`
  // One name gives two swatches and needs four properties: for `ok` these are `--ok-solid`,
  // `--ok-soft`, `--ok-ink` and `--ok-line`. Only `warn` has dark text on its solid colour. The
  // closing tag is broken across the lines so that no white space comes between the two elements.
  const state = (name: string) =>
    html`<i style="background: var(--${name}-solid); color: ${name === 'warn' ? '#18231f' : '#fff'}">${name}</i
      ><i style="background: var(--${name}-soft); color: var(--${name}-ink); border-color: var(--${name}-line)">soft + ink</i>`
  return part(
    10,
    t('الألوان', 'Colour'),
    html`<div class="swatches">${plain.map(swatch)}</div>
      <div class="swatches">${accent.map(swatch)}</div>
      <div class="swatches">${['danger', 'high', 'warn', 'ok', 'info'].map(state)}</div>`,
  )
}

export function buttons() {
  // Name, class and label of each kind. The empty class is the plain button, which has `btn`
  // alone. Labels are either text or markup with an icon.
  const kinds = [
    [t('رئيسي', 'Primary'), 'p', html`${ico('check')}${t('حفظ', 'Save')}`],
    [t('ثانوي', 'Secondary'), '', html`${ico('printer')}${t('طباعة', 'Print')}`],
    [t('الخطوة التالية', 'Next step'), 'soft', t('تحصيل', 'Collect')],
    [t('هادئ', 'Quiet'), 'q', t('التفاصيل', 'Details')],
    [t('حذف', 'Delete'), 'ds', html`${ico('trash-2')}${t('حذف', 'Delete')}`],
  ]
  // Gives the name and then six buttons, in the order the section's title lists the states, so the
  // two have to change together. The pressed button has `is-hover` as well, because a pointer that
  // presses a button is also over it. The disabled one says in its title why it can't be used.
  const row = ([name, kind, label]: unknown[]) => html`<small>${name}</small>
    <button class="btn ${kind}">${label}</button>
    <button class="btn ${kind} is-hover">${label}</button>
    <button class="btn ${kind} is-hover is-active">${label}</button>
    <button class="btn ${kind} is-focus">${label}</button>
    <button class="btn ${kind}" disabled title="${t('لا يوجد ما يُحفظ', 'Nothing to save')}">${label}</button>
    <button class="btn ${kind}" aria-busy="true">${label}</button>`
  // Below the table of states stand the variants that are shown in one state only. The buttons
  // with nothing but an icon have a title, since without it they would have no name to read out.
  return part(
    14,
    t('الأزرار: عادي · مرور · ضغط · تركيز · معطّل · يعمل', 'Buttons: rest · hover · pressed · focus · disabled · busy'),
    html`<div class="states">${kinds.map(row)}</div>
      <div class="row">
        <button class="btn p l">${t('إتمام البيع', 'Complete sale')} <kbd>F9</kbd></button>
        <button class="btn">${t('تعليق', 'Hold')} <kbd>F6</kbd></button>
        <button class="btn s">${t('استبدال', 'Replace')}</button>
        <button class="btn d">${ico('trash-2')}${t('حذف', 'Delete')}</button>
        <button class="btn t">${t('رابط', 'Link')}</button>
        <button class="btn i" title="${t('المزيد', 'More')}">${ico('ellipsis')}</button>
        <button class="btn q i new" title="${t('الإشعارات', 'Notifications')}">${ico('bell')}</button>
        <a class="is-focus" href="#top">${t('رابط', 'Link')}</a>
      </div>`,
  )
}

export function type() {
  // The sizes are kept left to right: in an Arabic line the numbers of `31 / 38 · 600` would
  // otherwise appear in reverse order. `text` is `unknown` because it takes plain words as well as
  // markup.
  const line = (text: unknown, sizes: string) =>
    html`<div class="row">${text}<span class="sp"></span><small>${ltr(sizes)}</small></div>`
  // The currency stands after the amount in Arabic and before it in English, so the two need
  // separate markup and not just another word.
  const amount = arabic ? html`55,000 <span class="cur">د.ع</span>` : html`<span class="cur">IQD</span> 55,000`
  // The captions are written by hand and fit a root size of 14 pixels: 2.2143rem × 14 is 31 and
  // 2.7143rem × 14 is 38. A change of size has to be made in both places. In the last row the name
  // gets only 9rem, to show how it is cut, and two numbers of seven digits stand one above the
  // other, which line up only if a 1 is as wide as a 9.
  return part(
    10,
    t('الخط', 'Type'),
    html`${line(html`<span style="font: 600 2.2143rem/2.7143rem var(--font)">${amount}</span>`, '31 / 38 · 600')}
    ${line(html`<span style="font: 600 1.7857rem/2.4286rem var(--font)">1,284,500</span>`, '25 / 34 · 600')}
    ${line(html`<h1>${t('عنوان الشاشة', 'Screen title')}</h1>`, '18 / 26 · 600')}
    ${line(html`<h2>${t('عنوان البطاقة', 'Card title')}</h2>`, '14.5 / 20 · 600')}
    ${line(t('نص أساسي: أمبولة واحدة كل 12 ساعة', 'Body text: one ampoule every 12 hours'), '14 / 20 · 400')}
    ${line(html`<small>${t('نص ثانوي وتسميات الأعمدة', 'Secondary text, column labels')}</small>`, '12 / 16 · 400–500')}
    <div class="row"><span class="el" style="inline-size: 9rem; font-size: 1.2857rem">${t('مُثبِّتٌ للجُرعةِ اليَومِيّ جَيِّجٌ', 'A long name that is cut')}</span>
      <span class="num">1,111,111<br>9,870,000</span> <time>10:41</time></div>`,
  )
}

export function fields() {
  // The class `in` draws the box. It sits on the input itself when that stands alone, and on a
  // `span` or `label` around it when an icon, a unit or a button shares the box, as with price,
  // file number and search. The price contains two letters O where zeros belong, which is why its
  // message says that it is not a number. Nothing checks the value here: `aria-invalid` and the
  // message are set by hand. Each label finds its field through the ids `f1` to `f8`.
  return part(
    14,
    t('الحقول', 'Fields'),
    html`<div class="form" style="grid-template-columns: repeat(3, minmax(0, 1fr))">
      <div class="field"><label for="f1">${t('الاسم الكامل', 'Full name')} <span class="req">*</span></label>
        <input class="in" id="f1" placeholder="${t('مثال: هالة مردان', 'e.g. Hala Mardan')}"></div>
      <div class="field"><label for="f2">${t('الهاتف', 'Phone')}</label><input class="in is-focus" id="f2" type="tel" value="0770 214 33"></div>
      <div class="field"><label for="f3">${t('السعر', 'Price')}</label>
        <span class="in"><input id="f3" inputmode="numeric" dir="ltr" value="4,2OO" aria-invalid="true"><small>${t('د.ع', 'IQD')}</small></span>
        <span class="msg e">${ico('circle-alert')}${t('رقم غير مقروء', 'Not a number')}</span></div>
      <div class="field"><label for="f4">${t('المورّد', 'Supplier')}</label>
        <select class="in" id="f4"><option>${t('توريدات تمار', 'Tamar Supply')}</option><option>${t('مذخر الرافد', 'Rafid Store')}</option>
          <option disabled>${t('مذخر النور', 'Noor Store')}</option></select></div>
      <div class="field"><label for="f5">${t('تاريخ الاستحقاق', 'Due date')}</label>
        <span class="date"><input class="in" id="f5" dir="ltr" inputmode="numeric" value="17/11/2026">
          <button class="btn q" title="${t('اختر التاريخ من التقويم', 'Pick the date from a calendar')}">${ico('calendar')}</button></span></div>
      <div class="field"><label for="f6">${t('رقم الملف', 'File number')}</label>
        <span class="in"><input id="f6" dir="ltr" value="20418" disabled>${ico('lock')}</span></div>
      <div class="field"><label for="f7">${t('للقراءة فقط', 'Read only')}</label><input class="in" id="f7" dir="ltr" value="RC-2611-0092" readonly></div>
      <div class="field w2"><label for="f8">${t('ملاحظة', 'Note')}</label>
        <textarea class="in" id="f8">${t('تحتاج كرسياً متحركاً عند الخروج', 'Needs a wheelchair on leaving')}</textarea>
        <span class="msg">${t('تظهر للطبيب وحده', 'Shown to the doctor alone')}</span></div>
    </div>
    <label class="in l">${ico('search')}<input type="search" placeholder="${t('ابحث عن دواء بالاسم أو الباركود…', 'Search a medicine by name or barcode…')}">
      <button class="btn q" title="${t('مسح', 'Clear')}">${ico('x')}</button><kbd>F2</kbd></label>`,
  )
}

export function choices() {
  // `attributes` goes into the tag as it is, so it takes bare attribute names such as `checked`.
  // `data-some` is the mark by which components.ts finds the box to set as partly ticked.
  const tick = (attributes: string, ar: string, en: string) => html`<label class="check">
    <input class="ck" type="checkbox" ${attributes}>${t(ar, en)}</label>`
  // The two radio groups need different names, `r` and `pay`: under one name the browser would
  // keep only the last `checked` of them. A switch comes in two forms, as a checkbox, which
  // toggles by itself, and as a button, whose state is just its `aria-checked`. The plus and minus
  // buttons have labels because they contain only an icon.
  return part(
    24,
    t('الاختيار', 'Choices'),
    html`<div class="row" style="gap: 20px; flex-wrap: wrap">
      ${tick('', 'طباعة', 'Print')}${tick('checked', 'إرسال', 'Send')}${tick('data-some', 'بعضها', 'Some')}${tick('disabled', 'معطّل', 'Disabled')}
      <input class="ck is-focus" type="checkbox" aria-label="${t('تركيز', 'Focused')}">
      <label class="check"><input class="ck" type="radio" name="r">${t('بطاقة', 'Card')}</label>
      <label class="check"><input class="ck" type="radio" name="r" checked>${t('نقدي', 'Cash')}</label>
      <label class="check"><input class="sw" type="checkbox" role="switch">${t('مغلق', 'Off')}</label>
      <label class="check"><input class="sw" type="checkbox" role="switch" checked>${t('مفعّل', 'On')}</label>
      <label class="check"><input class="sw" type="checkbox" role="switch" disabled>${t('معطّل', 'Disabled')}</label>
      <button class="sw is-focus" role="switch" aria-checked="true" aria-label="${t('تركيز', 'Focused')}"></button>
      <span class="step"><button aria-label="−">${ico('minus')}</button><b>2</b><button aria-label="+">${ico('plus')}</button></span>
      <span class="step"><button disabled aria-label="−">${ico('minus')}</button><input class="is-focus" value="10" aria-label="${t('الكمية', 'Quantity')}"><button aria-label="+">${ico('plus')}</button></span>
      <label class="choice" style="inline-size: 200px"><input class="ck" type="radio" name="pay" checked>${t('يدفع الآن', 'Pays now')}</label>
      <label class="choice" style="inline-size: 200px"><input class="ck" type="radio" name="pay">${t('بعد الزيارة', 'After the visit')}</label>
    </div>`,
  )
}

export function tabs() {
  // Three ways to choose one view or filter, with `active` marking the choice. Clicking moves
  // nothing, as the class is fixed in the markup. Two chips are active at once, one of them with a
  // cross for taking the filter away.
  return part(
    12,
    t('التبويبات والمقاطع والشرائح', 'Tabs, segments, chips'),
    html`<div class="tabs">
      <button class="tab active">${t('الفواتير', 'Invoices')} <span class="count">24</span></button>
      <button class="tab">${t('المرتجعات', 'Returns')}</button>
      <button class="tab is-focus">${t('تركيز', 'Focused')}</button>
      <button class="tab is-hover">${t('كشف الحساب', 'Statement')}</button>
      <button class="tab">${t('المزيد', 'More')} ${ico('chevron-down')}</button>
    </div>
    <div class="row" style="gap: 14px">
      <div class="seg"><button class="active">${t('اليوم', 'Today')}</button><button class="is-hover">${t('أمس', 'Yesterday')}</button><button>${t('7 أيام', '7 days')} <span class="n">86</span></button></div>
      <div class="seg s"><button class="active">${t('علبة', 'Pack')}</button><button>${t('شريط', 'Strip')}</button></div>
      <div class="seg s"><button class="is-focus active">%</button><button disabled>${t('د.ع', 'IQD')}</button></div>
    </div>
    <div class="chips">
      <button class="chip active">${t('الكل', 'All')} <span class="n">86</span></button>
      <button class="chip">${t('تجديدات', 'Refills')} <span class="n">6</span></button>
      <button class="chip is-hover">${t('ديون', 'Debts')} <span class="n">23</span></button>
      <button class="chip is-focus">${t('تركيز', 'Focused')}</button>
      <button class="chip active">${t('فرع المنصور', 'Mansour')} ${ico('x')}</button>
      <button class="chip" disabled>${t('معطّل', 'Disabled')}</button>
    </div>`,
  )
}
