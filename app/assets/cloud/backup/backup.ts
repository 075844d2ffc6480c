// `TAVBACKUP`: the settings tab of the copies of this PC's data. It shows whether they are sound, and asks the shell,
// which makes them, chooses every path and asks every question.
import './backup.css'
import type { BackupAnswer } from '../../../../desktop/bridge/calls/backup.ts'
import { draw } from '../../draw.ts'
import { controlOf, showFault } from '../../forms/fields.ts'
import { html } from '../../markup.ts'
import { on } from '../../shell/dispatch.ts'
import type { PageShell } from '../../shell/ph.ts'
import type {} from '../../toolkit/toolkit.ts'
import type { Pair } from '../../wording/pair.rules.ts'
import type {} from '../account.rules.ts'
import type {} from '../boot.ts'
import type {} from '../desktop.ts'
import { cards, timeOf } from './cards.ts'
import { passwordSheet } from './password-sheet.ts'
import { type BackupStatus, faultText, healthOf } from './status.rules.ts'

declare global {
  var TAVBACKUP: { tab(ph: PageShell): void; health(status: unknown): { ok: boolean; text: string } } | undefined
}

/** What the person has opened and typed on the tab. It outlives every drawing. */
export interface Opened {
  /** The form for a new recovery password, with the present one. */
  password?: { old: string; text: string }
  /** The form for restoring a file, with the file's password. */
  file?: { code: string }
  /** Every copy is listed. */
  all?: boolean
}

const TAB = 'set:bk'
const FRESH_MS = 30_000
const MOMENT_MS = 250
const SHORTEST = 10

export function install() {
  const { tavrelDesktop: shell, TAVBOOT: boot } = globalThis
  if (!shell?.backup || !boot.on || boot.place.kind !== 'pharmacy' || globalThis.TAVBACKUP) return
  globalThis.TAVBACKUP = { tab: createTab(), health }
  TAVBACKUP?.tab(PH)
}

function health(status: unknown) {
  const { tone, text, at } = healthOf(soundStatus(status), TAVTIME.now())
  return { ok: tone === 'ok', text: TAV.t(...text) + (at ? timeOf(at) : '') }
}

const soundStatus = (answer: unknown) =>
  (answer as BackupStatus | undefined)?.ok === true ? (answer as BackupStatus) : undefined

