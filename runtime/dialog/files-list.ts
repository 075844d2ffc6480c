/*
 * Builds the list of files and folders as elements of the page. The selection lives in the rows'
 * ariaSelected, and changes go through pick, which reports the selected entries. Rows and entries
 * are matched by index, so both must keep the same order.
 */
import { element, icon } from './elements.ts'
import type { FileEntry, FileView } from './files-page.ts'

/** In the page: the folder's content, for the mouse and the keyboard. */
export function fileList(view: FileView, select: (entries: FileEntry[]) => void, open: (entry: FileEntry) => void) {
  const { entries, many, mode } = view
  const arabic = document.dir === 'rtl'
  if (!entries.length) {
    const [ar, en] = mode === 'folder' ? ['لا مجلدات هنا', 'No folders here'] : ['لا ملفات هنا', 'No files here']
    return element('div', { className: 'empty' }, arabic ? ar : en)
  }
  const rows = entries.map(fileRow)
  const list = element('div', { className: 'list', role: 'listbox', ariaMultiSelectable: String(many) }, ...rows)
  let anchor = 0

  // With Shift, selects from the anchor to the index: anchor 2 and a click on 5 give rows 2 to 5,
  // then a click on 1 gives 1 and 2. Ctrl or Meta flips one row and leaves the others, even with
  // Shift held.
  const pick = (index: number, event?: MouseEvent | KeyboardEvent) => {
    const from = many && event?.shiftKey ? anchor : index
    const adds = many && (event?.ctrlKey || event?.metaKey)
    for (const [at, row] of rows.entries()) {
      const inside = at >= Math.min(from, index) && at <= Math.max(from, index)
      const was = row.ariaSelected === 'true'
      row.ariaSelected = String(adds ? was !== (at === index) : inside)
      // Just one row can be reached with Tab; the arrow keys move on from there.
      row.tabIndex = at === index ? 0 : -1
    }
    // A Shift range leaves the anchor in place, so the next one starts from the same row.
    if (from === index) anchor = index
    rows[index]?.focus()
    select(entries.filter((_, at) => rows[at]?.ariaSelected === 'true'))
  }
  // Gives -1 for a click beside the rows, which the handlers must bear.
  const indexOf = (event: Event) => rows.findIndex((row) => row.contains(event.target as Node))

  list.onclick = (event) => indexOf(event) >= 0 && pick(indexOf(event), event)
  list.ondblclick = (event) => {
    const entry = entries[indexOf(event)]
    if (entry) open(entry)
  }
  list.onkeydown = (event) => {
    const index = indexOf(event)
    const last = entries.length - 1
    // These may lie outside the list and are clamped below: PageUp on row 3 gives -7, then 0.
    const moves: Record<string, number> = {
      ArrowUp: index - 1,
      ArrowDown: index + 1,
      PageUp: index - 10,
      PageDown: index + 10,
      Home: 0,
      End: last,
    }
    const to = moves[event.key]
    const entry = entries[index]
    // An Enter still held down from the work before opens nothing.
    if (event.key === 'Enter' && entry && !event.repeat) open(entry)
    else if (event.key === ' ') pick(index, event)
    else if (to !== undefined && !event.altKey) pick(Math.min(last, Math.max(0, to)), event)
    else return
    // Keys not handled here have returned already and keep their usual effect, such as Tab.
    event.preventDefault()
  }

  // Picking calls select before the list is returned, so the caller must be ready for it.
  const before = entries.findIndex((entry) => entry.name === view.selected)
  if (before >= 0) pick(before)
  else rows[0]?.setAttribute('tabindex', '0')
  return list
}

/** In the page: one file or folder. */
export function fileRow({ name, isFolder, size, changed }: FileEntry) {
  // A size of 5242880 gives power 2 and '5.0 MB'. An empty file counts as 1 here, since the
  // logarithm of 0 is -Infinity.
  const power = Math.min(3, Math.floor(Math.log2(Math.max(size, 1)) / 10))
  const amount = `${(size / 1024 ** power).toFixed(power > 1 ? 1 : 0)} ${['B', 'KB', 'MB', 'GB'][power]}`
  const time = new Date(changed).toLocaleString('en-GB', { dateStyle: 'short', timeStyle: 'short' })
  // After an Arabic name, a number and the ending would change places.
  const latin = name.search(/[!-~]*$/)
  // The trailing run of ASCII without spaces, such as '2024.pdf', is isolated from left to right.
  // The pattern also matches nothing at the end, so the index is never -1.
  return element(
    'div',
    { role: 'option', tabIndex: -1, ariaSelected: 'false' },
    icon(isFolder ? 'folder' : 'file', 16),
    element(
      'span',
      { dir: 'auto', title: name },
      name.slice(0, latin),
      element('bdi', { dir: 'ltr' }, name.slice(latin)),
    ),
    element('small', { dir: 'ltr' }, time.replace(',', '')),
    element('small', { dir: 'ltr' }, isFolder ? '' : amount),
  )
}
