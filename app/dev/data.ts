/*
 * Builds the sample sections that present data: badges, a table, cards, details, alerts and
 * toasts. Rows and people are literal lists of strings that small inner functions turn into
 * markup, with `t` picking the language for each pair of texts. Nothing is calculated, so totals,
 * percentages and averages are literals that have to be kept in step with the samples by hand.
 * Most sections are wrapped by `part`, while the table and the details bring their own cards.
 * Hover and focus looks come from classes that components.ts brings to life.
 */
import { html, ico, ltr } from '../assets/markup.ts'
import { part, t } from './words.ts'

export function badges() {
  // The first group shows states of a visit or an item, the second the severities, which have
  // classes of their own starting with `sev-`, and the third key caps, counters and status dots.
  // Key names are not translated, since they name what is printed on the keyboard.
  return part(
    12,
    t('الشارات وشدة التنبيه ومفاتيح الاختصار', 'Badges, severities, key caps'),
    html`<div class="chips">
      <span class="badge">${t('محجوز', 'Booked')}</span><span class="badge info">${t('نودي', 'Called')}</span>
      <span class="badge warn">${t('ينتظر', 'Waiting')}</span><span class="badge ok">${t('في الغرفة', 'In the room')}</span>
      <span class="badge danger">${t('للتحصيل', 'To settle')}</span><span class="badge dash">${t('غير مدرج', 'Unlisted')}</span>
      <span class="badge info">${ico('snowflake')}${t('تبريد', 'Cold')}</span><span class="badge high">${ico('lock')}${t('مراقَب', 'Controlled')}</span>
      <span class="badge acc">${t('جديد', 'New')}</span><span class="badge line">${t('حد', 'Line')}</span>
    </div>
    <div class="chips">
      <span class="badge sev-allergy">${ico('circle-alert')}${t('حساسية', 'Allergy')}</span><span class="badge sev-contra">${t('ممنوع', 'Contraindicated')}</span>
      <span class="badge sev-major">${t('شديد', 'Major')}</span><span class="badge sev-moderate">${t('متوسط', 'Moderate')}</span>
      <span class="badge sev-minor">${t('بسيط', 'Minor')}</span><span class="badge sev-nodata">${t('غير مقيَّم', 'Not rated')}</span>
      <span class="badge warn">${ico('arrow-up')}H</span><span class="badge x-danger">${ico('arrow-up')}${t('حرج', 'Critical')}</span>
    </div>
    <div class="chips">
      <kbd>F2</kbd><kbd>F9</kbd><kbd>Enter</kbd><kbd>Ctrl Z</kbd><span class="vr"></span><span class="count">12</span><span class="count hot">3</span><span class="vr"></span>
      <span class="row"><span class="dot"></span>${t('متصل', 'Online')}</span><span class="row"><span class="dot w"></span>${t('مقفل', 'Locked')}</span>
      <span class="row"><span class="dot o"></span>${t('مغلق', 'Closed')}</span><span class="av">${t('س', 'S')}</span>
    </div>`,
  )
}

