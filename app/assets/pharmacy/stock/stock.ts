// The stock of the branches in view.
import { html } from '../../markup.ts'
import { offer } from '../../shell/offer.ts'
import { worded } from '../../shell/screens.ts'
import { figureCards } from '../core/figure-cards.ts'
import { addFigures } from '../core/figures.ts'
import type { Model } from '../core/model.ts'
import { pageHead } from '../core/page-head.ts'
import type {} from '../core/ph.ts'
import { sampleSuppliers } from '../purchasing/sample.ts'
import { mk } from './drug-rows.rules.ts'
import { expired, expiringSoon, lowLines, stockFigures } from './figures.ts'
import type { Items } from './items.rules.ts'

type Members = Items & typeof members

declare module '../../shell/ph.ts' {
  interface PageShell extends Members {
    /** An item's supplier is its place in this list. */
    SUP: typeof sampleSuppliers
  }
}

const members = { mk, soonRows: expiringSoon, goneRows: expired }

export function install({ items }: Model) {
  offer(items)
  offer(members)
  offer({ SUP: PH.DEMO ? sampleSuppliers : [] })
  addFigures(stockFigures)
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
        {
          label: ['قيمة المخزون بالكلفة', 'Stock value at cost'],
          figure: 'stockVal',
          note: 'stockProfit',
          cap: 'cost',
        },
        { label: ['تحت الحد الأدنى', 'Below minimum stock'], figure: 'lowN', note: 'lowNames' },
        {
          label: ['تشغيلات تنتهي خلال 90 يوماً', 'Batches expiring within 90 days'],
          figure: 'soonN',
          note: 'soonNames',
        },
        { label: ['تشغيلات منتهية على الرف', 'Expired batches on the shelf'], figure: 'expN', note: 'expNames' },
      ])}`,
    count: () => lowLines().length,
  })
}
