// The look and the layouts of a device, one document for each kind of page. Several windows share it: each change is
// made to what is stored at that moment, so that none takes back what another window or the manager has just set.
import { defaults, type ListSetting } from './defaults.rules.ts'

type Values = Record<string, unknown>
type Named<T> = Partial<Record<string, T>>

export interface SettingsDocument {
  v: 1
  /** The role whose layout this device shows and edits; not the role of who is signed in. */
  role: string
  /** "*" for all branches. */
  branch: string
  /** Shows the layout as the role has it: locked items cannot be changed. */
  asUser: boolean
  /** For the whole device. */
  g: Values
  /** By role, branch and screen. */
  L: Named<Named<Named<Values>>>
  /** Locked paths by role. */
  locks: Named<Named<1>>
  /** Marks of other modules stay with the document. */
  [other: string]: unknown
}

/** A screen's name, "locks", or "*" for everything. */
export type Changed = string

export interface SettingsHost {
  read(): string | null
  /** May fail: the change then lives as long as the window. */
  write(text: string): void
  changed(what: Changed): void
  /** Whether who uses the page may change what is locked, except while a role's layout is previewed. */
  mayUnlock(): boolean
  /** Somebody tried to change what the manager has locked for this role. */
  refused(): void
  /** Starts from the defaults; what is stored stays until the first change. */
  fresh?: boolean
}

export type SettingsStore = ReturnType<typeof createSettings>

/** The manager's layout is never locked, whatever a page calls that role. */
const MANAGER = 'manager'
const ALL = '*'

/** What the general look shows. Screens keep other settings of the device beside it, which a reset must not take. */
const LOOK = ['font', 'density', 'accent', 'tblmode']

