// What the shift chip of the top bar says: of this PC's till, or of all tills of the branches in view.
import { draw } from '../../draw.ts'
import { html, ltr } from '../../markup.ts'
import type {} from '../core/ph.ts'
import { howManyOpen } from './drawer-figures.ts'
import type { TillView } from './shift-views.rules.ts'

const DOTS = { open: '', locked: 'w', closed: 'o' } satisfies Record<TillView['state'], string>

export function drawShiftChip() {
  const chip = PH.$('#shiftChip') as HTMLElement
  const { state, text, time, title } = PH.scope === PH.HERE ? thisTill() : tillsInView()
  draw(chip, html`<i class="dot ${DOTS[state]}"></i>${text && html`<span>${text}</span>`}${time && ltr(time)}`)
  chip.title = title
  chip.ariaLabel = title
}

interface Said {
  state: TillView['state']
  text: string
  /** hh:mm */
  time?: string
  title: string
}

function thisTill(): Said {
  const { dev, state, since, who, heldBy } = PH.devShift()
  const till = PH.devName(dev)
  if (state === 'locked') {
    const locked = TAV.t('مقفل', 'Locked')
    const holder = heldBy && PH.whoName(heldBy)
    if (!holder) return { state, text: `${till} · ${locked}`, title: `${till} — ${locked}` }
    const [first, name] = [PH.firstName(holder), PH.T(holder)]
    return {
      state,
      text: `${till} · ${locked} · ${TAV.t(`بعهدة ${first}`, `held by ${first}`)}`,
      title: `${till} — ${locked} — ${TAV.t(`الدرج بعهدة ${name}`, `drawer held by ${name}`)}`,
    }
  }
  const isOpen = state === 'open'
  const user = who && PH.whoName(who)
  const name = user ? `${PH.T(user)} · ${PH.roleText(PH.session().role)}` : TAV.t('لا أحد', 'nobody')
  return {
    state,
    text: [till, isOpen ? user && PH.firstName(user) : closed()].filter(Boolean).join(' · '),
    ...(isOpen && { time: since }),
    title: `${till} — ${TAV.t('المستخدم الحالي: ', 'Current user: ')}${name} — ${isOpen ? openSince(since) : shiftClosed()}`,
  }
}

function tillsInView(): Said {
  const tills = PH.devRows()
  const state = tills.length && tills.every(({ open }) => open) ? 'open' : 'closed'
  const [branch, ...others] = PH.scIds()
  if (!branch || others.length || tills.length > 1) {
    const text = howManyOpen(tills)
    return { state, text, title: text }
  }
  const { open, since } = PH.shv(branch)
  return open
    ? { state, text: '', time: since, title: openSince(since) }
    : { state, text: closed(), title: shiftClosed() }
}

const closed = () => TAV.t('مغلقة', 'Closed')
const shiftClosed = () => TAV.t('الوردية مغلقة', 'Shift closed')
const openSince = (time: string) => TAV.t(`الوردية مفتوحة منذ ${time}`, `Shift open since ${time}`)
