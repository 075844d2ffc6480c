// The cards of the tab: where copies lie and whether they are sound, the recovery password, and what can be restored.
import { html, ico, ltr, type Markup } from '../../markup.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { Opened } from './backup.ts'
import {
  type BackupStatus,
  faultText,
  folderHealth,
  type Health,
  healthOf,
  KINDS,
  type ListedCopy,
  MODES,
  sizeOf,
} from './status.rules.ts'

interface Shown {
  /** Absent until the shell has answered for the first time. */
  answer: { ok: boolean; error?: string } | undefined
  /** The answer, when it is a status. */
  status: BackupStatus | undefined
  opened: Opened
  /**
   * Set by the tab only when a request has taken longer than a moment, so a quick one does not
   * change the wording.
   */
  isBusy: boolean
}

const FIRST = 5
/**
 * A limit even after "Show all", so that a very long list does not draw without end.
 */
const MOST = 200

/**
 * Chooses between three states: no answer yet, access denied, or the cards. Any other failed
 * answer still draws the cards, with no status: no password counts as set and the list of copies
 * is empty.
 */
export function cards({ answer, status, opened, isBusy }: Shown) {
  if (!answer) return html`<p class="bk-wait" data-key="wait">${TAV.t('جارٍ التحميل…', 'Loading…')}</p>`
  if (answer.error === 'denied') return html`<p class="bk-wait" data-key="wait">${say(faultText('denied'))}</p>`
  return html`${placesCard(status, isBusy)}${passwordCard(Boolean(status?.code), opened.password)}${restoreCard(status?.list ?? [], opened)}`
}

function placesCard(status: BackupStatus | undefined, isBusy: boolean) {
  const { folder, code: hasPassword = false, busy = false } = status ?? {}
  // True for a request from this tab that takes long as well as for a copy that the shell reports
  // as under way. It changes only the label of the button; the tab itself marks buttons as
  // disabled.
  const isCopying = isBusy || busy
  // Read once, so that both health strips judge age against the same moment.
  const now = TAVTIME.now()
  return html`<section class="card cells bk-places" data-key="places" aria-label="${TAV.t('النسخ الاحتياطي', 'Backups')}">
    <div>
      <h2>${TAV.t('النسخ على هذا الحاسوب', 'Copies on this PC')}</h2>
      <small>${TAV.t('نسخة كل يوم وعند الإغلاق، تلقائياً', 'One a day and at close, by itself')}</small>
      ${strip(healthOf(status, now))}
      <div class="row">${button('now', isCopying ? ['جارٍ النسخ…', 'Copying…'] : ['انسخ الآن', 'Back up now'], 'p')}</div>
    </div>
    <div>
      <h2>${TAV.t('نسخة ثانية على فلاشة أو قرص آخر', 'A second copy on a USB or another disk')}</h2>
      <small>${folder ? ltr(folder.path) : say(hasPassword ? NOT_CHOSEN : PASSWORD_FIRST)}</small>
      ${folder && strip(folderHealth(folder, now))}
      <div class="row">
        ${hasPassword && button('folder', folder ? CHANGE : ['اختيار مجلد', 'Choose a folder'])}
        ${folder && button('stop', ['إيقاف', 'Stop'], 'q')}
      </div>
    </div>
    <div>
      <h2>${TAV.t('ملف نسخة مشفّر', 'An encrypted backup file')}</h2>
      <small>${TAV.t('لنقل البيانات أو حفظها في مكان آخر', 'To move the data or keep it elsewhere')}</small>
      <div class="row">${hasPassword && button('export', ['تصدير', 'Export'])}</div>
    </div>
  </section>`
}

const CHANGE: Pair = ['تغيير', 'Change']
const NOT_CHOSEN: Pair = ['غير محددة', 'Not chosen']
/**
 * Shown in place of the folder until a password exists; the buttons for the folder and the export
 * are left out for as long.
 */
