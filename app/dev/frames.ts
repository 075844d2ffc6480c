/*
 * Builds sample markup for the interface kit: dialogs, a menu and calendar, empty and loading
 * states, a form, a PIN pad, the page shell, a split workspace and coloured panels. The exported
 * builders take no arguments and return markup with fixed texts and figures; no handler is
 * attached here, and hover, focus and selection are written in as classes or attributes. Some
 * builders hand their content to part, the others set their own span on the 24-column grid. Texts
 * go through t, whose language is settled when the words module loads, so the document's lang must
 * be right before then.
 */
import { html, ico, mark } from '../assets/markup.ts'
import { part, t } from './words.ts'

/**
 * Taken from the parameter of ico, so a wrong icon name in the helpers below fails at type
 * checking, and the names need no second list.
 */
type Icon = Parameters<typeof ico>[0]

/**
 * Built once, when the module loads, and placed in several dialogs and pane heads. Its title is
 * therefore fixed in the language of that moment. It has no id, since it may stand on one page
 * many times.
 */
const close = html`<button class="btn q i s" title="${t('إغلاق', 'Close')}">${ico('x')}</button>`

/**
 * The open attribute shows the dialog without showModal, so it has no backdrop, doesn't hold the
 * focus and can stand among the other samples. Its 8 columns, with 9 from menus and 7 from
 * waiting, fill one row of 24.
 */
export function dialogs() {
  return part(
    8,
    t('حوار وتلميح', 'Dialog and tip'),
    html`<dialog class="dlg still" open style="inline-size: 100%; margin: 0">
      <div class="dlg-h">${t('مسح السلة؟', 'Clear the cart?')} ${close}</div>
      <div class="dlg-b"><p>${t('ستُحذف 7 بنود بقيمة 58,250 د.ع. يمكنك التراجع.', '7 lines worth IQD 58,250 will be removed. You can undo this.')}</p></div>
      <div class="dlg-f"><span>${t('بيع 1', 'Sale 1')}</span><button class="btn">${t('إلغاء', 'Cancel')}</button><button class="btn ds is-focus">${t('مسح', 'Clear')}</button></div>
    </dialog>
    <div class="row"><span class="tip">${t('تعليق البيع', 'Hold the sale')} <kbd>F6</kbd></span></div>`,
  )
}

export function menus() {
  // The look is a bare class name that puts an item in one state, such as on or is-hover; left
  // out, it gives an item at rest.
  const item = (icon: Icon, text: string, look = '') =>
    html`<button class="${look}" role="menuitem">${ico(icon)}${text}</button>`
  // The index starts at 0, so i + 1 gives the days 1 to 30. The length must agree with the month
  // in the calendar's heading, as neither is worked out from a date.
  const days = Array.from({ length: 30 }, (_, i) => i + 1)
  // The week starts on Saturday, so positions 0 and 6 are Saturday and Friday, the two marked as
  // weekend. Both strings must keep seven parts parted by single spaces, or the headings no longer
  // match the day columns.
  const weekdays = t('س ح ن ث ر خ ج', 'Sa Su Mo Tu We Th Fr').split(' ')
  // 1 November 2026 is a Sunday, so one empty cell before the days moves day 1 to the second
  // column. The weekend test rests on that start: 6 % 7 is 6 and 7 % 7 is 0, so Friday 6 and
  // Saturday 7 are marked, and 8 % 7 is 1, an ordinary Sunday. Another month needs another number
  // of empty cells and another test. Day 9 stands for today and day 17 for the chosen day.
  return part(
    9,
    t('قائمة وتقويم', 'Menu and calendar'),
    html`<div class="row" style="align-items: start">
      <div class="pop menu" style="flex: 1">${item('check', t('تلقائي', 'Auto'), 'on')}${item('table-2', t('جدول', 'Table'), 'is-hover')}${item('layout-grid', t('بطاقات', 'Cards'))}
        <hr>${item('printer', t('طباعة', 'Print'))}${item('trash-2', t('حذف', 'Delete'), 'd')}</div>
      <div class="pop cal">
        <div class="cal-h"><button class="btn q i s" title="${t('الشهر السابق', 'Previous month')}">${ico('chevron-left')}</button>${t('تشرين الثاني 2026', 'November 2026')}
          <button class="btn q i s" title="${t('الشهر التالي', 'Next month')}">${ico('chevron-right')}</button></div>
        <div class="cal-g">${weekdays.map((day, i) => html`<span class="${(i === 0 || i === 6) && 'wk'}">${day}</span>`)}<i></i>
          ${days.map((day) => html`<button class="${day % 7 > 5 || day % 7 === 0 ? 'wk' : ''} ${day === 9 ? 'today' : ''}" aria-pressed="${day === 17}">${day}</button>`)}</div>
      </div>
    </div>`,
  )
}

