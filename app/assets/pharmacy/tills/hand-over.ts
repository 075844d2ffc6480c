// The counted hand-over of this PC's till, joined to the page.
import { html, type Markup } from '../../markup.ts'
import { offer } from '../../shell/offer.ts'
import { half, type Pair } from '../../wording/pair.rules.ts'
import type { Model } from '../core/model.ts'
import type {} from '../core/ph.ts'
import type {} from '../identity/identity.ts'
import { choices } from '../signin/choices.ts'
import type { PinRequests } from '../signin/pin-request.rules.ts'
import { openCount } from './count-form.ts'
import { createHandOvers, type HandOverChange, type HandOverOptions, type HandOvers } from './hand-over.rules.ts'
import { type Confirmation, createHandOverPins, type HandOverPins } from './hand-over-pins.rules.ts'
import { NO_SHIFT } from './shift-menu.ts'

declare module '../../shell/ph.ts' {
  interface PageShell extends Pick<HandOvers, 'handover' | 'witnesses'>, Pick<HandOverPins, 'handoverAsk'> {
    /** Counts the drawer for somebody else: for the person whose PIN was right already, or for whom the form names. */
    openHandover(to?: string): void
    /** The choice of who confirms the count of an absent holder's drawer. Its buttons carry the attribute. */
    confOpts(chosen: Confirmation, holder: string, counting: string, attribute: string): Markup
  }
}

declare global {
  interface DocumentEventMap {
    /** This PC's till passed from one person to another. */
    'ph:handover': CustomEvent<HandOverChange>
  }
}

type SignIn = Pick<HandOverOptions, 'people' | 'pins' | 'isWoman' | 'setWho'> & Pick<PinRequests, 'askPin'>

export function addHandOver({ clock, session, devices, tills, shifts, moves, branches, money }: Model, signIn: SignIn) {
  const toast = (text: Pair, kind?: 'info') => TAV.toast(half(text, TAV.lang), kind)
  const till = devices.here
  const view = () => shifts.devShift()
  const handOvers = createHandOvers({
    ...signIn,
    ...{ clock, session, moves, money, till, view, toast, holder: PHID.id, shift: tills.shift, branch: branches.MAIN },
    elsewhere: shifts.expectedElsewhere,
    orgLog: ([ar, en]) => ORG?.addLog('device', ar, en),
    handedOver(detail) {
      // All of it at once: after a power cut the drawer is either the one's or the other's.
      PH.live.fast?.()
      document.dispatchEvent(new CustomEvent('ph:handover', { detail }))
    },
  })
  const { handoverAsk, expectReceiver } = createHandOverPins({ ...signIn, handOvers, till, view })
  const { handover, witnesses } = handOvers
  offer({ handover, handoverAsk, witnesses, confOpts, openHandover })

  function openHandover(to?: string) {
    if (!view().open || !handOvers.giver().from) return toast(NO_SHIFT)
    expectReceiver(to)
    openCount('handover', to)
    // Recording the hand-over closes the form too.
    const forget = () => setTimeout(() => expectReceiver(undefined))
    PH.dlg('shiftClose')?.addEventListener('close', forget, { once: true })
  }

  function confOpts(chosen: Confirmation, holder: string, counting: string, attribute: string) {
    const choice = choices(attribute, chosen)
    const [name, nameEn] = PH.whoName(holder)
    const [own, ownEn] = signIn.isWoman(holder)
      ? ['برمزها — يُحمَّل الفرق عليها', 'with her PIN — the difference is hers']
      : ['برمزه — يُحمَّل الفرق عليه', 'with their PIN — the difference is theirs']
    const hasWitness = witnesses(holder, counting).length > 0
    const witnessed = hasWitness
      ? TAV.t(
          'مدير آخر برمزه — لا يُحمَّل الفرق على أحد ويبقى على الجهاز',
          'Another manager with their PIN — charged to nobody, it stays on the till',
        )
      : TAV.t('لا مدير آخر في الوحدة', 'No other manager in the unit')
    const title = TAV.t('من يؤكّد العدّ', 'Who confirms the count')
    return html`<div class="field"><span class="lab">${title}</span>
      <div class="ch-modes" role="radiogroup" aria-label="${title}">
        ${choice('holder', true, TAV.t('يؤكّد صاحب العهدة', 'The holder confirms'), TAV.t(`${name} ${own}`, `${nameEn} ${ownEn}`))}
        ${choice('witness', hasWitness, TAV.t('يشهد مدير', 'A manager witnesses'), witnessed)}
      </div></div>`
  }
}
