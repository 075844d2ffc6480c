// Prints barcode labels for whichever screen asks.
import './barcodes.css'
import { offer } from '../../shell/offer.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import { createBarcodeLabels } from './labels.rules.ts'

declare module '../../shell/ph.ts' {
  interface PageShell {
    /** Answers false when nothing was printed. */
    printLabels(ids: readonly string[]): Promise<boolean>
  }
}

export function install({ items }: Model) {
  // `language` is a function, so labels follow the language at the time of printing and not that
  // at installation.
  const { labelsOf, sheets } = createBarcodeLabels({ items, language: () => TAV.lang, money: PH.money })

  async function printLabels(ids: readonly string[]) {
    const labels = labelsOf(ids)
    if (!labels.length) {
      TAV.toast(TAV.t('لا باركود صالح للأصناف المحددة', 'The selected items have no printable barcode'), 'info')
      return false
    }
    // `labelsOf` leaves out ids that can't have a label. With 5 ids and 3 labels, the notice shows
    // and the 3 still print.
    if (labels.length < ids.length) {
      const some = TAV.t('طباعة الأصناف التي تحتوي على باركود صالح فقط', 'Printing items with a valid barcode')
      TAV.toast(some, 'info')
    }
    return TAV.printContent(sheets(labels), { paper: 'A4', kind: 'a4' })
  }
  // Puts `printLabels` on offer to the other screens, as declared for `PageShell` above.
  offer({ printLabels })
}
