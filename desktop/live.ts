/*
 * Watches the folder of page files and reloads the windows past their cache once the files have
 * been quiet for 300 ms.
 */
import { watch } from 'node:fs'
import { ourWindows } from './windows/ours.ts'

const RELOAD_AFTER = 300
const PAGE_FILE = /\.(html|js|css|json|svg|png|jpg|webp|woff2?)$/

/** Reloads every window when the page files have been built again. */
export function reloadOnSave(pageFiles: string) {
  let timer: NodeJS.Timeout | undefined
  try {
    watch(pageFiles, { recursive: true }, (_event, name) => {
      if (!name || !PAGE_FILE.test(name)) return
      // Each write starts the wait anew, so a burst of them ends in one reload.
      clearTimeout(timer)
      timer = setTimeout(() => {
        for (const window of ourWindows()) window.webContents.reloadIgnoringCache()
      }, RELOAD_AFTER)
    })
  } catch (reason) {
    console.log(`The page files cannot be watched (${reason}): reload by hand with F5`)
  }
}
