// For whom a layout is shown and edited: a role, and one branch or all.
import { html } from '../markup.ts'

/**
 * Each row holds the id that is stored as the role, then its Arabic and English wording. A page
 * that sets `PH.uiRoles` replaces the whole list; nothing is merged.
 */
const ROLES: NonNullable<typeof PH.uiRoles> = [
  ['manager', 'المدير', 'Manager'],
  ['pharmacist', 'الصيدلاني', 'Pharmacist'],
  ['cashier', 'الكاشير', 'Cashier'],
]

/** Only pharmacies have branches. */
interface BranchedPage {
  /**
   * A branch whose `on` is falsy isn't offered.
   */
  BRANCHES?: readonly { id: string; on: unknown }[]
  brShort?(branch: string): string
}

export const roles = () => PH.uiRoles ?? ROLES

export function roleChoice() {
  const { role } = PH.ui.state()
  return html`<select class="in" data-cu-role aria-label="${TAV.t('الدور', 'Role')}">${roles().map(([id, ar, en]) =>
    option(id, TAV.t(ar, en), id === role),
  )}</select>`
}

/** Nothing on a page without branches. */
export function branchChoice() {
  // Both members are read at each drawing. Without `brShort`, or when it gives nothing for a
  // branch, the id itself is the label: branch `b2` then reads "Only: b2".
  const { BRANCHES, brShort } = PH as BranchedPage
  if (!BRANCHES) return undefined
  const { branch } = PH.ui.state()
  const only = TAV.t('فقط: ', 'Only: ')
  const branches = BRANCHES.filter(({ on }) => on)
  return html`<select class="in" data-cu-br aria-label="${TAV.t('الفرع', 'Branch')}">${[
    option('*', TAV.t('كل الفروع', 'All branches'), branch === '*'),
    ...branches.map(({ id }) => option(id, only + (brShort?.(id) ?? id), id === branch)),
  ]}</select>`
}

const option = (value: string, label: string, isChosen: boolean) =>
  html`<option value="${value}"${isChosen && html` selected`}>${label}</option>`
