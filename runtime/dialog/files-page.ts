import { element, icon } from './elements.ts'
import { fileList } from './files-list.ts'

export interface FileView {
  mode: 'open' | 'folder' | 'save'
  many: boolean
  /** The folders from the root down to the one that is shown. */
  trail: FilePlace[]
  places: FilePlace[]
  entries: FileEntry[]
  name: string
  selected: string
  filters: string[]
  filter: number
  problem: string
  /** The name of the file that would be replaced, while that is being asked. */
  replace: string
}

export interface FilePlace {
  name: string
  path: string
}

export interface FileEntry {
  name: string
  isFolder: boolean
  /** Bytes. */
  size: number
  /** Milliseconds since 1970. */
  changed: number
}

/** What the person did: went to a folder, chose names, agreed to replace a file, or only changed the filter. */
export interface FileStep {
  name: string
  filter: number
  folder?: string
  chosen: string[]
  replace?: boolean
}

/** In the page: shows one folder and answers with the next step, or with null when the person gives up. */
export function askFiles(view: FileView) {
  return new Promise<FileStep | null>((answer) => {
    const name = element('input', { value: view.name, dir: 'auto', spellcheck: false, autocomplete: 'off' })
    const filter = element(
      'select',
      { hidden: view.filters.length < 2 },
      ...view.filters.map((text) => new Option(text)),
    )
    filter.selectedIndex = view.filter
    let selected: FileEntry[] = []

    const step = (next: Partial<FileStep>) =>
      answer({ name: name.value, filter: Math.max(0, filter.selectedIndex), chosen: [], ...next })
    const go = (folder?: string) => folder && step({ folder })
    const choose = () => step({ chosen: name.value ? [name.value] : selected.map((entry) => entry.name) })
    const cancel = () => (view.replace ? step({}) : answer(null))

    const select = (entries: FileEntry[]) => {
      selected = entries
      const file = entries.length === 1 && entries[0]?.isFolder === false ? entries[0].name : ''
      if (view.mode !== 'save' || file) name.value = file
      name.placeholder = entries.length > 1 ? entries.map((entry) => entry.name).join(', ') : ''
    }
    const list = fileList(view, select, (entry) => (entry.isFolder ? go(entry.name) : choose()))
    const foot = view.replace
      ? replaceFoot(view.replace, () => step({ replace: true }), cancel)
      : fileFoot(view, name, filter, choose, cancel)
    const rest = [fileTrail(view.trail, go), element('main', { className: 'files' }, filePlaces(view, go), list)]
    for (const part of rest) part.inert = Boolean(view.replace)
    document.body.replaceChildren(...rest, foot)

    filter.onchange = () => step({})
    document.onkeydown = (event) => {
      const { key, target } = event
      const inField = target === name || target === filter
      if (key === 'Escape') cancel()
      else if (view.replace) return
      else if (key === 'Enter' && target === name && !event.repeat) choose()
      else if ((key === 'Backspace' && !inField) || (key === 'ArrowUp' && event.altKey)) go(view.trail.at(-2)?.path)
      else if (/^[^ ]$/u.test(key) && !event.ctrlKey && !event.metaKey && !inField) {
        // Typing anywhere writes a name.
        name.focus()
        name.select()
      }
    }
    startAt(view, name)
  })
}

/** In the page: the focus stands where the person goes on. */
export function startAt(view: FileView, name: HTMLInputElement) {
  const row = document.querySelector<HTMLElement>('[role=option][aria-selected=true]')
  row?.scrollIntoView({ block: 'center' })
  if (view.replace) document.querySelector<HTMLElement>('footer button')?.focus()
  else if (view.mode === 'save' || view.problem) {
    name.focus()
    // The ending stays when the name is typed over.
    name.setSelectionRange(0, view.name.lastIndexOf('.') > 0 ? view.name.lastIndexOf('.') : view.name.length)
  } else (row ?? document.querySelector<HTMLElement>('[role=option]') ?? name).focus()
}

/** In the page: the way from the root to this folder; every part of it can be clicked. */
export function fileTrail(trail: FilePlace[], go: (folder?: string) => void) {
  const arabic = document.dir === 'rtl'
  const parent = trail.at(-2)?.path
  const up = element('button', { className: 'quiet', disabled: !parent, onclick: () => go(parent) }, icon('up', 16))
  up.title = up.ariaLabel = arabic ? 'المجلد الأعلى' : 'Up one folder'
  const parts = trail.map(({ name, path }) => element('button', { className: 'quiet', onclick: () => go(path) }, name))
  return element('header', {}, up, element('nav', { dir: 'ltr' }, ...parts))
}

/** In the page: the folders that people mostly start from. */
export function filePlaces({ places, trail }: FileView, go: (folder?: string) => void) {
  const here = trail.at(-1)?.path
  const buttons = places.map(({ name, path }) => {
    return element('button', { className: path === here ? 'quiet here' : 'quiet', onclick: () => go(path) }, name)
  })
  return element('aside', {}, ...buttons)
}

/** In the page: the name, the kinds of files, and the two ways out. */
export function fileFoot(
  { mode, problem }: FileView,
  name: HTMLInputElement,
  filter: HTMLSelectElement,
  choose: () => void,
  cancel: () => void,
) {
  const arabic = document.dir === 'rtl'
  const words = arabic
    ? { open: 'فتح', folder: 'اختيار', save: 'حفظ' }
    : { open: 'Open', folder: 'Choose', save: 'Save' }
  filter.ariaLabel = arabic ? 'نوع الملفات' : 'Kind of files'
  return element(
    'footer',
    { className: 'fields' },
    element('label', {}, arabic ? 'الاسم' : 'Name', name),
    filter,
    element('p', { className: 'problem', role: 'alert' }, ...(problem ? [icon('error', 16), problem] : [])),
    element('button', { onclick: cancel }, arabic ? 'إلغاء' : 'Cancel'),
    element('button', { className: 'main', onclick: choose }, words[mode]),
  )
}

/** In the page: a file is replaced only after this question. */
export function replaceFoot(file: string, replace: () => void, cancel: () => void) {
  const arabic = document.dir === 'rtl'
  const question = arabic ? `«${file}» موجود من قبل. هل تستبدله؟` : `“${file}” already exists. Replace it?`
  return element(
    'footer',
    { role: 'alertdialog', ariaLabel: question },
    icon('warning', 20),
    element('p', { className: 'ask' }, question),
    element('button', { onclick: cancel }, arabic ? 'إلغاء' : 'Cancel'),
    element('button', { className: 'main danger', onclick: replace }, arabic ? 'استبدال' : 'Replace'),
  )
}