export function createSettings(host: SettingsHost) {
  const live = newDocument()
  let fresh = host.fresh ?? false
  let unsaved: ((document: SettingsDocument) => void)[] = []
  readAgain()

  function readAgain() {
    if (fresh) return
    const text = attempt(host.read)
    if (text === undefined) return // a storage that refuses says nothing about what was set
    replace(live, parse(text))
    for (const edit of unsaved) edit(live)
  }

  function save(what: Changed, edit: (document: SettingsDocument) => void) {
    edit(live)
    unsaved.push(edit)
    const text = JSON.stringify(live)
    replace(live, JSON.parse(text)) // what callers do to their value later is no change of the setting
    attempt(() => {
      host.write(text)
      unsaved = []
      fresh = false
    })
    host.changed(what)
  }

  function write(path: string, value: unknown) {
    const [screen, name] = split(path)
    const { role, branch } = live
    save(screen, (document) => {
      valuesOf(document, screen, role, branch)[name] = value
    })
  }

  function writeList(screen: string, name: string, order: string[], off: ListSetting['off']) {
    write(`${screen}.${name}`, { o: order, off })
  }

  function get(path: string): unknown {
    const [screen, name] = split(path)
    const layers = screen === 'g' ? [live.g] : [live.branch, ALL].map((branch) => live.L[live.role]?.[branch]?.[screen])
    const layer = layers.find((values) => values && Object.hasOwn(values, name))
    return layer ? layer[name] : defaults[path]
  }

  /** The order and the switches of a list, with every known item in it and no other. */
  function list(screen: string, name: string, ids?: string[]) {
    const path = `${screen}.${name}`
    const usual = asList(defaults[path])
    const set = asList(get(path))
    const off = { ...usual.off, ...set.off }
    const known = ids ?? usual.o ?? Object.keys(off)
    const order = (set.o ?? usual.o ?? []).filter((id) => known.includes(id))
    return { o: [...new Set([...order, ...known])], off }
  }

  function locked(path: string) {
    return live.role !== MANAGER && live.locks[live.role]?.[path] === 1
  }

  const keepsLocks = () => live.role !== MANAGER && (live.asUser || !host.mayUnlock())

  function frozen(path: string) {
    return locked(path) && keepsLocks()
  }

  const frozenPaths = () => (keepsLocks() ? { ...live.locks[live.role] } : undefined)

  /** Whether the path may be changed by what is stored now; says so to the person when it may not. */
  function open(path: string) {
    readAgain()
    if (!frozen(path)) return true
    host.refused()
    return false
  }

  return {
    get,
    list,
    locked,
    frozen,
    /** The live document itself. */
    state: () => live,
    role: () => live.role,
    on: (screen: string, name: string, id: string) => !list(screen, name, [id]).off[id],

    /** Answers false when the path is frozen. */
    set(path: string, value: unknown) {
      if (!open(path)) return false
      write(path, value)
      return true
    },

    toggle(screen: string, name: string, id: string, on?: boolean, ids?: string[]) {
      if (!open(`${screen}.${name}.${id}`)) return false
      const { o, off } = list(screen, name, ids)
      writeList(screen, name, o, { ...off, [id]: on === undefined ? !off[id] : !on })
      return true
    },

    /** Switches several items at once. Frozen ones stay as they are. */
    toggleAll(screen: string, name: string, items: string[], on: boolean, ids?: string[]) {
      if (!open(`${screen}.${name}`)) return false
      const { o, off } = list(screen, name, ids)
      const free = items.filter((id) => !frozen(`${screen}.${name}.${id}`))
      writeList(screen, name, o, { ...off, ...Object.fromEntries(free.map((id) => [id, !on])) })
      return true
    },

    /** Moves an item by one place among those of its group. Answers false when it cannot. */
    move(
      screen: string,
      name: string,
      id: string,
      direction: -1 | 1,
      ids?: string[],
      group: (id: string) => unknown = () => '',
    ) {
      if (!open(`${screen}.${name}`)) return false
      const { o: order, off } = list(screen, name, ids)
      const from = order.indexOf(id)
      let to = from + direction
      while (order[to] !== undefined && group(order[to] as string) !== group(id)) to += direction
      if (from < 0 || order[to] === undefined) return false
      order.splice(from, 1)
      order.splice(to, 0, id)
      writeList(screen, name, order, off)
      return true
    },

    /** Puts an item where another stands: after it when it comes from above, before it when it comes from below. */
    place(screen: string, name: string, id: string, target: string, ids?: string[]) {
      if (!open(`${screen}.${name}`)) return false
      const { o: order, off } = list(screen, name, ids)
      const [from, to] = [order.indexOf(id), order.indexOf(target)]
      if (from < 0 || to < 0 || from === to) return false
      order.splice(from, 1)
      order.splice(to, 0, id)
      writeList(screen, name, order, off)
      return true
    },

    /** Column settings name columns by their place, so that they end when the table gets more or fewer. */
    countColumns(table: string, count: number) {
      readAgain()
      const screen = `t:${table}`
      if (get(`${screen}.n`) === count) return
      const { role, branch } = live
      save(screen, (document) => {
        const values = valuesOf(document, screen, role, branch)
        values.n = count
        delete values.cols
      })
    },

    /** Takes settings of a screen back in the layer that is shown now. */
    clear(screen: string, ...names: string[]) {
      readAgain()
      const { role, branch } = live
      const locks = frozenPaths()
      save(screen, (document) => {
        const values = valuesOf(document, screen, role, branch)
        const cleared = Object.fromEntries(Object.entries(values).filter(([name]) => names.includes(name)))
        for (const name of names) delete values[name]
        Object.assign(values, lockedPart(locks, screen, cleared))
      })
    },

    /**
     * One screen of this role, or everything. What screens keep for the device (`g`), such as presets, stays.
     * While a role's layout is previewed, only what that role may change goes: answers whether more is left.
     */
    reset(screen?: string) {
      readAgain()
      const { role } = live
      const locks = frozenPaths()
      let isHeld = false
      save(screen || ALL, (document) => {
        const looks = !screen || screen === 'g' ? LOOK.filter((name) => Object.hasOwn(document.g, name)) : []
        for (const name of looks) {
          if (locks?.[`g.${name}`]) isHeld = true
          else delete document.g[name]
        }
        if (!screen && !locks) Object.assign(document, { L: {}, locks: {} })
        for (const layer of Object.values(document.L[role] ?? {})) {
          for (const [name, values] of Object.entries(layer ?? {})) {
            if (!layer || (screen && !belongs(name, screen))) continue
            const held = lockedPart(locks, name, values)
            if (hasValues(held)) {
              layer[name] = held
              isHeld = true
            } else delete layer[name]
          }
        }
      })
      return isHeld
    },

    /** Whether this role has settings of its own for the screen or its tables. */
    changed: (screen: string) =>
      [live.branch, ALL].some((branch) =>
        Object.entries(live.L[live.role]?.[branch] ?? {}).some(
          ([name, values]) => belongs(name, screen) && Object.keys(values ?? {}).length > 0,
        ),
      ),

    /** Whether a reset of everything would change anything. */
    changedAny: () =>
      LOOK.some((name) => Object.hasOwn(live.g, name)) || [live.L, live.locks].some((part) => hasValues(part)),

    setRole(role: string) {
      readAgain()
      save(ALL, (document) => {
        document.role = role
        if (role === MANAGER) document.asUser = false
      })
    },

    setBranch(branch: string) {
      readAgain()
      save(ALL, (document) => {
        document.branch = branch
      })
    },

    preview(on: boolean) {
      readAgain()
      save('locks', (document) => {
        document.asUser = on
      })
    },

    lock(path: string, on: boolean) {
      readAgain()
      const { role } = live
      save('locks', (document) => {
        document.locks[role] ??= {}
        const locks = document.locks[role]
        if (on) locks[path] = 1
        else delete locks[path]
      })
    },

    /** Another window has changed what is stored. */
    follow() {
      readAgain()
      host.changed(ALL)
    },
  }
}

