// The Appearance tab of the settings screen: the look of the device, and every screen's layout at a glance.
import { draw } from '../draw.ts'
import { html, ico } from '../markup.ts'
import { isDark } from '../theme.ts'
import { hit } from '../wording/search.rules.ts'
import { keepMoving } from './drawer.ts'
import { itemsOf, knownItems, type ListSection, NAV, navName, screens, sectionsOf } from './model.ts'
import { ownScreens } from './own-screens.ts'
import { disabled, drawList, drawOptions } from './sections.ts'
import { settingRow } from './setting-row.ts'
import { branchChoice, roleChoice, roles } from './who.ts'

/**
 * Draws the Appearance tab from the stored preferences and a search text, both read afresh at each
 * drawing. addAppearance() finds or adds the panel and attaches the listeners; from then on a
 * change of the panel's class or a keystroke in the search box redraws everything. The panel and
 * the search text are the only state kept here. Most buttons just carry data attributes that name
 * the setting or screen they concern; the click listener here acts on the show-all and hide-all
 * buttons alone.
 */
const TAB = 'set:ui'

/**
 * The id is what gets stored and compared, as in 'g.accent|teal'. The colour only paints the
 * swatch on the button, so changing it here does not change the accent itself.
 */
const ACCENTS: [accent: string, colour: string, ar: string, en: string][] = [
  ['green', '#0f7a55', 'أخضر', 'Green'],
  ['teal', '#0b7285', 'فيروزي', 'Teal'],
  ['blue', '#1d5fbf', 'أزرق', 'Blue'],
  ['plum', '#7b3fa0', 'بنفسجي', 'Plum'],
  ['slate', '#3d4f5c', 'رمادي', 'Slate'],
]

/**
 * Stays undefined on a page without this tab, and drawing then does nothing.
 */
let panel: HTMLElement | undefined
/**
 * Kept as typed and written back into the box at each drawing, so it outlives redraws and leaving
 * the tab.
 */
let query = ''

/** The second tab of the settings screen, where the page has one. */
export function addAppearance() {
  // Looked up twice: first to see whether the page brings the panel itself, then again after one
  // may have been added.
  const find = () => document.querySelector<HTMLElement>(`[data-panel="${TAB}"]`) ?? undefined
  const bar = document.querySelector('[data-tabs="set"]')
  const [first] = bar?.children ?? []
  // Without a tab bar, or with an empty one, nothing is added and the function ends below with no
  // panel.
  if (first && !find()) {
    PH.addTab('set', 'ui', 'sliders-horizontal', ['الواجهة', 'Appearance'], html``, undefined, 'custom')
    // after() moves the existing button rather than copying it, which puts the tab second wherever
    // it was inserted.
    first.after(...(bar?.querySelectorAll('[data-tab="ui"]') ?? []))
  }
  panel = find()
  if (!panel) return
  // Set before the observer starts, so that these two classes don't set off a drawing themselves.
  panel.classList.add('cu-page', 'cu-skip')
  // Pages differ in how they tell that a tab was shown.
  new MutationObserver(drawAppearance).observe(panel, { attributeFilter: ['class'] })
  // Listens on the panel, not on the box, because the content is drawn again and again while the
  // panel stays. Other inputs in the tab are ignored.
  panel.addEventListener('input', ({ target }) => {
    if (!(target instanceof HTMLInputElement) || target.id !== 'cuQ') return
    query = target.value
    drawAppearance()
  })
  panel.addEventListener('click', ({ target }) => {
    // A click may land on something inside the button, hence closest(). A value of '1' shows and
    // '0' hides.
    const button = target instanceof Element && target.closest<HTMLElement>('[data-cu-all]')
    if (button) switchCard(button.dataset.cuCard ?? '', button.dataset.cuAll === '1')
  })
}

