// Runs in the recovery page before its own script: the one way from there to the shell.
import { contextBridge, ipcRenderer } from 'electron'
import { CHANNEL, type RecoveryBridge } from './act.ts'

const bridge: RecoveryBridge = {
  act: (action, data = {}) => ipcRenderer.invoke(CHANNEL, action, data),
}
contextBridge.exposeInMainWorld('dvRecovery', bridge)
