// Shifts and the cash in their drawers.
import { html } from '../../markup.ts'
import { figureCards, figureCells } from '../core/figure-cards.ts'
import { pageHead } from '../core/page-head.ts'
import type {} from '../core/ph.ts'

export function addCash() {
  Object.assign(PH.TAB_SUB, { 'cash:now': 'cashn:moves', 'cash:hist': 'cashh:z' })
  PH.addScreen({
    id: 'cash',
    group: 'money',
    icon: 'wallet',
    label: ['الصندوق', 'Cash'],
    cap: 'finance',
    html: html`
      ${pageHead(['الورديات والخزينة', 'Shifts & cash'])}
      ${figureCards([
        { label: ['رصيد الافتتاح', 'Opening balance'], figure: 'dvOpening', note: 'dvOpenNote' },
        { label: 'dvInLbl', figure: 'dvCash', note: 'dvCashNote' },
        { label: ['المدفوع من الدرج', 'Cash paid out'], figure: 'dvOut', note: 'dvOutNote' },
        { label: ['المتوقع في الدرج', 'Expected in the drawer'], figure: 'dvDrawer', note: 'dvWho' },
      ])}
      ${figureCells([
        { label: ['مبيعات البطاقة', 'Card sales'], figure: 'dvCard' },
        { label: ['مبيعات الآجل', 'Credit sales'], figure: 'dvCredit' },
        { label: ['نقد الخزنة', 'Cash in the safe'], figure: 'safe' },
      ])}`,
  })
}
