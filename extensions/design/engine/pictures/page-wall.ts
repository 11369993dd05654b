import { realpathSync } from 'node:fs'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { ChromeTab } from '#packages/engine'
import { within } from '#packages/os'

interface PausedRequest {
  requestId: string
  request: { url: string }
  resourceType: string
}

/**
 * Models write the pages that are pictured, and models see the pictures: without a wall an image or
 * a frame could show any file of this computer. So the page in `file` reads only what lies in its
 * own folder, and nothing else answers it.
 */
export async function wallPage(tab: ChromeTab, file: string) {
  const folder = dirname(file)
  tab.on<PausedRequest>('Fetch.requestPaused', ({ requestId, request, resourceType }) => {
    const answered = mayRead(folder, request.url, resourceType)
      ? tab.send('Fetch.continueRequest', { requestId })
      : tab.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
    // A page that has ended no longer waits for it.
    answered.catch(() => {})
  })
  await tab.send('Fetch.enable')
}

/** Live models and their stills are links to what the 3D app keeps, and nothing that is framed. */
const LINKED = /^(?:assets|\.design\/posters)\/[^/]+$/

function mayRead(folder: string, address: string, type: string): boolean {
  try {
    const path = fileURLToPath(address)
    if (!within(path, folder)) return false
    const way = path.slice(folder.length + 1).replaceAll('\\', '/')
    return (
      (type !== 'Document' && LINKED.test(way)) || within(realpathSync(path), realpathSync(folder))
    )
  } catch {
    // No file’s address, or no such file.
    return false
  }
}