const PASSWORD_FIRST: Pair = ['حدّد كلمة الاسترداد أولاً', 'Set the recovery password first']
const ICONS = { ok: 'circle-check', warn: 'triangle-alert', danger: 'circle-alert' } as const

/**
 * The tone picks both the colour class and the icon, so a new tone needs an entry in ICONS. The
 * time is added only where the health has one.
 */
const strip = ({ tone, text, at }: Health) =>
  html`<p class="alert ${tone}">${ico(ICONS[tone])}<span>${say(text)}${at && html`<b>${ltr(timeOf(at))}</b>`}</span></p>`

/**
 * The form is drawn only while the tab keeps an object for it, and aria-expanded on the button
 * follows the same value.
 */
function passwordCard(hasPassword: boolean, form: Opened['password']) {
  const note: Pair = hasPassword
    ? [
        'محددة. من دونها لا يُفتح أي ملف نسخة؛ احفظها خارج هذا الحاسوب.',
        'Set. No backup file opens without it; keep it outside this PC.',
      ]
    : [
        'لازمة للنسخ إلى فلاشة أو ملف. تُكتب وتُحفظ خارج هذا الحاسوب.',
        'Needed for a USB copy or a file. Write it down and keep it outside this PC.',
      ]
  return html`<section class="card" data-key="password">
    <div class="cells bk-lines">
      <div>
        <div><h2>${TAV.t('كلمة الاسترداد', 'Recovery password')}</h2><small>${say(note)}</small></div>
        ${button('password', hasPassword ? CHANGE : ['تحديد', 'Set'], '', html`aria-expanded="${String(Boolean(form))}"`)}
      </div>
      ${
        globalThis.tavrelDesktop?.logs &&
        html`<div>
        <div><h2>${TAV.t('ملف للدعم', 'A file for support')}</h2><small>${TAV.t(
          'عند حدوث مشكلة: ملف نصي بلا أي سجلات، ترسله أنت.',
          'When something goes wrong: a text file with no records, which you send yourself.',
        )}</small></div>
        ${button('logs', ['حفظ', 'Save'])}
      </div>`
      }
    </div>
    ${form && passwordForm(hasPassword, form)}
  </section>`
}

/**
 * What was typed comes in from the tab's state and is written back into the fields, so a new
 * drawing does not lose it. The present password is asked for only when one is set. Print stands
 * before Save in the form, so it must stay type="button": Enter presses the first submit button,
 * and that has to be Save.
 */
function passwordForm(hasPassword: boolean, { old, text }: NonNullable<Opened['password']>) {
  const print = TAV.t('طباعة', 'Print')
  return html`<form class="bk-form bk-password" novalidate>
    ${hasPassword && field('old', ['الكلمة الحالية', 'Present password'], html`<input class="in" ${entry('old', old)}>`)}
    ${field(
      'text',
      ['كلمة الاسترداد الجديدة', 'New recovery password'],
      html`<div class="in"><input ${entry('text', text)} aria-describedby="bk-text-fault bk-hint">
        <button class="btn q s" type="button" data-bk="print" title="${print}" aria-label="${print}">${ico('printer')}</button></div>`,
    )}
    <div class="row">
      ${submit('save', ['حفظ', 'Save'])}
      ${button('suggest', ['اقترح كلمة', 'Suggest one'])}
      ${hasPassword && button('lost', ['فُقدت الكلمة الحالية', 'The present one is lost'], 'q')}
    </div>
    <small id="bk-hint">${TAV.t(
      'اكتبها على ورقة الآن. الملفات السابقة تُفتح بالكلمة القديمة فقط.',
      'Write it on paper now. Earlier files open only with the old one.',
    )}</small>
  </form>`
}

/**
 * The name ties the parts together: the label points to bk-name, the tab finds the field by
 * data-field, and the fault text has its own id. The control passed in must come from entry() with
 * the same name, or the label points nowhere.
 */
const field = (name: string, label: Pair, control: Markup) =>
  html`<div class="field" data-field="${name}"><label for="bk-${name}">${say(label)}</label>${control}
    <span class="msg e" id="bk-${name}-fault" hidden></span></div>`

