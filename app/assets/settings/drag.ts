// Dragging a row of a list to another place in it.
import { countColumns } from './commands.ts'
import { knownItems, listOf } from './model.ts'

export function readDrags() {
  // Set from dragstart to dragend. It stays undefined when something other than a row is dragged,
  // and the other handlers then leave the event alone.
  let dragged: HTMLElement | undefined
  const marks = { dragged: 'cu-drag', target: 'cu-over' }
  const clear = (mark: string) => {
    for (const row of document.querySelectorAll(`.${mark}`)) row.classList.remove(mark)
  }

  document.addEventListener('dragstart', ({ target, dataTransfer }) => {
    dragged = rowOf(target)
    if (!dragged || !dataTransfer) return
    dragged.classList.add(marks.dragged)
    dataTransfer.effectAllowed = 'move'
    dataTransfer.setData('text/plain', '') // without any data some systems start no drag
  })
  document.addEventListener('dragover', (event) => {
    const row = rowOf(event.target)
    if (!dragged || !row) return
    // Cleared before the lists are compared, so the last mark also goes when the pointer moves on
    // to a row of another list.
    clear(marks.target)
    if (row.parentElement !== dragged.parentElement) return
    // Without this the browser allows no drop here. Rows of other lists return earlier and so
    // refuse it.
    event.preventDefault()
    if (row !== dragged) row.classList.add(marks.target)
  })
  document.addEventListener('drop', (event) => {
    const row = rowOf(event.target)
    if (!dragged || !row) return
    event.preventDefault()
    drop(dragged.dataset.cuRow ?? '', row.dataset.cuRow ?? '')
  })
  // Comes after a drop and after a drag that was given up, so both are cleaned up here.
  document.addEventListener('dragend', () => {
    dragged = undefined
    clear(marks.dragged)
    clear(marks.target)
  })
}

/**
 * Both rows are screen|key|id. Dropping nav|items|a on nav|items|b places a; a differing screen or
 * key, or the same id, changes nothing.
 */
function drop(dragged: string, target: string) {
  const [screen = '', key = '', id = ''] = dragged.split('|')
  const [targetScreen, targetKey, targetId = ''] = target.split('|')
  if (screen !== targetScreen || key !== targetKey || id === targetId) return
  const list = listOf(screen, key)
  if (!list) return
  if (list.group && list.group(id) !== list.group(targetId)) {
    TAV.toast(TAV.t('الرابط يُرتَّب داخل مجموعته', 'A link is reordered inside its own group'), 'info')
    return
  }
  countColumns(screen, list)
  PH.ui.place(screen, key, id, targetId, knownItems(list))
}

const rowOf = (target: EventTarget | null) =>
  target instanceof Element ? (target.closest<HTMLElement>('[data-cu-row][draggable]') ?? undefined) : undefined
