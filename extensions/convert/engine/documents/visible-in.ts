import { readdir } from 'node:fs/promises'
import { join } from 'node:path'

/** Names that a command line takes easily. */
const MOST_NAMES = 1000

/**
 * The files and folders in a folder, but for hidden ones: somebody else’s README may name ".env" or
 * ".ssh/id_rsa" as its picture. Links aren’t among them: what they lead to would be readable.
 */
export async function visibleIn(folder: string): Promise<string[]> {
  const entries = await readdir(folder, { withFileTypes: true })
  const visible = entries.filter(
    (entry) => !entry.name.startsWith('.') && (entry.isFile() || entry.isDirectory()),
  )
  return visible.length > MOST_NAMES ? [folder] : visible.map(({ name }) => join(folder, name))
}
