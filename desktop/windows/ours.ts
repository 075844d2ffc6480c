import { BrowserWindow } from 'electron'
import { isOurs } from '../origin.ts'

/** Every open window that shows a page of the application. */
export function ourWindows() {
  // The runtime still lists a window that has just closed, and whose page can no longer be asked.
  return BrowserWindow.getAllWindows().filter((window) => !window.isDestroyed() && isOurs(window.webContents.getURL()))
}
