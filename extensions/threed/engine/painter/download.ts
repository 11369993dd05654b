import { join } from 'node:path'
import { TessaryError } from '#packages/contracts'
import type { ChromeTab } from '#packages/engine'
import { evaluate } from './model-tab.ts'

/** https://chromedevtools.github.io/devtools-protocol/tot/Browser/#event-downloadProgress */
interface Progress {
  guid: string
  state: 'inProgress' | 'completed' | 'canceled'
}

/**
 * Has Chrome save the `Blob` that an expression comes to; gives the path of the file. An answer in text
 * would take a hundred times as long, and has an end at 400 MB.
 */
export async function download(
  tab: ChromeTab,
  expression: string,
  folder: string,
): Promise<string> {
  await tab.send('Browser.setDownloadBehavior', {
    behavior: 'allowAndName',
    downloadPath: folder,
    eventsEnabled: true,
  })
  const saved = new Promise<string>((resolve, reject) => {
    tab.on<Progress>('Browser.downloadProgress', ({ guid, state }) => {
      if (state === 'completed') resolve(join(folder, guid))
      if (state === 'canceled') reject(notSaved())
    })
  })
  const save = `Promise.resolve(${expression}).then((file) => {
    const link = document.createElement('a')
    link.href = URL.createObjectURL(file)
    link.download = 'model'
    link.click()
  })`
  const [path] = await Promise.all([saved, evaluate(tab, save)])
  return path
}

/** Chrome doesn’t say why: nearly always its disk is full. */
function notSaved() {
  const fix = 'Make some room on the disk, then try again.'
  return new TessaryError('Chrome couldn’t save the file.', { fix })
}
