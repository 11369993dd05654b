import { realpath } from 'node:fs/promises'
import { join } from 'node:path'
import { within } from '#packages/os'

/**
 * Where a path of a folder really lies; undefined when a link leads it out of the folder. A cloned
 * repository may point one at a key.
 */
export async function realInside(folder: string, path: string): Promise<string | undefined> {
  try {
    const [root, real] = await Promise.all([realpath(folder), realpath(join(folder, path))])
    return within(real, root) ? real : undefined
  } catch {
    return undefined
  }
}
