import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { isReadCode } from '#packages/extension-sdk/src/read-code.ts'

/** No folder keeps the engine waiting longer than its child may. */
const MOST_MS = 20_000

export interface CodeFile {
  /** From the folder, with "/" between its parts. */
  path: string
  /** It is a link, and so not of the folder’s own content. */
  link: boolean
}

/**
 * The files of an extension’s code, depth first and by name; `own` are the folders of its data.
 * Throws when going through them takes too long.
 */
export async function* codeFiles(
  dir: string,
  own: string[] = [],
  below = '',
  late = AbortSignal.timeout(MOST_MS),
): AsyncGenerator<CodeFile> {
  const entries = await readdir(join(dir, below), { withFileTypes: true })
  const byName = new Map(entries.map((entry) => [entry.name, entry]))
  for (const name of [...byName.keys()].sort()) {
    const path = `${below}${name}`
    if (!isReadCode(path, own)) continue
    if (late.aborted) throw new Error('its files take too long to read')
    const entry = byName.get(name)
    // A link isn’t followed: it may lead round in a circle, or to the whole disk.
    if (entry?.isDirectory()) yield* codeFiles(dir, own, `${path}/`, late)
    else if (entry?.isFile() || entry?.isSymbolicLink()) yield { path, link: !entry.isFile() }
  }
}