export function waiting() {
  // Width is in pixels. It is set inline because the bars of one row differ in length.
  const bar = (width: number) => html`<span class="sk" style="inline-size: ${width}px"></span>`
  // Each loading row has a bar of 30, one of its own width and one of 50, with a spacer before the
  // last. The widths 180, 150 and 200 differ so that the rows look like text of uneven length.
  return part(
    7,
    t('فارغ · تحميل', 'Empty · loading'),
    html`<div class="empty">${ico('shopping-basket')}<b>${t('السلة فارغة', 'The cart is empty')}</b><span>${t('ابحث وأضف الأدوية للبدء', 'Search and add medicines to start')} <kbd>F2</kbd></span></div>
      <hr>${[180, 150, 200].map((width) => html`<div class="row">${bar(30)}${bar(width)}<span class="sp"></span>${bar(50)}</div>`)}`,
  )
}

export function forms() {
  // With dir="auto" the browser picks the direction from the value itself, so "40 mg" reads left
  // to right even on an Arabic page. The label is a span, not tied to the input, which is why the
  // same text is repeated in aria-label.
  const field = (look: string, label: string, value: string) =>
    html`<div class="field ${look}"><span class="lab">${label}</span><input class="in" dir="auto" value="${value}" aria-label="${label}"></div>`
  // Spans 16 columns, which leaves 8 for lock beside it.
  return html`<section style="grid-column: span 16"><dialog class="dlg w still" open style="margin: 0">
    <div class="dlg-h">${t('إضافة صنف', 'Add an item')} ${close}</div>
    <div class="dlg-b">
      <div class="form">${field('w2', t('الاسم التجاري', 'Trade name'), t('نارفيبرازول', 'Narviprazole'))}${field('', t('التركيز', 'Strength'), '40 mg')}${field('', t('الرف', 'Shelf'), 'B-07')}</div>
      <div class="row"><label class="check"><input class="ck" type="checkbox" checked>${t('يحتاج وصفة', 'Needs a prescription')}</label></div>
      <div class="sec"><h3>${t('الأسعار', 'Prices')}</h3>
        <div class="form">${field('', t('سعر الشراء', 'Purchase price'), '6,250')}${field('', t('سعر البيع', 'Sale price'), '7,500')}</div></div>
    </div>
    <div class="dlg-f"><span>${t('أُضيف في هذه الجلسة:', 'Added in this session:')} <b>3</b></span><button class="btn">${t('إغلاق', 'Close')}</button><button class="btn p">${t('حفظ', 'Save')}</button></div>
  </dialog></section>`
}