/** Empty while nobody sees it. */
export function drawAppearance() {
  if (!panel) return
  if (!PH.shown('settings') || !panel.matches('.active')) return draw(panel, html``)
  // Has to be read before drawing, which can replace the focused element. The mark is then passed
  // to keepMoving(), so that an item being moved is still the one at hand afterwards.
  const moved = (document.activeElement as HTMLElement | null)?.dataset?.cuMv
  draw(
    panel,
    html`<div class="cu-two" data-key="look">${lookCard()}${layoutCard()}</div>${searchBar()}
      <div class="cu-cards" data-key="cards">${cards().map(columnCard)}${screensCard()}</div>`,
  )
  if (moved) keepMoving(panel, moved)
}

/** Everything passes without a text to search for. */
const finds = (text: string) => hit(text, query)

/**
 * One card for the side bar or for a screen, with only those of its sections that are lists.
 */
interface Card {
  screen: string
  title: string
  lists: ListSection[]
}

/** The side bar, and the screens that are arranged in a way of their own. */
function cards(): Card[] {
  const own = Object.entries(ownScreens).map(([screen, own]) => [screen, own?.title() ?? ''] as const)
  // The side bar leads, then the screens in the order of ownScreens. Sections of other kinds are
  // left out, so a card can end up with no lists.
  return [[NAV, navName()] as const, ...own].map(([screen, title]) => ({
    screen,
    title,
    lists: sectionsOf(screen).filter((section) => section.kind === 'list'),
  }))
}

/**
 * Theme and language show what is in force now through pressed(), whereas the remaining choices
 * are tied to a stored path such as 'g.font' or 'g.density'.
 */
function lookCard() {
  const auto: [string, string] = ['auto', TAV.t('تلقائي', 'Auto')]
  const accent = PH.ui.get('g.accent')
  // Compares two truth values: on a dark page 'dark' gives true === true and is pressed, 'light'
  // gives true === false and is not.
  const theme = (value: string, label: string) => pressed('cu-theme', value, label, isDark() === (value === 'dark'))
  const language = (value: string, label: string) => pressed('cu-lang', value, label, TAV.lang === value)
  const choice = (path: string, title: string, options: [string, string][], line?: string) =>
    settingRow(title, drawOptions(path, title, options), line)

  return html`<section class="card">
    <div class="card-h"><h2>${TAV.t('المظهر العام', 'General look')}</h2><small>${TAV.t('على هذا الجهاز', 'On this device')}</small></div>
    ${settingRow(
      TAV.t('السمة', 'Theme'),
      html`<div class="seg" role="group">${theme('light', TAV.t('فاتحة', 'Light'))}${theme('dark', TAV.t('داكنة', 'Dark'))}</div>`,
    )}
    ${settingRow(
      TAV.t('اللغة', 'Language'),
      html`<div class="seg" role="group">${language('ar', 'العربية')}${language('en', 'English')}</div>`,
    )}
    ${choice('g.font', TAV.t('حجم الخط', 'Font size'), [
      ['s', TAV.t('صغير', 'Small')],
      ['m', TAV.t('متوسط', 'Medium')],
      ['l', TAV.t('كبير', 'Large')],
    ])}
    ${choice(
      'g.density',
      TAV.t('الكثافة', 'Density'),
      [auto, ['comfortable', TAV.t('مريح', 'Comfortable')], ['compact', TAV.t('مضغوط', 'Compact')]],
      TAV.t(
        'المسافات في الجداول والبطاقات؛ تلقائي: مضغوط في لوحة أعرض من 1600 بكسل؛ ولكل شاشة أن تختلف من زر تخصيص',
        'Spacing in tables and cards; Auto: compact in a pane wider than 1600 px; each screen can differ through its Customise button',
      ),
    )}
    ${choice(
      'g.tblmode',
      TAV.t('تخطيط الجداول', 'Table layout'),
      [auto, ['table', TAV.t('جدول', 'Table')], ['cards', TAV.t('بطاقات', 'Cards')]],
      TAV.t(
        'تلقائي: بطاقات حين لا تتسع أعمدة الجدول. ولكل جدول أن يختلف من زر أعمدته أو من تخصيص',
        'Auto: cards when the table’s columns do not fit. Each table can differ through its columns button or Customise',
      ),
    )}
    ${settingRow(
      TAV.t('لون التمييز', 'Accent colour'),
      html`<div class="cu-accents">${ACCENTS.map(
        ([id, colour, ar, en]) =>
          html`<button type="button" data-cu-set="g.accent|${id}" aria-pressed="${accent === id}" style="--swatch: ${colour}"
            ><i></i>${TAV.t(ar, en)}</button>`,
      )}</div>`,
    )}
  </section>`
}

