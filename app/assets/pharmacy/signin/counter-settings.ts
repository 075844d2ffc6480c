// The settings card "Counter": who may take over a drawer uncounted, when an idle till locks, and wholesale prices.
import { html } from '../../markup.ts'
import { settingRow } from '../../settings/setting-row.ts'
import type {} from '../../settings/settings.ts'
import { on } from '../../shell/dispatch.ts'
import type {} from '../core/ph.ts'
import { addGeneralCard } from '../settings/settings.ts'
import { ROLE_NAMES } from './who.rules.ts'

/**
 * Stands in only while nothing is stored: `??` lets an empty list through, so a shop that unticks
 * every role keeps it that way and doesn't fall back to these four.
 */
const QUICK = ['owner', 'gmgr', 'umgr', 'pharm']
const MINUTES = [0, 2, 5, 10]

export const counterSettings = {
  /** Whose role may take over the drawer uncounted. */
  quickRoles: () => (PH.ui?.get('g.quickRoles') as string[] | undefined) ?? QUICK,
  /** After how many idle minutes this PC locks itself; 0 for never. */
  autoLock: () => Number(PH.ui?.get('g.autoLock') ?? 0),
}

/** `ensurePin` answers whether whoever the PC locks out could come back. */
export function addCounterSettings(ensurePin: () => Promise<boolean>) {
  addGeneralCard({
    id: 'setDraw',
    title: ['نقطة البيع', 'Counter'],
    rows: () => [quickRow(), idleRow(), wholesaleRow()],
  })
  // Choosing 0 is kept at once, while a time first waits for `ensurePin`. If that answers false, 0
  // is stored and not the former time: with 2 set, picking 5 and giving up leaves the lock off,
  // and the redraw shows it.
  on({
    choices: [
      ['[data-quick-role]', keepRoles],
      ['#autoLock', async ({ value }) => keep('g.autoLock', value === '0' || (await ensurePin()) ? Number(value) : 0)],
    ],
    actions: [['#wholesale', () => keep('g.wholesale', !isWholesale())]],
  })
}

/**
 * Strictly `true`, so a setting never stored counts as off and the first press stores `true`.
 */
const isWholesale = () => PH.ui?.get('g.wholesale') === true

/**
 * Reads the whole list anew from the ticked boxes instead of adding or removing one role. A role
 * without a box is therefore dropped at the first change: outside the demo `gmgr` is in the
 * default list but has no row here.
 */
function keepRoles() {
  const ticks = PH.$$<HTMLInputElement>('[data-quick-role]:checked')
  keep(
    'g.quickRoles',
    ticks.map(({ dataset }) => dataset.quickRole),
  )
}

/**
 * Stores before drawing, because the rows read the settings while they are drawn. The controls
 * keep no state of their own.
 */
function keep(path: string, value: unknown) {
  PH.ui.set(path, value)
  PH.renderAll()
}

function quickRow() {
  const chosen = PH.quickRoles()
  // An account has no groups of branches.
  const roles = Object.entries(ROLE_NAMES).filter(([role]) => PH.DEMO || role !== 'gmgr')
  return settingRow(
    TAV.t('تبديل المستخدم السريع (الدرج نفسه بلا عدّ)', 'Quick change of user (same drawer, no count)'),
    html`<div class="set-ticks">${roles.map(
      ([role, name]) =>
        html`<label class="check"><input class="ck" type="checkbox" data-quick-role="${role}" ${chosen.includes(role) && html`checked`}>${PH.T(name)}</label>`,
    )}</div>`,
    TAV.t(
      'الأدوار المسموح لها؛ غيرها يستلم الجهاز بعدّ. كل تبديل يطلب رمز الدخول',
      'Roles allowed; the others take a till over with a count. Every change asks for a PIN',
    ),
  )
}

function idleRow() {
  const title = TAV.t('قفل الجهاز عند عدم الاستخدام', 'Lock the till when idle')
  // Compared with `===` against the numbers in `MINUTES`, so a string such as '5' would mark no
  // option.
  const chosen = PH.autoLock()
  // 0 is falsy and gets the wording for never; the counted text made for it just above goes
  // unused.
  const nameOf = (minutes: number) => {
    const after = PH.count(minutes, 'minute', { gen: true })
    return minutes ? TAV.t(`بعد ${after}`, `After ${after}`) : TAV.t('لا يُقفل تلقائياً', 'Never')
  }
  return settingRow(
    title,
    html`<select class="in" id="autoLock" aria-label="${title}">${MINUTES.map(
      (minutes) => html`<option value="${minutes}" ${minutes === chosen && html`selected`}>${nameOf(minutes)}</option>`,
    )}</select>`,
    TAV.t(
      'يبقى الدرج بعهدة المستخدم، وفتح القفل برمز الدخول',
      'The drawer stays with the user; unlocking asks for a PIN',
    ),
  )
}

function wholesaleRow() {
  const title = TAV.t('أسعار الجملة في نقطة البيع', 'Wholesale prices at the counter')
  return settingRow(
    title,
    html`<button class="sw" type="button" role="switch" id="wholesale" aria-label="${title}" aria-checked="${isWholesale()}"></button>`,
    TAV.t(
      'يُظهر مفتاح «مفرد / جملة» في كل بيع؛ عند الإيقاف يظهر لحسابات الجهات فقط',
      'Shows the retail / wholesale switch on every sale; off: only for a corporate account',
    ),
  )
}
