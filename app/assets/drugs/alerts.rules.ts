// How the alerts of a check look.
import type { IconName } from '../icons.ts'
import { html, ico, type Markup } from '../markup.ts'
import { half, type Language, type Pair } from '../wording/pair.rules.ts'
import type { Alert, AllergyAlert, InteractionAlert, Severity } from './check.rules.ts'
import type { DrugList } from './drug-list.rules.ts'
import type { Words } from './row.rules.ts'

/**
 * `check` outranks `ids` when the medicines without data are looked for, but only `ids` can bring
 * a swap button. A caller that gives neither gets no notice about missing data.
 */
export interface AlertOptions {
  /** The medicines under check: a swap is offered for these. */
  ids?: readonly string[]
  /** The medicines under check where no swap is to be offered. */
  check?: readonly string[]
}

/**
 * The keys are also the endings of the `sev-` classes on boxes and badges, so a renamed severity
 * needs its styles renamed too.
 */
export const SEV: Record<Severity, Words & { ic: IconName }> = {
  allergy: { ar: 'حساسية دوائية', en: 'Allergy', ic: 'shield-alert' },
  contra: { ar: 'ممنوع الجمع', en: 'Contraindicated', ic: 'ban' },
  major: { ar: 'تداخل شديد', en: 'Major', ic: 'triangle-alert' },
  moderate: { ar: 'تداخل متوسط', en: 'Moderate', ic: 'circle-alert' },
  minor: { ar: 'تداخل بسيط', en: 'Minor', ic: 'info' },
}

/**
 * Wording by allergen key. It goes before the name that the alert carries, and a key that is
 * missing here, such as `x:sulfa`, falls back to that name.
 */
const ALLERGENS: Partial<Record<string, Pair>> = { penicillin: ['البنسلين', 'Penicillin'] }

const ACTION: Pair = ['الإجراء:', 'Action:']

/**
 * Shows one box for each alert in the order given, so the sorting is left to the check. Whatever
 * was not checked is told in every outcome, since silence would read as a clean result. The notice
 * is asked from the list and not from `noDataBox` directly, so that a replaced member takes effect
 * here.
 */
export function alertBoxes(list: DrugList, alerts: readonly Alert[], options: AlertOptions, language: Language) {
  const ids = options.check ?? options.ids
  // Without ids nobody can tell what was left out, so the list counts as complete.
  const without = ids ? list.unchecked(ids) : []
  if (alerts.length) {
    const boxes = alerts.map((alert) =>
      alert.sev === 'allergy' ? allergyBox(list, alert, language) : pairBox(list, alert, options.ids, language),
    )
    return html`${boxes}${list.noDataHTML(without)}`
  }
  // One medicine alone has nothing to interact with.
  const withData = ids ? ids.filter((id) => list.hasData(id)).length : 2
  // For `warfarin` and an unknown id, one medicine has data and no pair was compared, so only the
  // notice is shown and no "no known interactions". With `metformin`, `calcium` and an unknown id
  // two have data, and both boxes appear. A single medicine that has data passes this line, as
  // nothing is missing.
  if (without.length && withData < 2) return list.noDataHTML(without)
  // The claim is narrowed to the checked items as soon as one item had no data.
  const none: Pair = without.length
    ? ['لا تداخلات معروفة بين الأصناف المفحوصة', 'No known interactions among the checked items']
    : ['لا تداخلات معروفة', 'No known interactions']
  return html`<div class="alert ok safe">${ico('shield-check')}<span>${half(none, language)}</span></div>${list.noDataHTML(without)}`
}

/**
 * Answers empty markup for no ids, so callers append it without asking first.
 */