export function tables() {
  // The places in a row are fixed and are unpacked in the same order by `row`: both names, batch,
  // expiry, badge class, both state texts, stock, price and the look of the row. All are strings,
  // so swapping two of them raises no type error and just shows up in the wrong column.
  const items = [
    ['أوميبرازول 20 ملغ', 'Omeprazole 20 mg', 'M0417', '08/2027', 'ok', 'متوفر', 'In stock', '48', '4,250', ''],
    [
      'باراسيتامول 500 ملغ',
      'Paracetamol 500 mg',
      'P0922',
      '02/2028',
      'ok',
      'متوفر',
      'In stock',
      '212',
      '1,000',
      'is-hover',
    ],
    ['سيتريزين 10 ملغ', 'Cetirizine 10 mg', 'C1140', '11/2027', 'ok', 'متوفر', 'In stock', '36', '2,250', 'sel'],
    [
      'ميتفورمين 850 ملغ',
      'Metformin 850 mg',
      'M2038',
      '12/2026',
      'warn',
      'تحت الحد',
      'Below min.',
      '6',
      '3,500',
      'wrn',
    ],
    ['سيفكسيم 400 ملغ', 'Cefixime 400 mg', 'X0071', '10/2026', 'danger', 'منتهية', 'Expired', '4', '9,750', 'crit'],
    ['لوراتادين 10 ملغ', 'Loratadine 10 mg', 'L1459', '08/2028', '', 'موقوف', 'Stopped', '0', '1,250', 'dim is-focus'],
  ]
  // Unpacking a `string[]` may give undefined under strict index checks, so the texts handed to
  // `t` fall back to an empty string. `look` becomes the class of the row and may hold several, as
  // in `dim is-focus`. The box is ticked only when it is exactly `sel`: a row with `sel is-hover`
  // would look selected and have an empty box.
  const row = ([
    ar = '',
    en = '',
    batch,
    expiry,
    state,
    stateAr = '',
    stateEn = '',
    stock,
    price,
    look = '',
  ]: string[]) => html`<tr class="${look}">
    <td><input class="ck" type="checkbox" ${look === 'sel' && 'checked'} aria-label="${t('تحديد', 'Select')}"></td>
    <td><b>${t(ar, en)}</b></td><td class="fig">${ltr(batch)}</td><td class="fig">${ltr(expiry)}</td>
    <td><span class="badge ${state}">${t(stateAr, stateEn)}</span></td><td class="num">${stock}</td><td class="num">${price}</td></tr>`
  // Written out instead of using `part`, because the table needs a card without padding or gap, so
  // that its header, filter bar and rows reach the edges. The stock total of 306 is 48 + 212 + 36
  // + 6 + 4 + 0 and has to follow any change to the items. Its label spans four columns, which
  // together with the empty first cell and the two numbers makes the seven of the header.
  return html`<section class="card" style="grid-column: span 16; padding: 0; gap: 0">
    <div class="card-h"><h2>${t('الجدول', 'Table')}</h2><small>${t('الأسعار بالدينار', 'Prices in IQD')}</small></div>
    <div class="fbar">
      <label class="in search">${ico('search')}<input type="search" placeholder="${t('اسم أو باركود أو رف…', 'Name, barcode or shelf…')}"></label>
      <div class="seg"><button class="active">${t('الكل', 'All')}</button><button>${t('تحت الحد', 'Below min.')} <span class="n">12</span></button></div>
      <span class="sp"></span><button class="btn q">${ico('funnel')}${t('تصفية', 'Filters')}</button>
    </div>
    <div class="tbl-wrap"><table class="tbl">
      <thead><tr><th><input class="ck" type="checkbox" aria-label="${t('تحديد الكل', 'Select all')}"></th><th>${t('الصنف', 'Item')}</th><th>${t('التشغيلة', 'Batch')}</th>
        <th data-sort="expiry" aria-sort="ascending">${t('الصلاحية', 'Expiry')} ${ico('arrow-down')}</th><th>${t('الحالة', 'Status')}</th>
        <th class="num">${t('المخزون', 'Stock')}</th><th class="num">${t('السعر', 'Price')}</th></tr></thead>
      <tbody>${items.map(row)}
        <tr class="tot"><td></td><td colspan="4">${t('الإجمالي', 'Total')}</td><td class="num">306</td><td class="num">1,048,500</td></tr></tbody>
    </table></div>
  </section>`
}

export function cards() {
  // Both names, badge class, both state texts, balance, number of invoices and look, in the order
  // in which `card` unpacks them.
  const people = [
    ['هالة مردان', 'Hala Mardan', 'danger', 'متأخر', 'Overdue', '142,500', '3', ''],
    ['أنس الجابري', 'Anas Jabiri', 'warn', 'قريب', 'Due soon', '38,000', '1', 'sel'],
    ['ميس العزاوي', 'Mays Azzawi', 'ok', 'منتظم', 'On time', '12,250', '1', 'is-hover'],
  ]
  // `value` is `unknown` because it gets plain strings as well as the markup that `ltr` returns.
  const figure = (label: string, value: unknown) => html`<span><small>${label}</small><b>${value}</b></span>`
  // The card is a `div`, so it needs `role` and `tabindex` to be announced as a button and reached
  // with the Tab key. The date of the last payment is the same on every card, as it is not part of
  // the list.
  const card = ([
    ar = '',
    en = '',
    state,
    stateAr = '',
    stateEn = '',
    balance,
    invoices,
    look,
  ]: string[]) => html`<div class="cd-card ${look}" role="button" tabindex="0">
    <div class="cd-h"><b>${t(ar, en)}</b><span class="badge ${state}">${t(stateAr, stateEn)}</span></div>
    <div class="cd-f">${figure(t('الرصيد', 'Balance'), balance)}${figure(t('الفواتير', 'Invoices'), invoices)}${figure(t('آخر دفعة', 'Last paid'), ltr('12/10'))}</div></div>`
  // The closing line adds up the balances above: 142,500 + 38,000 + 12,250 = 192,750. It has to be
  // changed along with them.
  return part(
    8,
    t('بطاقات الجدول', 'Table cards'),
    html`<div class="cd-grid" style="padding: 0">${people.map(card)}
      <div class="cd-line"><span>${t('الإجمالي', 'Total')}</span><span class="num">192,750</span></div></div>`,
  )
}

