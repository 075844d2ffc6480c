// `TAVPROBLEMS`: tells the people at this PC what keeps their data from being saved or from reaching the other devices.
// While somebody should see to it, a badge stands in the top bar; it opens the list.
import type { StorageNews } from '../../../../desktop/bridge/calls/storage.ts'
import { draw, elements } from '../../draw.ts'
import { html, ico, type Markup } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import type { AccountBoot } from '../boot.ts'
import type {} from '../client/client.ts'
import type {} from '../desktop.ts'
import type {} from '../live/live.ts'
import type {} from '../release.ts'
import type {} from '../stores.ts'
import { addProblemsDialog, TITLE } from './dialog.ts'
import { isUrgent, type LanFigures, listProblems, type Problem } from './list.rules.ts'

declare global {
  /** Absent in a sample workplace. */
  var TAVPROBLEMS: Problems | undefined
  interface DocumentEventMap {
    /** The page's own saving has begun to fail, or works again. */
    tavsave: CustomEvent<{ ok: boolean; waiting: number }>
  }
}

declare module '../cloud-loader.rules.ts' {
  interface CloudClient {
    /** Absent without a local network. */
    lanInfo?(): LanFigures
  }
}

export interface Problems {
  list(): Problem[]
  /** How many of them somebody should see to. */
  count(): number
  /** Opens the list; not while the page is locked. */
  open(): void
  /** Brings the badge and an open list up to date. */
  paint(): void
}

const PAINT_SOON = 300
const PAINT_EVERY = 30_000
const NEWS = ['tavproblems', 'tavcloud', 'tavlan', 'tavsave', 'langchange']
/** Where account cards say how the sync stands. */
const SYNC_LINES = '#ccSync, #lbcSync, [data-pc-sync]'

export function install() {
  const boot = globalThis.TAVBOOT
  if (boot.on && !globalThis.TAVPROBLEMS) watch(boot)
}

function watch(boot: AccountBoot) {
  /** What the page last said of its own saving. */
  let hasFailed = TAVSTORE.hurt
  let disk: StorageNews['kind'] = 'ok'
  let isPlanned = false

  globalThis.TAVPROBLEMS = { list, count: () => list().filter(isUrgent).length, open, paint }
  const drawDialog = addProblemsDialog(boot, () => TAVPROBLEMS?.paint())
  on({ actions: [['[data-problems]', () => TAVPROBLEMS?.open()]] })
  document.addEventListener('tavsave', ({ detail }) => {
    hasFailed = !detail.ok
  })
  for (const event of NEWS) document.addEventListener(event, paintSoon)
  followDisk()
  setInterval(paint, PAINT_EVERY)
  document.addEventListener('DOMContentLoaded', paint)

  function list() {
    const refused = boot.badList()
    const refusedNet = refused.filter(({ why }) => why === 'net').length
    const layers = globalThis.TAVLIVE?.layers ?? []
    return listProblems({
      isFull: disk === 'full',
      isUnsaved: hasFailed || disk === 'unsaved' || disk === 'damaged' || layers.some((layer) => !layer.ok()),
      refused: refused.length - refusedNet,
      refusedNet,
      waiting: globalThis.TAVACCOUNT?.offline ? undefined : { count: boot.pending(), since: oldest(boot) },
      now: Date.now(),
      skew: TAVTIME.skewed(),
      lan: attempt(() => globalThis.TAVCLOUD?.lanInfo?.()),
      aside: layers.reduce((sum, layer) => sum + (attempt(() => layer.bad().length) ?? 0), 0),
    })
  }

  function open() {
    if (!document.body.hasAttribute('data-ph-locked')) PH.openDlg('tavprob')
  }

  function paint() {
    const problems = list()
    const urgent = problems.filter(isUrgent)
    showBadge(urgent)
    showButtons(urgent.length ? 0 : problems.length)
    drawDialog(problems)
  }

  function paintSoon() {
    if (isPlanned) return
    isPlanned = true
    setTimeout(() => {
      isPlanned = false
      paint()
    }, PAINT_SOON)
  }

  function followDisk() {
    const shell = globalThis.tavrelDesktop
    let hasHeard = false
    const hear = (news: StorageNews | null) => {
      hasHeard = true
      disk = news?.kind ?? 'ok'
      paintSoon()
    }
    shell?.onStorage(hear)
    // What the shell has said meanwhile is newer than its answer.
    void shell?.storage().then((news) => hasHeard || hear(news))
  }
}

/** Stands before the state of the day. */
function showBadge(urgent: Problem[]) {
  const dangers = urgent.filter(({ sev }) => sev === 'danger')
  const [first = urgent[0]] = dangers
  const found = document.querySelector<HTMLElement>('#tavProb')
  if (!first) return found?.remove()
  const badge = found ?? addButton(html`id="tavProb"`, (button) => document.querySelector('.top > .sp')?.after(button))
  const isLost = dangers.some(({ k }) => k !== 'lanout')
  badge.className = `tchip ${dangers.length ? 'danger' : 'warn'}`
  badge.title = TAV.t(...first.text)
  draw(
    badge,
    html`${ico('triangle-alert')}<span>${isLost ? TAV.t('لم يُحفظ!', 'Not saved!') : titleWith(urgent.length)}</span>`,
  )
}

/** Without a badge the list is reached from the account cards. */
function showButtons(count: number) {
  for (const line of document.querySelectorAll(SYNC_LINES)) {
    const card = line.parentElement
    const found = card?.querySelector<HTMLElement>(':scope > [data-problems]')
    if (!count) found?.remove()
    else draw(found ?? addButton(html`class="btn s"`, (button) => card?.append(button)), titleWith(count))
  }
}

function addButton(attributes: Markup, place: (button: HTMLElement) => void) {
  const [button] = elements(html`<button ${attributes} type="button" data-problems data-nocap></button>`).children
  place(button as HTMLElement)
  return button as HTMLElement
}

const titleWith = (count: number) => html`${TAV.t(...TITLE)} (${count})`

/** When the oldest record was made that waits for the server, in ms since 1970. */
const oldest = ({ out }: AccountBoot) =>
  Object.values(out.r).reduce((first, [, , time]) => Math.min(first, time), Number.POSITIVE_INFINITY)

function attempt<T>(step: () => T) {
  try {
    return step()
  } catch {
    return undefined
  }
}
