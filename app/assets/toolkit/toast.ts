/*
 * Shows messages in one status element, made at the first message and reused afterwards, with a
 * single timer that starts anew at each message.
 */
import { elements } from '../draw.ts'
import { html, ico } from '../markup.ts'

const SHOWN_MS = 3200

let line: HTMLElement | undefined
let hiding: ReturnType<typeof setTimeout> | undefined

export function showToast(message: string, kind?: string) {
  line ??= addLine()
  const info = kind === 'info'
  // The info icon is put in once and stays; later messages only switch the class.
  if (info && !line.querySelector('.t-info')) {
    line.prepend(elements(ico('info')))
    line.firstElementChild?.classList.add('t-info')
  }
  line.classList.toggle('info', info)
  const text = line.querySelector('span')
  if (text) text.textContent = message
  line.classList.add('show')
  // A dialog lies above the page: only what is opened after it shows above the dialog.
  line.hidePopover()
  line.showPopover()
  // Otherwise the timer of an earlier message would hide this one too soon.
  clearTimeout(hiding)
  hiding = setTimeout(hide, SHOWN_MS)
}

function hide() {
  line?.classList.remove('show')
  line?.hidePopover()
}

function addLine() {
  document.body.append(
    elements(html`<div class="toast" role="status" popover="manual">${ico('circle-check')}<span></span></div>`),
  )
  return document.body.lastElementChild as HTMLElement
}