function layoutCard() {
  const { role, asUser, locks } = PH.ui.state()
  // Where there is no choice of branch this is falsy, and both the heading and the "Saved for" row
  // adapt to that.
  const branches = branchChoice()
  // A role without any locks may have no entry at all, which counts as 0.
  const count = Object.keys(locks[role] ?? {}).length
  // The name goes into the sentence for the manager, so this relies on the manager being the first
  // role in the list.
  const [, ar, en] = roles()[0] ?? ['', '', '']
  // The manager's case comes first, whatever the count. For other roles, three locked items give
  // "Locked items: 3" and none gives the hint about the padlock.
  const line =
    role === 'manager'
      ? TAV.t(`${ar} لا تُقفل عليه عناصر`, `Nothing is locked for the ${en.toLowerCase()}`)
      : count
        ? TAV.t(`عناصر مقفلة: ${count}`, `Locked items: ${count}`)
        : TAV.t('لا عناصر مقفلة — القفل بجانب كل عنصر', 'Nothing locked — the padlock is beside each item')
  // Serves as the visible title of the row and as the label of the switch, which has no text of
  // its own.
  const preview = TAV.t('معاينة تخطيط هذا الدور', 'Preview this role’s layout')

  return html`<section class="card">
    <div class="card-h"><h2>${
      branches
        ? TAV.t('ترتيب الشاشة حسب الدور والفرع', 'Screen layout by role and branch')
        : TAV.t('ترتيب الشاشة حسب الدور', 'Screen layout by role')
    }</h2></div>
    ${settingRow(
      TAV.t('تخطيط لدور', 'Layout for'),
      roleChoice(),
      TAV.t(
        'يرتّب الشاشة فقط: ما يظهر أولاً وما يُخفى للتبسيط. لا يمنح صلاحية ولا يمنعها.',
        'Arranges the screen only: what leads and what is tucked away. It neither grants nor removes access.',
      ),
    )}
    ${
      branches &&
      settingRow(
        TAV.t('يُحفظ لـ', 'Saved for'),
        branches,
        TAV.t('كل الفروع، أو فرع واحد يختلف عن البقية', 'All branches, or one branch that differs from the rest'),
      )
    }
    ${settingRow(
      preview,
      html`<button class="sw" type="button" role="switch" data-cu-asuser aria-label="${preview}" aria-checked="${asUser}"
        ${disabled(role === 'manager')}></button>`,
      line,
    )}
    <p class="msg cu-access">${accessLine()}</p>
  </section>`
}

function accessLine() {
  const place = TAV.t('المؤسسة › الأدوار والصلاحيات', 'Organisation › Roles & access')
  const screen = PH.orgScreen ?? 'branches'
  // The place becomes a link only if this page contains that screen; otherwise its name stands as
  // plain text, so that no link leads nowhere.
  const link = document.getElementById(`v-${screen}`)
    ? html`<a href="#${screen}" data-go="${screen}" data-tabgo="org:roles">${place}</a>`
    : place
  return html`<span>${TAV.t(
    'ما يمنعه دور الشخص لا يظهر مهما كان الترتيب. للصلاحيات مصدر واحد: ',
    'What a person’s role is denied never shows, whatever the layout. Access has one source: ',
  )}${link}.</span>`
}

function searchBar() {
  const find = TAV.t('ابحث عن عنصر: رابط، زر، قسم…', 'Find an item: a link, a button, a block…')
  // The empty value of data-cu-reset stands for everything, where a row of the screens table puts
  // its screen id. The button is disabled while nothing differs from the defaults.
  return html`<div class="row" data-key="bar">
    <div class="in search">${ico('search')}<input id="cuQ" type="search" value="${query}" placeholder="${find}" aria-label="${TAV.t('بحث', 'Search')}"></div>
    <span class="sp"></span>
    <button class="btn" type="button" data-cu-reset="" ${disabled(!PH.ui.changedAny())}>${ico('rotate-ccw')}${TAV.t('إعادة ضبط كل شيء', 'Reset everything')}</button>
  </div>`
}

