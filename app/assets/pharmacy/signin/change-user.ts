// Choosing who works on this PC: a name, that person's PIN and, while the drawer is open, what happens to it.
import { initialOf } from '../../cloud/account.rules.ts'
import { draw } from '../../draw.ts'
import { html, ico, type Markup } from '../../markup.ts'
import { dialogHead } from '../../shell/dialog-head.ts'
import { on } from '../../shell/dispatch.ts'
import type {} from '../../shell/ph.ts'
import type {} from '../../toolkit/toolkit.ts'
import { half, type Pair } from '../../wording/pair.rules.ts'
import type { Session } from '../tills/session-record.rules.ts'
import { shortTillName, type TillDevice } from '../tills/till-devices.rules.ts'
import { choices } from './choices.ts'
import type { PinRequests } from './pin-request.rules.ts'
import { type PinPeople, type UserHere, VERIFIED } from './pins.rules.ts'
import type { UserSwitch } from './user-switch.rules.ts'
import { ROLE_NAMES } from './who.rules.ts'

/**
 * The session, the till and the state of the shift come as functions, because they change while
 * the dialog exists and are read afresh at each use.
 */
interface ChangeOptions {
  ses: () => Session
  till: () => TillDevice
  people: PinPeople
  isWoman: (person: string) => boolean
  isShiftOpen: () => boolean
  /** The page shows this PC's own branch. */
  isHome: () => boolean
  userSwitch: UserSwitch
  askPin: PinRequests['askPin']
  /** Opens the counted hand-over to the person, whose PIN was right. */
  handOver: (person: string) => void
}

/** The person whose PIN was right chooses what happens to the drawer. */
interface Choice {
  /**
   * Set only after this person's PIN was accepted, so a `Choice` stands for a passed check.
   */
  user: UserHere
  mode?: 'quick' | 'count'
}

export type ChangeUser = ReturnType<typeof addChangeUser>

