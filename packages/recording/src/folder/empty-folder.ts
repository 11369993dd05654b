import { mkdirSync, readdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { CALLS, FILES, HEAD, HELPERS, HOME_END, RECORDER } from './entries.ts'

/** What a flow’s own folders hold; the macOS Finder leaves its file wherever it has been. */
const OWN: Record<string, RegExp | undefined> = {
  [FILES]: /^[\da-f]{64}$/,
  [HELPERS]: /^\d+\.jsonl$/,
}
const OWN_FILES = new Set([HEAD, CALLS, HOME_END, RECORDER, '.DS_Store'])

/**
 * Makes the folder, or empties one that holds an older flow. Throws, and touches nothing, when
 * anything else lies in it.
 */
export function emptyFolder(dir: string): void {
  mkdirSync(dir, { recursive: true })
  const names = readdirSync(dir)
  const stranger = names.flatMap((name) => strangersAt(dir, name))[0]
  if (stranger !== undefined) {
    throw new Error(
      `${dir} holds ${stranger}, which is no part of a recording. Name an empty folder or that of an older recording.`,
    )
  }
  for (const name of names) rmSync(join(dir, name), { recursive: true, force: true })
}

/** What at this name of the folder is none of a flow’s. */
function strangersAt(dir: string, name: string): string[] {
  const inside = OWN[name]
  if (!inside) return OWN_FILES.has(name) ? [] : [name]
  return readdirSync(join(dir, name))
    .filter((file) => !inside.test(file) && !OWN_FILES.has(file))
    .map((file) => `${name}/${file}`)
}