export function noDataBox(list: DrugList, ids: readonly string[], language: Language) {
  if (!ids.length) return html``
  // The page's own label goes first, then the brand, the name in the current language and the
  // English one. An id that the list lacks is shown itself, so no item drops out of the notice.
  const names = ids.map((id) => {
    const row = list.drug(id)
    return (row && (list.label?.(row) || row.brand || row[language] || row.en)) || id
  })
  const note: Pair =
    ids.length === 1
      ? [
          'هذا الصنف غير موجود في قاعدة التداخلات، فلم يُفحص. راجعه يدوياً.',
          'This item is not in the interaction database, so it was not checked. Check it by hand.',
        ]
      : [
          'هذه الأصناف غير موجودة في قاعدة التداخلات، فلم تُفحص. راجعها يدوياً.',
          'These items are not in the interaction database, so they were not checked. Check them by hand.',
        ]
  const heading = html`<span class="badge sev-nodata">${half(['لا بيانات تداخلات', 'No interaction data'], language)}</span>
    <b>${names.join(language === 'ar' ? '، ' : ', ')}</b>`
  return box('nodata', 'circle-help', heading, html`<p>${half(note, language)}</p>`)
}

/**
 * Two medicines that don't go together. The names come from the list, then from the page's
 * `keyName`, and last from the bare id.
 */
function pairBox(list: DrugList, alert: InteractionAlert, ids: readonly string[] | undefined, language: Language) {
  const { a, b, sev, alt, fromHistory } = alert
  const name = (id: string) => list.drug(id)?.[language] || list.keyName?.(id) || id
  const heading = html`${severity(sev, language)} <b>${name(a)} + ${name(b)}</b>${
    fromHistory &&
    html` <span class="badge line">${half(['من الأدوية الحالية', 'From current medications'], language)}</span>`
  }`
  const { e, m } = alert[language]
  // The button appears only when the medicine to drop is among `ids`: one that the patient takes
  // already can't be swapped here. Its `data-swap` holds the dropped id, a colon and the added id,
  // as in `ibuprofen:paracetamol`.
  return box(
    `sev-${sev}`,
    SEV[sev].ic,
    heading,
    html`<p>${e}</p><p><b>${half(ACTION, language)}</b> ${m}</p>${
      alt &&
      ids?.includes(alt.drop) &&
      html`<button type="button" class="btn s" data-swap="${alt.drop}:${alt.add}">${half(
        [`استبدال ${name(alt.drop)} بـ ${name(alt.add)}`, `Replace ${name(alt.drop)} with ${name(alt.add)}`],
        language,
      )}</button>`
    }`,
  )
}

function allergyBox(list: DrugList, { a, allergen, alName }: AllergyAlert, language: Language) {
  // A penicillin allergy recorded as "Penicillins" is therefore shown as "Penicillin". With
  // neither a wording nor a recorded name the key itself is shown without its prefix: `x:sulfa`
  // becomes `sulfa`.
  const name = half(ALLERGENS[allergen] ?? alName, language) || allergen.replace(/^x:/, '')
  const met: Pair = [
    `لدى المريض حساسية مسجّلة من ${name}، وهذا الدواء من المجموعة نفسها.`,
    `The patient has a recorded ${name} allergy and this drug belongs to that class.`,
  ]
  const action: Pair = [
    'لا تصرفه. اختر مع الطبيب بديلاً من مجموعة أخرى.',
    'Do not dispense. Choose an alternative from another class with the prescriber.',
  ]
  return box(
    'sev-allergy',
    SEV.allergy.ic,
    html`${severity('allergy', language)} <b>${list.drug(a)?.[language] ?? a}</b>`,
    html`<p>${half(met, language)}</p><p><b>${half(ACTION, language)}</b> ${half(action, language)}</p>`,
  )
}

const severity = (sev: Severity, language: Language) =>
  html`<span class="badge sev-${sev}">${SEV[sev][language]}</span>`

/**
 * The shared frame of the alert and no-data boxes: the heading's badges and names stand in one row
 * above the text.
 */
const box = (look: string, icon: IconName, heading: Markup, text: Markup) =>
  html`<div class="alert long ${look}">${ico(icon)}<div><div class="chips">${heading}</div>${text}</div></div>`