/** Adds the dialog to the page. */
export function addChangeUser(options: ChangeOptions) {
  const { ses, till, people, isWoman, isShiftOpen, userSwitch, handOver } = options
  PH.addDialog(html`<dialog class="dlg" id="dlg-chuser" aria-labelledby="chTitle">
    ${dialogHead('chTitle')}
    <div class="dlg-b" id="chBody"></div>
    <div class="dlg-f" id="chFoot"></div>
  </dialog>`)
  const dialog = PH.dlg('chuser') as HTMLDialogElement
  // Decides which step the dialog shows: the list of people while it is undefined, the question
  // about the drawer once it is set.
  let choice: Choice | undefined
  on({
    actions: [
      ['[data-ch-p]', ({ dataset }) => void chPick(dataset.chP ?? '')],
      ['[data-ch-back]', back],
      ['[data-ch-go]', () => void go()],
    ],
    choices: [['[data-ch-mode]', ({ dataset }) => choose(dataset.chMode as Choice['mode'])]],
  })
  // Enter on one of the two modes goes on at once, as the button in the foot does.
  dialog.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' || !(event.target as Element).matches('[data-ch-mode]')) return
    event.preventDefault()
    void go()
  })
  document.addEventListener('langchange', () => dialog.open && drawDialog())
  return { chOpen, chPick, peopleList }

  function chOpen() {
    if (!options.isHome()) return
    // Drops what an earlier opening left behind, so the dialog begins with the list and a PIN
    // accepted then doesn't count now.
    choice = undefined
    show()
  }

  async function chPick(person: string) {
    const user = people.usersHere().find(({ id }) => id === person)
    // Somebody who isn't on this branch's list, or who already works here, ends it before any PIN
    // is asked.
    if (!user || ses().who === person) return
    const [ar, en] = user.name
    const [tillAr, tillEn] = shortTillName(till())
    const enters = isWoman(person) ? `تُدخل ${ar} رمزها` : `يُدخل ${ar} رمزه`
    const note: Pair = [`${enters} للدخول على ${tillAr}.`, `${en} enters their PIN to sign in on ${tillEn}.`]
    // Without a right PIN nothing changes: `choice` is set further down only.
    if (!(await options.askPin({ who: person, note }))) return
    // Where there is nothing to decide about the drawer, the person is switched in directly.
    // `VERIFIED` goes along because the PIN was entered just above.
    if (userSwitch.needsNoChoice(person)) {
      PH.closeDlg('chuser')
      await userSwitch.switchUser(person, VERIFIED)
      return
    }
    // The quick way is preselected where it is allowed, otherwise the count, so the second step
    // starts with a mode and its button can be pressed.
    choice = { user, mode: userSwitch.maySwitchQuickly(person) ? 'quick' : 'count' }
    show()
  }

  function show() {
    // The content is drawn first, since the focus below goes to an element of the new step. In the
    // list that is the first person who can be picked; the current user's button is disabled and
    // passed over.
    drawDialog()
    PH.openDlg('chuser')
    const first = choice ? 'input:checked, input:enabled' : '[data-ch-p]:enabled'
    dialog.querySelector<HTMLElement>(first)?.focus()
  }

  async function go() {
    // Enter can get here as well as the button, so a missing mode is checked here too.
    if (!choice?.mode) return
    const { user, mode } = choice
    PH.closeDlg('chuser')
    if (mode === 'quick') await userSwitch.switchUser(user.id, VERIFIED)
    else handOver(user.id)
  }

  function back() {
    // Forgetting the choice also forgets the accepted PIN: whoever is picked next enters theirs
    // again.
    choice = undefined
    // The lock screen below has the same list.
    if (isShiftOpen() && !ses().who) PH.closeDlg('chuser')
    else show()
  }

  // The redraw brings the button's words into line with the mode: "Sign in" for quick, "Go on to
  // the count" for count.
  function choose(mode: Choice['mode']) {
    if (choice) choice.mode = mode
    drawDialog()
  }

  // Draws title, body and foot from `choice` and the session alone, so opening, choosing a mode
  // and changing the language can share it.
  function drawDialog() {
    const [ar, en] = shortTillName(till())
    const part = (id: string) => dialog.querySelector(`#${id}`) as HTMLElement
    part('chTitle').textContent = TAV.t(`تبديل المستخدم — ${ar}`, `Change user — ${en}`)
    draw(part('chBody'), choice ? modeStep(choice) : listStep())
    draw(
      part('chFoot'),
      choice
        ? modeButtons(choice)
        : html`<button class="btn" type="button" data-close>${TAV.t('إغلاق', 'Close')}</button>`,
    )
  }

  function listStep() {
    return html`<p>${TAV.t('اختر من يعمل على الجهاز الآن؛ يُدخل رمزه هو.', 'Pick who works on the device now; they enter their own PIN.')}</p>
      <div class="ch-people">${peopleList()}</div>`
  }

  /** One button for each person of the branch: also for the lock screen, where that of the asked one is pressed. */
  function peopleList(asked?: string): Markup {
    // While the device is locked nobody is `who`, so no button is disabled and the person who
    // locked it can be picked too.
    const { who } = ses()
    return html`${people.usersHere().map(({ id, name, role }) => {
      const isCurrent = id === who
      return html`<button type="button" data-key="${id}" data-ch-p="${id}" ${isCurrent && html`disabled`} ${id === asked && html`aria-pressed="true"`}>
        <span class="av" aria-hidden="true">${isCurrent ? ico('user-check') : initialOf(say(name))}</span>
        <span><b>${say(name)}</b><small>${say(ROLE_NAMES[role])}</small></span>
        <small class="end">${statusOf(id)}</small>
      </button>`
    })}`
  }

  // The first case that fits wins. Somebody who locked this device and also works on another till
  // is shown as having locked this one. `lockBy` counts only while nobody is signed in.
  function statusOf(person: string) {
    const { who, lockBy } = ses()
    if (person === who) return TAV.t('هنا — المستخدم الحالي', 'Here — current user')
    if (!who && person === lockBy) {
      return html`<b class="ok">${TAV.t(isWoman(person) ? 'قفلت هذا الجهاز' : 'قفل هذا الجهاز', 'Locked this device')}</b>`
    }
    const other = userSwitch.otherTillOf(person)
    if (!other) return TAV.t('غير مسجّل الدخول', 'Not signed in')
    const [ar, en] = shortTillName(other)
    return html`<b class="ok">${TAV.t(`على ${ar}`, `On ${en}`)}</b>`
  }

  function modeStep({ user, mode }: Choice) {
    const { who, lockBy } = ses()
    // The drawer belongs to whoever is signed in or, on a locked device, to the person who locked
    // it. With neither, the heading names the till alone.
    const held = people.person(who ?? lockBy ?? '')?.name
    const [ar, en] = shortTillName(till())
    // Asked again at each drawing, for the note that explains why the quick way is closed to the
    // role.
    const isAllowed = userSwitch.maySwitchQuickly(user.id)
    const role = ROLE_NAMES[user.role] ?? (['', ''] as const)
    const quickNote = isAllowed
      ? TAV.t('بلا عدّ؛ يُسجَّل من باع ومنذ متى', 'No count; the log says who sold from when')
      : TAV.t(
          `غير مسموح لدور «${role[0]}» — الإعدادات › عام`,
          `Not allowed for the role “${role[1]}” — Settings › General`,
        )
    // Inside this function the name hides the outer `choice`: here it is the function that draws
    // one of the two options, with `mode` as the selected one.
    const choice = choices('data-ch-mode', mode)
    return html`
      <div class="alert ok">${ico('shield-check')}<span><b>${say(user.name)}</b> · ${say(role)} — ${TAV.t('الرمز صحيح', 'PIN accepted')}</span></div>
      ${elsewhereNote(user.id)}
      <h3>${TAV.t(`درج ${ar}`, `The drawer of ${en}`)}${held && TAV.t(` — بعهدة ${held[0]}`, ` — held by ${held[1]}`)}</h3>
      <div class="ch-modes" role="radiogroup">
        ${choice('quick', isAllowed, TAV.t('الدرج نفسه (تبديل سريع)', 'Same drawer (quick switch)'), quickNote)}
        ${choice('count', true, TAV.t('عدّ الدرج وتسليمه', 'Count the drawer and hand it over'), countNote())}
      </div>`
  }

  function elsewhereNote(person: string) {
    // Only for a person who is signed in on another till. Otherwise nothing is returned and the
    // step has no such note.
    const other = userSwitch.otherTillOf(person)
    if (!other) return
    const [ar, en] = shortTillName(other)
    // Verb and pronouns follow the person's sex in Arabic; the English sentence does without that.
    const [works, stays] = isWoman(person)
      ? ['تعمل', `عند دخولها هنا يُقفل ${ar} ويبقى درجه بعهدتها حتى تعود إليه أو تسلّمه بعدّ.`]
      : ['يعمل', `عند دخوله هنا يُقفل ${ar} ويبقى درجه بعهدته حتى يعود إليه أو يسلّمه بعدّ.`]
    return html`<div class="alert info">${ico('info')}<span><b>${TAV.t(`${works} الآن على ${ar}`, `Working on ${en} now`)}</b><br>${TAV.t(
      stays,
      `When they sign in here, ${en} is locked and its drawer stays with them until they return or hand it over with a count.`,
    )}</span></div>`
  }

  function countNote() {
    const { who, lockBy } = ses()
    // Two cases. With somebody signed in, or with no one who locked the device, the note says whom
    // a difference is recorded against. On a locked device the holder isn't at work here, so the
    // person taking over counts, and the holder confirms or another manager witnesses.
    if (who || !lockBy) {
      return TAV.t(
        'يُسجَّل الفرق على من سلّم ويبدأ المستلم بالمعدود',
        'The difference is recorded against who hands over; the receiver starts on the counted cash',
      )
    }
    // The wording follows the sex of the holder who locked the device, not that of the person who
    // has just entered a PIN.
    const confirms = isWoman(lockBy) ? 'تؤكّده صاحبة العهدة' : 'يؤكّده صاحب العهدة'
    return TAV.t(
      `تعدّه أنت، ثم ${confirms} أو يشهد مدير آخر`,
      'You count it, then the holder confirms or another manager witnesses',
    )
  }
}

/**
 * Reads the language at each call, so a redraw after `langchange` is enough to change the words.
 */
const say = (text: Pair | undefined) => half(text, TAV.lang)

function modeButtons({ mode }: Choice) {
  const go = mode === 'count' ? TAV.t('متابعة إلى العدّ', 'Go on to the count') : TAV.t('دخول', 'Sign in')
  // Disabled on the same condition on which `go` returns early.
  return html`<button class="btn" type="button" data-ch-back>${TAV.t('رجوع', 'Back')}</button>
    <button class="btn p" type="button" data-ch-go ${!mode && html`disabled`}>${go}</button>`
}
