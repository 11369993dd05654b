import { fieldsOf, recordOf } from '#packages/helpers'
import { linesFromEnd } from './lines.ts'
import { patchOf } from './patch-of.ts'
import { codexFile } from './session-files.ts'

/** How many of Codex’s latest sessions a running one is among. */
const LATEST = 400

/** The latest patch in a Codex session’s own file that touches one of the paths. */
export async function codexPatch(
  id: string,
  paths: readonly string[],
  folder: string,
  env: NodeJS.ProcessEnv,
): Promise<string | null> {
  const file = await codexFile(id, folder, env, LATEST)
  if (!file) return null
  const names = paths.flatMap((path) => [path, path.split(/[/\\]/).slice(-2).join('/')])
  for await (const line of linesFromEnd(file)) {
    // Most lines of a long session are no patch, and needn’t be parsed.
    if (!line.includes('apply_patch')) continue
    const { type, payload } = recordOf(line) ?? {}
    const patch = type === 'response_item' ? patchOf(fieldsOf(payload)) : null
    if (patch && names.some((name) => name && patch.includes(name))) return patch
  }
  return null
}
