import { lstat, readdir } from 'node:fs/promises'
import { join } from 'node:path'

/** Files by their path, with what changes as soon as one is written. */
export type Stamps = Map<string, string>

/**
 * Every file below a folder, under the folder’s name in it. Links are passed over: a script can
 * make one to anything.
 */
export async function stampsBelow(folder: string, name: string): Promise<Stamps> {
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => [])
  const found = await Promise.all(
    entries.map(async (entry): Promise<Iterable<[string, string]>> => {
      const [path, shown] = [join(folder, entry.name), `${name}/${entry.name}`]
      if (entry.isDirectory()) return stampsBelow(path, shown)
      const file = entry.isFile() && (await lstat(path).catch(() => undefined))
      return file ? [[shown, `${file.mtimeMs} ${file.size}`]] : []
    }),
  )
  return new Map(found.flatMap((each) => [...each]))
}

/** The paths that are new or were written, sorted. */
export function writtenSince(before: Stamps, after: Stamps): string[] {
  return [...after.keys()].filter((path) => after.get(path) !== before.get(path)).sort()
}
