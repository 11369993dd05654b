import { contextBridge, ipcRenderer, webUtils } from 'electron'
import { bridge } from './bridge.ts'

/*
 * Runs in each window before its page does, in a sandbox: of modules it can load nothing but the
 * platform, so it is built as one file.
 */

contextBridge.exposeInMainWorld(
  'tessary',
  bridge({
    invoke: (channel, ...args) => ipcRenderer.invoke(channel, ...args),
    on(channel, hear) {
      const listener = (_: unknown, ...args: unknown[]) => hear(...args)
      ipcRenderer.on(channel, listener)
      return () => void ipcRenderer.off(channel, listener)
    },
    pathOf: (file) => webUtils.getPathForFile(file),
  }),
)
