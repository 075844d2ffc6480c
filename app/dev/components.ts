// Every component in every state, for looking at and for tests: /dev/components.html?lang=en&theme=dark
import { html } from '../assets/markup.ts'
import { buttons, choices, colours, fields, tabs, type } from './controls.ts'
import { badges, cards, details, notices, tables } from './data.ts'
import { dialogs, forms, frame, lock, menus, panels, waiting, workspace } from './frames.ts'
import { t } from './words.ts'

/**
 * The sections are built once, while the module loads, and stand on the page in the order of these
 * calls.
 */
const sheet = html`
  <div class="ph"><h1>${t('عناصر دورفاني', 'Dorvani components')} <small>${t('كل العناصر بحالاتها', 'Every component with its states')}</small></h1></div>
  <div class="sheet">
    ${colours()}${buttons()}${type()}${fields()}${tabs()}${badges()}${choices()}${tables()}${cards()}${details()}
    ${dialogs()}${menus()}${waiting()}${notices()}${forms()}${lock()}${frame()}${workspace()}${panels()}
  </div>`

document.body.innerHTML = String(sheet)
showStates()
// HTML has no attribute for the indeterminate state, so the markup carries `data-some` and the
// property is set here, once the fields exist.
for (const field of document.querySelectorAll<HTMLInputElement>('[data-some]')) field.indeterminate = true

/** Lets the classes .is-hover, .is-active and .is-focus show what only a pointer or a keyboard brings. */
function showStates() {
  for (const sheet of document.styleSheets) {
    // Runs backwards, so that an inserted copy shifts only rules that were already visited.
    for (let i = sheet.cssRules.length - 1; i >= 0; i--) {
      const rule = sheet.cssRules[i]
      if (!(rule instanceof CSSStyleRule)) continue
      const selector = rule.selectorText
        .replaceAll(':hover', '.is-hover')
        .replaceAll(':active', '.is-active')
        .replaceAll(':focus-visible', '.is-focus')
      // `.btn:hover` gains a twin `.btn.is-hover` right behind it. A class weighs as much as a
      // pseudo-class, so the cascade comes out the same.
      if (selector !== rule.selectorText) sheet.insertRule(`${selector} { ${rule.style.cssText} }`, i + 1)
    }
  }
}
