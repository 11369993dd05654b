import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { ChromeTab } from '#packages/engine'
import { within } from '#packages/os'
import { ownFile } from '../folder/own-file.ts'

interface PausedRequest {
  requestId: string
  request: { url: string }
}

/**
 * Models write the pages that are pictured, and models see the pictures: without a wall an image or
 * a frame could show any file of this computer. So the page in `file` reads only what lies in its
 * own folder, and nothing else answers it.
 */
export async function wallPage(tab: ChromeTab, file: string) {
  const folder = dirname(file)
  tab.on<PausedRequest>('Fetch.requestPaused', ({ requestId, request }) => {
    const answered = mayRead(folder, request.url)
      ? tab.send('Fetch.continueRequest', { requestId })
      : tab.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
    // A page that has ended no longer waits for it.
    answered.catch(() => {})
  })
  await tab.send('Fetch.enable')
}

function mayRead(folder: string, address: string): boolean {
  try {
    const path = fileURLToPath(address)
    const way = path.slice(folder.length + 1).replaceAll('\\', '/')
    return within(path, folder) && ownFile(folder, way) !== undefined
  } catch {
    // No file’s address.
    return false
  }
}
