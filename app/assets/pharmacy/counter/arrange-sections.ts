// What the customise drawer offers for the counter.
import { html } from '../../markup.ts'
import type { ChoiceSection, Item, ListSection, Section } from '../../settings/model.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import { PAY } from '../core/constants.rules.ts'
import { ACTIONS, ALWAYS, extraButtons } from './arrange.ts'
import { KEY_ACTIONS, keyActions } from './keys.rules.ts'

/**
 * The keys must match those of PARTS in arrange.ts, which holds the selectors. A key found only
 * here would be offered in the drawer but move nothing.
 */
const PARTS: Record<string, Pair> = {
  top: ['شريط البيوع والاختصارات', 'Sales and shortcuts row'],
  find: ['البحث والباركود', 'Search and barcode'],
  quick: ['القائمة السريعة', 'Quick-pick list'],
  cart: ['السلة', 'Cart'],
  foot: ['العدّاد وأزرار الإجراءات', 'Counts and action buttons'],
}

/**
 * Each key ends up in a class name such as cu-no-batch on the cart, so renaming one here means
 * renaming it in arrange.ts and the styles too.
 */
const COLUMNS: Record<string, Pair> = {
  n: ['رقم السطر', 'Line number'],
  batch: ['التشغيلة والصلاحية', 'Batch and expiry'],
  unit: ['الوحدة (علبة / شريط)', 'Unit (pack / strip)'],
  price: ['سعر الوحدة', 'Unit price'],
}

/** The end of the reading direction is the other side in each language. */
const SIDES: Record<string, Pair> = { end: ['يسار', 'Right'], start: ['يمين', 'Left'] }

/**
 * Built anew at each call, because permissions, language, dock and buttons may differ by then.
 * This module and arrange.ts import each other, which works as long as both use the other's
 * exports inside functions only, not while loading.
 */
export function counterSections(): Section[] {
  // With a dock there is a section for arranging panels. Once the dock is active, the choice of
  // the payment side is dropped.
  const dock = PH.dock?.get('pos')
  return [
    ...(dock ? [{ kind: 'dock' as const, key: 'dock', title: TAV.t('ترتيب اللوحات', 'Arrange panels') }] : []),
    {
      ...list('parts', ['أجزاء الشاشة وترتيبها', 'Parts of the screen, in order'], itemsOf(PARTS, ALWAYS)),
      order: true,
    },
    list('bits', ['عناصر', 'Items'], itemsOf(items())),
    list('acts', ['أزرار الإجراءات', 'Action buttons'], [...itemsOf(buttons()), ...extraButtons()]),
    list('cols', ['أعمدة السلة', 'Cart columns'], itemsOf(COLUMNS)),
    ...payment(),
    ...(dock?.active() ? [] : [choice('side', ['جهة لوحة الدفع', 'Payment panel side'], SIDES)]),
    choice('density', ['الكثافة', 'Density'], {
      '': ['حسب الإعداد العام', 'As the general setting'],
      comfortable: ['مريح', 'Comfortable'],
      compact: ['مضغوط', 'Compact'],
    }),
    choice('tile', ['حجم أزرار القائمة السريعة', 'Quick-pick tile size'], {
      s: ['صغير', 'Small'],
      m: ['متوسط', 'Medium'],
      l: ['كبير', 'Large'],
    }),
    choice('rows', ['صفوف القائمة السريعة', 'Quick-pick rows'], { 1: ['1', '1'], 2: ['2', '2'], 3: ['3', '3'] }),
    keys(),
    {
      kind: 'note',
      text: TAV.t(
        'البحث، السلة، تحذير التداخلات، الإجمالي وزر إتمام البيع تظهر دائماً.',
        'Search, the cart, the interaction warning, the total and the pay button are always shown.',
      ),
    },
  ]
}

/**
 * Spreading false adds nothing, so a switch that the person has no permission for, or that needs
 * the payment panel, is simply absent.
 */