export function lock() {
  // The empty string holds the place before 0. It is falsy, so the map below draws an empty cell
  // for it instead of a button; with the delete button added after the list, the pad has twelve
  // cells.
  const keys = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '', '0']
  // Shows two of four dots filled together with the wrong-PIN message, so both states can be seen
  // in one sample.
  return html`<section style="grid-column: span 8"><div class="dlg mpin still"><div class="pin">
    <span class="av">${t('س', 'S')}</span><b>${t('سلمى الراوي', 'Salma Rawi')}</b>
    <span class="pin-dots is-focus"><i class="on"></i><i class="on"></i><i></i><i></i></span><span class="mlock-e">${t('الرمز غير صحيح', 'Wrong PIN')}</span>
    <span class="pin-keys">${keys.map((key) => (key ? html`<button>${key}</button>` : html`<i></i>`))}<button aria-label="${t('مسح', 'Delete')}">${ico('x')}</button></span>
  </div></div></section>`
}

export function frame() {
  // The same shell twice, 18 and 6 columns wide, to fill a row of 24. A change in shell shows in
  // both.
  return html`${shell(18, '')}${shell(6, 'mini')}`
}

function shell(width: number, look: string) {
  // An empty count is falsy and leaves the badge out. Counts are strings, so '0' would still draw
  // a badge. To give a state without a count, pass '' in third place, as the active item does.
  const item = (icon: Icon, name: string, count = '', state = '') =>
    html`<a class="nav-item ${state}" href="#top">${ico(icon)}<span class="el">${name}</span>${count && html`<span class="count">${count}</span>`}</a>`
  return html`<div class="frame" style="grid-column: span ${width}"><div class="shell ${look}">
    <aside class="side">
      <div class="brand">${mark()}<span class="el">${t('صيدلية نارفين', 'Narvin Pharmacy')}</span></div>
      <nav class="side-nav more">
        ${item('layout-dashboard', t('الرئيسية', 'Dashboard'))}${item('shopping-basket', t('نقطة البيع', 'Point of sale'), '', 'active')}${item('file-text', t('الوصفات', 'Prescriptions'), '3', 'is-hover')}
        <button class="nav-group" aria-expanded="true">${ico('package')}<span>${t('المخزون والشراء', 'Stock & buying')}</span>${ico('chevron-down')}</button>
        <div class="nav-sub">${item('package', t('المخزون', 'Stock'), '12')}${item('truck', t('المشتريات', 'Purchases'), '', 'is-focus')}</div>
        <button class="nav-group" aria-expanded="false">${ico('wallet')}<span>${t('المال', 'Money')}</span>${ico('chevron-down')}</button><div class="nav-sub">${item('wallet', t('الصندوق', 'Cash'))}</div>
      </nav>
      <div class="side-foot">
        <div class="side-tools"><span class="row"><span class="dot"></span>${t('متزامن', 'Synced')}</span><span class="sp"></span>
          <button class="btn q i s" title="English">${ico('languages')}</button><button class="btn q i s" title="${t('الوضع الداكن', 'Dark theme')}">${ico('moon')}</button></div>
        <button class="user"><span class="av">${t('س', 'S')}</span><span><b>${t('سلمى الراوي', 'Salma Rawi')}</b><small>${t('صيدلانية', 'Pharmacist')}</small></span><span class="sp"></span>${ico('chevron-down')}</button>
      </div>
    </aside>
    <div class="main">
      <div class="top"><button class="btn q i" title="${t('الشريط الجانبي', 'Sidebar')}">${ico('panel-left')}</button>
        <div class="ws"><div class="ws-tab cur" role="tab">${ico('shopping-basket')}<span>${t('نقطة البيع', 'Point of sale')}</span><button title="${t('إغلاق', 'Close')}">${ico('x')}</button></div>
          <div class="ws-tab on" role="tab">${ico('layout-dashboard')}<span>${t('الرئيسية', 'Dashboard')}</span></div><div class="ws-tab" role="tab">${ico('package')}<span>${t('المخزون', 'Stock')}</span></div></div>
        <span class="sp"></span><span class="tchip">${ico('store')}${t('فرع المنصور', 'Mansour')}</span><span class="vr"></span><span class="tchip">${t('اليوم', 'Today')} <b>1,284,500</b></span></div>
      <main class="content"><section class="view active">
        <div class="ph"><h1>${t('المخزون', 'Stock')} <small>${t('1,842 صنفاً', '1,842 items')}</small></h1>
          <div class="row"><button class="btn">${ico('download')}${t('تصدير', 'Export')}</button><button class="btn p">${ico('plus')}${t('إضافة صنف', 'Add an item')}</button></div></div>
        <div class="card fill"><div class="empty">${t('المحتوى', 'Content')}</div></div>
      </section></main>
    </div>
  </div></div>`
}

