import { join } from 'node:path'

/** How this process was started. Fixed once, before anything else happens. */
export interface Run {
  /** Runs from its installed package: no flag below is read, no development tools. */
  installed: boolean
  /** Takes a screenshot, runs a script or measures, then ends: no dialogs, nothing remembered. */
  automation: boolean
  flags: Flags
}

export interface Flags {
  page?: string
  shot?: string
  shotWait: number
  size?: string
  eval?: string
  evalWait?: number
  console: boolean
  perf: boolean
  profile?: string
  staged: boolean
  live: boolean
  noReload: boolean
  drugpack: boolean
  uiFeed?: string
  uiKey?: string
  uiFirst?: number
  uiEvery?: number
  uiRetry?: number
  offline: boolean
  lanOff: boolean
  lanLog: boolean
  waFake: boolean
  waLog: boolean
}

export function readRun(argv: readonly string[], installed: boolean): Run {
  const flags = readFlags(installed ? [] : argv)
  return { installed, automation: Boolean(flags.shot || flags.eval || flags.perf), flags }
}

/** The profile folder, under the user's application data. */
export function profileFolder(appData: string, flags: Flags) {
  const name = flags.profile?.replace(/[^A-Za-z0-9_-]/g, '')
  return join(appData, name === undefined ? 'Tavrel' : `Tavrel-${name}`)
}

const REFUSED =
  /^(--|-|\/)(remote-debugging|inspect|js-flags|remote-allow-origins|enable-logging|load-extension|disable-web-security|user-data-dir|proxy|host-rules|ignore-certificate)/i

/** A switch by which somebody could look into, or stand between, the installed application and its data. */
export function hasRefusedSwitch(argv: readonly string[]) {
  return argv.slice(1).some((argument) => REFUSED.test(argument))
}

function readFlags(argv: readonly string[]): Flags {
  const has = (name: string) => argv.includes(`--${name}`)
  const text = (name: string) => {
    const start = `--${name}=`
    return argv.find((argument) => argument.startsWith(start))?.slice(start.length) || undefined
  }
  const number = (name: string) => {
    const value = Number(text(name) ?? Number.NaN)
    return Number.isFinite(value) && value >= 0 ? value : undefined
  }
  return {
    page: text('page'),
    shot: text('shot'),
    shotWait: number('shot-wait') ?? 1500,
    size: text('size'),
    eval: text('eval'),
    evalWait: number('eval-wait'),
    console: has('console'),
    perf: has('perf'),
    profile: text('profile'),
    staged: has('staged'),
    live: has('live'),
    noReload: has('no-reload'),
    drugpack: has('drugpack'),
    uiFeed: text('ui-feed'),
    uiKey: text('ui-key'),
    uiFirst: number('ui-first'),
    uiEvery: number('ui-every'),
    uiRetry: number('ui-retry'),
    offline: has('offline'),
    lanOff: has('lan-off'),
    lanLog: has('lan-log'),
    waFake: has('wa-fake'),
    waLog: has('wa-log'),
  }
}
