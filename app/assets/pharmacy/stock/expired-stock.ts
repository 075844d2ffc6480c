// Stock that has expired already is taken in only when somebody has read its date and a manager agrees.
import { addForm } from '../../forms/form.ts'
import { html, type Markup } from '../../markup.ts'
import { offer } from '../../shell/offer.ts'
import { worded } from '../../shell/screens.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type {} from '../core/ph.ts'

type Expired = readonly [name: string, exp: string]

declare module '../../shell/ph.ts' {
  interface PageShell {
    /** Answers whether the expired stock may come in. */
    confirmExpired(entries: readonly Expired[]): Promise<boolean>
  }
}

export function addExpiredStock() {
  // Shared by the form and `confirmExpired`: submitting sets it and each call clears it first, so
  // that a tick given for one delivery never counts for the next.
  let hasRead = false
  const open = addForm('expok', (entries: readonly Expired[] = []) => ({
    title: ['بضاعة منتهية الصلاحية', 'Expired stock'],
    fields: {
      read: {
        kind: 'tick',
        label: ['قرأت التاريخ على العلبة: منتهية فعلاً', 'I read the date on the pack: it is expired'],
      },
    },
    body: ({ read }) => html`${entries.map(row)}<p class="msg">${worded(ONLY)}</p>${read}`,
    isReady: ({ read }) => read,
    cancel: ['تصحيح التاريخ', 'Correct the date'],
    submit: ['إدخال — رمز المدير', 'Take in — manager PIN'],
    cap: 'stock',
    act() {
      hasRead = true
    },
    redraw: () => {},
  }))

  // Waits for two answers in turn, the form's tick and then a manager's PIN, and gives false as
  // soon as one is missing. Only after both does it write the log and give true.
  async function confirmExpired(entries: readonly Expired[]) {
    hasRead = false
    open(entries)
    const dialog = PH.dlg('expok')
    // A dialog that didn't open fires no close event, so the wait below would never end.
    if (!dialog?.open) return false
    await new Promise((closed) => dialog.addEventListener('close', closed, { once: true }))
    // Only `act` sets this, so closing the dialog without submitting ends here and no PIN is asked
    // for.
    if (!hasRead) return false
    // Takes the language as an argument instead of using the page's, because the PIN note and the
    // log carry both wordings.
    const listed = (comma: string, language: 'ar' | 'en') =>
      entries.map(([name, exp]) => `${name} ${PH.expTxt(exp, language)}`).join(comma)
    const by = await PH.askPin({
      need: 'manager',
      title: ['إدخال بضاعة منتهية', 'Take in expired stock'],
      note: [listed('، ', 'ar'), listed(', ', 'en')],
    })
    if (!by) return false
    const [ar, en] = PH.apprName(by)
    PH.actLog(
      ['أدخل بضاعة منتهية', 'Took in expired stock'],
      [`${listed(' · ', 'ar')} · ${ar}`, `${listed(' · ', 'en')} · ${en}`],
      ['المخزون', 'Stock'],
    )
    return true
  }
  offer({ confirmExpired })
}

const row = ([name, exp]: Expired): Markup =>
  html`<div class="box"><b>${name}</b><span class="badge danger">${PH.expTxt(exp)}</span></div>`

const ONLY: Pair = [
  'لا تُباع. أدخلها فقط لإرجاعها للمورّد أو لإتلافها.',
  'It cannot be sold. Take it in only to return it to the supplier or destroy it.',
]