function columnCard({ screen, title, lists }: Card) {
  // A text of blanks counts as no search, and the lists are then drawn without a filter.
  const search = query.trim() ? finds : undefined
  // A list that is alone in its card is drawn bare. The sections are turned into strings below to
  // see whether any of them drew something; if all are empty, the card says that there are no
  // results.
  const sections = lists.map((list) => drawList(screen, list, { search, bare: lists.length === 1 }))
  return html`<section class="card">
    <div class="card-h"><h2>${title}</h2><div class="row">
      <button class="btn t s" type="button" data-cu-all="1" data-cu-card="${screen}">${TAV.t('إظهار الكل', 'Show all')}</button>
      <button class="btn t s" type="button" data-cu-all="0" data-cu-card="${screen}">${TAV.t('إخفاء الكل', 'Hide all')}</button>
    </div></div>
    <div class="card-b">${sections.some(String) ? sections : html`<p class="msg">${TAV.t('لا نتائج', 'No results')}</p>`}</div>
  </section>`
}

function screensCard() {
  // Matches the label, not the id. If nothing matches, the table keeps its head and has no rows.
  const found = screens().filter(([, label]) => finds(label))
  return html`<section class="card cu-screens">
    <div class="card-h"><h2>${TAV.t('الشاشات', 'Screens')}</h2></div>
    <div class="tbl-wrap"><table class="tbl">
      <thead><tr><th>${TAV.t('الشاشة', 'Screen')}</th><th>${TAV.t('التخطيط', 'Layout')}</th><th></th></tr></thead>
      <tbody>${found.map(([id, label]) => screenRow(id, label))}</tbody>
    </table></div>
  </section>`
}

function screenRow(id: string, label: string) {
  const isChanged = PH.ui.changed(id)
  const name = TAV.t('إعادة الضبط', 'Reset')
  return html`<tr>
    <td><b>${label}</b></td>
    <td>${isChanged ? html`<span class="badge acc">${TAV.t('معدّل', 'Changed')}</span>` : TAV.t('افتراضي', 'Default')}</td>
    <td><div class="row cu-acts">
      <button class="btn s" type="button" data-cu-open="${id}">${TAV.t('تخصيص', 'Customise')}</button>
      <button class="btn s q" type="button" data-cu-reset="${id}" ${disabled(!isChanged)}>${name}</button>
    </div></td>
  </tr>`
}

/** Shows or hides every item that the card lists and that can be switched. */
function switchCard(screen: string, on: boolean) {
  // The cards are worked out anew at the click. An unknown screen has no card and so changes
  // nothing.
  for (const list of cards().find((card) => card.screen === screen)?.lists ?? []) {
    // The search narrows this too: with a text typed, "Hide all" hides only the items whose label
    // or small text matches. Fixed items are left alone.
    const items = itemsOf(screen, list).filter(({ fixed, label, small = '' }) => !fixed && finds(`${label} ${small}`))
    const ids = items.map(({ id }) => id)
    // Skips a list with nothing to switch, and one that is frozen under its key, made of the
    // screen, a dot and the list's own key.
    if (ids.length && !PH.ui.frozen(`${screen}.${list.key}`)) {
      // The ids are only those to switch, while knownItems() supplies the items known for the
      // whole list.
      PH.ui.toggleAll(screen, list.key, ids, on, knownItems(list))
    }
  }
}

/**
 * The mark becomes the attribute name, so 'cu-theme' with 'dark' gives data-cu-theme="dark". The
 * pressed state is told twice, as a class for the look and as aria-pressed for screen readers.
 */
function pressed(mark: string, value: string, label: string, isOn: boolean) {
  return html`<button type="button" class="${isOn && 'active'}" aria-pressed="${isOn}" data-${mark}="${value}">${label}</button>`
}