function newDocument(): SettingsDocument {
  return { v: 1, role: MANAGER, branch: ALL, asUser: false, g: {}, L: {}, locks: {} }
}

/** What cannot be read, or comes from another version, counts as nothing. */
function parse(text: string | null): SettingsDocument {
  const stored = attempt(() => JSON.parse(text ?? 'null'))
  return stored?.v === 1 ? { ...newDocument(), ...stored } : newDocument()
}

function replace(live: SettingsDocument, next: SettingsDocument) {
  for (const field of Object.keys(live)) if (!Object.hasOwn(next, field)) delete live[field]
  Object.assign(live, next)
}

function valuesOf(document: SettingsDocument, screen: string, role: string, branch: string) {
  if (screen === 'g') return document.g
  document.L[role] ??= {}
  const branches = document.L[role]
  branches[branch] ??= {}
  const screens = branches[branch]
  screens[screen] ??= {}
  return screens[screen]
}

/** What stays of a screen's values when those that aren't locked go. */
function lockedPart(locks: Named<1> = {}, screen: string, values: Values = {}) {
  const held: Values = {}
  for (const [name, value] of Object.entries(values)) {
    const path = `${screen}.${name}`
    const items = Object.keys(locks).filter((lock) => lock.startsWith(`${path}.`))
    const off = { ...asList(defaults[path]).off, ...asList(value).off }
    if (locks[path]) held[name] = value
    else if (items.length) {
      const ids = items.map((lock) => lock.slice(path.length + 1))
      held[name] = { off: Object.fromEntries(ids.map((id) => [id, off[id] === true])) }
    }
  }
  // Column settings count only with the number of columns that they were made for.
  return 'cols' in held && 'n' in values ? { ...held, n: values.n } : held
}

/** A screen's own settings, and those of its tables. */
const belongs = (name: string, screen: string) => name === screen || name.startsWith(`t:${screen}/`)

const hasValues = (part: unknown): boolean =>
  part instanceof Object ? Object.values(part).some(hasValues) || Array.isArray(part) : part !== undefined

function split(path: string): [screen: string, name: string] {
  const point = path.indexOf('.')
  return [path.slice(0, point), path.slice(point + 1)]
}

function asList(value: unknown): ListSetting {
  return value instanceof Object ? value : {}
}

function attempt<T>(step: () => T): T | undefined {
  try {
    return step()
  } catch {
    return undefined
  }
}
