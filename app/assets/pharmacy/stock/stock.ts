// The stock of the branches in view.
import './stock.css'
import { html, ico } from '../../markup.ts'
import { offer } from '../../shell/offer.ts'
import { tabbed, worded } from '../../shell/screens.ts'
import { addFigures } from '../core/figures.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import { sampleSuppliers } from '../purchasing/sample.ts'
import { addBatchList, batchListPanel, renderBatches } from './batch-list.ts'
import { itemMarks } from './dosage-forms.rules.ts'
import { mk } from './drug-rows.rules.ts'
import { addStockEntry, entryActions, entryPanel } from './entry/entry.ts'
import { expired, expiringSoon, lowLines, stockFigures } from './figures.ts'
import { addImport, bulkMenu } from './import.ts'
import { addItemForm } from './item-form.ts'
import { addItemList, foundItems, itemListPanel, renderInv } from './item-list.ts'
import { besideItems } from './item-pane.ts'
import type { Items } from './items.rules.ts'
import { addMargins, marginsPanel, renderPm } from './margins.ts'
import { addRepricing, renderMargins } from './repricing.ts'
import { addSelection } from './selection.ts'
import { addStockRecords, recordTabs, renderRecords, writeOffsList } from './stock-records.ts'

/**
 * Describes what install offers to the page. It follows the objects themselves, so a member added
 * to one of them is typed on PH without a second list.
 */
type Members = Items & typeof members & ReturnType<typeof catalogueMembers>

declare module '../../shell/ph.ts' {
  interface PageShell extends Members {
    /** An item's supplier is its place in this list. */
    SUP: typeof sampleSuppliers
  }
}

/**
 * These need no model, so they are a constant, unlike the members below that are taken from one.
 */
const members = { mk, soonRows: expiringSoon, goneRows: expired }

/**
 * Takes single members out of several parts of the model, so that code on the page reaches them
 * through PH. The language is passed as a function because it can change after this has run.
 */
function catalogueMembers({ items, clock, companies, prices, newItems, master }: Model) {
  return {
    ...itemMarks(items, clock, () => TAV.lang),
    COMPANIES: companies.COMPANIES,
    coName: companies.coName,
    MASTER: master,
    PRICING: prices.PRICING,
    priceRule: prices.priceRule,
    priceFor: prices.priceFor,
    madeBarcode: newItems.madeBarcode,
    /** Adds stock as whoever counts or receives it reads it from the pack. */
    addB: items.addBatch,
  }
}

/**
 * Builds the screen first and connects its parts afterwards. addStockRecords looks up the field
 * #batQ just once and skips it without a word if it is absent, so the screen has to be added
 * before.
 */
export function install(model: Model) {
  const { items } = model
  // The members are offered before any panel is built or any part connected, so code that runs
  // later in this function can already use them through PH.
  offer(items)
  offer(members)
  offer(catalogueMembers(model))
  offer({ SUP: PH.DEMO ? sampleSuppliers : [] })
  addFigures(stockFigures)
  PH.addScreen({
    id: 'inventory',
    group: 'stock',
    icon: 'package',
    label: ['المخزون', 'Stock'],
    html: besideItems(
      html`<section class="card fill stock">${tabbed(
        'inv',
        [
          ['items', '', ['الأصناف', 'Items'], itemListPanel()],
          ['entry', '', ['إدخال المخزون', 'Stock entry'], entryPanel()],
          [
            'batches',
            '',
            ['التشغيلات والتوالف', 'Batches & write-offs'],
            batchListPanel(PH.DEMO ? undefined : writeOffsList()),
          ],
          ['margins', '', ['الأسعار والهوامش', 'Prices & margins'], marginsPanel(), 'cost'],
          ...(PH.DEMO ? [] : recordTabs()),
        ],
        html`<button class="btn p" type="button" data-dlg="item" data-cap="catalog" data-here data-tabonly="inv:items">${ico('plus')}${worded(['إضافة صنف', 'Add item'])}</button>${bulkMenu()}${entryActions()}`,
      )}</section>`,
    ),
    render: renderInv,
    // A function and not a number, so the count follows the stock whenever it is asked for.
    count: () => lowLines().length,
  })
  addItemList(model)
  addSelection(model, foundItems)
  addBatchList(model)
  addItemForm(model)
  addImport(model)
  addStockEntry(model)
  addMargins(model)
  addRepricing()
  // These three draw parts outside the item list, which the screen's own render covers.
  PH.extra.push(renderBatches, renderMargins, renderPm)
  // The demo has neither the record tabs nor the list of write-offs. Everything below serves
  // those, and renderRecords would fail without the search that addStockRecords creates.
  if (PH.DEMO) return
  addStockRecords(model)
  // Outside the demo the batches tab holds two lists, invb:bat and invb:waste, and this names the
  // first as its sub-tab.
  PH.TAB_SUB['inv:batches'] = 'invb:bat'
  PH.extra.push(renderRecords)
}
