// Finds the controls that look like an action but need no right, which somebody forgot to mark.
import { halvesOf } from '../../shell/tabs.ts'

export interface Finding {
  /** The screen, "dialog" or "shell". */
  view: string
  /** The tab's key, or the dialog's id. */
  tab: string
  text: string
  /** A short path to the control. */
  sel: string
}

/**
 * This runs while the module loads, before the constants below have their values. It works because
 * function declarations are hoisted, and that is why the exemptions come from a function and not
 * from a constant.
 */
export const capAudit = Object.assign(auditRights, { isAction, EXEMPT: exemptions() })

/** Visits every screen with its tabs, every dialog and the top bar, and comes back to what was shown. */
function auditRights({ quiet = false } = {}) {
  // The screen and the active tabs are read before the visits change them, and are put back at the
  // end.
  const shown = document.body.dataset.view ?? 'dashboard'
  const tabs = PH.$$('[data-tabs] > .tab.active').map(keyOf)
  // The tab is not part of the key, so a control met again under another tab keeps its first
  // finding. One that is there before any tab is visited therefore has an empty `tab`.
  const found = new Map<string, Finding>()

  for (const view of PH.$$('main.content > .view[id]:not(#v-account)')) {
    const screen = view.id.replace(/^v-/, '')
    attempt(() => TAV.go(screen))
    collect(view, screen)
    for (const tab of PH.$$('[data-tabs] > .tab', view)) {
      attempt(() => PH.setTab(...halvesOf(keyOf(tab))))
      collect(view, screen, keyOf(tab))
    }
  }
  for (const dialog of PH.$$<HTMLDialogElement>('dialog')) {
    // A form is described when it opens.
    if (!dialog.open) attempt(() => dialog.dispatchEvent(new ToggleEvent('beforetoggle', { newState: 'open' })))
    collect(dialog, 'dialog', dialog.id)
  }
  collect(PH.$('.top') ?? document, 'shell')

  for (const key of tabs) attempt(() => PH.showTab(key as `${string}:${string}`))
  attempt(() => TAV.go(shown))
  const findings = [...found.values()]
  if (!quiet) console.table(findings)
  return findings

  function collect(root: ParentNode, view: string, tab = '') {
    for (const control of PH.$$(CONTROLS, root)) {
      if (!isAction(control)) continue
      const finding = { view, tab, text: wordsOf(control).slice(0, 60), sel: pathOf(control) }
      const name = [view, finding.sel, finding.text].join('\n')
      if (!found.has(name)) found.set(name, finding)
    }
  }
}

const CONTROLS = 'button, [role="button"], a.btn, input:is([type="submit"], [type="button"])'

/**
 * Looked for with `closest`, so a mark on a surrounding element covers all the controls in it.
 */
const MARKED = '[data-cap], [data-capx], [data-og-need], [data-nocap]'

/** They go somewhere else, change what is seen, close or print. */
const HARMLESS =
  '[data-go], [data-tabgo], [data-tab], [data-report], [data-view], [data-sort], [data-col], [data-close], ' +
  '[value="cancel"], [formmethod="dialog"], .dlg-x, [data-print], [data-og="scope"], [data-og="orgmenu"], [data-og="as"]'

/**
 * Also matched through the surroundings, whereas `HARMLESS` has to match the control itself.
 */
const REGIONS =
  '.side, aside, #wsHost, #wsCtl, .ws-menu, .tabs, .seg, .filters, .sub-bar, thead, .cu-drawer, #cuDrawer, #cuPage, ' +
  '.cu-page, .og-strip'

/** Opening them changes nothing. */
const READ_ONLY = ['keys', 'lastrc', 'last', 'ofstmt', 'hrslip', 'dlview', 'safety']

/** Open to everybody, each for its reason. Further ones carry `data-nocap` where they are drawn. */
function exemptions(): [controls: string, reason: string][] {
  // `isAction` reads the selectors only; the reasons are for people. A selector that ends in `*`
  // covers what is inside the element, not the element.
  return [
    [
      '#lockBtn, #chUserBtn, [data-lock], #lkPad *, .pin-pad *',
      'locking and changing the user are open to every person',
    ],
    ['#dlg-pin *, #dlg-chuser *', 'the PIN itself is the check'],
    ['[data-msg]', 'messages are open to everyone in the unit'],
    ['#v-account *', 'one’s own account'],
    ['#dlg-keys *', 'keyboard help'],
    ['#ckChips button', 'removing a drug from the check changes nothing'],
    ['.db-hm *, #shiftChip, #scopeChip, #branchChip, #bellBtn', 'what these menus list is itself marked'],
  ]
}