/** Answers what adds the tab, once, for who may manage the copies. */
function createTab() {
  let answer: BackupAnswer | undefined
  let askedAt = 0
  /** The name of the button whose request is under way. */
  let busy: string | undefined
  /** It takes longer than a moment. What is over at once shows nothing of it, which would only flash. */
  let isLong = false
  const opened: Opened = {}
  const bridge = () => globalThis.tavrelDesktop?.backup
  const place = () => document.getElementById('tavBk')
  const isSeen = () => PH.shown('settings') && PH.tabOn(TAB)

  return (ph: PageShell) => {
    const account = globalThis.TAVACCOUNT
    if (place() || !ph.addTab || !(account?.manager || account?.owner || account?.offline)) return
    ph.addTab(
      'set',
      'bk',
      'database-backup',
      ['النسخ الاحتياطي', 'Backups'],
      html`<div class="bk" id="tavBk"></div>`,
      show,
    )
    listen()
    void ask()
  }

  function listen() {
    on({
      actions: [
        ['[data-bk="now"]', () => request('now', (backup) => backup.now(), ['أُخذت نسخة', 'Backup made'])],
        ['[data-bk="password"]', () => openPassword(!opened.password)],
        ['[data-bk="suggest"]', suggest],
        ['[data-bk="print"]', print],
        ['[data-bk="save"]', () => savePassword(false)],
        ['[data-bk="lost"]', () => savePassword(true)],
        ['[data-bk="folder"]', () => request('folder', (backup) => backup.folder('choose'))],
        ['[data-bk="stop"]', () => request('stop', (backup) => backup.folder('clear'))],
        ['[data-bk="export"]', () => request('export', (backup) => backup.export(), savedFile)],
        ['[data-bk="logs"]', () => request('logs', () => saveSupportFile(), ['حُفظ الملف', 'File saved'])],
        ['[data-bk="all"]', showAll],
        ['[data-bk="from-file"]', () => openFile(true)],
        ['[data-bk="file"]', restoreFile],
        ['[data-bk-copy]', (button) => restoreCopy(button.dataset.bkCopy ?? '')],
      ],
      typing: [['#tavBk input', typed]],
    })
    place()?.addEventListener('submit', (event) => event.preventDefault())
    place()?.addEventListener('keydown', ({ key, target }) => {
      const form = key === 'Escape' && (target as Element).closest('form')
      if (form) form.matches('.bk-password') ? openPassword(false) : openFile(false)
    })
    for (const event of ['viewchange', 'tabchange'] as const) document.addEventListener(event, refresh)
    // The shell has made a copy by itself, or written one to the second folder.
    bridge()?.onChange(() => {
      askedAt = 0
      if (isSeen() && !busy) void ask()
    })
  }

  async function ask() {
    askedAt = Date.now()
    answer = (await bridge()
      ?.status()
      .catch(() => undefined)) ?? { ok: false }
    show()
  }

  function refresh() {
    if (isSeen() && Date.now() - askedAt > FRESH_MS && !opened.password && !opened.file && !busy) void ask()
  }

  function show() {
    const container = place()
    if (!container) return
    draw(container, cards({ answer, status: soundStatus(answer), opened, isBusy: isLong }))
    // Set on what stands there, since a card waits with its drawing while somebody types in it.
    for (const button of container.querySelectorAll('button')) {
      button.ariaDisabled = isLong ? 'true' : null
      button.ariaBusy = isLong && (button.dataset.bk ?? button.dataset.bkCopy) === busy ? 'true' : null
    }
    refresh()
  }

  /** Answers whether it succeeded. The shell may take as long as the person does. */
  async function request(
    name: string,
    send: (backup: NonNullable<ReturnType<typeof bridge>>) => Promise<BackupAnswer>,
    told?: Pair | ((answer: BackupAnswer) => Pair),
    fields: Partial<Record<string, string>> = {},
  ) {
    const backup = bridge()
    if (busy !== undefined || !backup) return false
    busy = name
    for (const field of PH.$$('#tavBk [data-field]')) showFault(field)
    const patience = setTimeout(() => {
      isLong = true
      show()
    }, MOMENT_MS)
    const { ok, cancelled, error, ...more } = await send(backup).catch((): BackupAnswer => ({ ok: false }))
    clearTimeout(patience)
    busy = undefined
    isLong = false
    show()
    if (ok && told) TAV.toast(TAV.t(...(typeof told === 'function' ? told({ ok, ...more }) : told)))
    if (!ok && !cancelled) refuse(error, fields[error ?? ''])
    void ask()
    return ok
  }

  /** Says it at its field too, where one is to blame. */
  function refuse(word: string | undefined, name?: string) {
    const fault = faultText(word)
    TAV.toast(TAV.t(...fault), 'info')
    const field = name && place()?.querySelector(`[data-field="${name}"]`)
    if (!field) return
    showFault(field, fault)
    controlOf(field).focus()
    controlOf(field).select()
  }

  function typed(input: HTMLInputElement) {
    const field = input.closest('[data-field]')
    if (field) showFault(field)
    if (input.name === 'old' && opened.password) opened.password.old = input.value
    if (input.name === 'text' && opened.password) opened.password.text = input.value
    if (input.name === 'code' && opened.file) opened.file.code = input.value
  }

  /** The focus goes first: a card in which somebody types is not drawn. */
  function change(next: Opened, from: string, to: string) {
    if (busy !== undefined) return
    focus(from)
    Object.assign(opened, next)
    show()
    focus(to)
  }

  function focus(selector: string) {
    place()?.querySelector<HTMLElement>(selector)?.focus()
  }

  function openPassword(open: boolean) {
    const button = '[data-bk="password"]'
    change({ password: open ? { old: '', text: '' } : undefined }, button, open ? '.bk-password input' : button)
  }

  function openFile(open: boolean) {
    const [from, to] = ['[data-bk="file"]', open ? '[name="code"]' : '[data-bk="from-file"]']
    change({ file: open ? { code: '' } : undefined }, from, to)
  }

  function showAll() {
    change({ all: true }, '[data-bk="all"]', '[data-bk-copy]')
  }

  async function suggest() {
    let code: unknown
    const isMade = await request('suggest', async (backup) => {
      const answer = await backup.newCode()
      code = answer.code
      return answer
    })
    if (!isMade || !opened.password) return
    opened.password.text = String(code)
    show()
    // Selected, it can be copied at once.
    focus('[name="text"]')
    place()?.querySelector<HTMLInputElement>('[name="text"]')?.select()
  }

  function newPassword() {
    const text = opened.password?.text.trim() ?? ''
    if (text.length >= SHORTEST) return text
    refuse('short', 'text')
  }

  async function savePassword(isLost: boolean) {
    const text = busy === undefined && newPassword()
    if (!text) return
    const old = !isLost && soundStatus(answer)?.code ? (opened.password?.old ?? '') : null
    const isSaved = await request(
      isLost ? 'lost' : 'save',
      (backup) => backup.setCode(text, old, isLost ? { lost: true } : undefined),
      ['حُفظت كلمة الاسترداد — احتفظ بها خارج هذا الحاسوب', 'Recovery password saved — keep it outside this PC'],
      { short: 'text', old: 'old' },
    )
    if (isSaved) openPassword(false)
  }

  function print() {
    const text = busy === undefined && newPassword()
    if (text) void TAV.printContent(passwordSheet(text))
  }

  function restoreFile() {
    const code = opened.file?.code.trim() ?? ''
    // Without one the shell would refuse the file only after it was chosen.
    if (code) void request('file', (backup) => backup.restore({ code }), undefined, { code: 'code' })
    else refuse('code', 'code')
  }

  function restoreCopy(id: string) {
    if (busy !== undefined || !soundStatus(answer)?.list.some((copy) => copy.id === id)) return
    try {
      if (TAVBOOT.on) TAVBOOT.saveOut(true, true)
    } catch {}
    void request(id, (backup) => backup.restore({ id }))
  }
}

async function saveSupportFile(): Promise<BackupAnswer> {
  return { ...(await globalThis.tavrelDesktop?.logs.save(TAV.lang)) } as BackupAnswer
}

/** The path keeps its direction among Arabic words. */
function savedFile({ path }: BackupAnswer): Pair {
  const where = path ? `: \u2066${path}\u2069` : ''
  return [`حُفظ الملف${where}`, `File saved${where}`]
}
