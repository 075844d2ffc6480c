/*
 * Tells whether to use dark colours, from the setting or from the desktop's answer, which is kept.
 */
import { spawnSync } from 'node:child_process'
import type { NativeTheme } from 'electron'

let desktopIsDark: boolean | undefined

export const nativeTheme = {
  /** DORVANI_THEME (dark or light) decides; without it the desktop is asked once. */
  get shouldUseDarkColors() {
    if (process.env.DORVANI_THEME) return process.env.DORVANI_THEME === 'dark'
    // A false answer is kept too, since only undefined asks again.
    desktopIsDark ??= askDesktop()
    return desktopIsDark
  },
} satisfies Partial<NativeTheme>

function askDesktop() {
  if (process.platform !== 'linux') return false
  const asked = spawnSync('gsettings', ['get', 'org.gnome.desktop.interface', 'color-scheme'], {
    encoding: 'utf8',
    stdio: ['ignore', 'pipe', 'ignore'],
    timeout: 500,
  })
  // When the command can't be started there is no output, which counts as light.
  return asked.stdout?.includes('prefer-dark') ?? false
}