function isAction(control: HTMLElement) {
  const isOpen = capAudit.EXEMPT.some(([controls]) => control.matches(controls))
  if (isOpen || control.matches(HARMLESS) || control.closest(`${MARKED}, ${REGIONS}`)) return false
  if (/^\s*(طباعة|print)/i.test(wordsOf(control))) return false
  const { dlg } = control.dataset
  // For an opener the dialog's name alone decides, whatever its words say: `data-dlg="keys"` is no
  // action, while a name outside the list is one.
  if (dlg !== undefined) return !READ_ONLY.includes(dlg)
  const dialog = control.closest('dialog')?.id.replace(/^dlg-/, '')
  const isMain =
    control.matches('.btn.p, .btn.g, [type="submit"]') || (control as HTMLButtonElement).value === 'default'
  // Being the main button or having a verb is enough. A plain `<button class="btn">Save</button>`
  // counts by its word, and a main button in a read-only dialog still counts if its words hold a
  // verb.
  return (isMain && !READ_ONLY.includes(dialog ?? '')) || VERBS.test(bothLanguages(control))
}

/**
 * Matched anywhere in the text, also inside a longer word, since `\b` knows no Arabic letters.
 */
const ARABIC = [
  ...['حفظ', 'احفظ', 'ترحيل', 'دفع', 'تسديد', 'سداد', 'اعتماد', 'اعتمد', 'موافقة', 'وافق', 'قبول', 'رفض', 'حذف'],
  ...['إزالة', 'أزل', 'إضافة', 'أضف', 'جديد', 'تعديل', 'عدّل', 'إرجاع', 'مرتجع', 'استرداد', 'تحويل', 'حوّل', 'نقل'],
  ...['استلام', 'استلم', 'مستلم', 'شطب', 'إتلاف', 'أرشفة', 'تسوية', 'سحب', 'إيداع', 'تحصيل', 'سلفة', 'مكافأة', 'خصم'],
  ...['طلب شراء', 'إصدار', 'إنشاء', 'جرد', 'إغلاق', 'وردية', 'استيراد', 'إيقاف', 'تفعيل', 'إعادة فتح', 'تسجيل', 'ربط'],
  ...['إسناد', 'الانتقال', 'علّم'],
]

/**
 * Word beginnings: "approv" finds approve, approved and approval.
 */
const BEGINNINGS = [
  ...['save', 'post', 'pay', 'approv', 'accept', 'reject', 'delete', 'remove', 'edit', 'return', 'refund', 'transfer'],
  ...['receiv', 'shift', 'write[ -]off', 'archiv', 'settl', 'collect', 'withdraw', 'deposit', 'import', 'adjust'],
  ...['suspend', 'reopen', 'record', 'assign', 'advance', 'bonus', 'discount', 'issue', 'create', 'stock-?take'],
]

/**
 * The last group takes whole words only, so that "add" doesn't find "address". `String.raw` keeps
 * the backslashes for the expression.
 */
const VERBS = new RegExp(
  String.raw`${ARABIC.join('|')}|\b(${BEGINNINGS.join('|')})|\b(add|new|move|link|order|close)\b`,
  'i',
)

function wordsOf(control: HTMLElement) {
  // An input has its label in `value`. A missing `ariaLabel` is null, which `join` turns into
  // nothing.
  const text = control instanceof HTMLInputElement ? control.value : control.textContent
  return [text, control.title, control.ariaLabel].join(' ').replace(/\s+/g, ' ').trim()
}

function bothLanguages(control: HTMLElement) {
  // The words of both languages are read where the elements carry them, so a verb is found
  // whichever language the page shows.
  const worded = [control, ...PH.$$('[data-ar], [data-en]', control)]
  return [wordsOf(control), ...worded.flatMap(({ dataset }) => [dataset.ar, dataset.en])].join(' ')
}

/** At most four steps, up to the first element with an id. */
function pathOf(control: HTMLElement) {
  const steps: string[] = []
  // Climbs from the control and puts each parent in front: a button straight inside the inventory
  // screen gives `#v-inventory > button[data-new]`.
  for (let each: HTMLElement | null = control; each && steps.length < 4; each = each.parentElement) {
    steps.unshift(stepOf(each))
    if (each.id) break
  }
  return steps.join(' > ')
}

function stepOf(element: HTMLElement) {
  if (element.id) return `#${element.id}`
  // The first data attribute that isn't a text in a language names the step, and two classes do so
  // when there is none. The `$` inside the lookahead excludes just those three names, so
  // `data-entry` would still count.
  const data = [...element.attributes].find(({ name }) => /^data-(?!(en|ar|en-ph)$)/.test(name))
  const mark = data && (data.value ? `[${data.name}="${data.value.slice(0, 30)}"]` : `[${data.name}]`)
  return (
    element.localName +
    (mark ??
      [...element.classList]
        .slice(0, 2)
        .map((name) => `.${name}`)
        .join(''))
  )
}

const keyOf = (tab: HTMLElement) => `${tab.parentElement?.dataset.tabs}:${tab.dataset.tab}`

function attempt(step: () => unknown) {
  try {
    step()
  } catch {} // what can't be shown is read as it stands
}
