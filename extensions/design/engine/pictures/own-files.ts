import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import { within } from '#packages/os'
import { ownFile } from '../folder/own-file.ts'

/**
 * What a page may load while it is pictured: models write it, and see the picture. So the page in `file`
 * reads only what lies in its own folder, and nothing else answers it.
 */
export function ownFiles(file: string): (address: string) => boolean {
  const folder = dirname(file)
  return (address) => {
    try {
      const path = fileURLToPath(address)
      const way = path.slice(folder.length + 1).replaceAll('\\', '/')
      return within(path, folder) && ownFile(folder, way) !== undefined
    } catch {
      // No file’s address.
      return false
    }
  }
}
