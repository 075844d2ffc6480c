// Runs in every page of the application before any of the page's own scripts, in a world of its own.
import { contextBridge, ipcRenderer } from 'electron'
import { contract, inner } from './contract.ts'
import { watchHealth } from './health.ts'
import { createMembers } from './members.ts'

const bridge = createMembers(contract, ipcRenderer)

// Pages and tests learn of the development cut-off as they would of a real one.
const { testOffline } = bridge as { testOffline: (on: unknown) => Promise<unknown> }
bridge.testOffline = async (on: unknown) => {
  const cut = await testOffline(on)
  if (cut === true) window.dispatchEvent(new Event('tavrel-test-offline'))
  if (cut === false) window.dispatchEvent(new Event('tavrel-test-online'))
  return cut
}

contextBridge.exposeInMainWorld('tavrelDesktop', bridge)
watchHealth((report) => ipcRenderer.send(inner.health.channel, report))
