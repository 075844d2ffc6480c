import type { PrintOptions } from '../../../desktop/bridge/calls/paper.ts'
import type {} from '../cloud/desktop.ts'
import { elements } from '../draw.ts'
import type { Markup } from '../markup.ts'
import { pageSize } from './paper.rules.ts'

export interface PrintChoice extends Pick<PrintOptions, 'paper' | 'landscape' | 'kind'> {
  /** 2 prints the content twice; anything else once. */
  copies?: number
  /** Without the inner margin. */
  edgeToEdge?: boolean
}

/** How long a print waits for its pictures and fonts. */
const LOADING_MS = 4000

let printing = false

export async function printContent(content: Markup | Element | null | undefined, choice: PrintChoice = {}) {
  if (printing || !content || !String(content)) return false
  printing = true
  const host = hostFor(content, choice)
  const rule = document.createElement('style')
  rule.textContent = `@page { size: ${pageSize(choice.paper, choice.landscape)}; margin: 0 }`
  try {
    document.head.append(rule)
    document.body.append(host)
    document.body.classList.add('tav-printing')
    await loaded(host)
    const { ok, cancelled } = await print(choice)
    if (ok || cancelled) return ok
  } catch (error) {
    console.error('Could not print', error)
  } finally {
    host.remove()
    rule.remove()
    document.body.classList.remove('tav-printing')
    printing = false
  }
  TAV.toast(TAV.t('تعذّرت الطباعة', 'Could not print'), 'info')
  return false
}

function hostFor(content: Markup | Element, { copies, edgeToEdge }: PrintChoice) {
  const host = document.createElement('div')
  host.className = edgeToEdge ? 'tav-print tav-print-edge' : 'tav-print'
  for (let copy = 0; copy < (copies === 2 ? 2 : 1); copy++) {
    const sheet = document.createElement('div')
    sheet.className = 'tav-print-sheet'
    sheet.append(content instanceof Element ? content.cloneNode(true) : elements(content))
    host.append(sheet)
  }
  return host
}

/** Paper shows what is there at once: a logo or a font that comes later would be missing on it. */
function loaded(host: Element) {
  const pictures = Array.from(host.querySelectorAll('img'), (picture) => picture.decode().catch(() => {}))
  host.getBoundingClientRect() // laying it out asks for its fonts
  const limit = new Promise((resolve) => setTimeout(resolve, LOADING_MS))
  return Promise.race([Promise.all([document.fonts.ready, ...pictures]), limit])
}

async function print({ paper, landscape, kind }: PrintChoice): Promise<{ ok: boolean; cancelled?: boolean }> {
  const desktop = globalThis.tavrelDesktop
  if (desktop) return desktop.print({ paper, landscape, kind })
  window.print()
  return { ok: true }
}