export function workspace() {
  // The pane number counts from 0 and must be the one given to view for the same pane, since it
  // alone links a head to its content.
  const head = (pane: number, icon: Icon, name: string) =>
    html`<div class="pane-h" data-ws-ph="${pane}">${ico(icon)}<span>${name}</span>${close}</div>`
  // Prints pane + 1, so pane 0 is labelled 1.
  const view = (pane: number) =>
    html`<section class="view active ws-p${pane}"><div class="card fill"><div class="empty">${pane + 1}</div></div></section>`
  // The 60fr and 40fr shares and the divider's aria-valuenow of 60 state the same split and have
  // to change together. The two frames span 17 and 7 columns.
  return html`<div class="frame" style="grid-column: span 17; block-size: 260px; display: flex">
      <main class="content ws-split" data-focus="0" style="--ws-a: 60fr; --ws-b: 40fr">
        ${head(0, 'shopping-basket', t('نقطة البيع', 'Point of sale'))}${head(1, 'package', t('المخزون', 'Stock'))}${view(0)}${view(1)}
        <div class="ws-div is-hover" role="separator" tabindex="0" aria-valuenow="60"></div></main></div>
    <div class="frame" style="grid-column: span 7; block-size: 260px"><aside class="drawer still" style="inline-size: 100%; block-size: 100%">
      <div class="dlg-h">${t('تخصيص الشاشة', 'Customise the screen')} ${close}</div><div class="dlg-b"><div class="choice">${t('الأقسام', 'Blocks')} <span class="sp"></span><input class="sw" type="checkbox" checked></div></div>
      <div class="dlg-f"><button class="btn">${t('افتراضي', 'Default')}</button></div></aside></div>`
}

/** What stands on the start page's colours. */
export function panels() {
  // The name also chooses which focus state is shown: green has the focused field, amber the
  // focused button, and the other panels have neither.
  const panel = (name: string, ink: string) => html`<section data-panel="${name}" data-ink="${ink}"
    style="grid-column: span 8; padding: 20px; border-radius: 10px; display: flex; flex-direction: column; gap: 14px">
    <div class="field"><span class="lab">${t('البريد الإلكتروني', 'E-mail')} <span class="sp"></span><a href="#top">${t('رقم الهاتف بدلاً من البريد', 'Phone instead of e-mail')}</a></span>
      <input class="in ${name === 'green' ? 'is-focus' : ''}" type="email" value="salma@narvin.example" aria-label="${t('البريد', 'E-mail')}"></div>
    <span class="msg e">${ico('circle-alert')}${t('اكتب بريداً صحيحاً', 'Write a valid e-mail')}</span>
    <button class="btn p ${name === 'amber' ? 'is-focus' : ''}">${t('متابعة', 'Continue')}</button>
    <div class="row"><button class="btn q s">${ico('languages')}English</button></div></section>`
  // Read when panels is called, so the theme must be set on the document first; a later switch
  // needs a new call.
  const dark = document.documentElement.dataset.theme === 'dark'
  // Only coral changes its ink with the theme: light ink in the dark theme, dark ink otherwise.
  // Five panels of 8 columns take one full row and two thirds of the next.
  return html`${panel('green', 'light')}${panel('deep', 'light')}${panel('teal', 'light')}${panel('coral', dark ? 'light' : 'dark')}${panel('amber', 'dark')}`
}
