import { element, icon } from './elements.ts'

export interface Message {
  type: string
  message: string
  detail: string
  buttons: string[]
  defaultId: number
  cancelId: number
}

/** In the page: shows the message until a button is chosen, and answers with its place in the list. */
export function askMessage({ type, message, detail, buttons, defaultId, cancelId }: Message) {
  return new Promise<number>((answer) => {
    // A line of the other language keeps the order of its words.
    const lines = (text: string) =>
      text.split('\n').map((line) => element('span', { dir: /[\u0600-\u06ff]/.test(line) ? 'rtl' : 'ltr' }, line))
    const texts = element('div', { className: 'text' }, element('h1', {}, ...lines(message)))
    if (detail) texts.append(element('div', { className: 'detail' }, ...lines(detail)))

    const choices = buttons.map((label, index) => element('button', { onclick: () => answer(index) }, label))
    const main = choices[defaultId]
    if (main) main.className = 'main'
    // The main button stands outermost.
    const ordered = main ? [...choices.filter((choice) => choice !== main), main] : choices

    document.body.replaceChildren(
      element('main', { className: 'message' }, ...(type === 'none' ? [] : [icon(type, 22)]), texts),
      element('footer', {}, ...ordered),
    )
    document.onkeydown = (event) => {
      // A key still held down from the work before must not answer.
      if (event.repeat && event.key === 'Enter') event.preventDefault()
      else if (event.key === 'Escape') answer(cancelId)
      else if (event.key === 'Enter' && document.activeElement === document.body) answer(defaultId)
    }
    main?.focus()
  })
}

/** In the page: the height that its text needs. */
export function textHeight() {
  document.body.style.height = 'auto'
  const { offsetHeight } = document.body
  document.body.style.height = ''
  return Math.min(offsetHeight, screen.availHeight - 80)
}
