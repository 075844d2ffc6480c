// The introduction, for who opens the program for the first time.
import { html } from '../markup.ts'
import { worded } from '../worded.ts'
import type { Pair } from '../wording/pair.rules.ts'
import { client } from './client.ts'
import { addSteps, go, paint, state } from './column.ts'
import { onButton, pickLanguage } from './controls.ts'
import { link } from './fields.ts'
import { say, sec } from './slots.ts'
import { markUsed } from './used.ts'

type Panel = [title: Pair, text: Pair]

/**
 * Two panels, like `ALL`: with `DEVICES` behind them they make the three that `state.pan`, `turn`
 * and `paintWelcome` count on. A longer list would have panels that `turn` refuses to show.
 */
const PHARMACY: Panel[] = [
  [
    ['صيدليتك كاملة في تطبيق واحد', 'Your whole pharmacy in one app'],
    [
      'البيع والمخزون والمشتريات والصندوق والزبائن، وفحص الأدوية.',
      'Sales, stock, purchases, cash, customers, and medicine checks.',
    ],
  ],
  [
    ['ملف لكل زبون', 'A file for every customer'],
    [
      'تُسجَّل أمراضه وأدويته وحساسيته مرة، ويراعيها فحص الأدوية عند البيع.',
      'Conditions, medicines and allergies are recorded once, and the medicine check considers them at the sale.',
    ],
  ],
]

const ALL: Panel[] = [
  [
    ['العيادة والصيدلية والمختبر في تطبيق واحد', 'Clinic, pharmacy and lab in one app'],
    [
      'دورفاني يدير عمل الطبيب والاستقبال والصيدلية والمختبر: المراجعون والزيارات، الوصفات، البيع والمخزون، التحاليل ونتائجها.',
      'Dorvani runs the doctor’s work, the front desk, the pharmacy and the lab: patients and visits, prescriptions, sales and stock, tests and their results.',
    ],
  ],
  [
    ['الأماكن مرتبطة ببعضها', 'The places are connected'],
    [
      'الوصفة تصل إلى الصيدلية، وطلب التحليل يصل إلى المختبر، والنتيجة ترجع إلى الطبيب.',
      'A prescription reaches the pharmacy, a lab order reaches the lab, and the result comes back to the doctor.',
    ],
  ],
]

const DEVICES: Panel = [
  ['على أكثر من جهاز، ويعمل بلا إنترنت', 'Several devices, and it works offline'],
  [
    'ادخل بحسابك من أي جهاز فتجد بياناتك. إذا انقطع الإنترنت يستمر العمل، وتُرسل التغييرات عند عودته.',
    'Sign in on any device and your data is there. If the internet drops the work goes on, and the changes are sent when it is back.',
  ],
]

export function install() {
  // The pharmacy's wording needs both the clinic and the lab to be closed; if either is open, the
  // general panels show.
  const isPharmacy = !TAVRELEASE.open('clinic') && !TAVRELEASE.open('lab')
  if (isPharmacy) say(document.getElementById('obTag'), ['للصيدلية', 'For the pharmacy'])
  const panels = [...(isPharmacy ? PHARMACY : ALL), DEVICES]
  addSteps(
    html`<section class="st-form" data-step="welcome" hidden>
      <div class="st-pans">
        ${panels.map(([title, text], i) => html`<div data-pan="${i}"><h1>${worded(title)}</h1><p>${worded(text)}</p></div>`)}
      </div>
      <div class="st-dots">
        ${panels.map((_, i) => html`<button type="button" data-pan-go="${i}" aria-label="${i + 1}"></button>`)}
        <button class="btn q s" id="stPanNext" type="button">${worded(['التالي', 'Next'])}</button>
      </div>
      <button class="btn p" id="stStart" type="button" data-af>${worded(['ابدأ', 'Get started'])}</button>
      ${client()?.configured && html`${link(['لدي حساب', 'I have an account'], html`data-goto="signin"`)}`}
      ${link(['استعادة من نسخة احتياطية', 'Restore from a backup'], html`data-goto="restore" data-restore-link hidden`)}
      <div class="st-langs">
        <button class="btn q s" type="button" data-set-lang="ar">العربية</button>
        <button class="btn q s" type="button" data-set-lang="en">English</button>
      </div>
    </section>`,
    { welcome: paintWelcome },
  )
  onButton('[data-pan-go]', ({ dataset }) => turn(Number(dataset.panGo)), { anyTime: true })
  // On the last panel this would ask for number 3, which `turn` ignores; `paintWelcome` hides the
  // button there anyway.
  onButton('#stPanNext', () => turn(state.pan + 1), { anyTime: true })
  onButton(
    '[data-set-lang]',
    ({ dataset }) => {
      pickLanguage()
      TAV.setLang(dataset.setLang ?? 'ar')
    },
    { anyTime: true },
  )
  // The listener sits on the document and outlives the step, so it has to check that the
  // introduction is what shows. Otherwise arrows pressed in another step's form would turn the
  // hidden panels.
  document.addEventListener('keydown', ({ key }) => {
    if (state.step !== 'welcome' || (key !== 'ArrowLeft' && key !== 'ArrowRight')) return
    // Forward is the reading direction: left in Arabic, right in English. With `rtl`, ArrowLeft
    // gives true === true, so the next panel; with `ltr`, ArrowRight gives false === false, which
    // is forward as well.
    const isForward = (key === 'ArrowLeft') === (document.documentElement.dir === 'rtl')
    turn(state.pan + (isForward ? 1 : -1))
  })
  onButton('#stStart', () => {
    markUsed()
    // Only an explicit `false` leads to the choice of account type. Where `TAVLOCAL` is missing
    // the comparison fails and the visitor goes to `who`. The role is emptied so that an earlier
    // choice isn't carried along.
    go(globalThis.TAVLOCAL?.active === false ? 'accountType' : 'who', { role: '' })
  })
}

/** Shows a panel, if there is one of that number. */
function turn(pan: number) {
  // Numbers outside 0 to 2 are dropped rather than wrapped: going back from the first panel or on
  // from the last changes nothing. This check is also what makes the cast below hold, since the
  // callers pass whole numbers.
  if (pan < 0 || pan > 2) return
  state.pan = pan as typeof state.pan
  paint()
}

/**
 * Derives every mark from `state.pan` and `TAV.lang` and keeps nothing of its own, so it may run
 * any number of times. It is handed to `addSteps` as the painter of this step.
 */
function paintWelcome() {
  const section = sec('welcome') as HTMLElement
  for (const panel of section.querySelectorAll<HTMLElement>('[data-pan]')) {
    // The data attributes are text, so they are turned into numbers before the strict comparison;
    // "1" === 1 would never hold.
    panel.classList.toggle('on', Number(panel.dataset.pan) === state.pan)
  }
  for (const dot of section.querySelectorAll<HTMLElement>('[data-pan-go]')) {
    dot.classList.toggle('on', Number(dot.dataset.panGo) === state.pan)
  }
  for (const button of section.querySelectorAll<HTMLElement>('[data-set-lang]')) {
    // Written as "true" or "false", since the attribute needs a word in both cases: without it the
    // button would no longer count as a toggle.
    button.ariaPressed = String(button.dataset.setLang === TAV.lang)
  }
  ;(document.getElementById('stPanNext') as HTMLElement).hidden = state.pan === 2
}
