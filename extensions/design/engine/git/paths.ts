import { realpathSync, rmSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { within } from '#packages/os'

/** Without those that lead out of the folder or into the repository itself. */
export function safePaths(paths: string[]): string[] {
  return paths.filter((path) => {
    const parts = path.split(/[\\/]/)
    return parts[0] && parts[0].toLowerCase() !== '.git' && !parts.includes('..')
  })
}

/** Removes a file, or a folder with all in it. What only a linked folder leads to stays. */
export function removeIn(dir: string, path: string) {
  const file = join(dir, path)
  try {
    if (!within(realpathSync(dirname(file)), realpathSync(dir))) return
  } catch (error) {
    // Its folder isn’t there, so neither is it.
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return
    throw error
  }
  rmSync(file, { recursive: true, force: true })
}

/** Whether a commit with these files holds the path, as a file or a folder. */
export function holdsPath(files: Set<string>, path: string): boolean {
  if (files.has(path)) return true
  const below = `${path.replace(/\/+$/, '')}/`
  for (const file of files) if (file.startsWith(below)) return true
  return false
}
