/*
 * Walks the disk on behalf of a dialog, one question at a time. The whole state is a `Place`:
 * `draw` turns it into a view, `ask` brings back a step, and `follow` makes of both either the
 * final paths or the next `Place`. A `Place` is copied and not changed, so a step that fails leads
 * back to the same folder with a problem to show. Errors from the disk end up as such a problem,
 * an empty list or a missing entry, and do not end the dialog.
 */
import { existsSync } from 'node:fs'
import { readdir, stat } from 'node:fs/promises'
import { homedir } from 'node:os'
import { basename, dirname, join, resolve } from 'node:path'
import type { FileFilter } from 'electron'
import type { FileEntry, FilePlace, FileStep, FileView } from './files-page.ts'

export interface FileRequest {
  mode: 'open' | 'folder' | 'save'
  many: boolean
  /**
   * Whether names that start with a dot are listed.
   */
  hidden: boolean
  arabic: boolean
  defaultPath: string
  filters: FileFilter[]
}

/**
 * Leads a person through the folders of the disk to what they look for. `ask` shows a view and answers with
 * the person's next step, or with nothing when the dialog was closed. No paths mean that nothing was chosen.
 */
export async function chooseFiles(request: FileRequest, ask: (view: FileView) => Promise<FileStep | undefined>) {
  let place = await start(request.defaultPath)
  for (;;) {
    const step = await ask(await draw(request, place))
    if (!step) return []
    const next = await follow(request, place, step)
    // An array is the final answer; a `Place` means another round.
    if (Array.isArray(next)) return next
    place = next
  }
}

/** Where the person is, and what the dialog has to say there. */
interface Place {
  folder: string
  name: string
  selected: string
  filter: number
  problem: string
  /** The file that would be replaced, while that is being asked. */
  replace: string
}

/**
 * A relative path counts from Downloads, or from the home folder when there is no Downloads. So
 * “new.csv” shows Downloads with that name filled in. If the folder of the path does not exist,
 * the usual folder is shown, but the name is kept.
 */
async function start(defaultPath: string): Promise<Place> {
  const downloads = join(homedir(), 'Downloads')
  const usual = existsSync(downloads) ? downloads : homedir()
  const path = resolve(usual, defaultPath)
  const inside = (await look(path))?.isDirectory()
  const folder = inside ? path : dirname(path)
  const name = inside ? '' : basename(path)
  const there = (await look(folder))?.isDirectory()
  return { folder: there ? folder : usual, name, selected: name, filter: 0, problem: '', replace: '' }
}

async function draw(request: FileRequest, place: Place): Promise<FileView> {
  const { mode, many, filters } = request
  // The spread has to come first: `replace` is a full path in a `Place`, and the view gets only
  // its last part.
  return {
    ...place,
    mode,
    many,
    trail: trail(place.folder),
    places: places(request),
    entries: await list(request, place),
    filters: filters.map(({ name }) => name),
    replace: basename(place.replace),
  }
}

/** Answers with the chosen paths, or with the place where the search goes on. */
async function follow(request: FileRequest, before: Place, step: FileStep): Promise<string[] | Place> {
  // The path comes from the place before, not from the step. This must stand above the next line,
  // which clears it.
  if (step.replace) return [before.replace]
  // A problem or a question lasts for one view. A step without `replace` therefore counts as a no.
  const place = { ...before, name: step.name, filter: step.filter, selected: '', problem: '', replace: '' }
  if (step.folder) return enter(request, place, resolve(place.folder, step.folder))
  // “~” means the home folder only when it stands alone or before a slash: “~/a.csv” is looked for
  // at home, while “~a.csv” stays a plain name. An absolute path replaces the shown folder.
  const paths = step.chosen.map((name) => resolve(place.folder, name.replace(/^~(?=$|[\\/])/, homedir())))
  if (request.mode === 'save') return paths[0] ? save(request, place, paths[0]) : place
  return open(request, place, paths)
}

async function enter({ mode, arabic }: FileRequest, place: Place, folder: string): Promise<Place> {
  try {
    // Reading the folder, and not just looking at it, also finds the ones that exist but may not
    // be listed.
    await readdir(folder)
  } catch {
    // The root has no last part, so its whole path is named instead.
    const name = basename(folder) || folder
    return { ...place, problem: arabic ? `لا يمكن فتح المجلد «${name}».` : `The folder “${name}” can’t be opened.` }
  }
  // On the way up, the folder that one came from stays in sight.
  const selected = dirname(place.folder) === folder ? basename(place.folder) : ''
  // When saving, the typed name goes along from folder to folder; otherwise it would point to
  // something in the folder that was left.
  return { ...place, folder, selected, name: mode === 'save' ? place.name : '' }
}

