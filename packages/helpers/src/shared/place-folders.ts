import { readdirSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'

/**
 * The folders that a place stands for: "~" is the person’s home, and one "*" each folder there, the
 * highest version first.
 */
export function placeFolders(place: string, home = homedir()): string[] {
  const path = place.replace(/^~(?=\/|$)/, () => home)
  const [before = '', after] = path.split('/*/')
  if (after === undefined) return [path]
  try {
    return readdirSync(before)
      .sort((a, b) => b.localeCompare(a, 'en', { numeric: true }))
      .map((version) => join(before, version, after))
  } catch {
    return []
  }
}