export function details() {
  // Any `look` other than `up` gets the arrow down, so a third kind of change would need its own
  // case here. The arrow and the class carry the direction, and `change` is given without a sign.
  const stat = (
    label: string,
    value: string,
    look: string,
    change: string,
    note: string,
  ) => html`<div class="card stat" style="grid-column: span 5">
    <span class="l">${label}</span><span class="v">${value}</span>
    <span class="s"><span class="dl ${look}">${ico(look === 'up' ? 'arrow-up' : 'arrow-down')}${ltr(change)}</span> ${note}</span></div>`
  // The figures agree with one another: 1,284,500 against 1,130,250 is 13.6% more, and divided by
  // 86 invoices it gives the average of 14,936. The cards span 5 + 5 + 14 = 24 columns. The phone
  // number goes through `ltr` because in Arabic text its three groups of digits would otherwise
  // appear in reverse order.
  return html`${stat(t('المبيعات', 'Sales'), '1,284,500', 'up', '13.6%', t('كانت 1,130,250', 'was 1,130,250'))}
    ${stat(t('الفواتير', 'Invoices'), '86', 'dn', '4.4%', t('المعدل 14,936', 'Average 14,936'))}
    <section class="card" style="grid-column: span 14"><div class="row" style="align-items: start">
      <div class="detail" style="padding: 0">
        <header><b>${t('هديل السامرائي', 'Hadeel Samarrai')}</b><small>${ltr('A-09')} · ${t('أنثى، 41 سنة', 'Female, 41')}</small></header>
        <div class="alert danger">${ico('triangle-alert')}<span><b>${t('حساسية:', 'Allergy:')}</b> ${t('بنسلين، أسبرين', 'Penicillin, aspirin')}</span></div>
      </div>
      <dl class="kv sp"><dt>${t('الهاتف', 'Phone')}</dt><dd>${ltr('0770 214 3390')}</dd><dt>${t('الطبيب', 'Doctor')}</dt><dd>${t('د. أوس المرسومي · غرفة 1', 'Dr. Aws Marsoomi · room 1')}</dd>
        <dt>${t('السبب', 'Reason')}</dt><dd>${t('متابعة ضغط الدم بعد تغيير العلاج', 'Blood pressure after a change of treatment')}</dd></dl>
      <div class="box"><span class="av">${t('ي', 'Y')}</span><span class="two"><b>${t('ياسر النعيمي', 'Yasir Nuaimi')}</b><small>${t('ملف', 'File')} ${ltr('20377')}</small></span></div>
    </div></section>`
}

export function notices() {
  // The type of `icon` is taken from `ico` itself, so a name that `ico` does not accept fails the
  // type check here too. An empty `look` leaves the plain variant.
  const alert = (look: string, icon: Parameters<typeof ico>[0], text: unknown) =>
    html`<div class="alert ${look}">${ico(icon)}${text}</div>`
  // The text gets a `span` of its own, so that words, numbers and an undo button stay together as
  // one item beside the icon.
  const toast = (look: string, icon: Parameters<typeof ico>[0], text: unknown) =>
    html`<div class="toast show still ${look}" style="inline-size: fit-content">${ico(icon)}<span>${text}</span></div>`
  // Returns two sections in one piece of markup, so the caller places both with a single call. The
  // last alert is written out by hand, because `alert` puts an icon first and this one starts with
  // a spinner. The texts in the alerts mix a badge, a bold name and an explanation, which is why
  // the helpers take markup and not just strings.
  return html`${part(
    14,
    t('التنبيهات', 'Alerts'),
    html`${alert('danger', 'circle-alert', html`<span class="badge sev-allergy">${t('حساسية', 'Allergy')}</span><span><b>${t('أموكسيسيلين', 'Amoxicillin')}</b> — ${t('المريض لديه حساسية مسجّلة من بنسلين', 'the patient has a recorded allergy to penicillin')}</span>`)}
      ${alert('high', 'shield-alert', html`<span class="badge sev-major">${t('شديد', 'Major')}</span><span><b>${t('وارفارين + إيبوبروفين', 'Warfarin + ibuprofen')}</b> — ${t('يزيد خطر النزف', 'higher risk of bleeding')}</span><button class="btn s">${t('استبدال', 'Replace')}</button>`)}
      ${alert('warn', 'triangle-alert', html`<span class="badge sev-moderate">${t('متوسط', 'Moderate')}</span><span>${t('حد الآجل 150,000 · يتجاوزه بـ 12,500', 'Credit limit 150,000 · over by 12,500')}</span>`)}
      ${alert('info', 'info', t('نقطة البيع تبيع دائماً من مخزون فرع المنصور', 'The counter always sells from the Mansour branch’s stock'))}
      ${alert('ok', 'circle-check', t('فحص التداخلات: لا تداخلات معروفة', 'Interaction check: no known interactions'))}
      <div class="alert"><span class="spin"></span><span>${t('جارٍ فحص السلامة الدوائية…', 'Checking medication safety…')}</span></div>`,
  )}${part(
    10,
    t('الإشعارات', 'Toasts'),
    html`${toast('', 'circle-check', html`${t('سُجّل وصول ياسر النعيمي — الرقم', 'Yasir Nuaimi checked in — number')} ${ltr('A-12')}`)}
      ${toast('info', 'info', html`${t('أُغلق تبويب «المشتريات»', 'Tab “Purchases” was closed')} <button class="is-focus">${t('تراجع', 'Undo')}</button>`)}
      ${toast('warn', 'triangle-alert', t('المتوفر في هذه التشغيلة: 4', 'Only 4 available in this batch'))}`,
  )}`
}