async function open(request: FileRequest, place: Place, paths: string[]): Promise<string[] | Place> {
  const wantsFolder = request.mode === 'folder'
  // Choosing nothing takes the shown folder when a folder is wanted, and otherwise shows the same
  // view again.
  if (!paths.length) return wantsFolder ? [place.folder] : place
  for (const path of paths) {
    const found = await look(path)
    if (!found || (wantsFolder && !found.isDirectory())) {
      const name = basename(path)
      return { ...place, problem: request.arabic ? `«${name}» غير موجود.` : `“${name}” was not found.` }
    }
    // A folder among the names is entered, and the other names are dropped.
    if (!wantsFolder && found.isDirectory()) return enter(request, place, path)
  }
  return paths
}

async function save(request: FileRequest, place: Place, typed: string): Promise<string[] | Place> {
  // This comes before the ending is added; otherwise typing “inner” would save “inner.csv” and not
  // enter the folder.
  if ((await look(typed))?.isDirectory()) return enter(request, { ...place, name: '' }, typed)
  const folder = dirname(typed)
  if (!(await look(folder))?.isDirectory()) {
    return { ...place, problem: request.arabic ? `المجلد «${folder}» غير موجود.` : `There is no folder “${folder}”.` }
  }
  // The ending is added before the look at the disk, so “b10” asks about the “b10.csv” that would
  // really be replaced.
  const path = withExtension(typed, request.filters[place.filter])
  return (await look(path)) ? { ...place, replace: path } : [path]
}

/** A typed name without one of the wanted endings gets the first of them. */
function withExtension(path: string, filter?: FileFilter) {
  const [first] = filter?.extensions ?? []
  // With “csv” wanted, “report.v2” becomes “report.v2.csv” and “b9.CSV” stays as it is. Without a
  // filter, or with “*” in it, nothing is added.
  return first === undefined || matches(path, filter) ? path : `${path}.${first}`
}

/**
 * The dot is part of the comparison, so “mycsv” does not count as “csv”. Without a filter every
 * name matches.
 */
function matches(path: string, filter?: FileFilter) {
  const extensions = filter?.extensions ?? ['*']
  return extensions.some((extension) => extension === '*' || path.toLowerCase().endsWith(`.${extension.toLowerCase()}`))
}

async function list({ mode, hidden, filters }: FileRequest, { folder, filter }: Place) {
  const names = await readdir(folder).catch(() => [])
  // Each name gives a list of one entry or none, and `flat` below then drops the empty ones.
  const entries = await Promise.all(
    names.map(async (name): Promise<FileEntry[]> => {
      if (name.startsWith('.') && !hidden) return []
      // Follows links; one that leads nowhere is not shown.
      const found = await look(join(folder, name))
      if (!found) return []
      const isFolder = found.isDirectory()
      // Folders pass any filter, since one has to walk through them to reach the files.
      if (!isFolder && (mode === 'folder' || !matches(name, filters[filter]))) return []
      return [{ name, isFolder, size: found.size, changed: found.mtimeMs }]
    }),
  )
  const { compare } = new Intl.Collator(undefined, { numeric: true })
  // Folders come first; within each group numbers count as numbers, so “b9” stands before “b10”.
  return entries.flat().sort((a, b) => Number(b.isFolder) - Number(a.isFolder) || compare(a.name, b.name))
}

/** The folders from the root down to this one. */
function trail(folder: string): FilePlace[] {
  // The root is its own parent, which ends the recursion: “/a/b” gives “/”, “a” and “b”.
  const parent = dirname(folder)
  return [...(parent === folder ? [] : trail(parent)), { name: basename(folder) || folder, path: folder }]
}

function places({ arabic }: FileRequest): FilePlace[] {
  const home = homedir()
  const usual = [
    { name: arabic ? 'المجلد الرئيسي' : 'Home', path: home },
    { name: arabic ? 'سطح المكتب' : 'Desktop', path: join(home, 'Desktop') },
    { name: arabic ? 'المستندات' : 'Documents', path: join(home, 'Documents') },
    { name: arabic ? 'التنزيلات' : 'Downloads', path: join(home, 'Downloads') },
  ]
  const letters = process.platform === 'win32' ? [...'CDEFGHIJKLMNOPQRSTUVWXYZ'] : []
  const drives = letters.map((letter) => ({ name: `${letter}:`, path: `${letter}:\\` }))
  const root = { name: arabic ? 'الحاسوب' : 'Computer', path: '/' }
  // Only places that exist are offered, such as the drives that are really there on Windows.
  return [...usual, ...(letters.length ? drives : [root])].filter(({ path }) => existsSync(path))
}

/**
 * Any failure of `stat`, not only a missing file, reads as “not there”.
 */
const look = (path: string) => stat(path).catch(() => undefined)
