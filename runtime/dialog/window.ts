import { once } from 'node:events'
import { screen } from '../screen.ts'
import { BrowserWindow } from '../window.ts'
import { textHeight } from './message.ts'
import { dialogPage } from './page.ts'

interface DialogWindow {
  parent?: BrowserWindow
  title: string
  arabic: boolean
  width: number
  /** Left out: as high as its text. */
  height?: number
}

/** Runs a function of the page with this value; answers nothing when the window was closed. */
type Ask = <View, Answer>(question: (view: View) => Promise<Answer>, view: View) => Promise<Answer | undefined>

/** Opens a dialog over its parent and closes it when `lead` has asked the person all it has to. */
export async function openDialog<Answer>(options: DialogWindow, lead: (ask: Ask) => Promise<Answer>) {
  const { parent, title, arabic, width, height } = options
  const window = new BrowserWindow({
    type: 'dialog',
    parent,
    modal: Boolean(parent),
    title,
    show: false,
    width,
    height,
  })
  const closed = once(window, 'closed').then(() => undefined)
  const page = Buffer.from(dialogPage(title, arabic)).toString('base64')
  // Fails when the window closes at once, with its parent: that answers the question, too.
  await window.loadURL(`data:text/html;base64,${page}`).catch(() => {})
  try {
    return await lead((question, view) => {
      const answer = ask(window, question, view)
      if (!window.isVisible()) void show(window, options)
      return Promise.race([answer, closed])
    })
  } finally {
    window.destroy()
  }
}

function ask<View, Answer>({ webContents }: BrowserWindow, question: (view: View) => Promise<Answer>, view: View) {
  const code = `${question.name}(${JSON.stringify(view)})`
  return new Promise<Answer>((answer) => {
    const put = () => void webContents.executeJavaScript(code).then(answer, () => {})
    put()
    // A reload takes the question away with the page.
    webContents.on('did-finish-load', put)
  })
}

/** The window appears when its content stands. */
async function show(window: BrowserWindow, { parent, width, height }: DialogWindow) {
  const measured = height ?? (await window.webContents.executeJavaScript(`${textHeight.name}()`).catch(() => 0))
  if (window.isDestroyed()) return
  window.setContentSize(width, measured)
  const { x, y, ...space } = parent?.getBounds() ?? screen.getPrimaryDisplay().workArea
  const size = window.getBounds()
  window.setBounds({
    x: Math.round(x + (space.width - size.width) / 2),
    // A little above the middle, where one looks first.
    y: Math.round(y + (space.height - size.height) / 3),
  })
  window.show()
}
