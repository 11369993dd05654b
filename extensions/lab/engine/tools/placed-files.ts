import { readdir } from 'node:fs/promises'
import { join, relative, sep } from 'node:path'
import type { PlacedFile } from '../types/share.ts'

const ORDER = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' })

/** A tool’s files in its place, folder by folder. What is hidden or can’t be read is passed over. */
export async function placedFiles(root: string, place: string, ext: string): Promise<PlacedFile[]> {
  const ending = `.${ext.toLowerCase()}`
  const files: PlacedFile[] = []
  const wayFrom = (folder: string, path: string) => relative(folder, path).replaceAll(sep, '/')

  async function walk(folder: string) {
    const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
    entries.sort((one, other) => ORDER.compare(one.name, other.name))
    for (const entry of entries) {
      const path = join(folder, entry.name)
      if (entry.name.startsWith('.')) continue
      if (entry.isDirectory()) await walk(path)
      else if (entry.isFile() && entry.name.toLowerCase().endsWith(ending)) {
        files.push({ path: wayFrom(root, path), name: wayFrom(place, path) })
      }
    }
  }

  await walk(place)
  return files
}
