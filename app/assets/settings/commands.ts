// What a press on a settings control does. Any screen may build settings rows of its own from these marks.
import { safeStorage } from '../cloud/safe-storage.ts'
import { showTheme } from '../theme.ts'
import { toggleDrawer } from './drawer.ts'
import { knownItems, type ListSection, listOf } from './model.ts'
import { pinned } from './side-nav.ts'

/**
 * The mark is the name in the element's dataset, in camel case; act gets what stands in that
 * attribute, or an empty string when nothing does.
 */
type Command = [mark: string, act: (value: string, element: HTMLElement) => void]

/**
 * The listeners sit on the document, so controls drawn later answer without being wired up.
 */
export function readCommands(redraw: () => void) {
  const commands: Command[] = [
    ['cuSet', (value) => PH.ui.set(...halves(value))],
    ['cuFlag', (path, element) => PH.ui.set(path, element.ariaChecked !== 'true')],
    ['cuSw', switchItem],
    ['cuMv', moveItem],
    ['cuPin', pinLink],
    ['cuLock', (path) => PH.ui.lock(path, !PH.ui.locked(path))],
    ['cuAsuser', () => PH.ui.preview(!PH.ui.state().asUser)],
    ['cuReset', reset],
    ['cuOpen', toggleDrawer],
    ['cuClose', () => PH.ui.close()],
    ['cuLang', (language) => language !== TAV.lang && TAV.setLang(language)],
    [
      'cuTheme',
      (theme) => {
        chooseTheme(theme)
        // The theme is written straight to storage and not through PH.ui, so the controls are
        // drawn again by hand.
        redraw()
      },
    ],
    ['themeToggle', () => setTimeout(redraw)], // the page's own switch acts on the same click
  ]
  document.addEventListener('click', ({ target }) => {
    if (!(target instanceof Element)) return
    // Each mark is looked for on its own, from the target outwards: one press can run several
    // commands, in the order of the list.
    for (const [mark, act] of commands) {
      // A selector needs dashes where the dataset has capitals: cuMv becomes [data-cu-mv].
      const element = target.closest<HTMLElement>(
        `[data-${mark.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)}]`,
      )
      if (element) act(element.dataset[mark] ?? '', element)
    }
  })
  document.addEventListener('change', ({ target }) => {
    if (!(target instanceof HTMLSelectElement)) return
    if (target.matches('[data-cu-role]')) PH.ui.setRole(target.value)
    if (target.matches('[data-cu-br]')) PH.ui.setBranch(target.value)
  })
}

/**
 * The row is screen|key|id, such as nav|items|reports. A row whose list is no longer among the
 * screen's sections does nothing.
 */
function switchItem(row: string) {
  const [screen = '', key = '', id = ''] = row.split('|')
  const list = listOf(screen, key)
  if (!list) return
  // Comes before the switch, so that the change is made to settings counted for the present
  // columns and doesn't end with the old ones.
  countColumns(screen, list)
  PH.ui.toggle(screen, key, id, undefined, knownItems(list))
}

function moveItem(row: string) {
  const [screen = '', key = '', id = '', direction] = row.split('|')
  const list = listOf(screen, key)
  if (!list) return
  countColumns(screen, list)
  // Only -1 moves an item up; a missing direction counts as down. The group goes along because a
  // link moves only among its own.
  PH.ui.move(screen, key, id, direction === '-1' ? -1 : 1, knownItems(list), list.group)
}

/** Column settings made for another number of columns end with the first change. */
export function countColumns(screen: string, { columns }: ListSection) {
  // The first two characters are cut unchecked, so a list with columns needs a screen that starts
  // with t:.
  if (columns !== undefined) PH.ui.countColumns(screen.slice('t:'.length), columns)
}

function pinLink(id: string) {
  // Unpinning filters the link out and pinning puts it last: with a and b pinned, two presses on a
  // leave b, a.
  const pins = pinned()
  PH.ui.set('nav.pin', pins.includes(id) ? pins.filter((each) => each !== id) : [...pins, id])
}

/**
 * An empty screen stands for the whole interface. The message about locks goes before the other
 * two.
 */
function reset(screen: string) {
  const isHeld = PH.ui.reset(screen)
  TAV.toast(
    isHeld
      ? TAV.t('عاد كل شيء إلى الافتراضي، إلا ما قفله المدير', 'Back to default, except what the manager has locked')
      : screen
        ? TAV.t('عادت الشاشة إلى تخطيطها الافتراضي', 'The screen is back to its default layout')
        : TAV.t('عادت الواجهة كلها إلى الافتراضي', 'The whole interface is back to default'),
  )
}

function chooseTheme(theme: string) {
  showTheme(theme === 'dark')
  safeStorage.write(PH.themeKey ?? 'tavrel.ph.theme', theme)
}

/**
 * Only the first bar splits, so the value may hold more of them; g.font|m gives g.font and m. The
 * value stays text, which is why switches have cuFlag.
 */
function halves(value: string): [path: string, value: string] {
  const bar = value.indexOf('|')
  return [value.slice(0, bar), value.slice(bar + 1)]
}