function items(): Record<string, Pair> {
  return {
    held: ['البيوع المعلّقة (ألسنة البيع)', 'Held sales (sale tabs)'],
    cats: ['فلتر التصنيف في القائمة السريعة', 'Category filter on the quick list'],
    cust: ['شريط الزبون والوصفة', 'Customer and prescription strip'],
    disc: ['خصم البيع', 'Sale discount'],
    ...(PH.can('discount') && { tier: ['مفتاح سعر الجملة', 'Wholesale price switch'] }),
    ...(PH.can('cost') && { profit: ['زر الكلفة والربح', 'Cost and profit toggle'] }),
    ...(takesMoney() && {
      notes: ['أزرار الأوراق النقدية', 'Banknote buttons'],
      numpad: ['لوحة أرقام', 'Number pad'],
    }),
  }
}

/** Only buttons that the counter has. */
function buttons(): Record<string, Pair> {
  // Typed by the keys of ACTIONS, so an action added there without a label here is a type error.
  const all: Record<keyof typeof ACTIONS, Pair> = {
    ret: ['إرجاع', 'Return'],
    hold: ['تعليق', 'Hold'],
    labels: ['ملصقات', 'Labels'],
    clear: ['مسح', 'Clear'],
  }
  // The button must be in the page's foot, and returns need the permission as well. Buttons
  // outside ACTIONS come from extraButtons instead.
  const isThere = (id: string) =>
    PH.$(`#v-pos .pos-foot ${ACTIONS[id as keyof typeof ACTIONS]}`) && (id !== 'ret' || PH.can('returns'))
  return Object.fromEntries(Object.entries(all).filter(([id]) => isThere(id)))
}

function payment(): Section[] {
  if (!takesMoney()) return []
  // Keeps just the two names of each payment type, whatever else its entry in PAY holds.
  const types = Object.fromEntries(Object.entries(PAY).map(([id, [ar, en]]) => [id, [ar, en] as const]))
  // A type that is switched off can't be picked as the default. Cash is let through without
  // asking, as it is fixed in the list of shown types, so the choice is never empty.
  const shown = Object.entries(types).filter(([id]) => id === 'cash' || PH.ui.on('pos', 'pays', id))
  return [
    list('pays', ['طرق الدفع الظاهرة', 'Payment types shown'], itemsOf(types, ['cash'])),
    choice('defPay', ['طريقة الدفع الافتراضية', 'Default payment type'], Object.fromEntries(shown)),
  ]
}

/**
 * Goes by the pay button being in the page at the moment of the call.
 */
const takesMoney = () => PH.$('#payOk') !== null

function keys(): Section {
  // The keys as the person has set them, so the list also shows changed shortcuts.
  const current = PH.posKeys()
  const lines = keyActions.map(
    (action) => html`<span>${PH.T(KEY_ACTIONS[action].label)} <kbd>${current[action]}</kbd></span>`,
  )
  return {
    kind: 'html',
    title: TAV.t('اختصارات لوحة المفاتيح', 'Keyboard shortcuts'),
    html: html`<div class="cu-keys">${lines}</div>
      <button class="btn s" type="button" data-cu-keys>${TAV.t('تعديل', 'Edit')}</button>`,
  }
}

/**
 * Items listed as fixed are marked so that the drawer can keep them on; with no such list, none
 * is.
 */
const itemsOf = (labels: Record<string, Pair>, fixed: string[] = []): Item[] =>
  Object.entries(labels).map(([id, label]) => ({ id, label: PH.T(label), fixed: fixed.includes(id) }))

const list = (key: string, title: Pair, ids: Item[]): ListSection => ({ kind: 'list', key, title: PH.T(title), ids })

/**
 * Values become strings: the rows 1, 2 and 3 are offered as "1", "2" and "3". Such number keys
 * come in ascending order, other keys as written.
 */
const choice = (key: string, title: Pair, options: Record<string, Pair>): ChoiceSection => ({
  kind: 'choice',
  key,
  title: PH.T(title),
  opts: Object.entries(options).map(([value, label]) => [value, PH.T(label)]),
})
