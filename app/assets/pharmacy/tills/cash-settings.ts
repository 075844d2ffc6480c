// The settings card "Cash and payments": what usually stays in each drawer, and when paying a supplier needs a PIN.
import { html } from '../../markup.ts'
import { settingRow } from '../../settings/setting-row.ts'
import type {} from '../../settings/settings.ts'
import { on } from '../../shell/dispatch.ts'
import { offer } from '../../shell/offer.ts'
import { parseN } from '../../wording/numbers.rules.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import { addGeneralCard } from '../settings/settings.ts'
import { createFloats, floatsIn } from './float.rules.ts'
import { shortTillName } from './till-devices.rules.ts'

/**
 * Gives `PH` the types of what `offer` puts on it below, so `PH.floatKeep` and `PH.supPinMin` can
 * be called without a cast.
 */
declare module '../../shell/ph.ts' {
  interface PageShell extends ReturnType<typeof createFloats> {}
}

export function addCashSettings({ devices, places }: Model) {
  // Without a list of places this branch stands alone. Its empty short name is not shown, because
  // names are added only when there is more than one branch.
  const branches = places ?? [{ id: PH.HERE, short: ['', ''] as Pair }]
  // A function, so the tills are looked up anew each time the rows are built and a till added
  // later gets its row.
  const tills = () => branches.flatMap(({ id, short }) => devices.tillsOf(id).map((till) => ({ till, short })))
  offer(
    createFloats({
      // The `?.` lets a float be asked for before the settings exist; the answer is then
      // undefined, as for a setting nobody has made.
      setting: (path) => PH.ui?.get(path),
      // The tills of the branch that holds the given one. A till found in no branch is treated as
      // one of this branch.
      neighbours(till) {
        const lists = branches.map(({ id }) => devices.tillsOf(id))
        return lists.find((list) => list.some(({ id }) => id === till)) ?? devices.tillsOf(PH.HERE)
      },
    }),
  )
  addGeneralCard({
    id: 'setCash',
    title: ['النقد والمدفوعات', 'Cash and payments'],
    // Builds the fields with `PH.floatKeep` and `PH.supPinMin`, so the `offer` above has to come
    // first.
    rows: () => [
      ...tills().map(({ till, short }) => {
        const name = PH.T(shortTillName(till)) + (branches.length > 1 ? ` · ${PH.T(short)}` : '')
        return settingRow(
          TAV.t(`رصيد الدرج المعتاد — ${name}`, `Usual float — ${name}`),
          amountField(PH.floatKeep(till.id), html`data-float="${till.id}" aria-label="${name}"`),
          TAV.t(
            'يبقى في الدرج عند إغلاق الوردية؛ والباقي يذهب إلى خزنة الفرع',
            'Stays in the drawer at a shift close; the rest goes to the branch safe',
          ),
        )
      }),
      supplierRow(),
    ],
  })
  // These selectors are the link to the fields: `data-float` and `supPinMin` are the attributes
  // the rows pass to `amountField`.
  on({
    choices: [
      ['[data-float]', keepFloat],
      ['#supPinMin', keepSupplierPayment],
    ],
  })
}

function supplierRow() {
  const title = TAV.t('دفعة المورد التي تحتاج رمز مدير', 'Supplier payment that needs a manager’s PIN')
  return settingRow(
    title,
    amountField(PH.supPinMin(), html`id="supPinMin" aria-label="${title}"`),
    TAV.t('من هذا المبلغ فما فوق: تأكيد ثم رمز مدير', 'From this amount up: a confirmation, then a manager’s PIN'),
  )
}

const amountField = (amount: number, own: unknown) =>
  html`<div class="in"><input dir="ltr" inputmode="numeric" data-money autocomplete="off" value="${PH.num(amount)}" ${own}><small>${TAV.cur[TAV.lang]}</small></div>`

function keepFloat(field: HTMLInputElement) {
  const amount = typedIn(field)
  // The setting is one object for all tills, so the others' floats are copied over first. Storing
  // only the typed one would put the rest back to their usual values.
  PH.ui.set('g.floatKeep', { ...floatsIn(PH.ui.get('g.floatKeep')), [field.dataset.float ?? '']: amount })
  // Asks `PH.floatKeep` again instead of showing `amount`, so the field and the message tell the
  // value that is in force.
  tell(field, PH.floatKeep(field.dataset.float ?? ''), ['رصيد الدرج المعتاد: ', 'Usual float: '])
}

function keepSupplierPayment(field: HTMLInputElement) {
  // Zero is a value of its own: it is kept and does not bring back the usual limit, so a PIN is
  // then needed from 0 up.
  PH.ui.set('g.supPinMin', typedIn(field))
  tell(field, PH.supPinMin(), ['دفعات الموردين برمز المدير من ', 'Supplier payments need a PIN from '])
}

/** No banknote is smaller than 250 dinars. */
const typedIn = ({ value }: HTMLInputElement) => PH.r250(parseN(value))

/** The field shows what was stored. */
function tell(field: HTMLInputElement, stored: number, text: Pair) {
  field.value = PH.num(stored)
  TAV.toast(PH.T(text) + TAV.money(stored))
}