/**
 * The tab tells the inputs apart by these names when it stores what is typed. Passwords run left
 * to right even on an Arabic page, and the browser is kept from completing or spell-checking them.
 */
const entry = (name: string, value: string) =>
  html`id="bk-${name}" name="${name}" value="${value}" dir="ltr" maxlength="200" autocomplete="off" spellcheck="false"`

/**
 * With five copies all are shown and there is no "Show all"; with six, five are shown along with
 * the button. Once the form for a file is open, it takes the place of the button that opened it.
 */
function restoreCard(list: ListedCopy[], { all, file }: Opened) {
  return html`<section class="card" data-key="restore">
    <div class="card-h"><h2>${TAV.t('الاستعادة', 'Restore')}</h2><small>${TAV.t(
      'يُسأل للتأكيد، وتُحفظ البيانات الحالية جانباً، ثم يُعاد تشغيل البرنامج.',
      'You are asked to confirm; the present data is kept aside; then the app restarts.',
    )}</small></div>
    ${list.length ? html`<ul class="bk-copies">${list.slice(0, all ? MOST : FIRST).map(copyRow)}</ul>` : html`<p class="bk-none">${TAV.t('لا نسخ بعد', 'No copies yet')}</p>`}
    <div class="bk-foot">
      ${!all && list.length > FIRST && button('all', ['عرض الكل', 'Show all'], 't')}
      ${file ? fileForm(file.code) : button('from-file', ['استعادة من ملف أو فلاشة', 'Restore from a file or USB'])}
    </div>
  </section>`
}

/**
 * Only a copy of this workplace gets a restore button. Others carry a badge and, as far as known,
 * the place and mode they come from. The time is part of the button's spoken name, since otherwise
 * every row would have the same one.
 */
function copyRow({ id, at, kind, size, mode, place, here }: ListedCopy) {
  const time = timeOf(at)
  const restore = TAV.t('استعادة', 'Restore')
  // Missing parts are dropped before joining, so a separator stands only between two parts: place
  // and mode give "place · mode", a lone place just itself.
  const whose = [place && html`<bdi>${place}</bdi>`, MODES[mode] && say(MODES[mode])].filter(Boolean)
  return html`<li>
    <b class="fig ltr">${time}</b><span>${say(KINDS[kind] ?? [kind, kind])}</span><span class="fig ltr">${sizeOf(size)}</span>
    <span>${!here && html`<span class="badge">${TAV.t('مكان عمل آخر', 'Another workplace')}</span> ${whose.flatMap((part, i) => (i ? [' · ', part] : [part]))}`}</span>
    ${here && html`<button class="btn s" type="button" data-bk-copy="${id}" aria-label="${restore} ${time}">${restore}</button>`}
  </li>`
}

/**
 * The password is entered before the file is chosen, because the tab sends it along with the
 * request that opens the choice.
 */
const fileForm = (code: string) => html`<form class="bk-form" novalidate>
  ${field('code', ['كلمة استرداد الملف', 'The file’s recovery password'], html`<input class="in" ${entry('code', code)}>`)}
  <div class="row">${submit('file', ['اختيار الملف', 'Choose the file'])}</div>
</form>`

/**
 * The name becomes data-bk, by which the tab finds the action and marks the button whose request
 * is under way. A new name therefore needs an entry among the tab's actions.
 */
const button = (name: string, label: Pair, look = '', more?: Markup) =>
  html`<button class="btn ${look}" type="button" data-bk="${name}" ${more}>${say(label)}</button>`

/** Enter in the form presses it. */
const submit = (name: string, label: Pair) =>
  html`<button class="btn p" type="submit" data-bk="${name}">${say(label)}</button>`

const say = (text: Pair) => TAV.t(...text)

/** 09/11/2026 23:04 */
export const timeOf = (time: number) => `${TAVTIME.day(time).split('-').reverse().join('/')} ${TAVTIME.hm(time)}`
