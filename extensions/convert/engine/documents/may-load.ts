import { realpath } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import { isLocalHost, within } from '#packages/os'

/** What a page is drawn with, from the web and from its folder. */
const FROM_WEB = ['Image', 'Stylesheet', 'Font']
const FROM_FOLDER = [...FROM_WEB, 'Script', 'Media']

/**
 * What a page that somebody else wrote may load while it is printed: itself, what is drawn from these
 * folders (by their real paths), and what is drawn from the web. Frames stay empty.
 */
export function mayLoad(page: string, folders: string[]) {
  return async (address: string, resourceType: string): Promise<boolean> => {
    if (address === page) return resourceType === 'Document'
    const url = new URL(address)
    if (/^https?:$/.test(url.protocol)) {
      return FROM_WEB.includes(resourceType) && !(await isLocalHost(url.hostname))
    }
    if (url.protocol !== 'file:' || !FROM_FOLDER.includes(resourceType)) return false
    const file = await realpath(fileURLToPath(url))
    return folders.some((folder) => within(file, folder))
  }
}
