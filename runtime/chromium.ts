/*
 * Finds a Chromium-like browser and, on Linux, can install one when there is none.
 * `requireChromium` searches first and installs only if that fails; `installChromium` then repeats
 * the search to learn the path. The search goes from the setting to the PATH to the usual places,
 * and every candidate must pass `isProgram`. Environment and platform are parameters, so that
 * tests can supply their own.
 */
import { spawnSync } from 'node:child_process'
import { accessSync, constants, statSync } from 'node:fs'
import { homedir } from 'node:os'
import { delimiter, join, resolve, sep } from 'node:path'

type Environment = Readonly<Record<string, string | undefined>>

const ADVICE = 'Install Chromium, Google Chrome or Microsoft Edge, or set DORVANI_BROWSER to the path of one.'

/** The browser that shows the pages where Electron's binary is missing: found on this machine, or else installed. */
export function requireChromium(): string {
  const found = findChromium()
  if (found) return found
  if (process.platform !== 'linux') throw new Error(`No browser was found to show the pages in. ${ADVICE}`)
  console.log('Installing Chromium from the packages of this system …')
  return installChromium()
}

/** The setting DORVANI_BROWSER decides alone; without it, the first browser on the PATH or in its usual place. */
export function findChromium(env: Environment = process.env, platform = process.platform): string | undefined {
  const set = env.DORVANI_BROWSER
  // An empty setting counts as none.
  if (set) {
    const found =
      set.includes('/') || set.includes(sep) ? [resolve(set)].find(isProgram) : findOnPath(set, env, platform)
    // A wrong setting is an error, not a reason to take another browser.
    if (!found) throw new Error(`DORVANI_BROWSER names "${set}", and there is no such program. ${ADVICE}`)
    return found
  }
  const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge']
  // Names outrank folders: chromium in the last folder of the PATH is taken before google-chrome
  // in the first.
  for (const name of names) {
    const found = findOnPath(name, env, platform)
    if (found) return found
  }
  return usualPlaces(env, platform).find(isProgram)
}

interface Packages {
  program: string
  install: string[]
  /** Fetches the lists of packages, where installing doesn't do that by itself. */
  refresh?: string[]
}

const PACKAGES: Packages[] = [
  { program: 'apt-get', install: ['install', '-y', 'chromium'], refresh: ['update'] },
  { program: 'dnf', install: ['install', '-y', 'chromium'] },
  { program: 'pacman', install: ['-S', '--noconfirm', '--needed', 'chromium'], refresh: ['-Sy'] },
  { program: 'zypper', install: ['--non-interactive', 'install', 'chromium'] },
]

/** Installs the system's own package (Linux only) and returns the path of the browser. */
export function installChromium(env: Environment = process.env, root = process.getuid?.() === 0): string {
  // The first manager in the table that is on the PATH is used; the others are not tried.
  const packages = PACKAGES.find(({ program }) => findOnPath(program, env))
  if (!packages) throw new Error(`Chromium could not be installed: no known package manager is here. ${ADVICE}`)
  const { program, install, refresh } = packages
  const run = (step: string[]) => runAsRoot([program, ...step], env, root)
  let result = run(install)
  // Old lists name versions that the server no longer has.
  if (!result.done && refresh && run(refresh).done) result = run(install)
  // The search decides, not the exit code: a browser that is there counts even if the command
  // reported a failure.
  const found = findChromium(env)
  if (found) return found
  throw new Error(`Chromium could not be installed with ${program}. ${ADVICE}`, { cause: result.said })
}

function runAsRoot(command: string[], env: Environment, root: boolean) {
  // Through `env`, since sudo passes no variables on.
  const whole = [...(root ? [] : ['sudo', '-n']), 'env', 'DEBIAN_FRONTEND=noninteractive', ...command]
  const { status, stdout, stderr, error } = spawnSync(whole[0] ?? '', whole.slice(1), {
    env,
    encoding: 'utf8',
    stdio: ['ignore', 'pipe', 'pipe'],
    maxBuffer: 64 * 1024 * 1024,
  })
  // A command that could not be started has an `error` and a null status, so it counts as failed
  // and the error says why.
  return { done: status === 0, said: error?.message ?? `${stdout}${stderr}`.trim() }
}

function findOnPath(name: string, env: Environment, platform = process.platform) {
  const file = platform === 'win32' && !name.endsWith('.exe') ? `${name}.exe` : name
  // Windows often spells it `Path`, and a plain object, unlike `process.env` there, tells the two
  // apart. Empty entries are dropped, since joining one with the name would search the current
  // folder.
  const folders = (env.PATH ?? env.Path ?? '').split(delimiter).filter(Boolean)
  return folders.map((folder) => join(folder, file)).find(isProgram)
}

function usualPlaces(env: Environment, platform: NodeJS.Platform) {
  if (platform === 'win32') {
    const folders = [env.ProgramFiles, env['ProgramFiles(x86)'], env.LOCALAPPDATA].filter(
      (folder) => folder !== undefined,
    )
    const programs = [
      ['Microsoft', 'Edge', 'Application', 'msedge.exe'],
      ['Google', 'Chrome', 'Application', 'chrome.exe'],
      ['Chromium', 'Application', 'chrome.exe'],
    ]
    // Sorted by program, then folder: Edge in any of the folders comes before Chrome.
    return programs.flatMap((program) => folders.map((folder) => join(folder, ...program)))
  }
  if (platform === 'darwin') {
    const folders = ['/Applications', join(env.HOME ?? homedir(), 'Applications')]
    const names = ['Chromium', 'Google Chrome', 'Microsoft Edge']
    return names.flatMap((name) => folders.map((folder) => join(folder, `${name}.app`, 'Contents', 'MacOS', name)))
  }
  // On Linux the PATH is the only place searched.
  return []
}

function isProgram(path: string) {
  try {
    accessSync(path, constants.X_OK)
    // Folders can have execute permission too, so that check alone is not enough. A missing path
    // throws and ends as false.
    return statSync(path).isFile()
  } catch {
    return false
  }
}
