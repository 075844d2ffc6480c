// The stock of the branches in view.

import { html } from '../../markup.ts'
import { worded } from '../../shell/screens.ts'
import { figureCards } from '../core/figure-cards.ts'
import { pageHead } from '../core/page-head.ts'
import type {} from '../core/ph.ts'

export function install() {
  PH.addScreen({
    id: 'inventory',
    group: 'stock',
    icon: 'package',
    label: ['المخزون', 'Stock'],
    html: html`
      ${pageHead(
        ['المخزون', 'Stock'],
        html`${worded(['الأصناف', 'Items'])} <span data-b="stockItems"></span> · ${worded(['العلب', 'Packs'])} <span data-b="stockUnits"></span>`,
      )}
      ${figureCards([
        { label: ['قيمة المخزون بالكلفة', 'Stock value at cost'], figure: 'stockVal', note: 'stockProfit' },
        { label: ['تحت الحد الأدنى', 'Below minimum stock'], figure: 'lowN', note: 'lowNames' },
        {
          label: ['تشغيلات تنتهي خلال 90 يوماً', 'Batches expiring within 90 days'],
          figure: 'soonN',
          note: 'soonNames',
        },
        { label: ['تشغيلات منتهية على الرف', 'Expired batches on the shelf'], figure: 'expN', note: 'expNames' },
      ])}`,
    count: () => PH.lowLines().length,
  })
}
