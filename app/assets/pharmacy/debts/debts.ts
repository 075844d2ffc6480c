// Who owes the pharmacy money.
import { html } from '../../markup.ts'
import { worded } from '../../shell/screens.ts'
import { figureCards } from '../core/figure-cards.ts'
import { addFigures } from '../core/figures.ts'
import { pageHead } from '../core/page-head.ts'
import type {} from '../core/ph.ts'
import { debtFigures } from './figures.ts'

/**
 * Adds the debt figures and the screen that shows them. The cards hold no amounts: each names keys
 * of debtFigures, such as debtTotal and debtN, so a key renamed there must be renamed here too.
 */
export function install() {
  // The figures are functions, so debts are read when a figure is asked for, not at this point.
  // Debts of unknown age count towards the total but not towards those older than 30 days.
  addFigures(debtFigures)
  PH.addScreen({
    id: 'debts',
    group: 'money',
    icon: 'hand-coins',
    label: ['الديون', 'Debts'],
    cap: 'sales',
    html: html`
      ${pageHead(
        ['دفتر الديون', 'Debt book'],
        worded(['يُحصَّل الدين في الفرع الذي باع', 'collected by the branch that sold']),
      )}
      ${figureCards([
        {
          label: ['إجمالي المستحق لك', 'Total owed to you'],
          figure: 'debtTotal',
          count: ['الزبائن:', 'Customers:', 'debtN'],
        },
        {
          label: ['تجاوزت 30 يوماً', 'Older than 30 days'],
          figure: 'debtOld',
          count: ['الديون:', 'Debts:', 'debtOldN'],
        },
        {
          label: ['أعلى رصيد', 'Largest balance'],
          figure: 'debtMax',
          note: ['يُراجع قبل بيع آجل جديد', 'Review before more credit'],
        },
        {
          label: ['المحصَّل هذا الشهر', 'Collected this month'],
          figure: 'collected',
          count: ['التسديدات:', 'Payments:', 'collectedN'],
        },
      ])}`,
  })
}
